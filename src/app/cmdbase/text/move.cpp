// 文字移動: chosen texts, also those in groups, go from a base point to one place after another. The first time they
// may be scaled and turned, and all may be put below each other.
#include "app/cmdbase/edit/steps.h"
#include "lib/shared/selection_panel.h"

namespace {

enum Part { SCALE_FIXED = 9, SCALE, ANGLE_FIXED, ANGLE, ALIGNS, SIDE };

constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, SCALE, "", {0, 0, 10, 1}, "SCALE", "倍率値"_sj, kPositiveNumber},
    {PanelPart::CHECK, SCALE_FIXED, "倍率"_sj, {10, 0, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 1, 10, 1}, "ANGLE", "角度値"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 1, 6, 1}},
    kStepParts[0],
    kStepParts[1],
    kStepParts[2],
    kStepParts[3],
    {PanelPart::CHECK, ALIGNS, "文字を整列する"_sj, {0, 6, 16, 1}},
    {PanelPart::RADIO, SIDE, "左寄せ, 中央,右寄せ"_sj, {0, 7, 16, 1}},
};

constexpr MenuRow kMenu[] = {{25, "移動量"_sj, DISTANCE_FIXED}, {27, "移動角"_sj, DIRECTION_FIXED}, kSeparator};

// Moves the chosen texts by the way from base_ to the target. MovedTo computes the result for both
// the rubber band and PutAt, so the two agree as long as the settings stay the same.
class CEditMoveText final : public StepCommand {
 public:
  CEditMoveText() : StepCommand("STRMOVE", kPanel, kMenu, kMovePrompts) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"倍率"_sj, "倍率値"_sj, scale_},
        {"角度"_sj, "角度値"_sj, angle_},
        {"移動量"_sj, "移動量値"_sj, steps_.distance},
        {"移動角"_sj, "移動角値"_sj, steps_.direction, "移動角初期値"_sj},
        {"枠検出モード"_sj, options_},
        {nullptr, aligns_, ALIGNS},
        {nullptr, side_, SIDE},
    };
  }
  // The step settings come first; texts are chosen only if that succeeds.
  bool Choose() override { return StepCommand::Choose() && ChooseTexts(options_); }
  void PutAt(DPOINT target) override;

  PX_ELEMENT MovedTo(DPOINT target, PX_ELEMENT element) const;

  int options_ = KO_SELECT_INSIDE;
  FixedValue scale_{.check = SCALE_FIXED, .edit = SCALE, .typed = 1};
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true};
  static inline int aligns_ = 0;  // both last as long as the program runs
  static inline int side_ = 0;    // 0 left, 1 centre, 2 right
};

// Works on its own copy of the element, so a preview leaves the drawing as it is.
PX_ELEMENT CEditMoveText::MovedTo(DPOINT target, PX_ELEMENT element) const {
  PX_TEXT& text = element.text;
  text.height *= scale_.Or(1);
  text.angle += angle_.Or(0);
  text.position.x += target.x - base_.x;
  text.position.y += target.y - base_.y;
  if (aligns_) {
    // Within a column the alignments run upper, middle, lower, so the row is kept while side_ sets
    // the column: 6 is lower centre and becomes 3 * 2 + 2 + 1 = 9, lower right. The alignments 10
    // and 11 have no row and count as middle.
    const int row = text.alignment <= 9 ? (text.alignment - 1) % 3 : 1;
    text.alignment = static_cast<std::uint8_t>(3 * side_ + row + 1);
    // Only x is shared by all; y keeps the distance that each text was moved.
    text.position.x = target.x;
  }
  return element;
}

void CEditMoveText::PutAt(DPOINT target) {
  Replacement change(true);
  for (PX_NODE* const text : chosen_) change.Put(text, MovedTo(target, Read(text)));
  // When nothing could be written, the base point and the settings stay for another try.
  if (!change.Commit()) return;
  // The texts now stand at the target, already scaled and turned. The next move has to start from
  // there, and the scale and the angle are freed so that they are not applied a second time.
  base_ = target;
  reached_ = {{target}};
  Free(scale_);
  Free(angle_);
}

int CEditMoveText::RubberBandProc(DPOINT cursor) {
  if (!FigureBegun()) return 0;
  // Limits the rubber band alone; PutAt moves all chosen texts.
  constexpr std::size_t kMost = 1000;  // so that the cursor stays quick
  const DPOINT target = Target(cursor);
  std::vector<PX_ELEMENT> moved;
  for (PX_NODE* const text : chosen_) {
    moved.push_back(MovedTo(target, Read(text)));
    if (moved.size() == kMost) break;
  }
  return ShowRubberBand(moved);
}

const Command<CEditMoveText> kCommand("文字移動"_sj);

}  // namespace
