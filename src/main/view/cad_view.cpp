#include "main/view/cad_view.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QPainter>

#include "main/panels/panels.h"
#include "main/server/link_data.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/view_commands.h"
#include "main/window/main_frame.h"
#include "main/window/selection_lock.h"
#include "platform/canvas.h"

namespace {

constexpr double kWheelStep = 0.7;
constexpr double kRightDrag = 10;  // pixels until the right button opens its menu at once

struct ScrollCommand {
  int id;
  Scroll direction;
};

constexpr ScrollCommand kScrollCommands[] = {
    {1000, Scroll::Up}, {1001, Scroll::Down}, {1002, Scroll::Left}, {1003, Scroll::Right},
    {1020, Scroll::Up}, {1021, Scroll::Down}, {1022, Scroll::Left}, {1023, Scroll::Right},
};

}  // namespace

CCadwinView::CCadwinView(PDBINFO drawing) : document(std::move(drawing)), picture_(*this), cursor_(*this) {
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
  update();
}

void CCadwinView::OutdatePicture(const DRECT& area) {
  picture_.Outdate(area);
  update();
}

void CCadwinView::AddToPicture(PX_NODE* element, int colour) {
  picture_.AddElement(element, colour);
  update();
}

void CCadwinView::paintEvent(QPaintEvent* /*event*/) {
  QPainter painter(this);
  if (!picture_.Paint(painter)) sharpening_.start(0, this);  // as soon as nothing else waits
  {
    platform::Canvas canvas(painter);
    PaintTempDisplay(this, canvas);
  }
  cursor_.Paint(painter);
}

void CCadwinView::timerEvent(QTimerEvent* /*event*/) {
  sharpening_.stop();
  picture_.Draw();
  update();
}

void CCadwinView::resizeEvent(QResizeEvent* /*event*/) {
  // The window goes on showing the same width of the drawing.
  if (fittedWidth_ > 0) {
    const double ratio = static_cast<double>(width()) / fittedWidth_;
    document.views[0].scale *= ratio;
    document.views[1].scale *= ratio;
  }
  fittedWidth_ = width();
  OutdatePicture();
}

void RepaintDrawing(CCadwinView* view) {
  if (view != nullptr) view->OutdatePicture();
}

void RepaintArea(CCadwinView* view, const DRECT& area) {
  if (view != nullptr) view->OutdatePicture(area);
}

void PaintElementInView(CCadwinView* view, PX_NODE* element, int colour) {
  if (view != nullptr && element != nullptr) view->AddToPicture(element, colour);
}

void UpdateOverlay(CCadwinView* view) {
  if (view != nullptr) view->update();
}

// ---- the mouse ----

void CCadwinView::ShowSystemCursor() {
  const bool isFigure = this == GetCurrentCadWnd() && cursor_.Shape() != CursorShape::System;
  const bool isHand = GetCadSystem().config.CURSOR02TYPE == 1;
  if (isFigure && !panStep_) {
    setCursor(Qt::BlankCursor);
  } else {
    setCursor(isHand && this == GetCurrentCadWnd() ? Qt::OpenHandCursor : Qt::ArrowCursor);
  }
}

void CCadwinView::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::MiddleButton) {
    panStep_ = event->position();
    ShowSystemCursor();
    return;
  }
  const bool closedMenu = CloseRightPopupMenu() == 1;
  if (event->button() == Qt::LeftButton && MaySelectIn(this)) leftPress_ = event->position();
  if (event->button() == Qt::RightButton && !closedMenu) rightPress_ = event->position();
}

void GiveFocusToView() {
  if (CCadwinView* const view = GetCurrentCadWnd()) view->setFocus();
}

void CCadwinView::mouseMoveEvent(QMouseEvent* event) {
  const QPointF position = event->position();
  if (panStep_) {
    const QPoint way = (position - *panStep_).toPoint();
    *panStep_ += way;
    cursor_.Hide();
    PanCadWndByPixels(this, way);
    return;
  }
  if (rightPress_ && (position - *rightPress_).manhattanLength() > kRightDrag) {
    rightPress_.reset();
    ShowRightClickMenu(this, position, true);
    return;
  }
  ShowSystemCursor();
  if (this != GetCurrentCadWnd() || !MaySelectIn(this)) return;
  mouse = position;
  cursor_.MoveTo(position);
  ShowCursorPlace(ToWorld(this, position));
  PostEvent(PEV_MOUSEMOVE);
}

void CCadwinView::mouseReleaseEvent(QMouseEvent* event) {
  switch (event->button()) {
    case Qt::MiddleButton:
      panStep_.reset();
      ShowSystemCursor();
      break;
    case Qt::LeftButton:
      if (leftPress_) FinishLeftClick();
      break;
    case Qt::RightButton:
      if (rightPress_) FinishRightClick(event->position());
      break;
    default: break;
  }
}

void CCadwinView::FinishLeftClick() {
  const QPointF pressed = *leftPress_;
  leftPress_.reset();
  if (this != GetCurrentCadWnd() || !MaySelectIn(this)) return;
  if (document.referenceMode && IsPluginCmdRunning() && !GetCadSystem().commands.IsReadOnlyCmd(RunningCmdId())) return;
  if (!IsCmdBusy() && LinkClickAtPoint(this, ToWorld(this, pressed))) return;
  mouse = pressed;  // where the button went down is what the user meant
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
  mouse = event->position();
  if (wheel_ > 0) {
    ZoomOutActiveView(true, kWheelStep);
  } else {
    ZoomInActiveView(true, kWheelStep);
  }
  wheel_ = 0;
}

void CCadwinView::leaveEvent(QEvent* /*event*/) { cursor_.Hide(); }

void CCadwinView::focusInEvent(QFocusEvent* event) {
  QWidget::focusInEvent(event);
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) {
    if (view != this) view->cursor_.Hide();
  }
}
