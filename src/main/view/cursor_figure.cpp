#include "main/view/cursor_figure.h"

#include <QPainter>
#include <QWidget>

#include "main/system/system.h"

namespace {

constexpr int kPickBoxSize = 10;  // half a side, in pixels
constexpr int kArmLength = 3 * kPickBoxSize;

// How the two figures look: bits.
constexpr int kDotted = 1;
constexpr int kRoundBox = 2;

}  // namespace

CCadCursor::CCadCursor(QWidget& window) : window_(window) {}

CursorShape CCadCursor::Shape() const { return static_cast<CursorShape>(GetCadSystem().setup.iCursorShape); }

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
  const QRect box(position_->x() - kPickBoxSize - 1, position_->y() - kPickBoxSize - 1, 2 * kPickBoxSize + 3,
                  2 * kPickBoxSize + 3);
  const bool whole = Shape() == CursorShape::CrossHair;
  const QRect across(whole ? 0 : position_->x() - kArmLength, position_->y(),
                     whole ? window_.width() : 2 * kArmLength + 1, 1);
  const QRect upright(position_->x(), whole ? 0 : position_->y() - kArmLength, 1,
                      whole ? window_.height() : 2 * kArmLength + 1);
  return QRegion(box) + across + upright;
}

void CCadCursor::Paint(QPainter& painter) const {
  if (!position_ || Shape() == CursorShape::System) return;
  const int x = position_->x();
  const int y = position_->y();
  const bool whole = Shape() == CursorShape::CrossHair;
  painter.save();
  painter.setCompositionMode(QPainter::CompositionMode_Difference);  // seen on every colour
  QPen pen(Qt::white, 0);
  const ConfigData& config = GetCadSystem().config;
  const int look = whole ? config.CURSOR00TYPE : config.CURSOR01TYPE;
  if (whole && (look & kDotted) != 0) pen.setDashPattern({3, 3});
  painter.setPen(pen);
  painter.drawLine(whole ? 0 : x - kArmLength, y, whole ? window_.width() : x + kArmLength, y);
  painter.drawLine(x, whole ? 0 : y - kArmLength, x, whole ? window_.height() : y + kArmLength);
  painter.setPen(QPen(Qt::white, 0));
  painter.setBrush(Qt::NoBrush);
  const QRect box(x - kPickBoxSize, y - kPickBoxSize, 2 * kPickBoxSize, 2 * kPickBoxSize);
  if (GetCadSystem().setup.bCurSorAreaDsp != 0) {
    (look & kRoundBox) != 0 ? painter.drawEllipse(box) : painter.drawRect(box);
  }
  painter.restore();
}
