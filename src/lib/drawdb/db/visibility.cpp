// What may be shown and found: by page, layer and space.
#include "lib/drawdb/db/store.h"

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
  return db != nullptr && db->info != nullptr && db->pages.display.Has(page) && db->pages.detect.Has(page) &&
         Passes(page, layer, paperSpace, spaceMode, db, &PX_LAYER_TABLE::detect);
}
