// Scanned sheets. What commands know as the raster of a drawing is its first raster element.
#include "main/server/internal.h"
#include "main/server/raster_sheet.h"
#include "main/system/system.h"

namespace {

PX_NODE* FirstRaster(PX_DB* db) {
  PX_NODE* first = nullptr;
  ForEachRaster(db, [&](PX_NODE* raster) {
    first = raster;
    return false;
  });
  return first;
}

// ---- points and pixels ----

std::optional<RasterSheet> FirstSheet(PX_DB* db) {
  PX_ELEMENT element;
  PX_NODE* const first = FirstRaster(db);
  if (first == nullptr || PXioReadElement(first, 0, &element, db) == nullptr) return {};
  const RasterSheet sheet(element.raster, db->info->scale);
  return sheet.HasSize() ? std::optional(sheet) : std::nullopt;
}

double Whole(double pixel) { return std::floor(pixel + 1e-6); }  // a rounding error is no pixel

std::intptr_t ToPixel(PX_DB* db, KO_RSTR_BLOCK& block) {
  const std::optional<RasterSheet> sheet = FirstSheet(db);
  if (!sheet) return 0;
  const DPOINT pixel = sheet->ToPixel(*block.point);
  *block.point = {Whole(pixel.x), Whole(pixel.y), pixel.z};
  return 1;
}

std::intptr_t ToDrawing(PX_DB* db, KO_RSTR_BLOCK& block) {
  const std::optional<RasterSheet> sheet = FirstSheet(db);
  if (!sheet) return 0;
  *block.point = sheet->ToDrawing({std::trunc(block.point->x), std::trunc(block.point->y), block.point->z});
  return 1;
}

std::intptr_t Clip(PX_DB* db, KO_RSTR_BLOCK& block) {
  const std::optional<RasterSheet> sheet = FirstSheet(db);
  if (!sheet) return 0;
  const DPOINT a = sheet->ToPixel(*block.point);
  const DPOINT b = sheet->ToPixel(*block.oppositeCorner);
  const auto within = [](double pixel, double most) { return std::clamp(Whole(pixel), 0.0, most); };
  const auto column = [&](double x) { return within(x, sheet->Columns()); };
  const auto row = [&](double y) { return within(y, sheet->Rows()); };
  *block.point = sheet->ToDrawing({column(std::min(a.x, b.x)), row(std::min(a.y, b.y)), a.z});
  *block.oppositeCorner = sheet->ToDrawing({column(std::max(a.x, b.x)), row(std::max(a.y, b.y)), b.z});
  return 1;
}

// ---- making and deleting ----

std::intptr_t Append(PX_DB* db, PX_ELEMENT& raster) {
  const PX_DBHEAD& info = *db->info;
  raster.page = db->pages.current;
  raster.layer = CadWndInfo(GetCurrentCadWnd())->attributes.layer;
  raster.paperSpace = SpaceOf(GetCurrentCadWnd()) == 1;
  if (info.originAtCorner != 0) raster.raster.centre = {info.drawingWidth / 2, info.drawingHeight / 2, 0};
  if (CheckPageEditable(raster.page) == 0 || PXioAppendElement(&raster, db) == nullptr) return 0;
  ShowChanged(db);
  return 1;
}

std::intptr_t Add(PX_DB* db, KO_RSTR_BLOCK& block) {
  constexpr int kCentimetres = 3;  // such a file covers the sheet, whatever its size
  const HeldPicture picture(PXioCreatePicture(block.data, static_cast<std::size_t>(std::max(block.length, 0))));
  PX_ELEMENT element{};
  element.type = PX_TYPE_RASTER;
  element.picture = picture.get();
  if (PXioExpandRstrData(db, &element, 1) == 0) return 0;
  PX_RASTER& raster = element.raster;
  if (raster.resolutionUnit == kCentimetres && db->info->paperWidth > 0 && db->info->paperHeight > 0) {
    raster.scaleX = db->info->paperWidth / raster.width;
    raster.scaleY = db->info->paperHeight / raster.height;
  }
  PX_NODE* const before = FirstRaster(db);
  if (Append(db, element) == 0) return 0;
  if (before != nullptr) PXioDeleteElement(before, db);
  return 1;
}

std::intptr_t Make(PX_DB* db, KO_RSTR_BLOCK& block) {
  constexpr double kMost = 1e5;  // pixels each way
  const double dots = block.resolution / 25.4;
  const double width = std::trunc(db->info->paperWidth * dots);
  const double rows = std::trunc(db->info->paperHeight * dots);
  if (FirstRaster(db) != nullptr || !(width >= 1 && rows >= 1 && width <= kMost && rows <= kMost)) return 0;
  std::vector<std::uint8_t> blank(PixelRowSize(static_cast<int>(width)) * static_cast<std::size_t>(rows));
  const HeldPicture picture(PXioCreateRaster(static_cast<int>(width), static_cast<int>(rows), std::move(blank)));
  PX_ELEMENT element{};
  element.type = PX_TYPE_RASTER;
  element.picture = picture.get();
  PX_RASTER& raster = element.raster;
  raster.resolutionX = raster.resolutionY = {static_cast<std::uint32_t>(std::lround(block.resolution)), 1};
  raster.resolutionUnit = 2;  // inches
  raster.compression = 4;
  if (PXioCompRstrData(db, &element, 0, nullptr) == 0 || PXioExpandRstrData(db, &element, 1) == 0) return 0;
  return Append(db, element);
}

std::intptr_t Delete(PX_DB* db, KO_RSTR_BLOCK& block) {
  if (block.element != nullptr) {
    PXioDeleteElement(block.element, db);
  } else {
    ForEachRaster(db, [&](PX_NODE* raster) { return PXioDeleteElement(raster, db) != 0; });
  }
  ShowChanged(db);
  return 1;
}

// ---- reading ----

std::intptr_t Count(PX_DB* db, KO_RSTR_BLOCK&) {
  int count = 0;
  ForEachRaster(db, [&](PX_NODE*) { return ++count > 0; });
  return count;
}

std::intptr_t ReadFirst(PX_DB* db, KO_RSTR_BLOCK& block) {
  PX_NODE* const first = FirstRaster(db);
  return first != nullptr && PXioReadElement(first, 0, block.record, db) != nullptr;
}

std::intptr_t Expand(PX_DB* db, KO_RSTR_BLOCK& block) { return PXioExpandRstrData(db, block.record, 1); }

std::intptr_t Compress(PX_DB* db, KO_RSTR_BLOCK& block) {
  PX_ELEMENT element{};
  if (block.element == nullptr || PXioReadElement(block.element, 0, &element, db) == nullptr) return 0;
  return PXioCompRstrData(db, &element, 0, &block.error);
}

// ---- pixels ----

// Fills the output from what `isSet` says of each pixel.
template <class IsSet>
std::intptr_t Fill(const KO_RSTR_CUT_BLOCK& cut, IsSet isSet) {
  const int width = std::abs(cut.x2 - cut.x1);
  const int rows = std::abs(cut.y2 - cut.y1);
  auto* line = static_cast<std::uint8_t*>(cut.output);
  if (line == nullptr) return 0;
  for (int y = 0; y < rows; ++y, line += RasterBits::RowSize(width)) {
    std::fill_n(line, RasterBits::RowSize(width), std::uint8_t{0});
    for (int x = 0; x < width; ++x) {
      if (isSet(x, y)) line[x / 8] = static_cast<std::uint8_t>(line[x / 8] | 0x80 >> x % 8);
    }
  }
  return 1;
}

std::intptr_t GetPixels(PX_DB* db, KO_RSTR_BLOCK& block) {
  PX_ELEMENT element{};
  PX_NODE* const raster = block.element != nullptr ? block.element : FirstRaster(db);
  if (raster == nullptr || PXioReadElement(raster, 0, &element, db) == nullptr || element.picture == nullptr) return 0;
  const RasterBits source = RasterBits::Of(element);
  if (source.bytes == nullptr) return 0;
  const int left = std::min(block.cut->x1, block.cut->x2);
  const int top = std::min(block.cut->y1, block.cut->y2);
  return Fill(*block.cut, [&](int x, int y) { return source.At(left + x, top + y); });
}

// Turned and scaled about the middle of the source. A pixel is set when any of those that it stands for is.
std::intptr_t Cut(PX_DB*, KO_RSTR_BLOCK& block) {
  const KO_RSTR_CUT_BLOCK& cut = *block.cut;
  const RasterBits source{static_cast<const std::uint8_t*>(cut.bits), cut.width, cut.height};
  const double acrossStep = cut.factor / cut.factorX;  // source pixels for each one
  const double downStep = cut.factor / cut.factorY;
  if (source.bytes == nullptr || !(acrossStep > 0 && downStep > 0 && acrossStep < 1e4 && downStep < 1e4)) return 0;
  const double cosine = std::cos(cut.angle);
  const double sine = std::sin(cut.angle);
  return Fill(cut, [&](int x, int y) {
    const double across = std::min(cut.x1, cut.x2) - cut.originX + x;
    const double down = std::min(cut.y1, cut.y2) - cut.originY + y;
    const int column = static_cast<int>(std::floor(cut.width / 2.0 + (across * cosine + down * sine) * acrossStep));
    const int row = static_cast<int>(std::floor(cut.height / 2.0 + (down * cosine - across * sine) * downStep));
    for (int i = 0; i < std::max(1, static_cast<int>(downStep)); ++i) {
      for (int j = 0; j < std::max(1, static_cast<int>(acrossStep)); ++j) {
        if (source.At(column + j, row + i)) return true;
      }
    }
    return false;
  });
}

struct Operation {
  KO_RSTR id;
  std::intptr_t (*run)(PX_DB* db, KO_RSTR_BLOCK& block);
};

constexpr Operation kOperations[] = {
    {KO_RSTR_ADD, Add},       {KO_RSTR_MAKE, Make},         {KO_RSTR_DELETE, Delete},
    {KO_RSTR_COUNT, Count},   {KO_RSTR_COUNT2, Count},      {KO_RSTR_INFO, ReadFirst},
    {KO_RSTR_CLIP, Clip},     {KO_RSTR_TO_PIXEL, ToPixel},  {KO_RSTR_TO_DRAWING, ToDrawing},
    {KO_RSTR_EXPAND, Expand}, {KO_RSTR_COMPRESS, Compress}, {KO_RSTR_GET_DATA, GetPixels},
    {KO_RSTR_CUT, Cut},
};

std::intptr_t WorkRaster(std::intptr_t, std::intptr_t lParam) {
  auto& block = BlockAt<KO_RSTR_BLOCK>(lParam);
  PX_DB* const db = DrawingIn(block.view);
  const auto* const operation = std::ranges::find(kOperations, block.operation, &Operation::id);
  return db != nullptr && operation != std::end(kOperations) ? operation->run(db, block) : 0;
}

constexpr Handler kHandlers[] = {{KOMSG_RSTR, WorkRaster}};

}  // namespace

HandlerTable RasterHandlers() { return kHandlers; }
