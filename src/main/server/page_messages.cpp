// Pages and spaces.
#include "main/server/internal.h"
#include "main/server/pages.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

// What an operation works on: the active window, and a block or just a number.
struct Request {
  CCadwinView* view;
  // This refers to the window's own state, so a change of spaceMode here changes the window.
  PDBINFO& info;
  PX_DB* db;
  // Either the address of a KO_PAGE_BLOCK or a plain number. Only the operation knows which, so
  // Block() may be used just where the message brings a block.
  std::intptr_t lParam;

  KO_PAGE_BLOCK& Block() const { return BlockAt<KO_PAGE_BLOCK>(lParam); }
  int Number() const { return static_cast<int>(lParam); }
};

// ---- the pages and their contents ----

std::intptr_t SetCurrentPage(const Request& request) {
  const int page = request.Block().page;
  // 0 and 256 are both accepted. Beyond them the current page stays as it was.
  if (page < 0 || page > 256) return 0;
  request.db->pages.current = page;
  return 1;
}

std::intptr_t SetBits(const Request& request) {
  // This replaces the whole page state, the current page included, so every window on the drawing
  // is repainted.
  request.db->pages = *static_cast<const PX_PAGE_STATE*>(request.Block().buffer);
  ForEachWindowOn(request.db, RepaintDrawing);
  return 1;
}

std::intptr_t MakePage(const Request& request) {
  // AddPage also gives 0 if the parent has no info, and the document then does not count as
  // modified.
  if (AddPage(request.Block().page, request.Block().parent, request.db) == 0) return 0;
  MarkDocumentModified();
  return 1;
}

std::intptr_t SetLayers(const Request& request) {
  const auto* const layers = static_cast<const PX_LAYERINFO*>(request.Block().buffer);
  if (PXioSetLayerInfo(request.Block().page, layers, request.db) == 0) return 0;
  ForEachWindowOn(request.db, RepaintDrawing);
  return 1;
}

// The caller's buffer must have room for a PX_DBHEAD. It stays untouched if the page has no info.
std::intptr_t GetPageHead(const Request& request) {
  const PX_DBHEAD* const info = PXioGetDbInfoPtr(request.Block().page, request.db);
  if (info == nullptr) return 0;
  CopyHead(*info, *static_cast<PX_DBHEAD*>(request.Block().buffer));
  return 1;
}

std::intptr_t SetPageHead(const Request& request) {
  const int page = request.Block().page;
  PX_DBHEAD* const info = PXioGetDbInfoPtr(page, request.db);
  if (info == nullptr) return 0;
  CopyHead(*static_cast<const PX_DBHEAD*>(request.Block().buffer), *info);
  // The flag follows the file name just copied, so this must come after CopyHead.
  // KOMSG_PAGE_CHK_EXTR reports it later. Info can exist without a page record, hence the test.
  if (PX_PAGE* const record = PXioGetPtPage(page, request.db)) record->head.titled = info->fileName[0] != '\0';
  ShowChanged(request.db);
  return 1;
}

std::intptr_t MarkPage(const Request& request) {
  // The elements come from the drawing that the mark belongs to, not from request.db.
  return MarkElementsOfPage(request.Block().page, request.Block().mark);
}

int Parent(int page, const PX_DB* db) {
  const PX_PAGE* const record = PXioGetPtPage(page, db);
  // 0 is also the answer for an unknown page, so it looks the same as a page directly under page
  // 0.
  return record != nullptr ? record->head.parent : 0;
}

// ---- where a page lies: its origin in its parent, scale and angle ----

std::intptr_t GetTransform(const Request& request) {
  KO_PAGE_BLOCK& block = request.Block();
  const PX_PAGE* const page = PXioGetPtPage(block.page, request.db);
  // Page 0 may lack a record, as its transform is kept in the drawing itself. For other pages a
  // missing record is a failure.
  if (page == nullptr && block.page != 0) return 0;
  PX_TRANSFORM transform{.scale = 1};
  if (page != nullptr) transform = page->tail.transform;
  if (page == nullptr && request.db->transformOn != 0) {
    transform = request.db->transform;
    // After ShowViewOfElement has set transform.scale 1 and seenScale 0.02, the caller gets 0.02.
    transform.scale *= request.db->seenScale;  // as one sees it on the paper
  }
  block.origin = transform.base;
  *block.scale = transform.scale;
  *block.angle = transform.angle;
  return 1;
}

std::intptr_t SetTransform(const Request& request) {
  const KO_PAGE_BLOCK& block = request.Block();
  const PX_TRANSFORM transform{.scale = *block.scale,
                               .angle = *block.angle,
                               .base = block.origin,
                               .cosine = std::cos(*block.angle),
                               .sine = std::sin(*block.angle)};
  // Written as a negation so that a scale that is not a number fails too, as does 0 or less.
  if (!(transform.scale > 0) || !std::isfinite(transform.angle)) return 0;
  if (block.page == 0) {
    request.db->transform = transform;
    request.db->transformOn = 1;
    // GetTransform multiplies by seenScale, so only with 1 here does the caller read back the
    // scale just set.
    request.db->seenScale = 1;
  } else {
    const PX_PAGE* const page = PXioGetPtPage(block.page, request.db);
    if (page == nullptr) return 0;
    // The record is not changed in place: a copy gets the new transform and goes through
    // PXioChgPage, which may refuse it.
    const auto changed = std::make_unique<PX_PAGE>(*page);
    changed->tail.transform = transform;
    if (PXioChgPage(block.page, changed.get(), request.db) == 0) return 0;
  }
  ShowChanged(request.db);
  return 1;
}

// ---- what the window shows ----

std::intptr_t GetShownArea(const Request& request) {
  KO_PAGE_BLOCK& block = request.Block();
  // Here block.page names a space, not a page. Another value leaves the rectangle alone and still
  // gives 1.
  if (block.page < kModelSpace || block.page > kViewportSpace) return 1;
  // GetCadWndViewArea is given no space, so the window is switched for the call and then put back.
  const int space = std::exchange(request.info.spaceMode, block.page);
  GetCadWndViewArea(request.view, block.rectangle);
  request.info.spaceMode = space;
  return 1;
}

std::intptr_t ShowArea(const Request& request) {
  const KO_PAGE_BLOCK& block = request.Block();
  const int space = request.info.spaceMode;
  // Unlike in GetShownArea, a value that is no space means the space the window is in.
  if (block.page >= kModelSpace && block.page <= kViewportSpace) request.info.spaceMode = block.page;
  const int shown = ZoomActiveViewToRect(block.rectangle);
  request.info.spaceMode = space;
  return shown;
}

std::intptr_t CountViewports(const Request& request) {
  PX_NODE*& first = request.Block().element;
  // Cleared first, so that the caller finds null if no viewport is counted.
  first = nullptr;
  int count = 0;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, request.db); node != nullptr;
       node = PXioReadElement(node, 1, &element, request.db)) {
    if (element.type != PX_TYPE_VIEWPORT || element.page != 0) continue;
    // Only the first match sees a count of 0, so later viewports do not replace it.
    if (count++ == 0) first = node;
  }
  return count;
}

std::intptr_t FollowWindow(const Request& request) {
  const platform::WindowId window = static_cast<platform::WindowId>(request.lParam);
  // An lParam of 0 stands for the active window.
  return DrawingIn(window != 0 ? window : IdOf(request.view)) != nullptr;
}

struct Operation {
  KO_PAGE id;
  std::intptr_t (*run)(const Request& request);
};

// The lambdas name std::intptr_t as their result because they convert to the pointer in Operation
// only if the type matches exactly.
constexpr Operation kOperations[] = {
    {KOMSG_PAGE_GET_CURRENT, [](auto& r) -> std::intptr_t { return r.db->pages.current; }},
    {KOMSG_PAGE_SET_CURRENT, SetCurrentPage},
    {KOMSG_PAGE_GET_BITS,
     [](auto& r) -> std::intptr_t {
       *static_cast<PX_PAGE_STATE*>(r.Block().buffer) = r.db->pages;
       return 1;
     }},
    {KOMSG_PAGE_SET_BITS, SetBits},
    {KOMSG_PAGE_USE, [](auto& r) -> std::intptr_t { return PXioChkPage(r.Number(), r.db); }},
    {KOMSG_PAGE_ADD, MakePage},
    {KOMSG_PAGE_GET_LAY,
     [](auto& r) -> std::intptr_t {
       return PXioGetLayerInfo(r.Block().page, static_cast<PX_LAYERINFO*>(r.Block().buffer), r.db);
     }},
    {KOMSG_PAGE_SET_LAY, SetLayers},
    {KOMSG_PAGE_GET_HEAD, GetPageHead},
    {KOMSG_PAGE_SET_HEAD, SetPageHead},
    {KOMSG_PAGE_DSP_PAPER, [](auto& r) -> std::intptr_t { return ShowSpace(r.view, kPaperSpace), 1; }},
    {KOMSG_PAGE_DSP_MODEL, [](auto& r) -> std::intptr_t { return ShowSpace(r.view, kModelSpace), 1; }},
    {KOMSG_PAGE_SET_MARK, MarkPage},
    {KOMSG_PAGE_GET_LEVEL, [](auto& r) -> std::intptr_t { return PXioGetPageLv(r.Block().page, r.db); }},
    {KOMSG_PAGE_GET_DOWNNEXT,
     [](auto& r) -> std::intptr_t { return PXioGetDownNextPage(r.Block().parent, r.Block().page, r.db); }},
    {KOMSG_PAGE_DSP_VIEW, [](auto& r) -> std::intptr_t { return ShowViewOfElement(r.view, r.Block().element); }},
    {KOMSG_PAGE_GET_SPACE, [](auto& r) -> std::intptr_t { return r.info.spaceMode; }},
    {KOMSG_PAGE_GET_PAGESPACE,
     [](auto& r) -> std::intptr_t {
       const PX_PAGE* const page = PXioGetPtPage(r.Block().page, r.db);
       // 0 also stands for a page without a record.
       return page != nullptr ? page->head.spaceKind : 0;
     }},
    {KOMSG_PAGE_GET_TRANS, GetTransform},
    {KOMSG_PAGE_SET_TRANS, SetTransform},
    {KOMSG_PAGE_GET_DSPRECT, GetShownArea},
    {KOMSG_PAGE_SET_TRANSFG, [](auto& r) -> std::intptr_t { return PXioSetTransFg(r.Number()); }},
    {KOMSG_PAGE_COUNT_VIEWPORT, CountViewports},
    {KOMSG_PAGE_CHK_EXTR,
     [](auto& r) -> std::intptr_t {
       const PX_PAGE* const page = PXioGetPtPage(r.Block().page, r.db);
       return page != nullptr ? page->head.titled : 0;
     }},
    {KOMSG_PAGE_SET_CURRENT_WND, FollowWindow},
    {KOMSG_PAGE_COPY_ELMPARAM,
     [](auto& r) -> std::intptr_t { return PXioElementParamCopy(r.Block().element, r.Block().target); }},
    {KOMSG_PAGE_SET_DSPRECT, ShowArea},
    {KOMSG_PAGE_GET_NEXT_ID, [](auto& r) -> std::intptr_t { return PXioGetNextPage(r.Number(), nullptr, r.db); }},
    {KOMSG_PAGE_GET_UP_ID, [](auto& r) -> std::intptr_t { return Parent(r.Number(), r.db); }},
};

std::intptr_t Pages(std::intptr_t wParam, std::intptr_t lParam) {
  CCadwinView* const view = GetCurrentCadWnd();
  const auto* const operation = std::ranges::find(kOperations, wParam, &Operation::id);
  // Operations rely on these checks and test neither view nor db again. The 0 given here can also
  // be a proper answer, such as current page 0.
  if (view == nullptr || CadWndInfo(view)->Db() == nullptr || operation == std::end(kOperations)) return 0;
  PDBINFO& info = *CadWndInfo(view);
  return operation->run({view, info, info.Db(), lParam});
}

std::intptr_t FindUsedLayers(std::intptr_t wParam, std::intptr_t lParam) {
  const PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr) return 0;
  // wParam is the page plus one, which leaves 0 free for the current page: 1 means page 0 and 5
  // means page 4.
  const int page = wParam == 0 ? db->pages.current : static_cast<int>(wParam) - 1;
  // Bits are only added, so the caller has to clear the set beforehand.
  CollectUsedLayers(page, db, BlockAt<PX_BITS<kLayers>>(lParam));
  return 1;
}

constexpr Handler kHandlers[] = {
    {KOMSG_PAGE, Pages},
    {KOMSG_LAYER_CHK, FindUsedLayers},
};

}  // namespace

HandlerTable PageHandlers() { return kHandlers; }

int CheckPageEditable(int page) {
  const PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr) return 0;
  // The range is tested before the page is looked up in the detect bits.
  if (page < 0 || page >= 512) {
    const std::string text = platform::Format("現在のページ[%d]は不適切です。"_sj, page);
    platform::Ask(GetMainFrameWnd(), text, "エラー"_sj, platform::Icon::Error);
    return 0;
  }
  if (db->pages.detect.Has(page)) return 1;
  // The exchange clears the flag, so the message appears once until the flag is set again. The
  // answer is 0 with or without it.
  if (std::exchange(Session().warnsOfReadOnlyPage, false)) {
    platform::Ask(GetMainFrameWnd(), "現在のページは参照のため要素の編集はできません。"_sj, "要素チェック"_sj);
  }
  return 0;
}
