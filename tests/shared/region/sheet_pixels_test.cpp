#include "lib/shared/region/sheet_pixels.h"

#include <random>

#include "../geometry/element.h"
#include "../geometry/tolerances.h"

using namespace geometry;

namespace {

struct Scan {
  PX_RASTER raster{};
  std::vector<std::uint8_t> pixels;

  Scan(int columns, int rows, DPOINT centre, double angle = 0, double pixelSize = 1) {
    raster.pixelWidth = columns;
    raster.rows = rows;
    raster.width = columns * pixelSize;
    raster.height = rows * pixelSize;
    raster.scaleX = raster.scaleY = 1;
    raster.centre = centre;
    raster.angle = angle;
    pixels.resize(PixelRowSize(columns) * static_cast<std::size_t>(rows));
  }
  void FillAtRandom() {
    std::mt19937 random(1);
    for (std::uint8_t& byte : pixels) byte = static_cast<std::uint8_t>(random());
  }
  bool IsBlack(int column, int row) const {
    return (pixels[PixelRowSize(raster.pixelWidth) * row + column / 8] & 0x80 >> column % 8) != 0;
  }
};

std::vector<PX_ELEMENT> Frame(DPOINT a, DPOINT b) {
  return {LineElement(a, {b.x, a.y, 0}), LineElement({b.x, a.y, 0}, b), LineElement(b, {a.x, b.y, 0}),
          LineElement({a.x, b.y, 0}, a)};
}

using SheetPixels = WithTolerances;

}  // namespace

// A turned sheet with other pixels each way, a kilometre out; the region reaches beyond it and has a round hole.
TEST_F(SheetPixels, GoWhereTheirMiddlesLieInTheRegion) {
  const DPOINT centre{1e6, -1e6, 0};
  Scan scan(203, 90, centre, 0.5);
  scan.raster.scaleY = 1.7;
  std::ranges::fill(scan.pixels, 0xFF);
  std::vector<PX_ELEMENT> border = Frame(Moved(centre, {-300, -20}), Moved(centre, {41, 71}));
  border.push_back(CircleElement(Moved(centre, {5, 25}), 13));
  scan.pixels = SheetRegion(border, scan.raster, 2).WithoutIt(scan.pixels.data());

  const Region region(border);
  const RasterSheet sheet(scan.raster, 2);
  for (int row = 0; row < 90; ++row) {
    for (int column = 0; column < 203; ++column) {
      const DPOINT middle = sheet.ToDrawing({column + 0.5, row + 0.5, 0});
      ASSERT_EQ(scan.IsBlack(column, row), region.Find(middle) == Region::Place::kOutside) << column << ", " << row;
    }
  }
}

TEST_F(SheetPixels, AreCopiedFromWhereTheyWere) {
  struct Case {
    double scale;
    double angle;
    std::pair<int, int> (*from)(int column, int row);
  };
  constexpr Case kCases[] = {
      {1, 0, [](int c, int r) { return std::pair(c, r); }},
      {2, 0, [](int c, int r) { return std::pair(c / 2, r / 2); }},
      {0.5, 0, [](int c, int r) { return std::pair(2 * c, 2 * r); }},
      {1, kPi / 2, [](int c, int r) { return std::pair(39 - r, c); }},
  };
  Scan source(40, 40, {1e6, 1e6, 0}, 0, 0.0635);
  source.FillAtRandom();
  for (const Case& each : kCases) {
    const int size = static_cast<int>(40 * each.scale);
    Scan target(size, size, {500, 0, 0}, 0, 0.0635);
    const Placement back = Inverse(Moving(source.raster.centre, target.raster.centre, each.angle, each.scale));
    const SheetRegion whole(Frame({0, -500, 0}, {1000, 500, 0}), target.raster, 1);
    const SheetRegion::Source from{source.pixels.data(), RasterSheet(source.raster, 1), {}};
    EXPECT_TRUE(whole.Copy(from, back, target.pixels.data(), [] { return false; }));
    for (int row = 0; row < size; ++row) {
      for (int column = 0; column < size; ++column) {
        const auto [fromColumn, fromRow] = each.from(column, row);
        ASSERT_EQ(target.IsBlack(column, row), source.IsBlack(fromColumn, fromRow))
            << each.scale << " " << each.angle << ": " << column << ", " << row;
      }
    }
  }
}
