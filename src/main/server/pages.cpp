/*
 * Adds and deletes pages, carries another drawing onto a page and back, and adapts sheets and
 * views to a new scale or space. ShowOnPage tags each copy with the page it came from, and
 * TakeFromPage reads the tags to sort the copies back, so both depend on one tag layout.
 * ChangeSheet resizes what lies on the paper and then lets FollowNewScale adjust the windows. The
 * view functions share the drawing's transform and seenScale and each window's spaceMode;
 * SyncDbViewTransFlag has to follow a change of that mode.
 */
#include "main/server/pages.h"

#include <map>

#include "lib/records/sheet.h"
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
  // Scale 1 and cosine 1, with the angle and sine left at zero, place the page unchanged in its
  // parent.
  record->tail.transform.scale = 1;
  record->tail.transform.cosine = 1;
  record->info = *info;
  // The page inherits its parent's info, but not the layer names or states: after the reset, layer
  // 0 is switched on for display and detection.
  record->info.layerNames.clear();
  static_cast<PX_LAYER_TABLE&>(record->info.layers) = {};
  record->info.layers.display.Set(0);
  record->info.layers.detect.Set(0);
  return PXioAddPage(page, record.get(), db);
}

namespace {

template <class Use>
void ForEachElement(const PX_DB* db, Use use) {
  // The next read starts from the current node, so the callback must not delete it. Callers that
  // delete collect the nodes first.
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, db); node != nullptr;
       node = PXioReadElement(node, 1, &element, db)) {
    use(node, element);
  }
}

// A group lies where its first element lies.
std::optional<int> PageOf(PX_NODE* node, PX_ELEMENT element, const PX_DB* db) {
  while (node != nullptr && HasMembers(element.type)) node = PXioReadNextMember(node, &element, db);
  // A group without a plain element runs out of nodes and has no page. ElementsOn then leaves it
  // out, while others take it as page 0.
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
  // Undo steps could otherwise bring back elements of a page that no longer exists.
  PXioClearUndoElement(db);
  PXioDelPage(page, db);
  // The current page must not stay on a deleted one, so it falls back to page 0.
  if (db->pages.current == page) db->pages.current = 0;
}

namespace {

// An element that another drawing shows knows on which of its own pages it lies: the lowest bits of a tag. Where that
// drawing is shown in turn, the bits move up.
constexpr int kPageTag = 7001;
// Nine bits hold the pages 0 to 511.
constexpr int kPageBits = 9;
constexpr std::int32_t kPageMask = (1 << kPageBits) - 1;
// Two pages' worth of bits, so that with the new page the tag takes at most 27 bits and stays
// positive.
constexpr std::int32_t kMostPassedOn = (1 << 2 * kPageBits) - 1;

void TagWithPage(PX_NODE* copy, int page) {
  const std::int32_t passedOn = std::min(PXioGetTag(copy, kPageTag), kMostPassedOn);
  // With 5 passed on and page 3 the tag is 5 * 512 + 3 = 2563. A tag of 0 is not written, as
  // TakePageTag reads 0 as page 0 anyway.
  if (const std::int32_t tag = passedOn << kPageBits | page; tag != 0) PXioSetTag(copy, kPageTag, tag);
}

// This takes off one level: 2563 gives page 3 and leaves 5 for the next drawing. A second call
// would give 5, so it is to be called once for each copy.
int TakePageTag(PX_NODE* copy) {
  const std::int32_t tag = PXioGetTag(copy, kPageTag);
  if (tag != 0) PXioSetTag(copy, kPageTag, tag >> kPageBits);
  return tag & kPageMask;
}

// Copies lose what ties an element to its place.
void CopyLinks(const PX_NODE* from, PX_NODE* to) {
  constexpr int kFirst = 38, kLast = 43;
  char data[256];
  for (int kind = kFirst; kind <= kLast; ++kind) {
    // Kinds that the source lacks leave the target's data as they are.
    if (PXioGetExtrData(from, kind, data) != 0) PXioSetExtrData(to, kind, data);
  }
}

// With all that they hold, but what of their symbols.
bool AreEqual(PX_NODE* a, PX_NODE* b, const PX_DB* db) {
  PX_ELEMENT records[2];
  if (PXioReadElement(a, 0, &records[0], db) == nullptr || PXioReadElement(b, 0, &records[1], db) == nullptr)
    return false;
  // A missing text counts as an empty one.
  const auto textOf = [](const PX_ELEMENT& record) {
    return std::string_view(record.characters != nullptr ? record.characters : "");
  };
  const auto recordOf = [](const PX_ELEMENT& record) -> const PX_ELEMENT_RECORD& { return record; };
  // Only the PX_ELEMENT_RECORD part is compared byte by byte. Texts are compared by content, since
  // equal texts may lie at different addresses.
  if (std::memcmp(&recordOf(records[0]), &recordOf(records[1]), sizeof(PX_ELEMENT_RECORD)) != 0 ||
      textOf(records[0]) != textOf(records[1])) {
    return false;
  }
  PX_NODE* one = nullptr;
  PX_NODE* other = nullptr;
  do {
    one = PXioReadNextMember2(a, one, nullptr, db);
    other = PXioReadNextMember2(b, other, nullptr, db);
    if (one != nullptr && other != nullptr && !AreEqual(one, other, db)) return false;
  } while (one != nullptr && other != nullptr);
  // Both are null only if the member lists ended together, so a list that is merely longer makes
  // the elements unequal.
  return one == other;
}

}  // namespace

void ShowOnPage(int page, PX_DB* other, PX_DB* db) {
  ElementCopier copier(other, db, {.page = page});
  copier.WriteIntoFigureGroup();  // the same holds for pages
  RecordUndo(db, false);
  const std::vector<PX_NODE*> shown = ElementsToShow(other);
  if (copier.CopyAll(shown)) {
    std::vector<PX_NODE*> copies;
    ForEachElement(db, [&](PX_NODE* node, const PX_ELEMENT&) { copies.push_back(node); });
    // The copies are found by position: they are the last elements of the drawing, in the order of
    // shown. With 100 elements before and 3 shown, the first 100 of 103 go and copies[0] belongs
    // to shown[0]. This needs the copier to append one element for each source.
    copies.erase(copies.begin(), copies.end() - std::ssize(shown));
    for (std::size_t i = 0; i < shown.size(); ++i) {
      PX_ELEMENT element;
      PXioReadElement(shown[i], 0, &element, other);
      TagWithPage(copies[i], PageOf(shown[i], element, other).value_or(0));
    }
  }
  RecordUndo(db, true);
  // Filling the page is not an edit of it, so the flag starts at 0. The page must have a record.
  PXioGetPtPage(page, db)->head.modified = 0;
}

bool TakeFromPage(int page, PX_DB* db, PX_DB* other) {
  struct Contents {
    std::vector<PX_NODE*> before, now;
    std::int32_t wasModified = 0;
  };
  std::map<int, Contents> pages;
  // Starting from 0, this visits the numbered pages until 0 comes back. Page 0 enters the map only
  // when an element falls to it.
  for (int number = 0; (number = PXioGetNextPage(number, nullptr, other)) != 0;) {
    pages[number].wasModified = PXioGetPtPage(number, other)->head.modified;
  }
  // The old elements are collected before copying starts, as the new copies would otherwise be
  // among them.
  for (PX_NODE* const element : ElementsToShow(other)) {
    PX_ELEMENT record;
    PXioReadElement(element, 0, &record, other);
    pages[PageOf(element, record, other).value_or(0)].before.push_back(element);
  }
  // The sheet comes first, so that old elements and new copies are compared under the same scale.
  ChangeSheet(*PXioGetDbInfoPtr(page, db), other);
  ElementCopier copier(db, other, {.page = 0});
  copier.ReadFromFigureGroup();
  for (PX_NODE* const element : ElementsOn(page, db)) {
    PX_NODE* const copy = copier.Copy(element);
    // Nothing old has been deleted at this point, but copies already made stay in the other
    // drawing.
    if (copy == nullptr) return false;
    int number = TakePageTag(copy);
    if (number != 0 && PXioChkPage(number, other) == 0) number = 0;  // it is gone there
    if (number != 0) ChangeWhole(copy, {.page = number}, other);
    pages[number].now.push_back(copy);
  }
  for (const auto& [number, contents] : pages) {
    auto next = contents.before.begin();
    std::size_t same = 0;
    for (PX_NODE* const copy : contents.now) {
      // The search goes on behind the last match, so order counts. With A, B, C before and A, C, B
      // now, A and C match but B is no longer found, and the page counts as changed.
      const auto found =
          std::find_if(next, contents.before.end(), [=](PX_NODE* element) { return AreEqual(element, copy, other); });
      if (found == contents.before.end()) continue;
      // The links must be taken over before the old elements are deleted below.
      CopyLinks(*found, copy);
      next = found + 1;
      ++same;
    }
    for (PX_NODE* const element : contents.before) PXioDeleteElement(element, other);
    // A page is unchanged only if each old element and each new copy found its partner, so
    // additions and deletions both show.
    const bool isChanged = same != contents.before.size() || same != contents.now.size();
    // Replacing the elements may have set the flag, so an unchanged page gets its earlier value
    // back. Page 0 is left out.
    if (number != 0 && !isChanged) PXioGetPtPage(number, other)->head.modified = contents.wasModified;
  }
  return true;
}

int MarkElementsOfPage(int page, PX_MARK* mark) {
  int count = 0;
  for (PX_NODE* const element : ElementsOn(page, PXioGetMarkDb(mark))) count += PXioSetMark(element, mark);
  return count;
}

void CollectUsedLayers(int page, const PX_DB* db, PX_BITS<kLayers>& layers) {
  // The element is taken by value because reading the members overwrites it.
  ForEachElement(db, [&](PX_NODE* node, PX_ELEMENT element) {
    for (; node != nullptr; node = PXioReadNextMember(node, &element, db)) {
      // Each plain member is judged by its own page, not by the group's first element as in
      // PageOf, and a group's own layer does not count.
      if (!HasMembers(element.type) && element.page == page) layers.Set(element.layer);
    }
  });
}

// ---- records ----

namespace {

double SeenTurn(int page, const PX_DB* db) {
  if (db == nullptr) return 0;
  // A transform with another mode adds no turn.
  const auto turnOf = [](const PX_TRANSFORM& transform) { return transform.mode == 0 ? transform.angle : 0; };
  double turn = 0;
  while (const PX_PAGE* const record = PXioGetPtPage(page, db)) {
    turn += turnOf(record->tail.transform);
    page = record->head.parent;
  }
  // The climb ends at the first number without a record. Only if that is 0 does the drawing's own
  // turn count: angles of 0.2 on the page, 0.3 on its parent and 0.1 in the drawing give 0.6.
  return page == 0 && db->transformOn != 0 ? turn + turnOf(db->transform) : turn;
}

void Turn(geometry::Record& record, double angle) {
  // The turn is about the origin. With angle 0 the record is not touched at all, which avoids
  // rounding.
  if (angle != 0) PlaceRecord(record, geometry::Moving({}, {}, angle));
}

}  // namespace

void ToSeen(geometry::Record& record, int page, const PX_DB* db) { Turn(record, SeenTurn(page, db)); }
void FromSeen(geometry::Record& record, int page, const PX_DB* db) { Turn(record, -SeenTurn(page, db)); }

// ---- the sheet ----

namespace {

double GrowthOnPaper(double scaleBefore, double scale) {  // of lengths in drawing units
  // From scale 0.01 to 0.02 the growth is 0.5: 10 units on paper were 1000 in the drawing and are
  // now 500. A scale that is not positive gives 1, no change.
  return scaleBefore > 0 && scale > 0 ? scaleBefore / scale : 1;
}

// With another origin its lower left corner stays there.
geometry::Placement OntoSheet(const PX_DBHEAD& now, const PX_DBHEAD& before) {
  const auto fixed = [&](const PX_DBHEAD& info) {
    const DRECT sheet = SheetOf(info);
    // If the kind of origin stays, both fixed points are zero and only the size changes.
    return now.originAtCorner == before.originAtCorner ? DPOINT{} : DPOINT{sheet.left, sheet.bottom, 0};
  };
  return geometry::Moving(fixed(before), fixed(now), 0, GrowthOnPaper(before.scale, now.scale));
}

// What lies on the paper, and rasters in the drawing, keep their size and place.
bool Keep(PX_NODE* node, const geometry::Placement& placement, PX_DB* db) {
  PX_ELEMENT element;
  PXioReadElement(node, 0, &element, db);
  const bool isOnPaper = element.paperSpace != 0, isRaster = element.type == PX_TYPE_RASTER;
  if (isRaster) {  // it tells its size on the paper
    element.raster.scaleX /= placement.Size();
    element.raster.scaleY /= placement.Size();
  }
  if (isOnPaper) Place(element, placement);
  if (element.type == PX_TYPE_VIEWPORT) element.viewport.scale *= placement.Size();
  // Elements that are neither on the paper nor rasters are not written, but their members are
  // still visited below.
  if ((isOnPaper || isRaster) && PXioChangeElement(node, &element, db) == nullptr) return false;
  geometry::Record record;
  // A group on the paper has a record of its own in its user data, which must move along with its
  // members.
  if (isOnPaper && HasMembers(element.type) && PXioGet256UserData(node, record.data()) != 0) {
    PlaceRecord(record, placement);
    if (PXioSet256UserData(node, record.data()) == 0) return false;
  }
  for (PX_NODE* member = nullptr; (member = PXioReadNextMember2(node, member, nullptr, db)) != nullptr;) {
    if (!Keep(member, placement, db)) return false;
  }
  return true;
}

}  // namespace

void ChangeSheet(const PX_DBHEAD& info, PX_DB* db) {
  // Kept now, because PXioSetDBInfo replaces the value that FollowNewScale has to compare with.
  const double scale = db->info->scale;
  const geometry::Placement placement = OntoSheet(info, *db->info);
  const bool isSame = placement.Size() == 1 && info.originAtCorner == db->info->originAtCorner;
  bool stands = PXioBeginChange(db) != 0;
  // Switched off while elements are read and written, so that the view's transform does not enter
  // their coordinates, and on again afterwards.
  PXioSetTransFg(0);  // whatever a window shows
  if (!isSame) {
    // After the first failure the remaining elements are passed over.
    ForEachElement(db, [&](PX_NODE* node, const PX_ELEMENT&) { stands = stands && Keep(node, placement, db); });
  }
  PXioSetTransFg(1);
  // The new info is set only if all elements were adapted. Otherwise the scale stays, and
  // FollowNewScale finds a growth of 1 and does nothing.
  PXioEndChange(stands && PXioSetDBInfo(&info, db) != 0, db);
  FollowNewScale(scale, db);
}

void FollowNewScale(double before, PX_DB* db) {
  const double growth = GrowthOnPaper(before, db->info->scale);
  if (growth == 1) return;
  if (GetCadSystem().config.VIEWSCALEFIX == 0) db->seenScale *= growth;
  ForEachWindowOn(db, [=](CCadwinView* view) {
    VIEWSTATE& paper = CadWndInfo(view)->views[kPaperSpace];
    // Lengths times growth and scale divided by it keep the same piece of paper in the window. An
    // empty state is left empty, as ShowSpace takes it as a sign to zoom to the sheet.
    if (paper != VIEWSTATE{}) paper = {paper.originX * growth, paper.originY * growth, paper.scale / growth};
  });
}

// ---- spaces ----

double SeenScale(const PX_DB& drawing, int spaceMode) { return spaceMode == kViewportSpace ? drawing.seenScale : 1; }

// The flag belongs to the drawing but the mode to a window, so the window synchronized last
// decides for all windows on that drawing.
void SyncDbViewTransFlag(const PDBINFO& info) { info.Db()->transformOn = info.spaceMode == kViewportSpace; }

void ShowSpace(CCadwinView* view, Space space) {
  PDBINFO& info = *CadWndInfo(view);
  info.spaceMode = space;
  // The mode is set before this, so that the state tested is that of the new space.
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
  // The view comes closer instead of the model growing: what is drawn and measured there has the lengths that are
  // built, and the sheet shrinks around it.
  const double closer = GetCadSystem().config.VIEWSCALEFIX != 0 || !(viewport.scale > 0) ? 1 : viewport.scale;
  // Half for the mean of both corners, divided by closer. Corners at 0 and 200 with scale 0.5 give
  // a centre of 200.
  const double half = 0.5 / closer;
  const DPOINT centre{(viewport.start.x + viewport.end.x) * half, (viewport.start.y + viewport.end.y) * half, 0};
  db->seenScale = closer;
  db->transform = {.scale = 1,
                   .angle = viewport.angle,
                   .base = {centre.x - viewport.reference.x, centre.y - viewport.reference.y, 0},
                   .cosine = std::cos(viewport.angle),
                   .sine = std::sin(viewport.angle)};
  const double width = std::abs(viewport.end.x - viewport.start.x);
  const double height = std::abs(viewport.end.y - viewport.start.y);
  // At least one pixel remains in a tiny window, and a size of 0 does not divide. 860 pixels for a
  // width of 200 give 800 / 200 = 4.
  const auto fit = [](int pixels, double size) { return std::max(pixels - kMargin, 1) / (size > 0 ? size : 1); };
  info.spaceMode = kViewportSpace;
  ForEachWindowOn(db, [&](CCadwinView* other) {
    PDBINFO& shown = *CadWndInfo(other);
    // Other windows in this space share the drawing's transform, so they have to move along;
    // windows in other spaces keep their view.
    if (shown.spaceMode != kViewportSpace) return;
    // The smaller fit keeps the whole viewport visible. Closer makes up for the stretched lengths:
    // with 0.5 the width 200 becomes 400, and 400 * 4 * 0.5 is again 800 pixels.
    shown.View() = {-centre.x, -centre.y, closer * std::min(fit(other->width(), width), fit(other->height(), height))};
  });
  SyncDbViewTransFlag(info);
  ForEachWindowOn(db, RepaintDrawing);
  return true;
}
