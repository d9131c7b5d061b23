#include "lib/drawdb/raster/tiff_pages.h"

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/raster/raster_element.h"

namespace drawdb {

const PX_TIFF_PAGE* PageAt(const PX_TIFF_PAGE* first, int index) {
  for (; first != nullptr && index > 0; --index) first = first->next.get();
  return index == 0 ? first : nullptr;
}

namespace {

std::unique_ptr<PX_TIFF_PAGE> Show(const TiffFile& file, TiffPage page, bool decode) {
  auto shown = std::make_unique<PX_TIFF_PAGE>(PX_TIFF_PAGE{file, std::move(page)});
  PX_ELEMENT& element = shown->element;
  element.type = PX_TYPE_RASTER;
  element.colour = 7;
  element.raster.rasterColour = 0xFFFFFF;
  Describe(shown->page, element.raster);
  SetSize(element);
  element.last = 0;
  if (!decode || !file.HasStrips(shown->page)) return shown;
  BitImage pixels = file.Decode(shown->page);
  if (pixels.rows == 0) return shown;
  shown->picture = MakePicture(std::move(pixels));
  element.picture = shown->picture.get();
  element.last = kWasRead;
  return shown;
}

}  // namespace

}  // namespace drawdb

using namespace drawdb;

// A page that can't be read ends the list, but stands in it. A list that leads back into itself is refused.
PX_TIFF_PAGE* PXioGetTiffInfo(const void* file, std::size_t size, int decode) {
  if (file == nullptr) return nullptr;
  return OrNothing([&]() -> PX_TIFF_PAGE* {
    const TiffFile source({static_cast<const char*>(file), size});
    TiffFile::Pages pages = source.ReadPages();
    if (pages.fault == TiffFile::kCircle) return nullptr;
    std::unique_ptr<PX_TIFF_PAGE> first;
    if (pages.fault != TiffFile::kNone) first = std::make_unique<PX_TIFF_PAGE>(PX_TIFF_PAGE{source});
    for (auto page = pages.all.rbegin(); page != pages.all.rend(); ++page) {
      std::unique_ptr<PX_TIFF_PAGE> shown = Show(source, std::move(*page), decode > 0);
      shown->next = std::move(first);
      first = std::move(shown);
    }
    return first.release();
  });
}

int PXioGetMultiTiffCount(const PX_TIFF_PAGE* first) {
  int count = 0;
  for (; first != nullptr; first = first->next.get()) ++count;
  return count;
}

int PXioGetTiffElmData(const PX_TIFF_PAGE* first, int index, PX_ELEMENT* element) {
  const PX_TIFF_PAGE* page = PageAt(first, index);
  if (page == nullptr || element == nullptr) return 0;
  *element = page->element;
  return Share(element->picture).release() != nullptr ? 1 : 0;
}

int PXioDelTiffInfo(PX_TIFF_PAGE* first) {
  std::unique_ptr<PX_TIFF_PAGE> page(first);
  while (page != nullptr) page = std::move(page->next);  // one by one: a list may be long
  return 1;
}
