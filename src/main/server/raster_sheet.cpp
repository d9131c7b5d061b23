#include "main/server/raster_sheet.h"

RasterBits RasterBits::Of(const PX_ELEMENT& element) {
  RasterBits bits{};
  if (element.picture == nullptr) return bits;
  bits.bytes = static_cast<const std::uint8_t*>(PXioGetRasterPixels(element.picture, &bits.width, &bits.rows));
  return bits;
}

bool RasterBits::At(int x, int y) const {
  if (x < 0 || y < 0 || x >= width || y >= rows) return false;
  const std::size_t column = static_cast<std::size_t>(x);
  return (bytes[RowSize(width) * static_cast<std::size_t>(y) + column / 8] >> (7 - column % 8) & 1) != 0;
}

// ---- points of scanned lines ----

namespace {

// Around a pixel lie three by three cells. Lines may be thicker than a pixel, so cells of four sizes are tried.
struct Cells {
  int size;
  int first;  // pixels from the middle one
  int least;  // black pixels in a cell that counts as black
};
constexpr Cells kCells[] = {{1, -1, 1}, {2, -2, 2}, {3, -4, 6}, {4, -5, 11}};

bool IsBlack(const RasterBits& bits, const Cells& cells, int x, int y) {
  int black = 0;
  for (int row = 0; row < cells.size; ++row) {
    for (int column = 0; column < cells.size; ++column) black += bits.At(x + column, y + row);
  }
  return black >= cells.least;
}

// A line that runs straight through is no point of its own.
bool IsPoint(const RasterBits& bits, const Cells& cells, int x, int y) {
  constexpr int kAround[8][2] = {{1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}, {0, 0}};  // from above on
  const auto isBlack = [&](int column, int row) {
    return IsBlack(bits, cells, x + cells.first + column * cells.size, y + cells.first + row * cells.size);
  };
  if (!isBlack(1, 1)) return false;
  std::vector<int> black;
  for (int i = 0; i < 8; ++i) {
    if (isBlack(kAround[i][0], kAround[i][1])) black.push_back(i);
  }
  const bool upright = std::ranges::all_of(black, [](int place) { return place % 2 == 0; });
  switch (black.size()) {
    case 0:
    case 1: return true;
    case 2: {
      const int apart = std::min(black[1] - black[0], 8 - (black[1] - black[0]));
      return apart == 1 || (apart == 2 && upright);
    }
    case 3:
    case 4: return upright;
    default: return false;
  }
}

// The nearest one; thin lines go before thick ones, whose ends are less exact.
std::optional<DPOINT> FindPoint(const RasterBits& bits, int x, int y) {
  constexpr int kReach = 7;
  const auto aside = [](int step) { return step % 2 == 0 ? step / 2 : -(step + 1) / 2; };  // 0, -1, 1, -2, 2 …
  for (const Cells& cells : kCells) {
    for (int i = 0; i <= 2 * kReach; ++i) {
      for (int j = 0; j <= 2 * kReach; ++j) {
        const int column = x + aside(i);
        const int row = y + aside(j);
        if (bits.At(column, row) && IsPoint(bits, cells, column, row)) return DPOINT{column + 0.5, row + 0.5, 0};
      }
    }
  }
  return {};
}

}  // namespace

std::optional<DPOINT> DetectRasterPoint(DPOINT point, PX_DB* db, int space) {
  std::optional<DPOINT> found;
  ForEachRaster(db, [&](PX_NODE* node) {
    PX_ELEMENT element;
    PXioReadElement(node, 0, &element, db);
    const RasterSheet sheet(element.raster, db->info->scale);
    if (!sheet.HasSize() || PXioChkFindElement(element.page, element.layer, element.paperSpace, space, db) == 0)
      return true;
    const DPOINT pixel = sheet.ToPixel(point);
    if (!(pixel.x >= 0 && pixel.y >= 0 && pixel.x < sheet.Columns() && pixel.y < sheet.Rows())) return true;
    const RasterBits bits = RasterBits::Of(element);
    if (bits.bytes != nullptr) found = FindPoint(bits, static_cast<int>(pixel.x), static_cast<int>(pixel.y));
    if (found) found = sheet.ToDrawing(*found);
    return !found;
  });
  return found;
}
