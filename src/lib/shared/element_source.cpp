#include "lib/shared/element_source.h"
#include "lib/shared/elements.h"
#include "lib/shared/plugin_frame.h"

namespace {

// While it lives, searches also find what stands in groups.
struct GroupSearch {
  GroupSearch() { Set(1); }
  ~GroupSearch() { Set(0); }
  GroupSearch(const GroupSearch&) = delete;
  GroupSearch& operator=(const GroupSearch&) = delete;

 private:
  static void Set(int on) { platform::Send(OwnerWindow(), {KOMSG_SERCH_SET_GRPFIND, 0, on}); }
};

std::vector<PX_NODE*> ElementsIn(const DRECT& box) {
  const GroupSearch search;
  std::vector<PX_NODE*> found;
  const Mark mark(KoSERCH_EW(&box));
  if (!mark) return found;
  for (PX_NODE* element = nullptr; (element = KoGET_MARKEXTR(mark.get(), element)) != nullptr;)
    found.push_back(element);
  return found;
}

}  // namespace

ElementSource ActiveDrawing() {
  constexpr PX_SEARCH kLinesAndCurves =
      SearchFor(PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC | PX_KIND_ELLIPSE | PX_KIND_ELLIPTIC_ARC);
  KoSET_SERCHMASK(&kLinesAndCurves);
  return {ElementsIn, Read};
}
