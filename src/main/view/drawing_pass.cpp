// How a drawing, or a part of it, is drawn on any canvas: with what the user has set, and with the frames of its sheet.
#include "lib/records/sheet.h"
#include "main/server/pages.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/side_views.h"
#include "platform/canvas.h"

namespace {

// A frame that is shown has its colour in the settings; 0 is none.
PX_DRAW_FRAME Frame(const DRECT& rectangle, int colour) {
  return {colour > 0 && GetCadSystem().config.PAPERLINEDSPOFF == 0, rectangle, colour};
}

// What the paper's printer cannot reach; settings give it in millimetres, for sheets that lie and that stand.
DRECT WithoutMargins(DRECT sheet, double scale) {
  const PaperMarginEx& margins = GetCadSystem().setup.paper_margin;
  const bool lies = sheet.top - sheet.bottom < sheet.right - sheet.left;
  const double unit = 1 / (scale > 0 ? scale : 1);
  sheet.left += (lies ? margins.left : margins.left2) * unit;
  sheet.right -= (lies ? margins.right : margins.right2) * unit;
  sheet.top -= (lies ? margins.top : margins.top2) * unit;
  sheet.bottom += (lies ? margins.bottom : margins.bottom2) * unit;
  return sheet;
}

}  // namespace

std::uint32_t GetDrawBkColor() {
  const int kind = GetCadSystem().setup.bBkColor;
  return kind == 0   ? 0x000000
         : kind == 1 ? 0xFFFFFF
                     : ParseColorText(GetCadSystem().config.SystemColor.COLOR_SYS_BK.Color);
}

std::uint32_t VisibleColour(std::uint32_t colour) {
  const int mode = GetCadSystem().setup.bColorMode;
  if (colour != GetDrawBkColor() || mode == 0) return colour;
  if (mode == 2) return colour ^ 0xFFFFFF;
  std::uint32_t moved = 0;
  for (const int shift : {16, 8, 0}) {
    const std::uint32_t channel = colour >> shift & 0xFF;
    moved |= (channel <= 230 ? channel + 16 : channel - 16) << shift;
  }
  return moved;
}

VIEWSTATE ViewOfArea(const DRECT& area, QSizeF size) {
  const double width = std::abs(area.right - area.left);
  const double height = std::abs(area.top - area.bottom);
  const double scale =
      std::min(width > 0 ? size.width() / width : HUGE_VAL, height > 0 ? size.height() / height : HUGE_VAL);
  return {-(area.left + area.right) / 2, -(area.top + area.bottom) / 2, std::isfinite(scale) ? scale : 1};
}

DRECT AreaOfPlace(const PX_DRAWPARAM& pass, const QRectF& place) {
  const auto x = [&](double pixel) { return (pixel - pass.centreX) / pass.zoom - pass.offsetX; };
  const auto y = [&](double pixel) { return (pass.centreY - pixel) / pass.zoom - pass.offsetY; };
  return {x(place.left()), y(place.top()), x(place.right()), y(place.bottom())};
}

PX_DRAWPARAM DrawParamOf(const PX_DB& drawing, int spaceMode, const VIEWSTATE& view, const QRectF& place) {
  const CCadSystem& system = GetCadSystem();
  const PX_DBHEAD& info = *drawing.info;
  const double seenScale = SeenScale(drawing, spaceMode);
  PX_DRAWPARAM param{};
  param.clashMode = system.setup.bColorMode;
  param.background = GetDrawBkColor();
  param.widthMode = system.setup.bLineWidthSize;
  param.fixedMarks = system.setup.bTermDrawFg;
  param.fixedPoints = system.setup.bPointSize;
  param.space = spaceMode == 1 ? 1 : 0;
  param.zoom = view.scale;
  param.drawingScale = info.scale * seenScale;
  param.offsetX = view.originX;
  param.offsetY = view.originY;
  param.centreX = std::floor(place.center().x());
  param.centreY = std::floor(place.center().y());
  param.visible = AreaOfPlace(param, place);
  param.paper = Frame(SheetOf(info, seenScale), system.setup.paper_margin.papercolor);
  param.margin = Frame(WithoutMargins(param.paper.rectangle, param.drawingScale), system.setup.paper_margin.color);
  param.what = PX_DRAW_ALL;
  param.font = system.config.DSPDEFFONT.c_str();
  if (system.config.VCFNT == 0) param.texts = PX_TEXTS_OUTLINES;  // small ones read better so
  return param;
}

PX_DRAWPARAM DrawParamOf(const CCadwinView* view) {
  const PDBINFO& document = view->document;
  return DrawParamOf(*document.Db(), document.spaceMode, document.views[static_cast<std::size_t>(document.spaceMode)],
                     view->rect());
}

// ---- on the canvases of plug-ins ----

namespace {

// The view that a block names, or the current one.
const PDBINFO* InfoOf(platform::WindowId window) {
  const PDBINFO* const info = CadWndInfo(window == 0 ? GetCurrentCadWnd() : CadWndOfId(window));
  return info == nullptr || info->Db() == nullptr ? nullptr : info;
}

std::intptr_t DrawForCaller(std::intptr_t lParam, PX_DRAW_WHAT what, std::span<PX_NODE* const> handles = {}) {
  const auto& request = BlockAt<KO_CANVAS_BLOCK>(lParam);
  const PDBINFO* const info = InfoOf(request.view);
  if (info == nullptr || request.canvas == nullptr || request.visible == nullptr) return 0;
  const auto [left, top, right, bottom] = request.place;
  const QRectF place = QRectF(QPointF(left, top), QPointF(right, bottom)).normalized();
  PX_DB* const drawing = request.drawing != nullptr ? request.drawing : info->Db();
  PX_DRAWPARAM param = DrawParamOf(*drawing, info->spaceMode, ViewOfArea(*request.visible, place.size()), place);
  param.what = what;
  param.element = request.element;
  param.handles = handles.data();
  param.count = static_cast<std::int32_t>(handles.size());
  request.canvas->SetClip(place);
  PXioDraw(drawing, &param, request.canvas);
  request.canvas->ClearClip();
  return 1;
}

std::intptr_t DrawDbToDc(std::intptr_t, std::intptr_t lParam) { return DrawForCaller(lParam, PX_DRAW_ALL); }

std::intptr_t DrawElementToDc(std::intptr_t wParam, std::intptr_t lParam) {
  if (wParam != 1) return DrawForCaller(lParam, PX_DRAW_ELEMENT);
  const auto& request = BlockAt<KO_CANVAS_BLOCK>(lParam);
  const PDBINFO* const info = InfoOf(request.view);
  if (info == nullptr) return 0;
  const PX_DB* const drawing = request.drawing != nullptr ? request.drawing : info->Db();
  std::vector<PX_NODE*> rasters;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, drawing); node != nullptr;
       node = PXioReadElement(node, 1, &element, drawing)) {
    if (element.type == PX_TYPE_RASTER) rasters.push_back(node);
  }
  return DrawForCaller(lParam, PX_DRAW_HANDLES, rasters);
}

std::intptr_t TransformRectToPixels(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<KO_TRANS_RECT_BLOCK>(lParam);
  const CCadwinView* const view = request.view == 0 ? GetCurrentCadWnd() : CadWndOfId(request.view);
  if (view == nullptr || request.rectangle == nullptr) return 0;
  DRECT& rectangle = *request.rectangle;
  const QPointF upperLeft = ToPixel(view, {rectangle.left, rectangle.top, 0});
  const QPointF lowerRight = ToPixel(view, {rectangle.right, rectangle.bottom, 0});
  rectangle = {std::trunc(upperLeft.x()), std::trunc(upperLeft.y()), std::trunc(lowerRight.x()),
               std::trunc(lowerRight.y())};
  return 1;
}

std::intptr_t ChangeCursors(std::intptr_t wParam, std::intptr_t lParam) {
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) view->HideFigure();
  ChangeCursorLook(static_cast<int>(wParam), static_cast<int>(lParam));
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) {
    view->ShowCursor();
  }
  return 1;
}

template <bool isShown>
std::intptr_t ShowSheet(std::intptr_t, std::intptr_t) {
  if (GetCurrentCadWnd() != nullptr) ShowOverview(isShown);
  return 1;
}

template <void (*toggle)()>
std::intptr_t Toggle(std::intptr_t, std::intptr_t) {
  if (GetCurrentCadWnd() != nullptr) toggle();
  return 1;
}

constexpr Handler kHandlers[] = {
    {KOMSG_LAYOUT_TOGGLE, Toggle<ToggleOverview>},
    {KOMSG_LAYOUT_ON, ShowSheet<true>},
    {KOMSG_LAYOUT_OFF, ShowSheet<false>},
    {KOMSG_INPUT_WND_TOGGLE, Toggle<ToggleMagnifier>},
    {KOMSG_INPUT_WND_TOGGLE2, Toggle<ToggleMagnifier>},
    {KOMSG_INPUT_WND_TOGGLE3, Toggle<ToggleMagnifier>},
    {KOMSG_FRAME_LAYOUT, ChangeCursors},
    {KOMSG_EXTRDSP_HDC, DrawDbToDc},
    {KOMSG_EXTRDSPONE_HDC, DrawElementToDc},
    {KOMSG_TRANS_RECT, TransformRectToPixels},
};

}  // namespace

HandlerTable ViewHandlers() { return kHandlers; }
