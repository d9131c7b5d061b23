#include "main/view/key_cursor.h"

#include <QPainter>
#include <QTimer>

#include "lib/curves/element_figures.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"

namespace {

constexpr int kArm = 4;  // pixels

struct KeyCursor {
  KeyCursor() {
    blinking.callOnTimeout([this] {
      isDark = !isDark;
      UpdateOverlay(GetCurrentCadWnd());
    });
  }

  QTimer blinking;  // runs while the mode is on
  bool isDark = false;
  DPOINT point{};
  double step = GetCadSystem().setup.CursorRate;
};

KeyCursor& Cursor() {
  static auto* const cursor = new KeyCursor;  // outlives the application, as its timer must
  return *cursor;
}

DPOINT Moved(DPOINT point, Towards direction, double distance) {
  switch (direction) {
    case Towards::Right: return {point.x + distance, point.y, point.z};
    case Towards::Left: return {point.x - distance, point.y, point.z};
    case Towards::Up: return {point.x, point.y + distance, point.z};
    case Towards::Down: return {point.x, point.y - distance, point.z};
  }
  return point;
}

}  // namespace

bool IsKeyCursorMode() { return Cursor().blinking.isActive(); }

DPOINT KeyCursorPoint() { return Cursor().point; }

void EnterKeyCursorMode() {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr || IsKeyCursorMode()) return;
  Cursor().point = ToWorld(view, view->mouse);
  Cursor().blinking.start(static_cast<int>(std::clamp(GetCadSystem().config.TIMESTEP, 50U, 1000U)));
  view->ShowCursor();
}

void LeaveKeyCursorMode() {
  if (!IsKeyCursorMode()) return;
  Cursor().blinking.stop();
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  view->mouse = ToPixel(view, Cursor().point);  // the mouse goes on from there
  QCursor::setPos(view->mapToGlobal(view->mouse.toPoint()));
  view->ShowCursor();
}

void ToggleKeyCursorMode() { IsKeyCursorMode() ? LeaveKeyCursorMode() : EnterKeyCursorMode(); }

void SetKeyCursorPoint(DPOINT point) {
  if (GetCurrentCadWnd() == nullptr) return;
  EnterKeyCursorMode();
  Cursor().point = point;
  Cursor().isDark = false;  // it is seen where it goes
  UpdateOverlay(GetCurrentCadWnd());
  PostEvent(PEV_MOUSEMOVE);
}

void MoveKeyCursor(Towards direction, double distance) {
  EnterKeyCursorMode();
  SetKeyCursorPoint(Moved(Cursor().point, direction, distance == 0 ? Cursor().step : distance));
}

void SetKeyCursorStep(double distance) {
  if (distance > 0) Cursor().step = distance;
}

void PaintKeyCursor(const CCadwinView* view, QPainter& painter) {
  if (!IsKeyCursorMode() || Cursor().isDark || view != GetCurrentCadWnd()) return;
  const QPoint place = ToPixel(view, Cursor().point).toPoint();
  painter.setPen(GetDrawBkColor() == 0xFFFFFF ? Qt::black : Qt::white);
  painter.drawLine(place - QPoint(kArm, 0), place + QPoint(kArm, 0));
  painter.drawLine(place - QPoint(0, kArm), place + QPoint(0, kArm));
}
