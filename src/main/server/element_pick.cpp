// Which element a click means. Where several lie, the user is asked about one after the other.
#include <functional>

#include "lib/curves/boxes.h"
#include "main/dialogs/dialogs.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"

namespace {

constexpr int kAperture = 8;  // pixels to each side

std::vector<PX_NODE*> Listed(const PX_MARK* mark, bool members) {
  std::vector<PX_NODE*> nodes;
  for (PX_NODE* node = PXioGetExtNextMark(nullptr, mark); node != nullptr; node = PXioGetExtNextMark(node, mark)) {
    nodes.push_back(node);
  }
  if (!members && GetCadSystem().setup.bElmHit == 0) std::ranges::reverse(nodes);  // the latest first
  return nodes;
}

// A member stands for the groups that hold it.
bool IsWanted(PX_NODE* element, const KO_PICK_BLOCK& pick) {
  for (; element != nullptr; element = pick.inGroups ? PXioGetOwner(element) : nullptr) {
    if ((*pick.isWanted)(element)) return true;
  }
  return false;
}

std::vector<PX_NODE*> Meant(std::vector<PX_NODE*> nodes, const KO_MEANT& meant) {
  std::ranges::transform(nodes, nodes.begin(), meant);
  std::erase(nodes, nullptr);
  return nodes;
}

PX_NODE* AskWhich(std::span<PX_NODE* const> candidates, const char* question) {
  std::optional<QPoint> place;
  PX_NODE* chosen = nullptr;
  for (PX_NODE* const candidate : candidates) {
    ShowCandidate(candidate);
    const platform::Answer answer = AskAtCursor(question, true, place);
    if (answer == platform::Answer::Yes) chosen = candidate;
    if (answer != platform::Answer::No) break;
  }
  ShowCandidate(nullptr);
  return chosen;
}

}  // namespace

double PickReach() {
  constexpr double kTyped = 0.5;  // as people type whole millimetres
  const CCadwinView* const view = GetCurrentCadWnd();
  const double clicked = kAperture * GetCadWndUnitsPerPixel() / (view != nullptr ? view->magnification : 1);
  return Session().pointIsExact ? std::min(kTyped, clicked) : clicked;
}

PX_MARK* FindElementsAt(DPOINT cursor) {
  PX_MARK* mark = nullptr;
  PXioGetElementMarkByPoint(cursor, PickReach(), &mark, GetCurrentCadDb(), SpaceOf(GetCurrentCadWnd()));
  return mark;
}

// Who wants elements of a discipline finds them in plain groups, too.
bool PickElement(KO_PICK_BLOCK& pick) {
  const bool isChoosy = pick.isWanted != nullptr && *pick.isWanted;
  std::vector<PX_NODE*> candidates;
  std::vector<PX_NODE*> drawn;  // those whose lines lie there, not only what they fill
  {
    const SearchGuard guard;
    PXioSerchSetGrpFind(pick.inGroups);
    PXioSerchSetGrpFind(isChoosy ? 5 : 4);
    DRECT reach = geometry::Around(pick.point, PickReach());
    PX_MARK* const all = FindElementsAt(pick.point);
    PX_MARK* const lines = PXioGetWakuElement(&reach, GetCurrentCadDb(), SpaceOf(GetCurrentCadWnd()));
    candidates = Listed(all, pick.inGroups);
    drawn = Listed(lines, pick.inGroups);
    PXioDestroyMark(all);
    PXioDestroyMark(lines);
  }
  if (isChoosy) std::erase_if(candidates, [&](PX_NODE* element) { return !IsWanted(element, pick); });
  const auto isDrawn = [&](PX_NODE* element) { return std::ranges::find(drawn, element) != drawn.end(); };
  if (std::ranges::any_of(candidates, isDrawn)) std::erase_if(candidates, std::not_fn(isDrawn));
  // Floors may lie on each other: the one that is drawn on comes first.
  const PX_DB* const db = GetCurrentCadDb();
  const auto isOnPage = [&](PX_NODE* element) {
    PX_ELEMENT record{};
    PXioReadElement(element, 0, &record, db);
    return record.page == db->pages.current;
  };
  std::ranges::stable_partition(candidates, isOnPage);
  if (pick.meant != nullptr && *pick.meant) candidates = Meant(candidates, *pick.meant);
  if (candidates.empty()) return false;
  pick.element = candidates.size() == 1 ? candidates.front() : AskWhich(candidates, pick.question);
  return true;
}

std::intptr_t PickForCommand(std::intptr_t, std::intptr_t lParam) {
  return PickElement(BlockAt<KO_PICK_BLOCK>(lParam));
}
