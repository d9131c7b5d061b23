/*
 * Fills raster elements from the TIFF file that their picture holds, and packs pixels into such a
 * file again. Several pages take two calls of PXioExpandRstrData: one with a mode other than 2
 * counts them, then the caller hands over an array with PXioSetMultiTiffBuf, and mode 2 fills one
 * record for each page. Count and array lie in manyPages, which the whole program shares, so two
 * such sequences must not overlap. For a page, Describe comes before SetSize, which computes
 * lengths from what Describe stored.
 */
#include "lib/drawdb/raster/raster_element.h"

#include "lib/drawdb/db/log.h"
#include "lib/drawdb/db/store.h"

namespace drawdb {

namespace {

constexpr std::uint32_t kUsualResolution = 96;
constexpr const char* kSubject = "rstr";

// In millimetres, or pixels where the file knows no length.
double LengthOf(std::int32_t pixels, PX_RESOLUTION resolution, std::uint16_t unit) {
  const double length = unit == 2 ? 25.4 : unit == 3 ? 10 : 0;
  // At 300 pixels for 1 inch, 1200 pixels give 1200 * 25.4 * 1 / 300 = 101.6 mm.
  return length == 0 || resolution.pixels == 0 ? pixels : pixels * length * resolution.units / resolution.pixels;
}

// Puts 96 for a missing resolution and 1 for a missing divisor, so that neither is 0 afterwards.
PX_RESOLUTION OrUsual(PX_RESOLUTION resolution) {
  if (resolution.pixels == 0) return {kUsualResolution, 1};
  return {resolution.pixels, std::max(resolution.units, 1U)};
}

std::string Encode(const PX_RASTER& raster, const BitImage& pixels, TiffCompression compression) {
  const std::uint16_t unit = raster.resolutionUnit != 0 ? raster.resolutionUnit : 2;
  return EncodeTiff(pixels, compression, OrUsual(raster.resolutionX), OrUsual(raster.resolutionY), unit);
}

// ---- reading all pages ----

struct {
  // Set by the counting call; it limits how many records mode 2 writes.
  int count = 0;
  // Belongs to the caller and needs room for `count` records.
  PX_ELEMENT* records = nullptr;
} manyPages;

void LogFault(const TiffFile& file, const TiffFile::Pages& pages) {
  // A fault before the first page gets other words than one further on.
  const bool isFirst = pages.all.empty();
  switch (pages.fault) {
    case TiffFile::kNone: break;
    case TiffFile::kOrder: return Log(kSubject, "整数の格納方式読み取りエラー"_sj);
    case TiffFile::kVersion: return Log(kSubject, "バージョンエラー"_sj, file.Version());
    case TiffFile::kStart: return Log(kSubject, "seek");
    case TiffFile::kPlace: return Log(kSubject, isFirst ? "seek err" : "s1err", pages.faultyPlace);
    case TiffFile::kDirectory: return Log(kSubject, isFirst ? "IFD読み取りエラー"_sj : "s2err", pages.faultyPlace);
    case TiffFile::kEnd:
    case TiffFile::kCircle: return Log(kSubject, isFirst ? "IFD終端"_sj : "s3err", pages.faultyPlace);
  }
}

// A value of 0 passes as well as 1.
bool IsBlackAndWhite(const TiffPage& page) { return page.bitsPerSample <= 1 && page.samples <= 1; }

bool CanShow(const TiffFile& file, const TiffPage& page) {
  if (!IsBlackAndWhite(page)) {
    Log(kSubject, "未対応:2値図面でない"_sj, page.bitsPerSample);
  } else if (!CanDecode(page)) {
    Log(kSubject, "未対応:圧縮種別エラー"_sj, page.compression);
  } else {
    return file.HasStrips(page);
  }
  return false;
}

bool ExpandAll(const TiffFile& file, const TiffFile::Pages& pages, PX_ELEMENT& element) {
  bool expanded = false;
  const std::size_t count = std::min(pages.all.size(), static_cast<std::size_t>(manyPages.count));
  if (manyPages.records == nullptr || count == 0) return false;
  PX_PICTURE* first = element.picture;
  for (std::size_t i = 0; i < count; ++i) {
    const TiffPage& page = pages.all[i];
    // The element serves as the pattern for the records: page data are replaced, while its other
    // fields carry over to each of them.
    Describe(page, element.raster);
    SetSize(element);
    PictureHolder picture;
    if (CanShow(file, page)) {
      // The first page is not decoded again, since the element's own picture supplies its pixels.
      BitImage pixels = i > 0 ? file.Decode(page) : BitImage();
      if (i == 0 && first->Pixels().rows > 0) picture = Share(first);
      if (pixels.rows > 0) picture = MakePicture(std::move(pixels));
    }
    expanded = expanded || picture != nullptr;
    // The record takes over the picture; for a page that cannot be shown it is null.
    element.picture = picture.release();
    manyPages.records[i] = element;
  }
  // The loop left the last page's data in the element. It gets those of the first page back, with
  // the picture it came with.
  element = manyPages.records[0];
  element.picture = first;
  return expanded;
}

bool Expand(PX_ELEMENT& element, int mode) {
  const TiffFile file(element.picture->file);
  const TiffFile::Pages pages = file.ReadPages();
  if (mode != 2 && !pages.all.empty()) {
    for (const TiffPage& page : pages.all) Log(kSubject, "次のIFDptr"_sj, page.next);
    manyPages.count = static_cast<int>(pages.all.size());
    Log(kSubject, "TOTAL IFD", manyPages.count);
  }
  LogFault(file, pages);
  // Pages read before another kind of fault remain usable, but a circle of directories rules out
  // the file.
  const bool isReadable = !pages.all.empty() && pages.fault != TiffFile::kCircle;
  if (isReadable && mode == 2) return ExpandAll(file, pages, element);
  if (isReadable) Describe(pages.all[0], element.raster);
  SetSize(element);
  // Modes up to 0 check whether the page could be shown; higher ones also demand that its pixels
  // are there.
  return isReadable && CanShow(file, pages.all[0]) && (mode <= 0 || element.picture->Pixels().rows > 0);
}

}  // namespace

void Describe(const TiffPage& page, PX_RASTER& raster) {
  raster.pixelWidth = static_cast<std::int32_t>(page.width);
  raster.rows = static_cast<std::int32_t>(page.rows);
  raster.stripSize = page.stripSizes.value;
  raster.resolutionX = OrUsual(page.resolutionX);
  raster.resolutionY = OrUsual(page.resolutionY);
  raster.resolutionUnit = page.resolutionUnit;
}

void SetSize(PX_ELEMENT& element) {
  PX_RASTER& raster = element.raster;
  raster.width = LengthOf(raster.pixelWidth, raster.resolutionX, raster.resolutionUnit);
  raster.height = LengthOf(raster.rows, raster.resolutionY, raster.resolutionUnit);
  raster.cosine = std::cos(raster.angle);
  raster.sine = std::sin(raster.angle);
  // A scaleX of 0 counts as unset, and then both scales become 1.
  if (raster.scaleX == 0) raster.scaleX = raster.scaleY = 1;
  raster.compression = kFaxT6;  // in which it is written again
  element.last |= kWasRead;
}

void WriteTiff(const PX_ELEMENT& raster) {
  PX_PICTURE& picture = *raster.picture;
  // Bytes that are already there stay as they are; the pixels are packed only when there are none.
  if (picture.file.empty()) picture.file = Encode(raster.raster, picture.Pixels(), kFaxT6);
}

}  // namespace drawdb

using namespace drawdb;

int PXioExpandRstrData(PX_DB*, PX_ELEMENT* element, int mode) {
  if (element == nullptr || element->type != PX_TYPE_RASTER) return 0;
  // Forgets the array along with the count, so PXioSetMultiTiffBuf has to come after the counting
  // call.
  if (mode != 2) manyPages = {};
  if (element->picture == nullptr || element->picture->file.empty()) {
    Log(kSubject, "ファイルオープンエラー"_sj);
    return 0;
  }
  return OrNothing([&] { return static_cast<int>(Expand(*element, mode)); });
}

int PXioIsBlackAndWhite(const PX_PICTURE* picture) {
  if (picture == nullptr) return 0;
  return OrNothing([&] {
    const TiffFile::Pages pages = TiffFile(picture->file).ReadPages(1);
    // A file without a readable page also counts as black and white.
    return static_cast<int>(pages.all.empty() || IsBlackAndWhite(pages.all[0]));
  });
}

// Keeps just the pointer, so the array must last until the call with mode 2.
int PXioSetMultiTiffBuf(PX_ELEMENT* records) {
  manyPages.records = records;
  return 1;
}

int PXioClrMultiInfo() {
  manyPages = {};
  return 1;
}

int PXioCompRstrData(PX_DB*, PX_ELEMENT* element, int, int* error) {
  enum Error { kNone, kNotWritten = 3, kNoPixels = 5 };
  int unasked = kNone;
  // Each step first stores the error that holds if it does not succeed, so the early returns need
  // not set it.
  int& result = error != nullptr ? *error : unasked;
  result = kNoPixels;
  if (element == nullptr || element->type != PX_TYPE_RASTER || element->picture == nullptr) return 0;
  return OrNothing([&] {
    PX_PICTURE& picture = *element->picture;
    if (picture.Pixels().rows == 0) return 0;
    result = kNotWritten;
    const std::uint16_t compression = element->raster.compression;
    // Just these two codings are written; others leave the file bytes as they were.
    if (compression != kPlain && compression != kFaxT6) return 0;
    picture.file = Encode(element->raster, picture.Pixels(), static_cast<TiffCompression>(compression));
    result = kNone;
    return 1;
  });
}
