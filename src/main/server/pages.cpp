#include "main/server/pages.h"

#include "main/server/element_copier.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"

// ---- pages ----

int AddPage(int page, int parent, PX_DB* db) {
  const PX_DBHEAD* const info = PXioGetDbInfoPtr(parent, db);
  if (info == nullptr) return 0;
  const auto record = std::make_unique<PX_PAGE>();
  record->head.id = page;
  record->head.parent = parent;
  record->tail.transform.scale = 1;
  record->tail.transform.cosine = 1;
  record->info = *info;
  record->info.layerNames.clear();
  static_cast<PX_LAYER_TABLE&>(record->info.layers) = {};
  record->info.layers.display.Set(0);
  record->info.layers.detect.Set(0);
  return PXioAddPage(page, record.get(), db);
}

namespace {

template <class Use>
void ForEachElement(const PX_DB* db, Use use) {
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, db); node != nullptr;
       node = PXioReadElement(node, 1, &element, db)) {
    use(node, element);
  }
}

// A group lies where its first element lies.
std::optional<int> PageOf(PX_NODE* node, PX_ELEMENT element, const PX_DB* db) {
  while (node != nullptr && HasMembers(element.type)) node = PXioReadNextMember(node, &element, db);
  return node != nullptr ? std::optional(int{element.page}) : std::nullopt;
}

std::vector<PX_NODE*> ElementsOn(int page, const PX_DB* db) {
  std::vector<PX_NODE*> elements;
  ForEachElement(db, [&](PX_NODE* node, const PX_ELEMENT& element) {
    if (PageOf(node, element, db) == page) elements.push_back(node);
  });
  return elements;
}

// The sheet's own frames would lie on those of another drawing.
std::vector<PX_NODE*> ElementsToShow(const PX_DB* db) {
  std::vector<PX_NODE*> elements;
  ForEachElement(db, [&](PX_NODE* node, const PX_ELEMENT& element) {
    if (element.paperSpace == 0) elements.push_back(node);
  });
  return elements;
}

}  // namespace

void DeletePage(int page, PX_DB* db) {
  for (PX_NODE* const element : ElementsOn(page, db)) PXioDeleteElement(element, db);
  PXioClearUndoElement(db);
  PXioDelPage(page, db);
  if (db->pages.current == page) db->pages.current = 0;
}

void ShowOnPage(int page, PX_DB* other, PX_DB* db) {
  ElementCopier copier(other, db, {.page = page});
  copier.WriteIntoFigureGroup();  // the same holds for pages
  RecordUndo(db, false);
  copier.CopyAll(ElementsToShow(other));
  RecordUndo(db, true);
  PXioGetPtPage(page, db)->head.modified = 0;
}

void TakeFromPage(int page, PX_DB* db, PX_DB* other) {
  for (PX_NODE* const element : ElementsToShow(other)) PXioDeleteElement(element, other);
  *other->info = *PXioGetDbInfoPtr(page, db);
  ElementCopier copier(db, other, {.page = 0});
  copier.ReadFromFigureGroup();
  copier.CopyAll(ElementsOn(page, db));
}

int MarkElementsOfPage(int page, PX_MARK* mark) {
  int count = 0;
  for (PX_NODE* const element : ElementsOn(page, PXioGetMarkDb(mark))) count += PXioSetMark(element, mark);
  return count;
}

void CollectUsedLayers(int page, const PX_DB* db, PX_BITS<kLayers>& layers) {
  ForEachElement(db, [&](PX_NODE* node, PX_ELEMENT element) {
    for (; node != nullptr; node = PXioReadNextMember(node, &element, db)) {
      if (!HasMembers(element.type) && element.page == page) layers.Set(element.layer);
    }
  });
}

// ---- spaces ----

void SyncDbViewTransFlag(const PDBINFO& info) { info.Db()->transformOn = info.spaceMode == kViewportSpace; }

void ShowSpace(CCadwinView* view, Space space) {
  PDBINFO& info = *CadWndInfo(view);
  info.spaceMode = space;
  if (info.View() == VIEWSTATE{}) ZoomActiveWndToSheet();
  SyncDbViewTransFlag(info);
  ForEachWindowOn(info.Db(), RepaintDrawing);
}

bool ShowViewOfElement(CCadwinView* view, PX_NODE* element) {
  constexpr int kMargin = 60;  // pixels, both sides together
  PDBINFO& info = *CadWndInfo(view);
  PX_DB* const db = info.Db();
  PX_ELEMENT record{};
  if (element == nullptr || PXioReadElement(element, 0, &record, db) == nullptr || record.type != PX_TYPE_VIEWPORT) {
    return false;
  }
  const PX_VIEWPORT& viewport = record.viewport;
  const DPOINT centre{(viewport.start.x + viewport.end.x) / 2, (viewport.start.y + viewport.end.y) / 2, 0};
  // The view comes closer instead of the model growing: what is drawn and measured there has the lengths that are
  // built.
  const double closer = GetCadSystem().config.VIEWSCALEFIX != 0 || !(viewport.scale > 0) ? 1 : viewport.scale;
  db->transform = {.scale = 1,
                   .angle = viewport.angle,
                   .base = {centre.x - viewport.reference.x, centre.y - viewport.reference.y, 0},
                   .cosine = std::cos(viewport.angle),
                   .sine = std::sin(viewport.angle)};
  const double width = std::abs(viewport.end.x - viewport.start.x);
  const double height = std::abs(viewport.end.y - viewport.start.y);
  const auto fit = [](int pixels, double size) { return std::max(pixels - kMargin, 1) / (size > 0 ? size : 1); };
  info.spaceMode = kViewportSpace;
  ForEachWindowOn(db, [&](CCadwinView* other) {
    PDBINFO& shown = *CadWndInfo(other);
    if (shown.spaceMode != kViewportSpace) return;
    shown.View() = {-centre.x, -centre.y, closer * std::min(fit(other->width(), width), fit(other->height(), height))};
  });
  SyncDbViewTransFlag(info);
  ForEachWindowOn(db, RepaintDrawing);
  return true;
}
