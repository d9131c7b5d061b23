#include "main/view/cad_view.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QPainter>

#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/view_commands.h"
#include "main/window/main_frame.h"
#include "main/window/selection_lock.h"
#include "platform/canvas.h"

namespace {

constexpr double kWheelStep = 0.7;
constexpr double kRightDrag = 10;  // pixels until the right button opens its menu at once
constexpr int kSheetColour = 1;

struct ScrollCommand {
  int id;
  Scroll direction;
};

constexpr ScrollCommand kScrollCommands[] = {
    {1000, Scroll::Up}, {1001, Scroll::Down}, {1002, Scroll::Left}, {1003, Scroll::Right},
    {1020, Scroll::Up}, {1021, Scroll::Down}, {1022, Scroll::Left}, {1023, Scroll::Right},
};

PX_DRAW_FRAME SheetFrame(const PX_DBHEAD& info) {
  const double left = info.originAtCorner != 0 ? 0 : -info.drawingWidth / 2;
  const double bottom = info.originAtCorner != 0 ? 0 : -info.drawingHeight / 2;
  return {1, {left, bottom + info.drawingHeight, left + info.drawingWidth, bottom}, kSheetColour};
}

}  // namespace

CCadwinView::CCadwinView(PDBINFO drawing) : document(std::move(drawing)), cursor_(*this) {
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

PX_DRAWPARAM DrawParamOf(const CCadwinView* view) {
  const LocalSettingsSetup& setup = GetCadSystem().setup;
  const PX_DBHEAD& info = *view->document.Db()->info;
  const VIEWSTATE& state = view->document.views[static_cast<std::size_t>(view->document.spaceMode)];
  PX_DRAWPARAM param{};
  param.clashMode = setup.bColorMode;
  param.background = GetDrawBkColor();
  param.widthMode = setup.bLineWidthSize;
  param.space = view->document.spaceMode == 1 ? 1 : 0;
  param.zoom = state.scale;
  param.drawingScale = info.scale;
  param.offsetX = state.originX;
  param.offsetY = state.originY;
  param.centreX = view->Centre().x();
  param.centreY = view->Centre().y();
  GetCadWndViewArea(view, param.visible);
  param.paper = SheetFrame(info);
  param.what = PX_DRAW_ALL;
  param.font = GetCadSystem().config.DSPDEFFONT.c_str();
  if (GetCadSystem().config.VCFNT == 0) param.texts = PX_TEXTS_OUTLINES;  // small ones read better so
  return param;
}

std::uint32_t GetDrawBkColor() {
  const int kind = GetCadSystem().setup.bBkColor;
  return kind == 0   ? 0x000000
         : kind == 1 ? 0xFFFFFF
                     : ParseColorText(GetCadSystem().config.SystemColor.COLOR_SYS_BK.Color);
}

void CCadwinView::DrawPicture() {
  QElapsedTimer timer;
  timer.start();
  surface_.Resize(width(), height(), devicePixelRatioF());
  surface_.Picture().fill(QColor::fromRgb(GetDrawBkColor()));
  const PX_DRAWPARAM param = DrawParamOf(this);
  platform::Canvas canvas(surface_.Picture());
  PXioDraw(document.Db(), &param, &canvas);
  pictureIsOld_ = false;
  WriteSystemLog(3, "%s%f(s)", "Drawing Time 描画ﾀｲﾑ "_sj, static_cast<double>(timer.nsecsElapsed()) / 1e9);
}

void CCadwinView::InvalidatePicture() {
  pictureIsOld_ = true;
  update();
}

void CCadwinView::AddToPicture(PX_NODE* element, int colour) {
  if (pictureIsOld_) return;  // the whole drawing follows
  PX_DRAWPARAM param = DrawParamOf(this);
  param.what = PX_DRAW_ELEMENT;
  param.element = element;
  param.paper.on = 0;
  param.colourMode = colour < 0 ? 0 : 1;
  param.overrideColour = colour;
  platform::Canvas canvas(surface_.Picture());
  PXioDraw(document.Db(), &param, &canvas);
  update();
}

void CCadwinView::paintEvent(QPaintEvent* /*event*/) {
  if (pictureIsOld_) DrawPicture();
  QPainter painter(this);
  painter.drawImage(0, 0, surface_.Picture());
  {
    platform::Canvas canvas(painter);
    PaintTempDisplay(this, canvas);
  }
  cursor_.Paint(painter);
}

void CCadwinView::resizeEvent(QResizeEvent* /*event*/) {
  // The window goes on showing the same width of the drawing.
  if (fittedWidth_ > 0) {
    const double ratio = static_cast<double>(width()) / fittedWidth_;
    document.views[0].scale *= ratio;
    document.views[1].scale *= ratio;
  }
  fittedWidth_ = width();
  InvalidatePicture();
}

void RepaintDrawing(CCadwinView* view) {
  if (view != nullptr) view->InvalidatePicture();
}

void PaintElementInView(CCadwinView* view, PX_NODE* element, int colour) {
  if (view != nullptr && element != nullptr) view->AddToPicture(element, colour);
}

void UpdateOverlay(CCadwinView* view) {
  if (view != nullptr) view->update();
}

// ---- the mouse ----

void CCadwinView::ShowSystemCursor() {
  if (panStep_) {
    setCursor(Qt::OpenHandCursor);
  } else if (this == GetCurrentCadWnd() && cursor_.Shape() != CursorShape::System) {
    setCursor(Qt::BlankCursor);  // the figure is the cursor
  } else {
    setCursor(Qt::ArrowCursor);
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

void CCadwinView::mouseMoveEvent(QMouseEvent* event) {
  const QPointF position = event->position();
  if (panStep_) {
    const QPointF way = position - *panStep_;
    panStep_ = position;
    cursor_.Hide();
    PanCadWndByPixels(this, way.x(), way.y());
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
  if (document.referenceMode && !GetCadSystem().commands.IsReadOnlyCmd(RunningCmdId())) return;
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
