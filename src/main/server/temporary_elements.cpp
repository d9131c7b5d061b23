// Elements that a command shows but never stores. They are a drawing of their own, which hovers over the one that it
// was made for and goes when the command ends.
#include "main/server/internal.h"
#include "main/system/system.h"
#include "platform/canvas.h"

namespace {

// Holds one temporary database at a time and carries out the requests to make, fill, read, colour
// and drop it. WorkTemporaryElements handles creation and destruction first and lets the other
// requests through only while documentId is not 0. Changes are followed by Show, which updates the
// overlay of the windows on that drawing, and painting fetches the database through
// TemporaryElementsOver.
PX_DB elements;
int documentId = 0;  // of the drawing that they belong to; 0: there are none

void Show() {
  ForEachWindow([](CCadwinView* view, const PDBINFO& info) {
    if (info.documentId == documentId) UpdateOverlay(view);
  });
}

std::intptr_t Create(const KO_TEMPDB_BLOCK& request) {
  // The former set goes before the window is looked up, so a request that fails leaves no
  // temporary elements at all.
  DeleteTemporaryElements();
  const PDBINFO* const info = CadWndInfo(CadWndOfId(request.view));
  if (info == nullptr || info->Db() == nullptr) {
    WriteSystemLog(2, "%s", "[仮ＤＢ作成] : 基準ウィンドウが見つからない"_sj);
    return 0;
  }
  if (PXioCreateDB(&elements) == 0 || PXioSetDBInfo(info->Db()->info, &elements) == 0) {
    WriteSystemLog(2, "%s", "[仮ＤＢ作成] : 仮ＤＢの作成に失敗した"_sj);
    PXioDeleteDB(&elements);
    return 0;
  }
  // Set only after both library calls succeeded; until then the other functions act as if there
  // were no elements.
  documentId = info->documentId;
  return 1;
}

PX_ELEMENT WithoutPage(const PX_ELEMENT* record) {
  PX_ELEMENT element = *record;
  element.page = 0;
  return element;
}

// A negative colour switches the special display off: -1 passes false and 0, while 5 passes true
// and 5.
void Colour(PX_NODE* element, int colour) { PXioSetDisplayState(element, colour >= 0, std::max(colour, 0)); }

std::intptr_t ColourAll(int colour) {
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &elements); node != nullptr;
       node = PXioReadElement(node, 1, &element, &elements)) {
    Colour(node, colour);
  }
  return 1;
}

std::intptr_t Change(const KO_TEMPDB_BLOCK& request) {
  switch (request.operation) {
    case KO_TEMPDB_ADD: {
      const PX_ELEMENT element = WithoutPage(request.record);
      return reinterpret_cast<std::intptr_t>(PXioAppendElement(&element, &elements));
    }
    case KO_TEMPDB_CHANGE: {
      const PX_ELEMENT element = WithoutPage(request.record);
      return reinterpret_cast<std::intptr_t>(PXioChangeElement(request.element, &element, &elements));
    }
    case KO_TEMPDB_DELETE_ALL: return PXioAllDeleteElement(&elements);
    case KO_TEMPDB_DELETE: return PXioDeleteElement(request.element, &elements);
    case KO_TEMPDB_SHOW_ALL: return ColourAll(request.colour);
    case KO_TEMPDB_SHOW: Colour(request.element, request.colour); return 1;
    default: return 0;
  }
}

}  // namespace

std::intptr_t WorkTemporaryElements(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<const KO_TEMPDB_BLOCK>(lParam);
  if (request.operation == KO_TEMPDB_CREATE) return Create(request);
  if (request.operation == KO_TEMPDB_DESTROY) {
    DeleteTemporaryElements();
    return 1;
  }
  if (documentId == 0) return 0;
  if (request.operation == KO_TEMPDB_READ) {
    // Reading returns here because it changes nothing that would need repainting.
    return reinterpret_cast<std::intptr_t>(PXioReadElement(request.element, request.mode, request.record, &elements));
  }
  const std::intptr_t result = Change(request);
  Show();
  return result;
}

PX_DB* TemporaryElementsOver(const CCadwinView* view) {
  const PDBINFO* const info = CadWndInfo(view);
  // Matching by document rather than by window lets each window on the same drawing show the
  // elements.
  return documentId != 0 && info != nullptr && info->documentId == documentId ? &elements : nullptr;
}

PX_DB* TemporaryElements() { return documentId != 0 ? &elements : nullptr; }

void DeleteTemporaryElements() {
  if (documentId == 0) return;
  // Must come before documentId is cleared, since Show finds the windows by it.
  Show();
  documentId = 0;
  PXioDeleteDB(&elements);
}
