// 円: a circle by its centre and a point on it, several circles around one centre, or a circle through three points.
// Its radius may be fixed.
#include "lib/shared/draw_command.h"

namespace {

enum Part { MODE = 1, RADIUS_FIXED, RADIUS };
enum Mode { CIRCLE, CONCENTRIC, THREE_POINTS };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "円,同心円,３点円"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, RADIUS_FIXED, "半径"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, RADIUS, "", {0, 2, 10, 1}, "CIRC_R", "半径の入力"_sj, kPositiveNumber},
};

constexpr MenuRow kMenu[] = {
    {25, "円"_sj, MODE, CIRCLE},           {26, "同心円"_sj, MODE, CONCENTRIC},
    {27, "３点円"_sj, MODE, THREE_POINTS}, kSeparator,
    {22, "半径"_sj, RADIUS_FIXED},         kSeparator,
};

class CDrawCircle final : public DrawCommand {
 public:
  CDrawCircle() : DrawCommand("CIRC", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, mode_, MODE},
        {"半径フラグ"_sj, radius_.on},  // the same under two keys
        {"半径ボタン"_sj, "半径"_sj, radius_, "半径初期値"_sj},
    };
  }

  const char* Prompt() const override;
  bool FigureBegun() const override { return given_ > 0; }
  void DropFigure() override { given_ = 0; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;

  // The circle that a click at the cursor would draw; false when it would draw none.
  bool MakeFigure(DPOINT cursor, PX_ELEMENT& circle) const;
  void DrawCircle(const PX_ELEMENT& circle);
  bool ReachesPoints(double part) const;  // whether that part of the fixed radius spans the points to pass

  int mode_ = CIRCLE;
  FixedValue radius_{.check = RADIUS_FIXED, .edit = RADIUS};

  int given_ = 0;       // points
  DPOINT points_[2]{};  // the centre, or two points on the circle
};

const char* CDrawCircle::Prompt() const {
  if (mode_ != THREE_POINTS) {
    return given_ == 0 ? "中心の位置を指定して下さい。(ESC=取消)"_sj
                       : "通過点の位置を指定して下さい。(ESC=中心点指示)"_sj;
  }
  if (given_ == 0) return "1つ目の点を指定して下さい。(ESC=取消)"_sj;
  if (given_ == 1) return "2つ目の点を指定して下さい。(ESC=1点目指示)"_sj;
  return radius_.on ? "作画方向を指定して下さい。(ESC=1点目指示)"_sj
                    : "通過点の位置を指定して下さい。(ESC=1点目指示)"_sj;
}

void CDrawCircle::OnPointEvent(DPOINT cursor) {
  const bool isLast = mode_ == THREE_POINTS ? given_ == 2 : given_ == 1 || radius_.on;
  PX_ELEMENT circle{};
  if (isLast) {
    if (!MakeFigure(cursor, circle)) return;
    if (given_ == 0) points_[0] = cursor;
    DrawCircle(circle);
    return;
  }
  // A second point must lie apart from the first, and within reach of a fixed radius.
  double gap = 0;
  if (given_ == 1 && (!KoCAL2DPP(points_[0], cursor, &gap) || (radius_.on && !MakeFigure(cursor, circle)))) return;
  points_[given_++] = cursor;
}

void CDrawCircle::DrawCircle(const PX_ELEMENT& circle) {
  if (!AppendFigure(circle)) return;
  if (mode_ == CONCENTRIC) {  // the next circles pass through clicked points
    Free(radius_);
    given_ = 1;
  } else {
    DropFigure();
  }
}

bool CDrawCircle::MakeFigure(DPOINT cursor, PX_ELEMENT& circle) const {
  double centre[2] = {points_[0].x, points_[0].y};
  double radius = radius_.value;
  if (mode_ != THREE_POINTS) {
    if (given_ == 0) {
      if (!radius_.on) return false;
      centre[0] = cursor.x;
      centre[1] = cursor.y;
    } else if (!radius_.on) {
      KoCAL2DPP(points_[0], cursor, &radius);
    }
  } else if (radius_.on) {
    if (given_ == 0 || !KoCAL2CTR(points_[0], given_ == 1 ? cursor : points_[1], radius_.value, cursor, centre))
      return false;
  } else if (given_ < 2 || !KoCAL2CTP(points_[0], points_[1], cursor, centre, &radius)) {
    return false;
  }
  circle = MakeCircle({centre[0], centre[1]}, radius);
  return radius > Tolerance();
}

int CDrawCircle::RubberBandProc(DPOINT cursor) {
  if (mode_ == THREE_POINTS) {
    for (int i = 0; i < given_; ++i) AddRubberElement(MakePoint(points_[i]));
  }
  PX_ELEMENT circle{};
  if (MakeFigure(cursor, circle)) return ShowRubberBand(circle);
  KoRUB_DSPALL(0);
  return given_ > 0;
}

// ---- the panel ----

void CDrawCircle::OnPanelEvent(int part, int before) {
  if (part == MODE && (before == THREE_POINTS) != (mode_ == THREE_POINTS)) DropFigure();
  if (radius_.on && !ReachesPoints(part == RADIUS ? 2 : 1)) {
    if (part == RADIUS) SetText(RADIUS, "");
    Free(radius_);
  }
  if (mode_ != THREE_POINTS && given_ == 1 && radius_.on) {  // the radius was all that lacked
    PX_ELEMENT circle{};
    if (MakeFigure(points_[0], circle)) DrawCircle(circle);
  }
}

bool CDrawCircle::ReachesPoints(double part) const {
  double gap = 0;
  if (mode_ == THREE_POINTS && given_ == 2) KoCAL2DPP(points_[0], points_[1], &gap);
  return part * radius_.value > gap + Tolerance();
}

const Command<CDrawCircle> kCommand("円"_sj);

}  // namespace
