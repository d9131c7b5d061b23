// Which element a click means. Where several lie, the user is asked about one after the other.
#include "main/dialogs/dialogs.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"

namespace {

constexpr int kAperture = 8;  // pixels to each side

std::vector<PX_NODE*> Listed(const PX_MARK* mark, bool members) {
  const bool oldestFirst = GetCadSystem().setup.bElmHit != 0;
  const auto next = members ? PXioGetExtNextMark : oldestFirst ? PXioGetNextMark : PXioGetBackMark;
  std::vector<PX_NODE*> nodes;
  for (PX_NODE* node = next(nullptr, mark); node != nullptr; node = next(node, mark)) nodes.push_back(node);
  return nodes;
}

PX_NODE* AskWhich(std::span<PX_NODE* const> candidates) {
  std::optional<QPoint> place;
  PX_NODE* chosen = nullptr;
  for (PX_NODE* const candidate : candidates) {
    ShowCandidate(candidate);
    const platform::Answer answer = AskAtCursor("この要素を選びますか？"_sj, true, place);
    if (answer == platform::Answer::Yes) chosen = candidate;
    if (answer != platform::Answer::No) break;
  }
  ShowCandidate(nullptr);
  return chosen;
}

}  // namespace

double PickReach() {
  const CCadwinView* const view = GetCurrentCadWnd();
  return kAperture * GetCadWndUnitsPerPixel() / (view != nullptr ? view->magnification : 1);
}

PX_MARK* FindElementsAt(DPOINT cursor) {
  PX_MARK* mark = nullptr;
  PXioGetElementMarkByPoint(cursor, PickReach(), &mark, GetCurrentCadDb(), SpaceOf(GetCurrentCadWnd()));
  return mark;
}

PX_NODE* PickElementAt(DPOINT cursor, bool members) {
  std::vector<PX_NODE*> candidates;
  {
    const SearchGuard guard;
    PXioSerchSetGrpFind(members);
    PX_MARK* const mark = FindElementsAt(cursor);
    candidates = Listed(mark, members);
    PXioDestroyMark(mark);
  }
  if (candidates.size() < 2) return candidates.empty() ? nullptr : candidates.front();
  return AskWhich(candidates);
}
