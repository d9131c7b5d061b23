// ラスター回転 turns a scanned sheet by quarters; ラスター補正 turns it until a line of it, which the user shows, runs
// level.
#include <numbers>

#include "app/cmdbase/raster/raster_command.h"

namespace {

constexpr double kQuarter = std::numbers::pi / 2;

// ---- ラスター回転 ----

enum Part { RIGHT = 1, LEFT, HALF };

constexpr PanelPart kPanel[] = {
    {PanelPart::PUSH, RIGHT, "右へ９０度"_sj, {1, 0, 14, 1}},
    {PanelPart::PUSH, LEFT, "左へ９０度"_sj, {1, 1, 14, 1}},
    {PanelPart::PUSH, HALF, "１８０度"_sj, {1, 2, 14, 1}},
};

class CRasterRot final : public RasterCommand {
 public:
  CRasterRot() : RasterCommand("ラスター回転設定"_sj, "回転処理を行うラスターを選択してください"_sj, kPanel) {}

 private:
  const char* WorkPrompt() const override { return "回転する方向を指定してください。(ESC=取消)"_sj; }
  Awaited WorkAwaits() const override { return {0}; }
  void OnPanelEvent(int part, int /*before*/) override {
    if (raster_ == nullptr) return;
    KoSetActiveCadWnd(view_);
    if (!IsHere()) return StartAgain();  // its drawing was closed
    Turn(part == RIGHT ? -kQuarter : part == LEFT ? kQuarter : 2 * kQuarter);
  }
};

const Command<CRasterRot> kTurn("ラスター回転"_sj);

// ---- ラスター補正 ----

class CRasterRotPos final : public RasterCommand {
 public:
  CRasterRotPos() : RasterCommand("ラスター補正"_sj, "補正を行うラスターを選択してください(ESC=終了)"_sj, {}) {}
  int RubberBandProc(DPOINT cursor) override { return start_ ? ShowRubberBand(MakeLine(*start_, cursor)) : 0; }

 private:
  const char* WorkPrompt() const override {
    return start_ ? "終点の位置を指定してください。"_sj : "始点の位置を指定してください。(ESC=取消)"_sj;
  }
  bool FigureBegun() const override { return start_.has_value(); }
  void DropFigure() override { start_.reset(); }
  void OnPointEvent(DPOINT point) override;

  std::optional<DPOINT> start_;
};

// From its left end to its right one, whichever was given first.
void CRasterRotPos::OnPointEvent(DPOINT point) {
  if (!IsHere()) return StartAgain();  // with the sheet of the drawing where the user is now
  if (!start_) {
    start_ = point;
    return;
  }
  const geometry::Vector way = geometry::From(*std::exchange(start_, std::nullopt), point);
  if (geometry::Length(way) <= Tolerance()) return;
  Turn(std::fabs(way.x) < Tolerance() ? -kQuarter : -std::atan(way.y / way.x));
}

const Command<CRasterRotPos> kStraighten("ラスター補正"_sj);

}  // namespace
