// Marked elements that hang on the cursor. They are drawn once, beside the drawing; while they only move, their picture
// moves.
#include "lib/curves/boxes.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "platform/canvas.h"

namespace {

constexpr double kPenReach = 12;  // pixels by which marks may reach beyond an element

struct Turned {  // all but where to
  const PX_MARK* mark = nullptr;
  DPOINT source{};
  double angle = 0;
  double scale = 1;
  bool operator==(const Turned& other) const {
    return mark == other.mark && source.x == other.source.x && source.y == other.source.y && angle == other.angle &&
           scale == other.scale;
  }
};

struct InWindow {  // places are pixels from the cursor
  platform::WindowId view = 0;
  double zoom = 0;
  int spaceMode = 0;
  QRectF place;
  std::vector<std::uint32_t> pixels;
  QImage picture;  // of them
};

Turned turned;
std::vector<QPointF> corners;  // of all that hangs there, turned and scaled, from the cursor in drawing units
std::vector<InWindow> windows;
DPOINT target;
int documentId = 0;  // that it is shown in; 0: hidden

void Measure() {
  DRECT all = geometry::kNoBox;
  const PX_DB* const db = PXioGetMarkDb(turned.mark);
  for (PX_NODE* node = PXioGetNextMark(nullptr, turned.mark); node != nullptr;
       node = PXioGetNextMark(node, turned.mark)) {
    DRECT one;
    if (PXioCalcElemRect(&one, node, db) != 0) all = geometry::Around(all, one);
  }
  corners.clear();
  if (all.left > all.right) return;
  const double cosine = turned.scale * std::cos(turned.angle);
  const double sine = turned.scale * std::sin(turned.angle);
  for (const auto& [x, y] : {QPointF(all.left, all.top), QPointF(all.right, all.top), QPointF(all.right, all.bottom),
                             QPointF(all.left, all.bottom)}) {
    const QPointF p(x - turned.source.x, y - turned.source.y);
    corners.emplace_back(cosine * p.x() - sine * p.y(), sine * p.x() + cosine * p.y());
  }
}

QRectF Reach(double zoom) {
  if (corners.empty()) return {};
  const auto [left, right] = std::ranges::minmax(corners, {}, &QPointF::x);
  const auto [bottom, top] = std::ranges::minmax(corners, {}, &QPointF::y);
  return QRectF(QPointF(left.x(), -top.y()) * zoom, QPointF(right.x(), -bottom.y()) * zoom)
      .adjusted(-kPenReach, -kPenReach, kPenReach, kPenReach);
}

void Draw(const CCadwinView* view, InWindow& shown) {
  PX_DB* const db = PXioGetMarkDb(turned.mark);
  const QPointF cursor = ToPixel(view, target);
  PX_DRAWPARAM param = DrawParamOf(view);
  param.centreX = view->Centre().x() - cursor.x() - shown.place.left();
  param.centreY = view->Centre().y() - cursor.y() - shown.place.top();
  param.what = PX_DRAW_MARK;
  param.mark = const_cast<PX_MARK*>(turned.mark);
  param.sketch = 1;
  param.drawHidden = 1;
  param.colourMode = 1;
  param.overrideColour = GetCadSystem().setup.iRubberCol;
  param.paper.on = param.margin.on = 0;

  // What nothing is drawn on keeps its 0 and lets the drawing through.
  const QSize size = shown.place.size().toSize();
  shown.pixels.assign(static_cast<std::size_t>(size.width()) * static_cast<std::size_t>(size.height()), 0);
  auto* const bits = reinterpret_cast<uchar*>(shown.pixels.data());
  QImage sheet(bits, size.width(), size.height(), 4 * size.width(), QImage::Format_RGB32);
  {
    platform::Canvas canvas(sheet);
    const PX_TRANSFORM before = std::exchange(db->transform, {.scale = turned.scale,
                                                              .angle = turned.angle,
                                                              .origin = turned.source,
                                                              .base = target,
                                                              .cosine = std::cos(turned.angle),
                                                              .sine = std::sin(turned.angle)});
    const int wasOn = std::exchange(db->transformOn, 1);
    PXioDraw(db, &param, &canvas);
    db->transform = before;
    db->transformOn = wasOn;
  }
  shown.picture = QImage(bits, size.width(), size.height(), 4 * size.width(), QImage::Format_ARGB32_Premultiplied);
}

// The picture reaches beyond the window by half of it, so that few moves need another one.
void Prepare(const CCadwinView* view, const PDBINFO& info) {
  const double zoom = info.views[static_cast<std::size_t>(info.spaceMode)].scale;
  const QRectF reach = Reach(zoom);
  const QRectF inView = QRectF(view->rect()).translated(-ToPixel(view, target));
  auto shown = std::ranges::find(windows, view->Id(), &InWindow::view);
  if (shown == windows.end()) shown = windows.insert(windows.end(), {.view = view->Id()});
  if (shown->zoom == zoom && shown->spaceMode == info.spaceMode && shown->place.contains(inView & reach)) return;
  const double more = view->width() / 2.0;
  shown->zoom = zoom;
  shown->spaceMode = info.spaceMode;
  shown->place = (inView.adjusted(-more, -more, more, more) & reach).toAlignedRect();
  shown->picture = {};
  if (!shown->place.isEmpty()) Draw(view, *shown);
}

}  // namespace

void ShowDragged(const KO_DRAG_BLOCK& block) {
  const PDBINFO* const info = CadWndInfo(CadWndOfId(block.view));
  if (block.mode > 0 || info == nullptr || PXioGetMarkNum(block.mark) == 0) return HideDragged();
  // The elements may be another drawing's: the input scale leads from it to this one.
  const CCadwinView* const from = FindCadWndByDb(PXioGetMarkDb(block.mark));
  const CCadwinView* const to = CadWndOfId(block.view);
  const double scale = block.scale * FromInputScale(to, {1, 0, 0}).x / FromInputScale(from, {1, 0, 0}).x;
  const Turned now{block.mark, FromInputScale(from, ToInputScale(to, block.source)), block.angle, scale};
  if (windows.empty() || !(now == turned)) {
    ForgetDragged();
    turned = now;
    Measure();
  }
  target = block.target;
  documentId = info->documentId;
  ForEachWindowOn(info->Db(), [](CCadwinView* view) {
    Prepare(view, *CadWndInfo(view));
    UpdateOverlay(view);
  });
}

void HideDragged() {
  if (const int before = std::exchange(documentId, 0); before != 0) {
    ForEachWindow([&](CCadwinView* view, const PDBINFO& info) {
      if (info.documentId == before) UpdateOverlay(view);
    });
  }
}

void ForgetDragged() {
  HideDragged();
  windows.clear();
}

void PaintDragged(const CCadwinView* view, platform::Canvas& canvas) {
  if (documentId == 0 || CadWndInfo(view)->documentId != documentId) return;
  const auto shown = std::ranges::find(windows, view->Id(), &InWindow::view);
  if (shown == windows.end() || shown->picture.isNull()) return;
  const QPointF corner = (ToPixel(view, target) + shown->place.topLeft()).toPoint();
  canvas.Picture(shown->picture, corner, corner + QPointF(shown->place.width(), 0),
                 corner + QPointF(0, shown->place.height()));
}
