// Elements cut at the border of a region: what stays of them inside it, the border included, or outside. Texts and
// points go by their position; symbols are inside as a whole or not at all.
#pragma once

#include "lib/shared/elements.h"
#include "lib/shared/region/region.h"
#include "lib/shared/replacement.h"

class RegionCut {
 public:
  enum Side { kInside, kOutside };
  RegionCut(const Region& region, Side kept) : region_(region), kept_(kept) {}

  // Of a group that stands in no other, its members are cut.
  void Put(PX_NODE* element, Replacement& change) const;
  bool KeepsAny(PX_NODE* element) const;

 private:
  struct Kept {
    PX_NODE* element;
    std::vector<PX_ELEMENT> pieces;
    bool isWhole;
  };
  static std::vector<PX_NODE*> SeenIn(PX_NODE* element);
  Kept KeptOf(PX_NODE* element) const;
  std::vector<PX_ELEMENT> PiecesOf(const PX_ELEMENT& element) const;
  bool Keeps(bool isInside) const { return isInside == (kept_ == kInside); }
  bool Holds(DPOINT point) const { return region_.Find(point) != Region::Place::kOutside; }
  bool HoldsAllOf(PX_NODE* symbol) const;

  const Region& region_;
  const Side kept_;
};
