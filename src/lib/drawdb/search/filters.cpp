#include "lib/drawdb/search/filters.h"

#include "lib/drawdb/db/store.h"

using drawdb::switches;

namespace {

constexpr int kPaper = 1;

// Page 0 holds elements of the model and of its paper. Another page is one or the other as a whole, and an element that
// claims the paper does not belong on it.
bool IsInSpace(int page, int paperSpace, int spaceMode, const PX_PAGE* record) {
  if (page == 0) return spaceMode == kPaper ? paperSpace != 0 : paperSpace != 1;
  if (paperSpace == 1) return false;
  return spaceMode == kPaper ? record->head.spaceKind != 0 : record->head.spaceKind != 1;
}

bool Passes(int page, int layer, int paperSpace, int spaceMode, const PX_DB* db,
            PX_BITS<kLayers> PX_LAYER_TABLE::*layers) {
  const PX_PAGE* record = PXioGetPtPage(page, db);
  if (page != 0 && record == nullptr) return false;
  if (!IsInSpace(page, paperSpace, spaceMode, record)) return false;
  return layer >= kLayers || (PXioGetDbInfoPtr(page, db)->layers.*layers).Has(layer);
}

}  // namespace

int PXioChkDspElement(int page, int layer, int paperSpace, int spaceMode, const PX_DB* db) {
  return db != nullptr && db->info != nullptr && db->pages.display.Has(page) &&
         Passes(page, layer, paperSpace, spaceMode, db, &PX_LAYER_TABLE::display);
}

int PXioChkFindElement(int page, int layer, int paperSpace, int spaceMode, const PX_DB* db) {
  return db != nullptr && db->info != nullptr && db->pages.display.Has(page) &&
         (switches.ignoresPageDetection != 0 || db->pages.detect.Has(page)) &&
         Passes(page, layer, paperSpace, spaceMode, db, &PX_LAYER_TABLE::detect);
}

// ---- what a search is set to ----

namespace drawdb {

PX_SEARCH_SETTINGS switches;

namespace {

struct Kind {
  PX_TYPE type;
  PX_KINDS bit;
  bool hasColour = false;
  bool hasLineType = false;
};

constexpr Kind kKinds[] = {
    {PX_TYPE_LINE, PX_KIND_LINE, true, true},
    {PX_TYPE_POINT, PX_KIND_POINT, true, true},
    {PX_TYPE_CIRCLE, PX_KIND_CIRCLE, true, true},
    {PX_TYPE_ARC, PX_KIND_ARC, true, true},
    {PX_TYPE_TEXT, PX_KIND_TEXT, true},
    {PX_TYPE_ELLIPSE, PX_KIND_ELLIPSE, true, true},
    {PX_TYPE_ELLIPTIC_ARC, PX_KIND_ELLIPTIC_ARC, true, true},
    {PX_TYPE_GROUP, PX_KIND_GROUP},
    {PX_TYPE_GROUP2, PX_KIND_GROUP2},
    {PX_TYPE_SYMBOL, PX_KIND_SYMBOL, true, true},
    {PX_TYPE_IMAGE, PX_KIND_IMAGE},
    {PX_TYPE_VIEWPORT, PX_KIND_VIEWPORT},
    {PX_TYPE_RASTER, PX_KIND_RASTER},
    {PX_TYPE_DRAW_GROUP, PX_KIND_DRAW_GROUP},
};

const Kind* KindOf(std::uint16_t type) {
  const auto* kind = std::ranges::find(kKinds, type, &Kind::type);
  return kind != std::end(kKinds) ? kind : nullptr;
}

bool IsWantedColour(int colour) {
  constexpr std::uint32_t kAll = 0xFFFFFE;
  const PX_SEARCH& wanted = switches.wanted;
  if (colour == 0) return (wanted.commonColours & 1) != 0;
  return (wanted.commonColours & kAll) == kAll || wanted.colours.Has(colour - 1);
}

}  // namespace

bool IsWantedKind(std::uint16_t type) {
  const Kind* kind = KindOf(type);
  return kind != nullptr && (switches.wanted.kinds & kind->bit) != 0;
}

bool IsWanted(const PX_ELEMENT& element, int space, const PX_DB& db) {
  const Kind* kind = KindOf(element.type);
  if (kind == nullptr || PXioChkFindElement(element.page, element.layer, element.paperSpace, space, &db) == 0) {
    return false;
  }
  // A symbol may leave its members their own colours and line types.
  const bool symbol = element.type == PX_TYPE_SYMBOL;
  if (kind->hasColour && !(symbol && element.colour == 0xFFFF) && !IsWantedColour(element.colour)) return false;
  return !kind->hasLineType || (symbol && element.lineType == 255) ||
         (switches.wanted.lineTypes >> (element.lineType % kLineTypes) & 1) != 0;
}

}  // namespace drawdb

SearchGuard::SearchGuard() : before_(switches) {}
SearchGuard::~SearchGuard() { switches = before_; }

int PXioDbSetSerch(const PX_SEARCH* search) {
  if (search == nullptr) return 0;
  switches.wanted = *search;
  return 1;
}

int PXioDbGetSerch(PX_SEARCH* search) {
  if (search == nullptr) return 0;
  *search = switches.wanted;
  return 1;
}

int PXioSerchSetGrpFind(int mode) {
  if (mode == 2 || mode == 3) {
    switches.findsColourlessPoints = mode == 3;
  } else if (mode == 4 || mode == 5) {
    switches.findsComponents = mode == 5;
  } else {
    switches.findsMembers = mode != 0;
  }
  return 1;
}

int PXioSetPageDetFlag(int ignored) {
  switches.ignoresPageDetection = ignored;
  return 1;
}

int PXioGetPageDetFlag() { return switches.ignoresPageDetection; }

// ---- locked layers ----

int NxSetLockLaySearchMode(int mode) { return std::exchange(switches.lockMode, mode); }

int NxGetLockLaySearchMode() { return switches.lockMode; }

int NxIsLockLayer(const PX_NODE* node, const PX_DB* db) {
  if (node == nullptr) return 0;
  for (const PX_NODE* each = node; each != nullptr; each = drawdb::NextInside(each, node)) {
    const PX_DBHEAD* info = PXioGetDbInfoPtr(each->record.page, db);
    if (!HasMembers(each->record.type) && info != nullptr && info->layers.lock.Has(each->record.layer)) return 1;
  }
  return 0;
}
