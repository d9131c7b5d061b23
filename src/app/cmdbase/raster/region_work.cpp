#include "app/cmdbase/raster/region_work.h"

#include "app/cmdbase/raster/region_cut.h"
#include "app/cmdbase/raster/region_sheets.h"

namespace {

std::vector<PX_NODE*> SheetsIn(const DRECT& area) {
  std::vector<PX_NODE*> sheets;
  const Mark found = FindUnlocked(&area, SearchFor(PX_KIND_RASTER));
  for (PX_NODE* const sheet : found) sheets.push_back(sheet);
  return sheets;
}

// What runs along the border lies in the region, too.
DRECT Around(const Region& region) {
  const DRECT& extent = region.Extent();
  const double reach = geometry::tolerances.length;
  return {extent.left - reach, extent.top + reach, extent.right + reach, extent.bottom - reach};
}

bool PutPixels(const RegionWork& work, std::span<const SheetRegion::Source> sources) {
  const std::vector<PX_ELEMENT> border = Placed(work.border, *work.way);
  Replacement change;
  SheetChange sheets(change);
  if (!work.leavesThem) sheets.Erase(SheetsIn(Region(border).Extent()), border);
  return sheets.Draw(border, sources, Inverse(*work.way), work.isStopped) && change.Commit();
}

// Copies are cut as they stood, then take their place. Within their drawing, what moves keeps its page and layer.
bool PutElements(const RegionWork& work, const Mark& elements, const RegionCut& inside) {
  const bool staysThere = !work.leavesThem && KoGetActiveCadWnd() == work.source;
  KoSET_COPYPARA(1, 0, {}, {});
  Mark copies(staysThere ? KoCOPY_ELMS(elements.get())
                         : KoPAGECOPY_ELMS(elements.get(), WithCurrentAttributes({}).layer, KoGetCurrentPage(),
                                           KoGetSpace() == 1));
  if (!copies) return false;
  Replacement change;
  for (PX_NODE* const copy : copies) inside.Put(copy, change);
  if (!change.Commit()) {
    KoDEL_ELMS(copies.get());
    return false;
  }
  for (PX_NODE* const piece : change.New()) KoSET_MARKINDEX(copies.get(), piece);
  KoSET_COPYPARA(work.way->Size(), work.way->angle, work.way->from, work.way->to);
  copies.reset(KoMOVE_ELMS(copies.release()));
  return copies != nullptr;
}

}  // namespace

bool RegionWork::Run() const {
  const platform::WindowId target = KoGetActiveCadWnd();
  if (KoSetActiveCadWnd(source) == 0) return false;  // it was closed meanwhile
  const Region region(border);
  const RegionCut inside(region, RegionCut::kInside);
  const RegionCut outside(region, RegionCut::kOutside);
  const std::vector<PX_NODE*> sheets = takesPixels ? SheetsIn(region.Extent()) : std::vector<PX_NODE*>();
  const DRECT area = Around(region);
  const Mark elements = takesElements ? FindUnlocked(&area, SearchFor(kAllKinds)) : Mark();
  for (PX_NODE* const element : elements) {
    if (isStopped()) return false;
    if (!inside.KeepsAny(element)) KoDEL_MARKINDEX(elements.get(), element);
  }
  const bool hasElements = elements && elements.Count() > 0;

  if (way) {
    const std::vector<SheetRegion::Source> sources = SourcesOf(sheets);
    KoSetActiveCadWnd(target);
    if (!sources.empty() && !PutPixels(*this, sources)) return false;
    if (hasElements && !PutElements(*this, elements, inside)) return false;
  }
  if (leavesThem) return true;

  KoSetActiveCadWnd(source);
  Replacement change;
  SheetChange pixels(change);
  if (hasElements) {
    for (PX_NODE* const element : elements) outside.Put(element, change);
  }
  pixels.Erase(sheets, border);
  const bool isDone = change.Commit();
  KoSetActiveCadWnd(target);
  return isDone;
}
