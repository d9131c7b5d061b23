// Pages, spaces and the input scale.
#include "main/server/internal.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

std::intptr_t Pages(std::intptr_t operation, std::intptr_t lParam) {
  const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr || info->Db() == nullptr) return 0;
  PX_PAGE_STATE& pages = info->Db()->pages;
  switch (operation) {
    case KOMSG_PAGE_GET_CURRENT: return pages.current;
    case KOMSG_PAGE_SET_CURRENT: {
      const int page = BlockAt<const KO_PAGE_BLOCK>(lParam).page;
      if (page < 0 || page > 256) return 0;
      pages.current = page;
      return 1;
    }
    case KOMSG_PAGE_GET_BITS:
      *static_cast<PX_PAGE_STATE*>(BlockAt<const KO_PAGE_BLOCK>(lParam).buffer) = pages;
      return 1;
    case KOMSG_PAGE_SET_BITS:
      pages = *static_cast<const PX_PAGE_STATE*>(BlockAt<const KO_PAGE_BLOCK>(lParam).buffer);
      ForEachWindowOn(info->Db(), RepaintDrawing);
      return 1;
    case KOMSG_PAGE_GET_SPACE: return info->spaceMode;
    case KOMSG_PAGE_COPY_ELMPARAM: {
      const auto& block = BlockAt<const KO_PAGE_BLOCK>(lParam);
      return PXioElementParamCopy(block.element, block.target);
    }
  }
  return 0;
}

// Commands give coordinates in drawing units: the input scale is off, and what it would convert stays as it is.
std::intptr_t InputScale(std::intptr_t operation, std::intptr_t lParam) {
  switch (operation) {
    case KO_SCALE_DB_TO_INPUT:
    case KO_SCALE_INPUT_TO_DB: BlockAt<double>(lParam) = 1; return 1;
    case KO_SCALE_OFF:
    case KO_SCALE_ELEMENT_TO_INPUT:
    case KO_SCALE_POINT_TO_INPUT:
    case KO_SCALE_ELEMENT_TO_DB:
    case KO_SCALE_POINT_TO_DB:
    case KO_SCALE_ELEMENT_TO_DB_OF:
    case KO_SCALE_ELEMENT_TO_INPUT_OF: return 1;
  }
  return 0;
}

constexpr Handler kHandlers[] = {
    {KOMSG_PAGE, Pages},
    {KOMSG_INPUT_SCALE, InputScale},
};

}  // namespace

HandlerTable PageHandlers() { return kHandlers; }

int CheckPageEditable(int page) {
  const PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr) return 0;
  if (page < 0 || page >= 512) {
    const std::string text = platform::Format("現在のページ[%d]は不適切です。"_sj, page);
    platform::Ask(GetMainFrameWnd(), text, "エラー"_sj, platform::Icon::Error);
    return 0;
  }
  if (db->pages.detect.Has(page)) return 1;
  if (std::exchange(Session().warnsOfReadOnlyPage, false)) {
    platform::Ask(GetMainFrameWnd(), "現在のページは参照のため要素の編集はできません。"_sj, "要素チェック"_sj);
  }
  return 0;
}
