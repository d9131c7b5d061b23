#include "app/cmdbase/raster/region_work.h"

#include "app/cmdbase/raster/region_cut.h"
#include "app/cmdbase/raster/region_sheets.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

// ---- what lies in the region ----

struct Found {
  std::vector<PX_NODE*> elements;
  std::vector<PX_NODE*> sheets;
  Placement view;              // where the source shows them
  std::optional<DRECT> frame;  // on its paper, if one sees them through it
};

std::vector<PX_NODE*> Find(const DRECT& area, std::uint32_t kinds) {
  const double reach = tolerances.length;  // what runs along the border counts, too
  const DRECT around{area.left - reach, area.top + reach, area.right + reach, area.bottom - reach};
  return FindUnlocked(&around, SearchFor(kinds)).Elements();
}

Found FindIn(const RegionWork& work, const DRECT& area) {
  Found found;
  if (work.takesElements) found.elements = Find(area, kAllKinds);
  if (work.takesPixels) found.sheets = Find(area, PX_KIND_RASTER);
  return found;
}

Found FindThrough(const RegionWork& work, const PX_VIEWPORT& viewport) {
  const auto [left, right] = std::minmax({viewport.start.x, viewport.end.x});
  const auto [bottom, top] = std::minmax({viewport.start.y, viewport.end.y});
  const DPOINT origin{(left + right) / 2 - viewport.scale * viewport.reference.x,
                      (bottom + top) / 2 - viewport.scale * viewport.reference.y, 0};
  const Placement view = Moving({}, origin, viewport.angle, viewport.scale);
  const std::vector<PX_ELEMENT> frame = MakeFrame({left, top, 0}, {right, bottom, 0});
  KoDspModel();
  Found found = FindIn(work, Region(Placed(frame, Inverse(view))).Extent());
  KoDspPaper();
  found.view = view;
  found.frame = DRECT{left, top, right, bottom};
  return found;
}

// ---- putting it elsewhere ----

bool PutPixels(const RegionWork& work, std::span<const SheetRegion::Source> sources) {
  const std::vector<PX_ELEMENT> border = Placed(work.border, *work.way);
  Replacement change;
  SheetChange sheets(change);
  if (!work.leavesThem) sheets.Erase(Find(Region(border).Extent(), PX_KIND_RASTER), border);
  return sheets.Draw(border, sources, Inverse(*work.way), work.isStopped) && change.Commit();
}

void SetPlacement(const Placement& placement) {
  KoSET_COPYPARA(placement.Size(), placement.angle, placement.from, placement.to);
}

bool Cut(Mark& elements, const Region& region) {
  const RegionCut inside(region, RegionCut::kInside);
  Replacement change;
  for (PX_NODE* const element : elements) inside.Put(element, change);
  if (!change.Commit()) return false;
  for (PX_NODE* const piece : change.New()) KoSET_MARKINDEX(elements.get(), piece);
  return true;
}

// Copies are cut where the source shows them, then take their place. Within their drawing, what moves keeps its page
// and layer.
bool PutElements(const RegionWork& work, const Region& region, const Found& found) {
  const platform::WindowId target = KoGetActiveCadWnd();
  KoSetActiveCadWnd(work.source);
  const Mark originals(KoMARK_MAKE());
  for (PX_NODE* const element : found.elements) KoSET_MARKINDEX(originals.get(), element);
  KoSetActiveCadWnd(target);

  SetPlacement(found.view);
  const bool staysThere = !work.leavesThem && target == work.source && !found.frame;
  Mark copies(staysThere ? KoCOPY_ELMS(originals.get())
                         : KoPAGECOPY_ELMS(originals.get(), WithCurrentAttributes({}).layer, KoGetCurrentPage(),
                                           KoGetSpace() == 1));
  if (!copies) return false;
  const auto isSeen = [&](const DRECT& frame) {
    return Cut(copies, Region(MakeFrame({frame.left, frame.top, 0}, {frame.right, frame.bottom, 0})));
  };
  if ((found.frame && !isSeen(*found.frame)) || !Cut(copies, region)) {
    KoDEL_ELMS(copies.get());
    return false;
  }
  SetPlacement(*work.way);
  copies.reset(KoMOVE_ELMS(copies.release()));
  return copies != nullptr;
}

}  // namespace

void RegionWork::Run() const {
  const platform::WindowId target = KoGetActiveCadWnd();
  if (KoSetActiveCadWnd(source) == 0) return;  // it was closed meanwhile
  const Region region(border);
  std::vector<Found> found{FindIn(*this, region.Extent())};
  const RegionCut inside(region, RegionCut::kInside);
  std::erase_if(found[0].elements, [&](PX_NODE* element) { return !inside.KeepsAny(element); });

  if (way) {
    if (KoGetSpace() == 1) {
      for (PX_NODE* const frame : Find(region.Extent(), PX_KIND_VIEWPORT)) {
        found.push_back(FindThrough(*this, Read(frame).viewport));
      }
    }
    std::vector<SheetRegion::Source> sources;
    for (const Found& each : found) AddSources(each.sheets, each.view, each.frame, sources);
    KoSetActiveCadWnd(target);
    if (!sources.empty() && !PutPixels(*this, sources)) return;
    for (const Found& each : found) {
      if (!each.elements.empty() && !PutElements(*this, region, each)) return;
    }
  }
  if (leavesThem) return;

  KoSetActiveCadWnd(source);
  const RegionCut outside(region, RegionCut::kOutside);
  Replacement change;
  SheetChange pixels(change);
  for (PX_NODE* const element : found[0].elements) outside.Put(element, change);
  pixels.Erase(found[0].sheets, border);
  change.Commit();
  KoSetActiveCadWnd(target);
}
