#include "main/view/cad_view.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QPainter>

#include "main/panels/panels.h"
#include "main/server/link_data.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/grid.h"
#include "main/view/key_cursor.h"
#include "main/view/side_views.h"
#include "main/view/tiles.h"
#include "main/view/view_commands.h"
#include "main/window/cad_frame.h"
#include "main/window/main_frame.h"
#include "main/window/selection_lock.h"
#include "platform/canvas.h"

namespace {

constexpr double kWheelStep = 0.7;
enum ScrollBarMode { kAtRest = 1, kAlwaysShown = 2 };  // when the buttons along the edges are there
constexpr int kZoomingTime = 60;                       // milliseconds between two steps of a wheel that turns
constexpr int kRestingTime = 100;                      // milliseconds until the buttons of an edge appear

struct ScrollCommand {
  int id;
  Scroll direction;
};

constexpr ScrollCommand kScrollCommands[] = {
    {1000, Scroll::Up}, {1001, Scroll::Down}, {1002, Scroll::Left}, {1003, Scroll::Right},
    {1020, Scroll::Up}, {1021, Scroll::Down}, {1022, Scroll::Left}, {1023, Scroll::Right},
};

// So far must the mouse move with a button held before it means more than a click.
bool IsDragged(QPointF from, QPointF to) {
  constexpr double kFar = 10;
  return std::max(std::abs(to.x() - from.x()), std::abs(to.y() - from.y())) > kFar;
}

// Left and right button held, a way to one side, and the left one let go: four commands, and four more with Ctrl.
std::size_t GestureOf(QPointF from, QPointF to) {
  const bool isUp = to.y() < from.y();
  if (to.x() < from.x()) return isUp ? 3 : 2;
  return isUp ? 0 : 1;
}

void RunMouseGestureCommand(CCadwinView& view, std::size_t direction, bool withCtrl) {
  constexpr int kFirstOfWindow = 1200;
  constexpr int kZoomToWindow = 1210;
  const int id = GetCadSystem().config.MOUSEMOVECMD[direction + (withCtrl ? 4 : 0)];
  if (id == kZoomToWindow) return ZoomOnce();
  platform::Post(id >= kFirstOfWindow ? GetMainFrameWnd() : view.Id(), {WM_COMMAND, id});
}

}  // namespace

CCadwinView::CCadwinView(PDBINFO drawing)
    : document(std::move(drawing)), picture_(*this), cursor_(*this), edgeButtons_(*this) {
  if (GetCadSystem().config.ScrollBarMode == kAlwaysShown) edgeButtons_.Show(kAllEdges);
  setMouseTracking(true);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMinimumSize(100, 80);
}

CCadwinView::~CCadwinView() = default;

// ---- commands ----

std::intptr_t CCadwinView::OnMessage(const platform::Message& message) {
  if (message.id != WM_COMMAND) return 0;
  const int id = static_cast<int>(message.wParam & 0xFFFF);
  const auto scroll = std::ranges::find(kScrollCommands, id, &ScrollCommand::id);
  if (scroll != std::end(kScrollCommands)) return PanCadWndStep(this, scroll->direction);
  // Each edge of the window has its own three.
  switch (id) {
    case 1004:
    case 1007:
    case 1010:
    case 1013: mouse = Centre(); return ZoomOutActiveView(false, kWheelStep);
    case 1005:
    case 1008:
    case 1011:
    case 1014: mouse = Centre(); return ZoomInActiveView(false, kWheelStep);
    case 1006:
    case 1009:
    case 1012:
    case 1015: return ZoomActiveWndToSheet();
    default: return 0;
  }
}

// ---- painting ----

void CCadwinView::OutdatePicture() {
  picture_.Outdate();
  if (tiles_ != nullptr) tiles_->Outdate();
  update();
}

void CCadwinView::OutdatePicture(std::span<const DRECT> areas) {
  for (const DRECT& area : areas) picture_.Outdate(area);
  if (tiles_ != nullptr) tiles_->Outdate();
  update();
}

void CCadwinView::AddToPicture(PX_NODE* element, int colour) {
  picture_.AddElement(element, colour);
  if (tiles_ != nullptr) tiles_->Outdate();
  update();
}

void CCadwinView::paintEvent(QPaintEvent* /*event*/) {
  QPainter painter(this);
  if (tiles_ != nullptr) return tiles_->Paint(painter);
  if (!picture_.Paint(painter) && (!sharpening_.isActive() || sharpened_ != document.View())) {
    sharpened_ = document.View();
    sharpening_.start(kZoomingTime, this);
  }
  {
    platform::Canvas canvas(painter);
    PaintTempDisplay(this, canvas);
  }
  cursor_.Paint(painter);
  PaintKeyCursor(this, painter);
  if (this == GetCurrentCadWnd()) UpdateSideViews();
}

void CCadwinView::ToggleTiles() {
  tiles_ = tiles_ == nullptr ? std::make_unique<DrawingTiles>(*this) : nullptr;
  FrameOf(this)->ShowScrollBars(tiles_ == nullptr);
  edgeButtons_.Show(tiles_ == nullptr && GetCadSystem().config.ScrollBarMode == kAlwaysShown ? kAllEdges : kNoEdge);
  cursor_.Hide();
  ShowCursor();
  UpdateTempDraw(this, 1);
  PostEvent(PEV_RUBBER);
  update();
}

void CCadwinView::timerEvent(QTimerEvent* event) {
  if (event->timerId() == resting_.timerId()) return Rest();
  sharpening_.stop();
  picture_.Draw();
  update();
}

void CCadwinView::resizeEvent(QResizeEvent* /*event*/) {
  // The window goes on showing the same width of the drawing, or the whole sheet.
  const double ratio = fittedWidth_ > 0 ? static_cast<double>(width()) / fittedWidth_ : 1;
  const VIEWSTATE sheetBefore = std::exchange(sheetView, ViewOfSheet(*this));
  for (VIEWSTATE& view : std::span(document.views).first(2)) {
    if (view == VIEWSTATE{}) continue;  // not seen yet
    view == sheetBefore ? void(view = sheetView) : void(view.scale *= ratio);
  }
  fittedWidth_ = width();
  edgeButtons_.LayOut();
  if (tiles_ != nullptr) tiles_->Resize();
  OutdatePicture();
}

void RepaintDrawing(CCadwinView* view) {
  if (view != nullptr) view->OutdatePicture();
  OutdateSideViews();
}

void RepaintAreas(CCadwinView* view, std::span<const DRECT> areas) {
  if (view != nullptr) view->OutdatePicture(areas);
  OutdateSideViews();
}

void PaintElementInView(CCadwinView* view, PX_NODE* element, int colour) {
  if (view != nullptr && element != nullptr) view->AddToPicture(element, colour);
  OutdateSideViews();
}

void UpdateOverlay(CCadwinView* view) {
  if (view != nullptr) view->update();
}

// ---- the mouse ----

void CCadwinView::ShowCursor() {
  const bool isCurrent = this == GetCurrentCadWnd();
  const bool isFigure =
      isCurrent && cursor_.Shape() != CursorShape::System && !IsKeyCursorActive() && tiles_ == nullptr;
  const bool isHand = GetCadSystem().config.CURSOR02TYPE == 1;
  if (IsKeyCursorActive()) cursor_.Hide();
  if (isFigure && !panStep_) {
    setCursor(Qt::BlankCursor);
  } else {
    setCursor(isHand && isCurrent ? Qt::OpenHandCursor : Qt::ArrowCursor);
  }
}

void CCadwinView::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::MiddleButton) {
    panStep_ = event->position();
    ShowCursor();
    return;
  }
  const bool closedMenu = CloseRightPopupMenu() == 1;
  if (tiles_ != nullptr) return tiles_->Press(event->button(), event->position());
  if (event->button() == Qt::LeftButton && MaySelectIn(this)) leftPress_ = event->position();
  if (event->button() == Qt::RightButton && !closedMenu) rightPress_ = event->position();
}

void GiveFocusToView() {
  if (CCadwinView* const view = GetCurrentCadWnd()) view->setFocus();
}

void CCadwinView::mouseMoveEvent(QMouseEvent* event) {
  const QPointF position = event->position();
  wheelPlace_.reset();
  if (panStep_) {
    const QPoint way = (position - *panStep_).toPoint();
    *panStep_ += way;
    cursor_.Hide();
    PanCadWndByPixels(this, way);
    return;
  }
  if (GetCadSystem().config.ScrollBarMode == kAtRest && tiles_ == nullptr) resting_.start(kRestingTime, this);
  if (leftPress_ && (event->buttons() & Qt::RightButton) != 0) {
    if (IsDragged(*leftPress_, position)) gesture_ = GestureOf(*leftPress_, position);
    if (gesture_) rightPress_.reset();
    return;
  }
  if (rightPress_ && IsDragged(*rightPress_, position)) {
    rightPress_.reset();
    ShowRightClickMenu(this, position, true);
    return;
  }
  ShowCursor();
  if (this == GetCurrentCadWnd() && MaySelectIn(this)) MoveCursorTo(position);
}

void CCadwinView::MoveCursorTo(QPointF position, double underMagnification) {
  magnification = underMagnification;
  mouse = tiles_ != nullptr ? tiles_->InView(position) : position;
  if (IsKeyCursorActive()) return;
  if (tiles_ == nullptr) cursor_.MoveTo(position);
  ShowCursorPlace(ToWorld(this, mouse));
  PostEvent(PEV_MOUSEMOVE);
}

// The mouse stands still: at an edge its buttons appear.
void CCadwinView::Rest() {
  resting_.stop();
  edgeButtons_.Show(edgeButtons_.EdgeAt(mapFromGlobal(QCursor::pos())));
}

void CCadwinView::mouseReleaseEvent(QMouseEvent* event) {
  switch (event->button()) {
    case Qt::MiddleButton:
      panStep_.reset();
      ShowCursor();
      break;
    case Qt::LeftButton:
      if (gesture_) {
        leftPress_.reset();
        RunMouseGestureCommand(*this, *std::exchange(gesture_, std::nullopt),
                               (event->modifiers() & Qt::ControlModifier) != 0);
      }
      if (leftPress_) Click(*std::exchange(leftPress_, std::nullopt));
      break;
    case Qt::RightButton:
      if (rightPress_) FinishRightClick(event->position());
      break;
    default: break;
  }
}

void CCadwinView::Click(QPointF pressed) {
  if (this != GetCurrentCadWnd() || !MaySelectIn(this)) return;
  if (document.referenceMode && IsPluginCmdRunning() && !GetCadSystem().commands.IsReadOnlyCmd(RunningCmdId())) return;
  if (!IsCmdBusy() && LinkClickAtPoint(this, ToWorld(this, pressed))) return;
  if (IsKeyCursorActive()) return;  // its own key clicks
  mouse = pressed;                  // where the button went down is what the user meant
  PostEvent(PEV_LDOWN);
}

void CCadwinView::FinishRightClick(QPointF position) {
  rightPress_.reset();
  if (IsCmdBusy() && (EventState().acceptMask & PEV_RBUTTON) != 0) {
    if (this != GetCurrentCadWnd() || !MaySelectIn(this)) return;
    mouse = position;
    PostEvent(PEV_RBUTTON);
  } else {
    ShowRightClickMenu(this, position, false);
  }
}

void CCadwinView::wheelEvent(QWheelEvent* event) {
  if (this != GetCurrentCadWnd()) return;
  wheel_ += event->angleDelta().y();
  if (std::abs(wheel_) < QWheelEvent::DefaultDeltasPerStep) return;  // a touch pad turns it little by little
  // A step brings the cursor to the middle. Those that were turned before it got there still name the old place.
  if (std::exchange(wheelPlace_, event->position()) != event->position()) {
    mouse = tiles_ != nullptr ? tiles_->InView(event->position()) : event->position();
  }
  const bool away = wheel_ > 0;
  const bool closer = away != (GetCadSystem().setup.iMouseWheelZoomType == 1);
  (closer ? ZoomOutActiveView : ZoomInActiveView)(tiles_ == nullptr, kWheelStep);
  wheel_ = 0;
}

void CCadwinView::leaveEvent(QEvent* /*event*/) {
  cursor_.Hide();
  HideSnapTip();
  if (GetCadSystem().config.ScrollBarMode == kAtRest) edgeButtons_.Show(kNoEdge);
}

void CCadwinView::focusInEvent(QFocusEvent* event) {
  QWidget::focusInEvent(event);
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) {
    if (view != this) view->cursor_.Hide();
  }
}
