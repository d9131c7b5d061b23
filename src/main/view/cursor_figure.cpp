#include "main/view/cursor_figure.h"

#include <QPainter>
#include <QWidget>

#include "main/system/system.h"

namespace {

enum class PickBox { None, Square, Circle };

struct Look {
  CursorShape shape;
  bool isDotted;
  PickBox box;
  int boxSize = 10;  // half a side, in pixels

  int Arm() const { return 3 * boxSize; }
};

std::optional<Look> ordered;  // by a command

Look LookOfSettings() {
  constexpr int kDotted = 1;
  constexpr int kRoundBox = 2;
  const ConfigData& config = GetCadSystem().config;
  const auto shape = static_cast<CursorShape>(GetCadSystem().setup.iCursorShape);
  const int bits = shape == CursorShape::CrossHair ? config.CURSOR00TYPE : config.CURSOR01TYPE;
  const PickBox box = (bits & kRoundBox) != 0 ? PickBox::Circle : PickBox::Square;
  return {shape, shape == CursorShape::CrossHair && (bits & kDotted) != 0,
          GetCadSystem().setup.bCurSorAreaDsp != 0 ? box : PickBox::None};
}

Look CurrentLook() { return ordered ? *ordered : LookOfSettings(); }

}  // namespace

void ChangeCursorLook(int what, int value) {
  Look look = CurrentLook();
  switch (what) {
    case 0: return ordered.reset();
    case 1: look.shape = value == 0 || value == 1 ? static_cast<CursorShape>(value) : CursorShape::System; break;
    case 2: look.isDotted = value != 0; break;
    case 3: look.box = value == 1 || value == 2 ? static_cast<PickBox>(value) : PickBox::None; break;
    case 4: look.boxSize = std::clamp(value, 1, 100); break;
    default: return;
  }
  ordered = look;
}

CCadCursor::CCadCursor(QWidget& window) : window_(window) {}

CursorShape CCadCursor::Shape() const { return CurrentLook().shape; }

void CCadCursor::MoveTo(QPointF position) {
  if (Shape() == CursorShape::System || position_ == position.toPoint()) return;
  const QRegion before = Covered();
  position_ = position.toPoint();
  window_.update(before + Covered());
}

void CCadCursor::Hide() {
  if (!position_) return;
  const QRegion before = Covered();
  position_.reset();
  window_.update(before);
}

QRegion CCadCursor::Covered() const {
  if (!position_) return {};
  const Look look = CurrentLook();
  const int half = look.boxSize;
  const int arm = look.Arm();
  const QRect box(position_->x() - half - 1, position_->y() - half - 1, 2 * half + 3, 2 * half + 3);
  const bool whole = look.shape == CursorShape::CrossHair;
  const QRect across(whole ? 0 : position_->x() - arm, position_->y(), whole ? window_.width() : 2 * arm + 1, 1);
  const QRect upright(position_->x(), whole ? 0 : position_->y() - arm, 1, whole ? window_.height() : 2 * arm + 1);
  return QRegion(box) + across + upright;
}

void CCadCursor::Paint(QPainter& painter) const {
  const Look look = CurrentLook();
  if (!position_ || look.shape == CursorShape::System) return;
  const int x = position_->x();
  const int y = position_->y();
  const int arm = look.Arm();
  const bool whole = look.shape == CursorShape::CrossHair;
  painter.save();
  painter.setCompositionMode(QPainter::CompositionMode_Difference);  // seen on every colour
  QPen pen(Qt::white, 0);
  if (look.isDotted) pen.setDashPattern({3, 3});
  painter.setPen(pen);
  painter.drawLine(whole ? 0 : x - arm, y, whole ? window_.width() : x + arm, y);
  painter.drawLine(x, whole ? 0 : y - arm, x, whole ? window_.height() : y + arm);
  painter.setPen(QPen(Qt::white, 0));
  painter.setBrush(Qt::NoBrush);
  const QRect box(x - look.boxSize, y - look.boxSize, 2 * look.boxSize, 2 * look.boxSize);
  if (look.box == PickBox::Square) painter.drawRect(box);
  if (look.box == PickBox::Circle) painter.drawEllipse(box);
  painter.restore();
}
