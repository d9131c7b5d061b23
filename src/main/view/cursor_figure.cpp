#include "main/view/cursor_figure.h"

#include <QPainter>
#include <QWidget>

namespace {

constexpr int kPickBoxSize = 10;  // half a side, in pixels
constexpr int kArmLength = 3 * kPickBoxSize;

}  // namespace

CCadCursor::CCadCursor(QWidget& window) : window_(window) {}

void CCadCursor::MoveTo(QPointF position) {
  if (shape_ == CursorShape::System || position_ == position.toPoint()) return;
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
  const QRect box(position_->x() - kPickBoxSize - 1, position_->y() - kPickBoxSize - 1, 2 * kPickBoxSize + 3,
                  2 * kPickBoxSize + 3);
  const bool whole = shape_ == CursorShape::CrossHair;
  const QRect across(whole ? 0 : position_->x() - kArmLength, position_->y(),
                     whole ? window_.width() : 2 * kArmLength + 1, 1);
  const QRect upright(position_->x(), whole ? 0 : position_->y() - kArmLength, 1,
                      whole ? window_.height() : 2 * kArmLength + 1);
  return QRegion(box) + across + upright;
}

void CCadCursor::Paint(QPainter& painter) const {
  if (!position_) return;
  const int x = position_->x();
  const int y = position_->y();
  const bool whole = shape_ == CursorShape::CrossHair;
  painter.save();
  painter.setCompositionMode(QPainter::CompositionMode_Difference);  // seen on every colour
  QPen pen(Qt::white, 0);
  if (whole && dotted_) pen.setDashPattern({3, 3});
  painter.setPen(pen);
  painter.drawLine(whole ? 0 : x - kArmLength, y, whole ? window_.width() : x + kArmLength, y);
  painter.drawLine(x, whole ? 0 : y - kArmLength, x, whole ? window_.height() : y + kArmLength);
  painter.setPen(QPen(Qt::white, 0));
  painter.setBrush(Qt::NoBrush);
  const QRect box(x - kPickBoxSize, y - kPickBoxSize, 2 * kPickBoxSize, 2 * kPickBoxSize);
  if (pickBox_ == PickBox::Square) painter.drawRect(box);
  if (pickBox_ == PickBox::Circle) painter.drawEllipse(box);
  painter.restore();
}
