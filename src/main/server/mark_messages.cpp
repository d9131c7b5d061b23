// Marks, and the searches that make them.
#include "main/server/internal.h"
#include "main/server/link_data.h"

namespace {

template <class Handle>
std::intptr_t Answer(Handle* handle) {
  return reinterpret_cast<std::intptr_t>(handle);
}

PX_MARK* MarkAt(std::intptr_t lParam) { return reinterpret_cast<PX_MARK*>(lParam); }

// ---- marks ----

std::intptr_t Make(std::intptr_t, std::intptr_t lParam) {
  return Answer(PXioCreateMark(reinterpret_cast<PX_DB*>(lParam)));
}

std::intptr_t Free(std::intptr_t, std::intptr_t lParam) { return PXioDestroyMark(MarkAt(lParam)); }
std::intptr_t Count(std::intptr_t, std::intptr_t lParam) { return PXioGetMarkNum(MarkAt(lParam)); }

std::intptr_t Add(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_MARK_BLOCK>(lParam);
  return PXioSetMark(block.element, block.mark);
}

std::intptr_t Remove(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_MARK_BLOCK>(lParam);
  return PXioDelMark(block.element, block.mark);
}

std::intptr_t Holds(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_MARK_BLOCK>(lParam);
  return PXioChkMark(block.element, block.mark);
}

std::intptr_t GetNext(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_MARK_BLOCK>(lParam);
  return Answer(PXioGetNextMark(block.element, block.mark));
}

std::intptr_t GetNextInGroups(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_MARK_BLOCK>(lParam);
  return Answer(PXioGetExtNextMark(block.element, block.mark));
}

PX_MARK* tempMark = nullptr;

std::intptr_t TakeTempMark(std::intptr_t, std::intptr_t) { return Answer(std::exchange(tempMark, nullptr)); }

// ---- searches ----

std::intptr_t FindInFrame(std::intptr_t, std::intptr_t lParam) {
  const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr) return 0;
  return Answer(PXioGetWakuElement(reinterpret_cast<DRECT*>(lParam), info->Db(), info->spaceMode == 1));
}

std::intptr_t FindTagged(std::intptr_t wParam, std::intptr_t lParam) {
  return Answer(
      (wParam == 0 ? PXioFFTagElement : PXioFFTagFasHeader)(reinterpret_cast<PX_NODE*>(lParam), GetCurrentCadDb()));
}

std::intptr_t FindLinked(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_LINK_BLOCK>(lParam);
  return Answer(FindLinkedElements(DrawingIn(block.view), block.key, block.value));
}

std::intptr_t FindInGroups(std::intptr_t, std::intptr_t lParam) {
  PXioSerchSetGrpFind(static_cast<int>(lParam));
  return 0;
}

std::intptr_t FindComponents(std::intptr_t wParam, std::intptr_t lParam) {
  auto& block = BlockAt<KO_FIND_BLOCK>(lParam);
  return PXioFindComponents(GetCurrentCadDb(), wParam == 1 ? &block.area : nullptr, block.page, block.isPaper,
                            &block.found);
}

bool IsLocked(PX_NODE* node, const PX_DB* db) {
  if (NxIsLockLayer(node, db) == 0 || Session().putOnLocked.contains(node)) return false;
  PX_NODE* member = PXioReadNextMember2(node, nullptr, nullptr, db);
  if (member == nullptr) return true;
  while (member != nullptr && !IsLocked(member, db)) member = PXioReadNextMember2(node, member, nullptr, db);
  return member != nullptr;
}

std::intptr_t IsLocked(std::intptr_t, std::intptr_t lParam) {
  return static_cast<std::intptr_t>(IsLocked(reinterpret_cast<PX_NODE*>(lParam), GetCurrentCadDb()));
}

constexpr Handler kHandlers[] = {
    {KOMSG_MARK_MAKE, Make},
    {KOMSG_MARK_FREE, Free},
    {KOMSG_MARK_GETNUM, Count},
    {KOMSG_MARK_SET, Add},
    {KOMSG_MARK_DEL, Remove},
    {KOMSG_MARK_CHECK, Holds},
    {KOMSG_MARK_GETNEXT, GetNext},
    {KOMSG_MARK_GETEXTNEXT, GetNextInGroups},
    {KOMSG_GET_SYSTEMMARK, TakeTempMark},
    {KOMSG_SERCH_WAKU, FindInFrame},
    {KOMSG_SERCH_TAGELM, FindTagged},
    {KOMSG_SET_TAGSERCH_NEXT, [](std::intptr_t, std::intptr_t) -> std::intptr_t { return 1; }},  // it needs no more
    {KOMSG_SERCH_TAGSTR, FindLinked},
    {KOMSG_SERCH_SET_GRPFIND, FindInGroups},
    {KOMSG_FIND_COMPONENTS, FindComponents},
    {KOMSG_IS_LOCKED, IsLocked},
};

}  // namespace

HandlerTable MarkHandlers() { return kHandlers; }

void SetTempMark(PX_MARK* mark) { PXioDestroyMark(std::exchange(tempMark, mark)); }
