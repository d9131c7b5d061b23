// A small tip beside the cursor that names what a click has caught there, or would catch.
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/grid.h"
#include "main/view/key_cursor.h"
#include "platform/canvas.h"

namespace {

// Keeps a single tip record for all views and asks for overlay updates when it changes; the
// drawing itself happens later in PaintSnapTip. ShowSnapTip sets the record from a snapped point,
// MoveSnapTip drops it once the cursor leaves and may look for a new one, and HideSnapTip empties
// it. All three go through Show.
enum ShowMode { kNever, kAfterClicks, kUnderCursor };

constexpr double kStays = 2;  // pixels that the cursor may move away
constexpr QPointF kFromCursor(8, -8);
constexpr double kTextHeight = 13;
constexpr double kPadding = 3;
constexpr std::uint32_t kPaper = 0xF0F0F0;
constexpr std::uint32_t kInk = 0x000000;

struct Tip {
  platform::WindowId view = 0;
  QPointF cursor;
  // Painting starts from this point, so the tip keeps its place in the drawing when the view
  // scrolls or zooms.
  DPOINT point;  // the same in the drawing
  // Only the pointer is kept, so the characters must stay valid as long as the tip is shown.
  const char* text = "";
};
std::optional<Tip> tip;

void Show(const std::optional<Tip>& now) {
  // The exchange stores the new tip before any update is asked for. The old tip's view needs one
  // to lose it, the new one's to gain it.
  for (const std::optional<Tip>& each : {std::exchange(tip, now), now}) {
    if (each) UpdateOverlay(CadWndOfId(each->view));
  }
}

}  // namespace

void ShowSnapTip(const SnappedPoint& snapped) {
  const CCadwinView* const view = GetCurrentCadWnd();
  const bool isNamed = GetCadSystem().setup.iSnapShowMode != kNever && *snapped.name != '\0';
  Show(isNamed ? std::optional<Tip>({view->Id(), view->mouse, ToWorld(view, view->mouse), snapped.name})
               : std::nullopt);
}

void MoveSnapTip(bool wantsPoint) {
  const CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  if (tip) {
    const QPointF way = view->mouse - tip->cursor;
    // The larger axis decides: a way of (2, -1) keeps the tip, (3, 0) drops it and goes on to look
    // for another.
    if (view->Id() == tip->view && std::max(std::abs(way.x()), std::abs(way.y())) <= kStays) return;
    Show({});
  }
  if (!wantsPoint || GetCadSystem().setup.iSnapShowMode != kUnderCursor) return;
  if (GridCatchesPoints() || IsKeyCursorActive()) return;
  DPOINT cursor{};
  GetCursorWorldPoint(cursor);
  if (const auto snapped = SnapPoint(cursor, SnapModes())) ShowSnapTip(*snapped);
}

void HideSnapTip() { Show({}); }

void PaintSnapTip(const CCadwinView* view, platform::Canvas& canvas) {
  if (!tip || tip->view != view->Id()) return;
  // Each byte takes half the text height, so four bytes give 6.5 * 4 + 6 = 32 pixels.
  const double width = kTextHeight / 2 * static_cast<double>(std::strlen(tip->text)) + 2 * kPadding;
  const double height = kTextHeight + 2 * kPadding;
  const QPointF corner = ToPixel(view, tip->point) + kFromCursor - QPointF(0, height);
  // The inner max keeps the upper bound from falling below 0, which std::clamp needs; in a view
  // narrower than the tip it starts at the left edge.
  const QPointF upperLeft(std::clamp(corner.x(), 0.0, std::max(view->width() - width - 1, 0.0)),
                          std::max(corner.y(), 0.0));
  const QPointF corners[] = {upperLeft, upperLeft + QPointF(width, 0), upperLeft + QPointF(width, height),
                             upperLeft + QPointF(0, height), upperLeft};
  canvas.SetPen({.colour = kPaper});
  canvas.FillPolygon(corners);
  canvas.SetPen({.colour = kInk});
  canvas.Polyline(corners);
  canvas.Text(upperLeft + QPointF(kPadding, kPadding), tip->text, {.name = "ＭＳ ゴシック"_sj, .height = kTextHeight});
}
