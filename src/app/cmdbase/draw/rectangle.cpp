// 矩形: a rectangle or a square, as four lines. It hangs on one of its corners, the middle of a side or its centre; the
// second point gives its size. Its lengths and its angle may be fixed; with both lengths one click draws it.
#include <cmath>

#include "lib/curves/curves.h"
#include "lib/shared/draw_command.h"

using namespace geometry;

namespace {

enum Part { SHAPE = 1, BASE, WIDTH_FIXED, WIDTH, HEIGHT_FIXED, HEIGHT, ANGLE_FIXED, ANGLE };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, SHAPE, "長方形,正方形"_sj, {0, 0, 16, 1}},
    {PanelPart::LIST, BASE, "左上,右上,左下,右下,左中,右中,上中,下中,中心"_sj, {8, 2, 8, 1}},
    {PanelPart::EDIT, WIDTH, "", {0, 3, 10, 1}, "LINE_LEN", "Ｘ長の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, WIDTH_FIXED, "Ｘ長"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 4, 10, 1}, "LINE_LEN", "Ｙ長の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, HEIGHT_FIXED, "Ｙ長"_sj, {10, 4, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 5, 10, 1}, "ANGLE", "角度の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 5, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {31, "長方形"_sj, SHAPE, 0},   {32, "正方形"_sj, SHAPE, 1},  kSeparator, {23, "Ｘ長"_sj, WIDTH_FIXED},
    {25, "Ｙ長"_sj, HEIGHT_FIXED}, {27, "角度"_sj, ANGLE_FIXED}, kSeparator,
};

// Where each base point lies along the sides: -1 left or below, 0 in the middle, 1 right or above.
constexpr struct {
  int x, y;
} kBases[] = {{-1, 1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 0}, {1, 0}, {0, 1}, {0, -1}, {0, 0}};

class CDrawRect final : public DrawCommand {
 public:
  CDrawRect() : DrawCommand("RECT", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, isSquare_, SHAPE},
        {"基点フラグ2"_sj, base_, BASE},
        {"Ｘ長フラグ"_sj, width_.on},  // the same under two keys, as below
        {"Ｘ長ボタン"_sj, "Ｘ長"_sj, width_, "Ｘ長初期値"_sj},
        {"Ｙ長フラグ"_sj, height_.on},
        {"Ｙ長ボタン"_sj, "Ｙ長"_sj, height_, "Ｙ長初期値"_sj},
        {"角度ボタン"_sj, "角度"_sj, angle_, "角度初期値"_sj},
    };
  }

  void OnPanelMade() override { OnPanelEvent(SHAPE, 0); }
  const char* Prompt() const override;
  bool FigureBegun() const override { return begun_; }
  void DropFigure() override { begun_ = false; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;

  bool SizeIsFixed() const { return width_.on && (isSquare_ || height_.on); }
  // The sides that a click at the cursor would draw; none where it would draw no rectangle.
  std::vector<PX_ELEMENT> MakeFigure(DPOINT cursor) const;

  int isSquare_ = 0;
  int base_ = 0;
  FixedValue width_{.check = WIDTH_FIXED, .edit = WIDTH};
  FixedValue height_{.check = HEIGHT_FIXED, .edit = HEIGHT};
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true};

  bool begun_ = false;
  DPOINT start_{};  // the base point
};

const char* CDrawRect::Prompt() const {
  if (!begun_) return "始点の位置を指定してください。(ESC=取消)"_sj;
  return SizeIsFixed() ? "作画方向を指定してください。(ESC=始点指示)"_sj
                       : "終点の位置を指定してください。(ESC=始点指示)"_sj;
}

void CDrawRect::OnPointEvent(DPOINT cursor) {
  const std::vector<PX_ELEMENT> sides = MakeFigure(cursor);
  if (!sides.empty()) {
    if (AppendFigure(sides)) DropFigure();
  } else if (!begun_) {
    start_ = cursor;
    begun_ = true;
  }
}

std::vector<PX_ELEMENT> CDrawRect::MakeFigure(DPOINT cursor) const {
  if (!begun_ && !SizeIsFixed()) return {};
  const DPOINT base = begun_ ? start_ : cursor;
  const Vector reach = Turned(From(base, cursor), -angle_.Or(0));
  const auto [placeX, placeY] = kBases[base_];
  const double width = width_.Or(std::abs(reach.x) * (placeX == 0 ? 2 : 1));
  const double height = isSquare_ ? width : height_.Or(std::abs(reach.y) * (placeY == 0 ? 2 : 1));
  if (width <= Tolerance() || height <= Tolerance()) return {};

  // Beside its base point it lies where its name says when one click draws it, else towards the cursor.
  const auto extent = [&](int place, double length, double towards) -> std::pair<double, double> {
    if (place == 0) return {-length / 2, length / 2};
    if (begun_) return {0, std::copysign(length, towards)};
    return place < 0 ? std::pair(0.0, length) : std::pair(-length, 0.0);
  };
  const auto [x1, x2] = extent(placeX, width, reach.x);
  const auto [y1, y2] = extent(placeY, height, reach.y);
  const Vector corners[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}};
  std::vector<PX_ELEMENT> sides;
  for (int i = 0; i < 4; ++i) {
    sides.push_back(MakeLine(Moved(base, Turned(corners[i], angle_.Or(0))),
                             Moved(base, Turned(corners[(i + 1) % 4], angle_.Or(0)))));
  }
  return sides;
}

int CDrawRect::RubberBandProc(DPOINT cursor) { return ShowRubberBand(MakeFigure(cursor)); }

void CDrawRect::OnPanelEvent(int part, int /*before*/) {
  if (part != SHAPE) return;
  if (isSquare_) Free(height_);
  for (const int id : {HEIGHT_FIXED, HEIGHT}) Enable(id, !isSquare_);
}

const Command<CDrawRect> kCommand("矩形"_sj);

}  // namespace
