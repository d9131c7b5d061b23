#include "lib/parts/part_choice.h"

#include "lib/parts/part_windows.h"
#include "lib/shared/replacement.h"

using namespace rows;

PartLook PartStyle::Look() const {
  const int own = layer.Value();
  return {.layer = own >= 1 ? own - 1 : WithCurrentAttributes({}).layer,
          .colour = colour.Value(),
          .lineType = lineType.Value(),
          .lineWidth = lineWidth.Value(),
          .noteColour = noteColour.Value()};
}

bool PartChoice::Open(const std::string& name) {
  PartGroup opened(folder, settings, name);
  if (!opened.HasMaster()) return false;
  group = std::move(opened);
  code = group->Get("コード"_sj);
  return true;
}

PartWindow::PartWindow(PartChoice& choice, Rows own, Answers answers) : choice_(choice), answers_(std::move(answers)) {
  const auto thumbnails = [this] {
    PartLook look = choice_.Style().Look();
    look.layer = 0;
    look.hintLayer = choice_.hintLayer;
    return ThumbnailsOf(*choice_.group, choice_.isReversed != 0, look);
  };
  const auto look = [](int check, const char* caption, PartStyle::Own& one, Row picker) {
    return Beside({Check(check, caption, one.on), Enabled([&one] { return one.on != 0; }, std::move(picker))});
  };
  // It lies beside the drawing while clicks go there: two columns keep it low.
  std::vector<Row> looks = {Choose(1006, own.groups, groupName_, [this] { return choice_.Groups(); })};
  looks.insert(looks.end(), own.above.begin(), own.above.end());
  for (const Row& row :
       {look(1015, "色"_sj, style_.colour, Colour(1008, "", style_.colour.value)),
        look(1014, "線種"_sj, style_.lineType, Picker(1009, "", Pick::LineType, style_.lineType.value)),
        look(1013, "線幅"_sj, style_.lineWidth, Picker(1016, "", Pick::LineWidth, style_.lineWidth.value)),
        look(1012, "傍記色"_sj, style_.noteColour, Colour(1017, "", style_.noteColour.value)),
        look(1010, "レイヤ"_sj, style_.layer, Layer(1018, "", page_, style_.layer.value, std::move(own.layers)))}) {
    looks.push_back(row);
  }
  std::vector<Row> buttons = {Button(own.order, [this] { return choice_.isReversed != 0 ? "昇順"_sj : "逆順"_sj; }),
                              Button(1002, "移動"_sj)};
  buttons.insert(buttons.end(), own.buttons.begin(), own.buttons.end());
  std::vector<Row> rest = std::move(own.below);
  rest.push_back(Beside(std::move(buttons)));
  rest.push_back(
      Beside({Button(1004, "登録"_sj, answers_.registers), Button(1007, "削除"_sj), Button(2, "閉じる"_sj)}));
  Read();
  window_ = std::make_unique<Dialog>(
      own.caption, std::vector<Row>{Beside({Gallery(1005, choice_.listed, thumbnails), Box(nullptr, std::move(looks)),
                                            Box(nullptr, std::move(rest))})});

  On(1005, [this] { TakeListed(); });
  On(1006, [this] { answers_.opens(groupName_); });
  for (const int id : {1008, 1009, 1010, 1012, 1013, 1014, 1015, 1016, 1017, 1018}) {
    On(id, [this] {
      style_.method = choice_.Style().method;
      choice_.Style() = style_;
      ++choice_.Style().layer.value;
      answers_.changed();
    });
  }
  On(own.order, [this] {
    choice_.isReversed = 1 - choice_.isReversed;
    Refresh();
  });
  On(1002, [this] {
    int place = PlaceOf(choice_.listed);
    if (ChangeOrder(*choice_.group, place)) Refresh();
  });
  On(1007, [this] {
    const int place = PlaceOf(choice_.listed);
    if (place < 0 || !DeletePart(*choice_.group, place, {.hintLayer = choice_.hintLayer})) return;
    const std::vector<MasterPart>& parts = choice_.group->Parts();
    const auto next = std::min(static_cast<std::size_t>(place), parts.size() - 1);
    choice_.code = choice_.keepsPlace != 0 && !parts.empty() ? parts[next].code : "";
    Refresh();
    answers_.changed();
  });
}

PartWindow::~PartWindow() = default;

void PartWindow::On(int id, std::function<void()> act) { window_->On(id, std::move(act)); }

void PartWindow::Open(QPoint& place) { window_->OpenAt(place, true); }

void PartWindow::Refresh() {
  Read();
  window_->Refresh();
}

int PartWindow::PlaceOf(int shown) const {
  const auto count = static_cast<int>(choice_.group->Parts().size());
  if (shown < 0 || shown >= count) return -1;
  return choice_.isReversed != 0 ? count - 1 - shown : shown;
}

void PartWindow::Read() {
  const std::vector<MasterPart>& parts = choice_.group->Parts();
  choice_.listed = PlaceOf(static_cast<int>(std::ranges::find(parts, choice_.code, &MasterPart::code) - parts.begin()));
  groupName_ = choice_.group->Name();
  style_ = choice_.Style();
  for (PartStyle::Own* const one : {&style_.colour, &style_.noteColour}) one->value = std::max(one->value, 1);
  for (PartStyle::Own* const one : {&style_.lineType, &style_.lineWidth}) one->value = std::max(one->value, 0);
  style_.layer.value = std::max(style_.layer.value - 1, 0);
}

void PartWindow::TakeListed() {
  const int place = PlaceOf(choice_.listed);
  if (place < 0) return;
  choice_.code = choice_.group->Parts()[static_cast<std::size_t>(place)].code;
  answers_.changed();
}
