#include "app/piping/pipes/choose.h"

#include "lib/curves/element_figure.h"
#include "lib/shared/elements.h"
#include "lib/shared/plugin_frame.h"

using namespace geometry;

namespace {

struct Offer {
  PX_NODE* group;
  std::vector<PX_ELEMENT> lines;
};

Offer OfferOf(PX_NODE* group) {
  Offer offer{group, {}};
  for (const ElementTree& member : ReadTree(group).members) {
    if (HasFigure(member.element.type)) offer.lines.push_back(member.element);
  }
  return offer;
}

double DistanceTo(const Offer& offer, DPOINT point) {
  double least = 1e300;
  for (const PX_ELEMENT& line : offer.lines) {
    least = std::min(least, Distance(ElementFigure(line).NearestTo(point), point));
  }
  return least;
}

std::array<Offer, 2> offers;  // the wait takes a plain function, and nobody asks while asking

std::size_t NearerTo(DPOINT point) { return DistanceTo(offers[1], point) > DistanceTo(offers[0], point) ? 0 : 1; }

int ShowNearer(DPOINT cursor, int) {
  constexpr int kMeant = 2, kOther = 14;
  const std::size_t nearer = NearerTo(cursor);
  KoDSP_ONECOL(offers[1 - nearer].group, kOther);
  KoDSP_ONECOL(offers[nearer].group, kMeant);
  return 1;
}

}  // namespace

std::optional<PX_NODE*> ChooseOfTwo(PX_NODE* a, PX_NODE* b, const char* prompt) {
  offers = {OfferOf(a), OfferOf(b)};
  KO_EVENT_BLOCK event{};
  event.reserved[0] = 0x0F;
  event.snapMask = KO_SNAP_ALL;
  event.rubberBand = ShowNearer;
  event.mask = PEV_ESC | PEV_CALLBACK | PEV_GETPOS_FREE;
  KoDSP_MSG(prompt);
  for (;;) {
    const int happened = KoGET_EVENT(&event);
    if (happened != 0 && (happened & (PEV_ESC | PEV_UNDO | PEV_REDO | PEV_GETPOS_FREE)) == 0) continue;
    const bool isChosen = happened == PEV_GETPOS_FREE;
    PX_NODE* const chosen = isChosen ? offers[NearerTo(event.point)].group : nullptr;
    if (happened != PEV_UNDO && happened != PEV_REDO) {  // else they may have gone
      for (const Offer& offer : offers) KoDSP_ONE(offer.group, 0);
    }
    offers = {};
    if (happened == 0) platform::Send(OwnerWindow(), {KOMSG_EXIT_CMD});  // also for the wait around this one
    return isChosen ? std::optional(chosen) : std::nullopt;
  }
}
