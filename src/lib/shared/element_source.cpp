#include "lib/shared/element_source.h"
#include "lib/shared/elements.h"
#include "lib/shared/plugin_frame.h"

namespace {

std::vector<PX_NODE*> ElementsIn(const DRECT& box) {
  const GroupSearch search;
  return Mark(KoSERCH_EW(&box)).Elements();
}

}  // namespace

void GroupSearch::Set(bool on) { platform::Send(OwnerWindow(), {KOMSG_SERCH_SET_GRPFIND, 0, on}); }

ElementSource ActiveDrawing() {
  constexpr PX_SEARCH kSearch = SearchFor(kLinesAndCurves);
  KoSET_SERCHMASK(&kSearch);
  return {ElementsIn, Read};
}
