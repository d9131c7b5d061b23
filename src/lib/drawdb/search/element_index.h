// Which elements lie near a place, found without walking the drawing. Each page has a tree of boxes in its own
// coordinates. It is built when first asked for; from then on each change costs only what it touches.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "lib/drawdb/search/box_tree.h"
#include "lib/records/drawing_info.h"
#include "lib/records/element.h"

struct PX_DB;
struct PX_STORE;

namespace drawdb {

struct Change;

// The elements that may touch one of the areas, in drawing order, whether shown or hidden. Groups are left out, but
// their members are there; what figure groups hold is not, but their symbols are. An element's box holds all of its
// geometry with the centres of arcs, but neither its end marks nor the width of its pen; that of an outline holds the
// whole area which it helps to fill.
std::vector<PX_NODE*> ElementsNear(const PX_DB& db, std::span<const DRECT> areas);
inline std::vector<PX_NODE*> ElementsNear(const PX_DB& db, const DRECT& area) {
  return ElementsNear(db, std::span(&area, 1));
}
std::vector<PX_NODE*> AllElements(const PX_STORE& store);  // likewise

// The store tells it of every change.
class ElementIndex {
 public:
  void Add(PX_NODE* node) noexcept;     // behind it: the node in its list, with its members
  void Remove(PX_NODE* node) noexcept;  // before it
  void Clear() noexcept;

  std::vector<PX_NODE*> Find(const PX_DB& db, std::span<const DRECT> areas);
  std::vector<DRECT> AreasOfStep(const PX_DB& db, std::span<const Change> step);  // which it may change
  DRECT AreaOfNodes(const PX_DB& db, std::span<const PX_NODE* const> nodes);      // some may be null

 private:
  void Build(const PX_STORE& store);
  DRECT BoxOf(const PX_NODE& node);
  DRECT BoxOfSymbol(const PX_NODE& symbol);
  DRECT BoxOfArea(const PX_NODE& area);
  template <class Take>
  void AddBoxesOfChange(const PX_NODE& node, const PX_DB& db, Take take);
  bool IsInFigure(const PX_NODE* node) noexcept;
  void ForgetAreaOf(const PX_NODE* node) noexcept;

  bool built_ = false;
  std::unordered_map<std::int32_t, BoxTree> pages_;
  std::unordered_map<const PX_NODE*, DRECT> figures_;  // the boxes of the figure groups that its symbols show
  std::unordered_map<const PX_NODE*, DRECT> areas_;    // the boxes of filled areas
};

}  // namespace drawdb
