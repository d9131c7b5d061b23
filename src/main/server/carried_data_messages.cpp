// Tags, texts and data that plug-ins give to elements.
#include "main/server/internal.h"
#include "main/server/pages.h"

namespace {

PX_NODE* ElementAt(std::intptr_t parameter) { return reinterpret_cast<PX_NODE*>(parameter); }

std::intptr_t GetTag(std::intptr_t wParam, std::intptr_t lParam) {
  return wParam == 0 ? 0 : PXioGetTag(ElementAt(lParam), static_cast<int>(wParam));
}

std::intptr_t SetTag(std::intptr_t wParam, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_TAG_BLOCK>(lParam);
  if (wParam == 0) return 0;
  MarkDocumentModified();
  return PXioSetTag(block.element, static_cast<int>(wParam), block.value);
}

std::intptr_t GetText(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_TAG_BLOCK>(lParam);
  return PXioGetTagString(block.element, block.text);
}

std::intptr_t SetText(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_TAG_BLOCK>(lParam);
  MarkDocumentModified();
  return PXioSetTagString(block.element, block.text);
}

int PageOf(PX_NODE* element, const PX_DB* db) {
  PX_ELEMENT record{};
  PXioReadElement(element, 0, &record, db);
  return record.page;
}

std::intptr_t GetData(std::intptr_t wParam, std::intptr_t lParam) {
  PX_NODE* const element = ElementAt(wParam);
  const PX_DB* const db = GetCurrentCadDb();
  const int result = PXioGet256UserData(element, reinterpret_cast<void*>(lParam));
  if (result != 0 && lParam != 0) ToSeen(BlockAt<geometry::Record>(lParam), PageOf(element, db), db);
  return result;
}

std::intptr_t SetData(std::intptr_t wParam, std::intptr_t lParam) {
  PX_NODE* const element = ElementAt(wParam);
  const PX_DB* const db = GetCurrentCadDb();
  MarkDocumentModified();
  if (lParam == 0) return PXioSet256UserData(element, nullptr);
  geometry::Record record = BlockAt<const geometry::Record>(lParam);
  FromSeen(record, PageOf(element, db), db);
  return PXioSet256UserData(element, record.data());
}

std::intptr_t GetFurtherData(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_TAG_BLOCK>(lParam);
  return PXioGetExtrData(block.element, block.value, block.text);
}

std::intptr_t SetFurtherData(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_TAG_BLOCK>(lParam);
  MarkDocumentModified();
  return PXioSetExtrData(block.element, block.value, block.text);
}

constexpr Handler kHandlers[] = {
    {KOMSG_GET_TAGVALUE, GetTag},         {KOMSG_SET_TAGVALUE, SetTag},         {KOMSG_GET_FTAGSTR, GetText},
    {KOMSG_SET_FTAGSTR, SetText},         {KOMSG_GET_EXBUF, GetData},           {KOMSG_SET_EXBUF, SetData},
    {KOMSG_GET_EXTRDATA, GetFurtherData}, {KOMSG_SET_EXTRDATA, SetFurtherData},
};

}  // namespace

HandlerTable CarriedDataHandlers() { return kHandlers; }
