/*
 * Works out what stays of an element when only the inside or the outside of a region is kept.
 * KeptOf gives the pieces of a single element: figures are clipped, while points, texts and
 * symbols stay or go whole. Put applies this to an element or to the seen members of a group, and
 * collects the result in a Replacement that the caller commits.
 */
#include "app/cmdbase/raster/region_cut.h"

#include <unordered_set>

#include "lib/shared/figures.h"

using namespace geometry;

namespace {

// A line without end, drawn out until it has passed the region.
PX_ELEMENT DrawnOut(const PX_ELEMENT& element, const DRECT& region) {
  const ElementFigure figure(element);
  if (!figure.RunsOn(false) && !figure.RunsOn(true)) return element;
  double from = 0;
  double to = 1;
  for (const DPOINT corner : {DPOINT{region.left, region.top, 0}, DPOINT{region.right, region.top, 0},
                              DPOINT{region.left, region.bottom, 0}, DPOINT{region.right, region.bottom, 0}}) {
    // Places count in lengths of the line from its start. For a line of length 10 and a corner 35
    // along it, the place is 3.5 and the line is drawn to 4.5, one length past the corner.
    const double place = figure.AsLine().Along(corner) / figure.AsLine().length;
    if (figure.RunsOn(false)) from = std::fmin(from, place - 1);
    if (figure.RunsOn(true)) to = std::fmax(to, place + 1);
  }
  return PartOf(element, from, to);
}

}  // namespace

std::vector<PX_ELEMENT> RegionCut::PiecesOf(const PX_ELEMENT& element) const {
  if (!ElementFigure(element).IsUsable()) {
    return Keeps(Holds(ElementFigure(element).At(0))) ? std::vector{element} : std::vector<PX_ELEMENT>();
  }
  const PX_ELEMENT whole = DrawnOut(element, region_.Extent());
  const ElementFigure figure(whole);
  std::vector<PX_ELEMENT> pieces = kept_ == kInside ? region_.Clip(whole, Region::Place::kInside, true)
                                                    : region_.Clip(whole, Region::Place::kOutside);
  for (PX_ELEMENT& piece : pieces) {
    const ElementFigure part(piece);
    const auto hasEnd = [&](double end) {
      return !figure.IsClosed() && Distance(part.At(end), figure.At(end)) <= tolerances.length;
    };
    // Nothing was cut off, so the element itself is returned and not the drawn-out copy; a line
    // without end stays one.
    if (part.IsClosed() || (hasEnd(0) && hasEnd(1))) return {element};
    // An end made by the cut loses its mark; an original end keeps it.
    if (!hasEnd(0)) piece.startMark = 0;
    if (!hasEnd(1)) piece.endMark = 0;
  }
  return pieces;
}

bool RegionCut::HoldsAllOf(PX_NODE* symbol) const {
  DRECT r{};
  if (KoCalcElemRectIdx(&r, symbol) == 0) return false;
  // The frame around the symbol stands for it: its four corners must be held, and no part of a
  // side may lie outside.
  const std::vector<PX_ELEMENT> sides = MakeFrame({r.left, r.top, 0}, {r.right, r.bottom, 0});
  return std::ranges::all_of(sides, [this](const PX_ELEMENT& side) {
    return Holds(side.line.start) && region_.Clip(side, Region::Place::kOutside).empty();
  });
}

RegionCut::Kept RegionCut::KeptOf(PX_NODE* element) const {
  const PX_ELEMENT record = Read(element);
  Kept kept{element, {}, false};
  if (HasFigure(record.type)) {
    kept.pieces = PiecesOf(record);
  } else if (Keeps(record.type == PX_TYPE_POINT    ? Holds(record.point.position)
                   : record.type == PX_TYPE_TEXT   ? Holds(record.text.position)
                   : record.type == PX_TYPE_SYMBOL ? HoldsAllOf(element)
                                                   : false)) {
    kept.pieces = {record};
  }
  // An untouched element is equal byte for byte, and Put then leaves it alone.
  kept.isWhole = kept.pieces.size() == 1 && std::memcmp(&kept.pieces[0], &record, sizeof(PX_ELEMENT_RECORD)) == 0;
  return kept;
}

// What a group holds unseen, to mark its kind, neither is cut nor keeps the group.
std::vector<PX_NODE*> RegionCut::SeenIn(PX_NODE* element) {
  std::vector<PX_NODE*> seen;
  if (!HasMembers(Read(element).type)) return {element};
  for (PX_NODE* const member : MembersOf(element)) {
    const PX_ELEMENT record = Read(member);
    if (!HasMembers(record.type) && (record.colour != 0 || record.type > PX_TYPE_ELLIPTIC_ARC)) seen.push_back(member);
  }
  return seen;
}

bool RegionCut::KeepsAny(PX_NODE* element) const {
  return std::ranges::any_of(SeenIn(element), [this](PX_NODE* each) { return !KeptOf(each).pieces.empty(); });
}

void RegionCut::Put(PX_NODE* element, Replacement& change) const {
  std::vector<Kept> cut;
  std::unordered_set<PX_NODE*> staying;
  for (PX_NODE* const each : SeenIn(element)) {
    Kept kept = KeptOf(each);
    for (PX_NODE* group = each; group != nullptr && !kept.pieces.empty(); group = KoGET_OWNER(group)) {
      // Groups above one already noted were noted with it, so the climb can stop.
      if (!staying.insert(group).second) break;
    }
    if (!kept.isWhole) cut.push_back(std::move(kept));
  }
  std::unordered_set<PX_NODE*> gone;  // groups go when nothing of them stays
  for (const Kept& kept : cut) {
    PX_NODE* going = kept.element;
    // Needs the complete set of staying groups, hence the second pass. It climbs to the outermost
    // group of which nothing stays: if A holds B and B only a line that goes, A is removed as a
    // whole.
    for (PX_NODE* group = KoGET_OWNER(going); group != nullptr && !staying.contains(group);) {
      going = std::exchange(group, KoGET_OWNER(group));
    }
    if (going == kept.element) {
      change.Put(going, kept.pieces);
    } else if (gone.insert(going).second) {
      change.Put(going, std::span<const PX_ELEMENT>());
    }
  }
}
