// Which part of its drawing a window shows: between drawing points and pixels, and the operations that move the view.
#include <QCursor>

#include "lib/curves/boxes.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/key_cursor.h"
#include "main/view/view_commands.h"
#include "main/window/cad_frame.h"
#include "main/window/main_frame.h"
#include "main/window/window.h"

namespace {

// Where no scroll bars are, the buttons at the edges need room, and the view moves in longer steps.
bool HasScrollBars() { return GetCadSystem().setup.bScTestBtn == 0; }
int SheetMargin() { return HasScrollBars() ? 20 : 60; }     // pixels, both sides together
double PanStep() { return HasScrollBars() ? 0.05 : 0.15; }  // of the window

constexpr double kZoomStep = 2;
constexpr double kLowestScale = 1e-9;  // times the drawing's own scale
constexpr double kHighestScale = 1e9;

double ClampedScale(const PDBINFO& document, double scale) {
  const double drawingScale =
      document.Db() == nullptr || document.Db()->info->scale <= 0 ? 1 : document.Db()->info->scale;
  return std::clamp(scale, drawingScale * kLowestScale, drawingScale * kHighestScale);
}

// Every change of a view goes through here: the one before can be called back, and a rubber band follows.
template <class Change>
void ChangeView(CCadwinView& view, Change change) {
  UpdateTempDraw(&view, 1);
  PDBINFO& document = view.document;
  document.previousViews[static_cast<std::size_t>(document.spaceMode)] = document.View();
  const double scale = document.View().scale;
  change(document.View());
  if (document.View().scale != scale) FrameOf(&view)->CentreScrollBars();
  view.update();
  PostEvent(PEV_RUBBER);
}

// What the cursor points at comes to the middle, and `closer` times as large.
void PutInMiddle(CCadwinView& view, double closer) {
  DPOINT cursor{};
  GetCursorWorldPoint(cursor);
  ChangeView(view, [&](VIEWSTATE& state) {
    state = {-cursor.x, -cursor.y, ClampedScale(view.document, state.scale * closer)};
  });
}

int Zoom(bool moveCursor, double factor, bool closer) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return 0;
  const double step = factor > 0 && factor <= 9 ? factor * kZoomStep : kZoomStep;
  const QPointF centre = view->Centre();
  PutInMiddle(*view, closer ? step : 1 / step);
  if (moveCursor && !IsKeyCursorActive()) {
    SetCursorPosition(view, centre);
    QCursor::setPos(view->mapToGlobal(centre.toPoint()));
  }
  return 1;
}

}  // namespace

// ---- between drawing points and pixels ----

QPointF ToPixel(const CCadwinView* view, DPOINT point) {
  const VIEWSTATE& state = view->document.View();
  const QPointF centre = view->Centre();
  return {centre.x() + (point.x + state.originX) * state.scale, centre.y() - (point.y + state.originY) * state.scale};
}

DPOINT ToWorld(const CCadwinView* view, QPointF pixel) {
  const VIEWSTATE& state = view->document.View();
  const QPointF centre = view->Centre();
  return {(pixel.x() - centre.x()) / state.scale - state.originX,
          -state.originY - (pixel.y() - centre.y()) / state.scale, 0};
}

double GetCadWndUnitsPerPixel() {
  CCadwinView* const view = GetCurrentCadWnd();
  return view == nullptr ? 1 : 1 / view->document.View().scale;
}

double GetCadWndFitRatio(const CCadwinView* view) {
  constexpr double kMargin = 34;  // pixels, both sides together
  if (view == nullptr) view = GetCurrentCadWnd();
  if (view == nullptr || std::min(view->width(), view->height()) < kMargin + 1) return 1;
  return 1 - kMargin / std::min(view->width(), view->height());
}

int GetCadWndViewArea(const CCadwinView* view, DRECT& area) {
  area = {};
  if (view == nullptr) view = GetCurrentCadWnd();
  if (view == nullptr) return 0;
  const DPOINT upperLeft = ToWorld(view, {0, 0});
  const DPOINT lowerRight = ToWorld(view, QPointF(view->width(), view->height()));
  area = {upperLeft.x, upperLeft.y, lowerRight.x, lowerRight.y};
  return 1;
}

int GetCursorWorldPoint(DPOINT& point) {
  const CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return 0;
  const DPOINT cursor = IsKeyCursorActive() ? KeyCursorPoint() : ToWorld(view, view->mouse);
  point.x = cursor.x;
  point.y = cursor.y;
  return 1;
}

void SetCursorPosition(CCadwinView* view, QPointF pixel) {
  if (view != nullptr) view->mouse = pixel;
}

// ---- moving the view ----

VIEWSTATE ViewOfSheet(const CCadwinView& view) {
  const PX_DBHEAD& info = *view.document.Db()->info;
  const bool hasSheet = info.drawingWidth > 0 && info.drawingHeight > 0;
  const double seenScale = SeenScale(*view.document.Db(), view.document.spaceMode);
  const double width = hasSheet ? info.drawingWidth / seenScale : 1;
  const double height = hasSheet ? info.drawingHeight / seenScale : 1;
  const double fitting = std::min((view.width() - SheetMargin()) / width, (view.height() - SheetMargin()) / height);
  return {.originX = info.originAtCorner != 0 ? -width / 2 : 0,
          .originY = info.originAtCorner != 0 ? -height / 2 : 0,
          .scale = ClampedScale(view.document, fitting)};
}

int ZoomActiveWndToSheet() {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr || view->document.Db() == nullptr) return 0;
  ChangeView(*view, [&](VIEWSTATE& state) { state = view->sheetView = ViewOfSheet(*view); });
  return 1;
}

int ZoomActiveViewToRect(const DRECT& corners) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return 0;
  // What has no size is shown with that of the sheet around it.
  const PX_DBHEAD& info = *view->document.Db()->info;
  const double width = std::abs(corners.right - corners.left);
  const double height = std::abs(corners.top - corners.bottom);
  const double x = (corners.left + corners.right) / 2;
  const double y = (corners.top + corners.bottom) / 2;
  const double halfWidth = (width > 0 ? width : info.drawingWidth) / 2;
  const double halfHeight = (height > 0 ? height : info.drawingHeight) / 2;
  ChangeView(*view, [&](VIEWSTATE& state) {
    state = ViewOfArea({x - halfWidth, y + halfHeight, x + halfWidth, y - halfHeight}, view->size());
    state.scale = ClampedScale(view->document, state.scale * GetCadWndFitRatio(view));
  });
  return 1;
}

int CentreActiveView(DPOINT point) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return 0;
  ChangeView(*view, [&](VIEWSTATE& state) {
    state.originX = -point.x;
    state.originY = -point.y;
  });
  return 1;
}

int ZoomOutActiveView(bool moveCursor, double factor) { return Zoom(moveCursor, factor, true); }

int ZoomInActiveView(bool moveCursor, double factor) { return Zoom(moveCursor, factor, false); }

int PanCadWndStep(CCadwinView* view, Scroll direction) {
  if (view == nullptr) return 0;
  const double dx = view->width() * PanStep();
  const double dy = view->height() * PanStep();
  switch (direction) {
    case Scroll::Up: PanCadWndByPixels(view, {0, dy}); break;
    case Scroll::Down: PanCadWndByPixels(view, {0, -dy}); break;
    case Scroll::Left: PanCadWndByPixels(view, {dx, 0}); break;
    case Scroll::Right: PanCadWndByPixels(view, {-dx, 0}); break;
  }
  return 1;
}

void PanCadWndByPixels(CCadwinView* view, QPointF way) {
  const QPoint whole = way.toPoint();  // so that the kept picture can move along
  ChangeView(*view, [&](VIEWSTATE& state) {
    state.originX += whole.x() / state.scale;
    state.originY -= whole.y() / state.scale;
  });
}

void ShowPreviousView() {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  const VIEWSTATE previous = view->document.previousViews[static_cast<std::size_t>(view->document.spaceMode)];
  if (previous != VIEWSTATE{}) ChangeView(*view, [&](VIEWSTATE& state) { state = previous; });  // which keeps this one
}

void ShowAllElements() {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  DRECT all = geometry::kNoBox;
  const PX_DB* const db = view->document.Db();
  for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, db); node != nullptr;
       node = PXioReadElement(node, 1, nullptr, db)) {
    DRECT one;
    if (PXioCalcElemRect(&one, node, db) != 0) all = geometry::Around(all, one);
  }
  if (all.left <= all.right) ZoomActiveViewToRect(all);
}
