/*
 * Follows a chain and lights up its pieces on the way, keeping a list of them to put them out
 * again if no chain comes back.
 */
#include "lib/shared/picked_chain.h"

#include "lib/cadapi/cadapi.h"

namespace {

// Each element blinks until the user takes it.
PX_NODE* AskForWay(std::span<PX_NODE* const> ways) {
  // 1 takes the way, 2 gives up, another answer goes on to the next; running out of ways returns
  // null just as giving up does.
  for (PX_NODE* way : ways) {
    KoDSP_HILIGHT_ON(way);
    const int answer = KoYNC("この方向でよろしいですか？"_sj, 0, 0);
    KoDSP_HILIGHT_OFF(way);
    if (answer == 1) return way;
    if (answer == 2) break;
  }
  return nullptr;
}

}  // namespace

std::optional<ConnectedChain> PickConnectedChain(PX_NODE* picked, DPOINT pick) {
  std::vector<PX_NODE*> shown;
  const auto show = [&](PX_NODE* element, const PX_ELEMENT&) {
    KoDSP_HILIGHT_ON(element);
    shown.push_back(element);
  };
  std::optional<ConnectedChain> chain =
      FollowChain(picked, pick, {.drawing = ActiveDrawing(), .choose = AskForWay, .onFound = show});
  if (!chain) std::ranges::for_each(shown, KoDSP_HILIGHT_OFF);
  return chain;
}
