/*
 * Picks by way of the owner window: the search mask is set and the point converted first, then a
 * message carries a block to it, in which the element comes back.
 */
#include "lib/shared/pick.h"

#include "lib/shared/plugin_frame.h"

std::optional<PX_NODE*> PickAt(DPOINT point, const PX_SEARCH& search, const KO_WANTED& isWanted, PickWays ways) {
  KoSET_SERCHMASK(&search);
  KoCalcPosInputScaleInp2Db(&point);
  KO_PICK_BLOCK pick{.point = point,
                     .inGroups = ways.inGroups,
                     .meant = &ways.meant,
                     .isWanted = &isWanted,
                     .question = ways.question};
  const bool isFound =
      platform::Send(OwnerWindow(), {KOMSG_PICK_ELEMENT, 0, reinterpret_cast<std::intptr_t>(&pick)}) != 0;
  // Found without an element means that the user took none; otherwise the pointer is the answer,
  // even when it is null.
  if (isFound && pick.element == nullptr) return {};
  return pick.element;
}

namespace {

void FindByColourlessPoints(bool on) { platform::Send(OwnerWindow(), {KOMSG_SERCH_SET_GRPFIND, 0, on ? 3 : 2}); }

}  // namespace

PointSearch::PointSearch() { FindByColourlessPoints(true); }
PointSearch::~PointSearch() { FindByColourlessPoints(false); }
