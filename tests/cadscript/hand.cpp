#include "cadscript/hand.h"

#include <cmath>
#include <numbers>

#include "lib/curves/curves.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/window.h"

namespace {

constexpr int kFactorySnaps = KO_SNAP_END | KO_SNAP_CROSSING;

void ShowRoomAround(DPOINT place) {
  constexpr double kWidth = 8000;
  if (GetCadWndUnitsPerPixel() * GetCurrentCadWnd()->width() <= kWidth) return;
  ZoomActiveViewToRect({place.x - kWidth / 2, place.y + 1, place.x + kWidth / 2, place.y - 1});
}

bool IsCaught(DPOINT place) {
  const auto snapped = SnapPoint(place, kFactorySnaps);
  return snapped && geometry::Distance(snapped->point, place) <= geometry::tolerances.length;
}

}  // namespace

DPOINT AimAt(DPOINT place) {
  static int aimed = 0;
  if (GetCurrentCadWnd() == nullptr) return place;
  ShowRoomAround(place);
  const bool isPoint = IsCaught(place);
  SetSnapModes(KO_SNAP_ANY_POINT | (isPoint ? kFactorySnaps : 0));
  if (!isPoint) return place;
  ++aimed;
  const double beside = (1 + aimed % 3 / 2.0) * GetCadWndUnitsPerPixel();
  const double angle = aimed * 2 * std::numbers::pi / std::numbers::phi;  // each time another one, all around
  return {place.x + beside * std::cos(angle), place.y + beside * std::sin(angle), place.z};
}
