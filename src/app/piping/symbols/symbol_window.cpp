#include "app/piping/symbols/symbol_window.h"

#include "lib/parts/part_windows.h"
#include "lib/piping/layers.h"
#include "lib/piping/symbols.h"
#include "lib/shared/plugin_frame.h"
#include "platform/ui/message_box.h"

using namespace rows;

SymbolWindow::SymbolWindow(SymbolChoice& choice, Answers answers) : choice_(choice), answers_(std::move(answers)) {
  constexpr QSize kPreview(160, 100);
  const auto own = [](int check, const char* caption, SymbolLook::Own& one, Row picker) {
    return Beside({Check(check, caption, one.on), Enabled([&one] { return one.on != 0; }, std::move(picker))});
  };
  const auto thumbnails = [this] {
    const PartLook look{.colour = choice_.Look().colour.Value(),
                        .lineType = choice_.Look().lineType.Value(),
                        .lineWidth = choice_.Look().lineWidth.Value()};
    return ThumbnailsOf(*choice_.group, choice_.isReversed != 0, look);
  };
  const auto showDouble = [this](PX_DB& picture) {
    piping::SymbolData data = choice_.Data();
    data.form = piping::kDoubleLine;
    if (const SymbolShape shape = ShapeOf(data, 1); shape.drawing) shape.drawing.Show(picture, {});
  };
  Read();
  window_ = std::make_unique<Dialog>(
      "部材スタイル"_sj,
      std::vector<Row>{Beside(
          {Gallery(1005, listed_, thumbnails),
           Box(nullptr,
               {Choose(1006, "設備"_sj, groupName_,
                       [this] { return PartGroup::Names(PipingFolder(), choice_.File()); }),
                Beside({Radio(1027, "単線"_sj, choice_.isDouble, 0), Radio(1028, "複線"_sj, choice_.isDouble, 1)}),
                own(1015, "色"_sj, look_.colour, Colour(1008, "", look_.colour.value)),
                own(1014, "線種"_sj, look_.lineType, Picker(1009, "", Pick::LineType, look_.lineType.value)),
                own(1013, "線幅"_sj, look_.lineWidth, Picker(1016, "", Pick::LineWidth, look_.lineWidth.value)),
                own(1012, "傍記色"_sj, look_.noteColour, Colour(1017, "", look_.noteColour.value)),
                own(1010, "レイヤ"_sj, look_.layer, Layer(1018, "", page_, look_.layer.value, WithPipeLayers())),
                Visible([this] { return !choice_.IsGeneral(); },
                        Choose(
                            1011, [this] { return choice_.IsManhole() ? "規格"_sj : "管種"_sj; }, choice_.kind,
                            [this] { return choice_.Kinds(); })),
                Visible([this] { return !choice_.IsGeneral() && !choice_.IsManhole(); },
                        Choose(1020, "管径"_sj, choice_.size, [this] { return choice_.Sizes(); })),
                Visible([this] { return choice_.isDouble != 0; }, Preview(1021, kPreview, showDouble)),
                Beside({Button(1003, [this] { return choice_.isReversed != 0 ? "昇順"_sj : "逆順"_sj; }),
                        Button(1002, "移動"_sj)}),
                Beside({Button(1004, "登録"_sj), Button(1007, "削除"_sj), Button(2, "閉じる"_sj)})})})});
  window_->On(1005, [this] { ChooseListed(); });
  window_->On(1006, [this] { ChooseGroup(); });
  for (const int id : {1008, 1009, 1010, 1011, 1012, 1013, 1014, 1015, 1016, 1017, 1018, 1020}) {
    window_->On(id, [this] { Changed(); });
  }
  for (const int form : {1027, 1028}) {
    window_->On(form, [this] {
      choice_.OpenForm();
      answers_.changed();
    });
  }
  window_->On(1003, [this] {
    choice_.isReversed = 1 - choice_.isReversed;
    Refresh();
  });
  window_->On(1002, [this] { Reorder(); });
  window_->On(1004, answers_.registers);
  window_->On(1007, [this] { Delete(); });
}

SymbolWindow::~SymbolWindow() = default;

void SymbolWindow::Open() { window_->OpenAt(place_); }

void SymbolWindow::Refresh() {
  Read();
  window_->Refresh();
}

int SymbolWindow::PlaceOf(int listed) const {
  const auto count = static_cast<int>(choice_.group->Parts().size());
  if (listed < 0 || listed >= count) return -1;
  return choice_.isReversed != 0 ? count - 1 - listed : listed;
}

void SymbolWindow::Read() {
  const std::vector<MasterPart>& parts = choice_.group->Parts();
  if (choice_.keepsPlace != 0 && choice_.Part() == nullptr && listed_ >= 0 && !parts.empty()) {
    const int place = PlaceOf(std::min(listed_, static_cast<int>(parts.size()) - 1));
    choice_.Take(parts[static_cast<std::size_t>(place)].code);
  }
  listed_ = PlaceOf(static_cast<int>(std::ranges::find(parts, choice_.code, &MasterPart::code) - parts.begin()));
  groupName_ = choice_.group->Name();
  look_ = choice_.Look();
  for (SymbolLook::Own* const one : {&look_.colour, &look_.noteColour}) one->value = std::max(one->value, 1);
  for (SymbolLook::Own* const one : {&look_.lineType, &look_.lineWidth}) one->value = std::max(one->value, 0);
  look_.layer.value = std::max(look_.layer.value - 1, 0);
}

void SymbolWindow::Changed() {
  const int method = choice_.Look().method;
  choice_.Look() = look_;
  choice_.Look().method = method;
  ++choice_.Look().layer.value;
  choice_.CheckPipe();
  answers_.changed();
}

void SymbolWindow::ChooseListed() {
  const int place = PlaceOf(listed_);
  if (place < 0) return;
  choice_.Take(choice_.group->Parts()[static_cast<std::size_t>(place)].code);
  answers_.changed();
}

void SymbolWindow::ChooseGroup() {
  if (!choice_.Open(groupName_)) {
    platform::Ask(OwnerWindow(), "マスタファイルが見つかりません(code=2)"_sj, "シンボル登録"_sj,
                  platform::Icon::Warning);
  }
  Refresh();
  answers_.changed();
}

void SymbolWindow::Reorder() {
  int place = PlaceOf(listed_);
  if (ChangeOrder(*choice_.group, place)) Refresh();
}

void SymbolWindow::Delete() {
  const int place = PlaceOf(listed_);
  if (place < 0 || !DeletePart(*choice_.group, place)) return;
  choice_.code.clear();
  Refresh();
  answers_.changed();
}
