#include "main/view/cursor_figure.h"

#include <QPainter>
#include <QWidget>

#include "main/system/system.h"

namespace {

CursorLook look;

}  // namespace

const CursorLook& CurrentCursorLook() { return look; }

void ReadCursorLook() {
  const CCadSystem& system = GetCadSystem();
  constexpr int kSystem = 2;
  look = {};
  if (system.window.MOUSE == kSystem) {
    look.shape = CursorShape::System;
    return;
  }
  const bool isCross = system.window.MOUSE == 1;
  const int bits = isCross ? system.config.CURSOR01TYPE : system.config.CURSOR00TYPE;
  look.shape = isCross ? CursorShape::Cross : CursorShape::CrossHair;
  look.dotted = !isCross && (bits & 1) != 0;
  look.pickBox = system.setup.bCurSorAreaDsp == 0 ? PickBox::None : (bits & 2) != 0 ? PickBox::Circle : PickBox::Square;
}

void ChangeCursorLook(std::intptr_t what, int value) {
  constexpr int kLargest = 1000;
  switch (what) {
    case 1: look.shape = static_cast<CursorShape>(std::clamp(value, -1, 1)); break;
    case 2: look.dotted = value != 0; break;
    case 3: look.pickBox = static_cast<PickBox>(std::clamp(value, 0, 2)); break;
    case 4: look.size = std::clamp(value, 0, kLargest); break;
  }
}

CCadCursor::CCadCursor(QWidget& window) : window_(window) {}

void CCadCursor::MoveTo(QPointF position) {
  if (look.shape == CursorShape::System || position_ == position.toPoint()) return;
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
  const int arm = 3 * look.size;
  const QRect box(position_->x() - look.size - 1, position_->y() - look.size - 1, 2 * look.size + 3, 2 * look.size + 3);
  const bool whole = look.shape == CursorShape::CrossHair;
  const QRect across(whole ? 0 : position_->x() - arm, position_->y(), whole ? window_.width() : 2 * arm + 1, 1);
  const QRect upright(position_->x(), whole ? 0 : position_->y() - arm, 1, whole ? window_.height() : 2 * arm + 1);
  return QRegion(box) + across + upright;
}

void CCadCursor::Paint(QPainter& painter) const {
  if (!position_) return;
  const int x = position_->x();
  const int y = position_->y();
  const int arm = 3 * look.size;
  const bool whole = look.shape == CursorShape::CrossHair;
  painter.save();
  painter.setCompositionMode(QPainter::CompositionMode_Difference);  // seen on every colour
  QPen pen(Qt::white, 0);
  if (whole && look.dotted) pen.setDashPattern({3, 3});
  painter.setPen(pen);
  painter.drawLine(whole ? 0 : x - arm, y, whole ? window_.width() : x + arm, y);
  painter.drawLine(x, whole ? 0 : y - arm, x, whole ? window_.height() : y + arm);
  painter.setPen(QPen(Qt::white, 0));
  painter.setBrush(Qt::NoBrush);
  const QRect box(x - look.size, y - look.size, 2 * look.size, 2 * look.size);
  if (look.pickBox == PickBox::Square) painter.drawRect(box);
  if (look.pickBox == PickBox::Circle) painter.drawEllipse(box);
  painter.restore();
}
