#include "main/view/key_cursor.h"

#include <QPainter>
#include <QTimer>

#include "lib/curves/element_figure.h"
#include "main/panels/panels.h"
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

bool IsKeyCursorActive() { return IsKeyCursorMode() && !IsServiceRunning(); }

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
  view->MoveCursorTo(ToPixel(view, Cursor().point));  // the mouse goes on from there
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
  ShowCursorPlace(point);
  PostEvent(PEV_MOUSEMOVE);
}

void MoveKeyCursor(Towards direction, double distance) {
  EnterKeyCursorMode();
  SetKeyCursorPoint(Moved(Cursor().point, direction, distance == 0 ? Cursor().step : distance));
}

void SetKeyCursorStep(double distance) {
  if (distance > 0) Cursor().step = distance;
}

namespace {

// Where the elements of a drawing cross a line, the crossing next to its start.
class NextCrossing {
 public:
  NextCrossing(PX_DB* drawing, int space, const PX_ELEMENT& way) : drawing_(drawing), space_(space), way_(way) {}

  void Look(PX_NODE* node, const PX_ELEMENT& element) {
    if (geometry::HasFigure(element.type) &&
        PXioChkFindElement(element.page, element.layer, element.paperSpace, space_, drawing_) != 0) {
      for (const geometry::ElementCrossing& crossing :
           geometry::CrossElements(way_, geometry::ElementFigure(element))) {
        constexpr double kHere = 1e-9;  // of the whole way: the crossing that the cursor stands on
        if (!crossing.IsOnBoth() || crossing.places[0] <= kHere || crossing.places[0] >= nearest_) continue;
        nearest_ = crossing.places[0];
        point_ = crossing.point;
      }
    }
    if (!HasMembers(element.type)) return;
    PX_ELEMENT member;
    for (PX_NODE* each = PXioReadNextMember2(node, nullptr, &member, drawing_); each != nullptr;
         each = PXioReadNextMember2(node, each, &member, drawing_)) {
      Look(each, member);
    }
  }
  std::optional<DPOINT> Found() const { return point_; }

 private:
  PX_DB* drawing_;
  int space_;
  geometry::ElementFigure way_;
  double nearest_ = HUGE_VAL;
  std::optional<DPOINT> point_;
};

}  // namespace

bool KeyCursorJump(Towards direction) {
  PX_DB* const drawing = GetCurrentCadDb();
  DPOINT cursor{};
  if (drawing == nullptr || GetCursorWorldPoint(cursor) == 0) return false;
  const bool across = direction == Towards::Left || direction == Towards::Right;
  PX_ELEMENT way{};
  way.type = PX_TYPE_LINE;
  way.line = {cursor, Moved(cursor, direction, across ? drawing->info->drawingWidth : drawing->info->drawingHeight)};
  NextCrossing next(drawing, CadWndInfo(GetCurrentCadWnd())->spaceMode == 1 ? 1 : 0, way);
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, drawing); node != nullptr;
       node = PXioReadElement(node, 1, &element, drawing)) {
    next.Look(node, element);
  }
  if (!next.Found()) return false;
  SetKeyCursorPoint(*next.Found());
  return true;
}

void PaintKeyCursor(const CCadwinView* view, QPainter& painter) {
  if (!IsKeyCursorActive() || Cursor().isDark || view != GetCurrentCadWnd()) return;
  const QPointF exact = ToPixel(view, Cursor().point);
  if (!QRectF(view->rect()).adjusted(-kArm, -kArm, kArm, kArm).contains(exact)) return;  // it may be far away
  const QPoint place = exact.toPoint();
  painter.setPen(GetDrawBkColor() == 0xFFFFFF ? Qt::black : Qt::white);
  painter.drawLine(place - QPoint(kArm, 0), place + QPoint(kArm, 0));
  painter.drawLine(place - QPoint(0, kArm), place + QPoint(0, kArm));
}
