#include "app/cmdelec/symbols/symbol_window.h"

#include "app/cmdelec/layers.h"
#include "app/cmdelec/masters.h"
#include "lib/parts/part_windows.h"

using namespace rows;

PartLook SymbolChoice::Look() const {
  return {.layer = layer - 1, .colour = colour, .lineType = lineType, .lineWidth = lineWidth, .noteColour = noteColour};
}

SymbolWindow::SymbolWindow(SymbolChoice& choice, Answers answers) : choice_(choice), answers_(std::move(answers)) {
  const auto names = [this] {
    std::vector<std::string> texts;
    for (const MasterPart& part : choice_.group->Parts()) texts.push_back(part.name);
    if (choice_.isReversed != 0) std::ranges::reverse(texts);
    return texts;
  };
  const auto file = [this]() -> std::string {
    const MasterPart* const part = choice_.Part();
    return part != nullptr ? part->file : "";
  };
  const auto attribute = [](int check, const char* caption, Attribute& one, Row picker) {
    return Beside({Check(check, caption, one.on), Enabled([&one] { return one.on != 0; }, std::move(picker))});
  };
  const auto layers = [this]() -> LayerList {
    const PX_DB* const drawing = KoGET_NOWDB();
    return existingLayers_ != 0 && drawing != nullptr ? LayersOf(*drawing) : ElectricalLayers();
  };
  ReadChoice();
  window_ = std::make_unique<Dialog>(
      "記号(ｼﾝﾎﾞﾙ)を選択してください。"_sj,
      std::vector<Row>{Beside(
          {Gallery(1005, listed_, [this] { return ThumbnailsOf(*choice_.group, choice_.isReversed != 0); }),
           Box(nullptr, {Choose(1006, "グループ"_sj, groupName_, PartGroup::Names(ElectricalMasters(), kSymbolGroups)),
                         List(1011, "部材名"_sj, listed_, names), Note(file),
                         attribute(1015, "色"_sj, colour_, Colour(1008, "", colour_.shown)),
                         attribute(1014, "線種"_sj, lineType_, Picker(1009, "", Pick::LineType, lineType_.shown)),
                         attribute(1013, "線幅"_sj, lineWidth_, Picker(1016, "", Pick::LineWidth, lineWidth_.shown)),
                         attribute(1012, "傍記色"_sj, noteColour_, Colour(1017, "", noteColour_.shown)),
                         attribute(1010, "レイヤ"_sj, layer_, Layer(1018, "", page_, layer_.shown, layers)),
                         Check(1023, "既存レイヤ"_sj, existingLayers_),
                         Beside({Button(1001, [this] { return choice_.isReversed != 0 ? "昇順"_sj : "逆順"_sj; }),
                                 Button(1002, "移動"_sj), Button(1003, "文字..."_sj)}),
                         Beside({Button(1004, "登録"_sj), Button(1007, "削除"_sj), Button(2, "閉じる"_sj)})})})});
  for (const int list : {1005, 1011}) window_->On(list, [this] { ChooseListed(); });
  for (const int look : {1008, 1009, 1010, 1012, 1013, 1014, 1015, 1016, 1017, 1018}) {
    window_->On(look, [this] { ChangeLook(); });
  }
  window_->On(1006, [this] { answers_.opened(groupName_); });
  window_->On(1001, [this] {
    choice_.isReversed = 1 - choice_.isReversed;
    Refresh();
  });
  window_->On(1002, [this] { Reorder(); });
  window_->On(1003, answers_.styles);
  window_->On(1004, answers_.registers);
  window_->On(1007, [this] { Delete(); });
}

SymbolWindow::~SymbolWindow() = default;

void SymbolWindow::Open(QPoint& place) { window_->OpenAt(place); }

void SymbolWindow::Refresh() {
  ReadChoice();
  window_->Refresh();
}

int SymbolWindow::PlaceOf(int listed) const {
  const auto count = static_cast<int>(choice_.group->Parts().size());
  if (listed < 0 || listed >= count) return -1;
  return choice_.isReversed != 0 ? count - 1 - listed : listed;
}

void SymbolWindow::ReadChoice() {
  const std::vector<MasterPart>& parts = choice_.group->Parts();
  const auto place = static_cast<int>(std::ranges::find(parts, choice_.code, &MasterPart::code) - parts.begin());
  listed_ = PlaceOf(place);
  groupName_ = choice_.group->Name();
  for (Attribute* const one : {&colour_, &lineType_, &lineWidth_, &noteColour_, &layer_}) {
    const int value = choice_.*one->value;
    one->on = value >= 0;
    if (value >= 0) one->shown = one == &layer_ ? value - 1 : value;
  }
  for (Attribute* const one : {&colour_, &noteColour_}) one->shown = std::max(one->shown, 1);
}

void SymbolWindow::ChooseListed() {
  const int place = PlaceOf(listed_);
  if (place < 0) return;
  choice_.code = choice_.group->Parts()[static_cast<std::size_t>(place)].code;
  answers_.chosen();
}

void SymbolWindow::ChangeLook() {
  for (const Attribute* const one : {&colour_, &lineType_, &lineWidth_, &noteColour_, &layer_}) {
    choice_.*one->value = one->on == 0 ? -1 : one == &layer_ ? one->shown + 1 : one->shown;
  }
  answers_.chosen();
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
  answers_.chosen();
}
