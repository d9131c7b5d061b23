// A room is found as fast in a big drawing as in a small one, hatching costs no more than crossing each line with each
// piece of the border, and erasing a region of a scanned sheet little more than copying the sheet.
#include "bench.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/geometry.h"
#include "lib/shared/region/hatching.h"
#include "lib/shared/region/region_map.h"
#include "lib/shared/region/sheet_pixels.h"

namespace {

PX_ELEMENT LineFrom(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 1;
  line.line = {start, end};
  return line;
}

// ---- rooms of four walls ----

constexpr double kWidth = 40;
constexpr double kHeight = 30;
constexpr int kSearches = 100;

class Building {
 public:
  explicit Building(int elements) : side_(static_cast<int>(std::sqrt(elements / 4))) {
    PXioCreateDB(&db_);
    for (int i = 0; i < side_ * side_; ++i) {
      const double x = i % side_ * kWidth;
      const double y = i / side_ * kHeight;
      const DPOINT corners[] = {
          {x, y, 0}, {x + kWidth, y, 0}, {x + kWidth, y + kHeight, 0}, {x, y + kHeight, 0}, {x, y, 0}};
      for (int wall = 0; wall < 4; ++wall) {
        const PX_ELEMENT line = LineFrom(corners[wall], corners[wall + 1]);
        PXioAppendElementEx1(&line, &db_);
      }
    }
  }
  ~Building() { PXioDeleteDB(&db_); }
  Building(const Building&) = delete;
  Building& operator=(const Building&) = delete;

  void FindRooms() {
    PX_SEARCH all{};
    all.relations = 3;
    all.kinds = all.lineTypes = all.commonColours = 0xFFFFFFFF;
    PXioDbSetSerch(&all);
    for (int i = 0; i < kSearches; ++i) {
      RegionMap map({.elementsIn = [&](const DRECT& box) { return ElementsIn(box); },
                     .read = [&](PX_NODE* node) { return Read(node); }},
                    1e-6);
      const double room = i % side_ + 0.5;
      bench::Use(map.LoopAround({room * kWidth, room * kHeight, 0}));
    }
  }

 private:
  std::vector<PX_NODE*> ElementsIn(DRECT box) {
    std::vector<PX_NODE*> found;
    PX_MARK* mark = PXioGetWakuElement(&box, &db_, 0);
    for (PX_NODE* node = nullptr; (node = PXioGetExtNextMark(node, mark)) != nullptr;) found.push_back(node);
    PXioDestroyMark(mark);
    return found;
  }
  PX_ELEMENT Read(PX_NODE* node) {
    PX_ELEMENT element{};
    PXioReadElement(node, 0, &element, &db_);
    return element;
  }

  PX_DB db_;
  int side_;
};

void FindRooms(int elements) {
  static std::map<int, Building> buildings;
  buildings.try_emplace(elements, elements).first->second.FindRooms();
}

const bench::Row kRooms{"100 rooms among 100,000 elements", 2, [] { FindRooms(100'000); }, [] { FindRooms(1'000); }};

// ---- a region with a border of many lines ----

constexpr int kLines = 1000;

std::vector<PX_ELEMENT> WavyBorder() {
  const auto corner = [](int i) -> DPOINT {
    const double turn = geometry::kFullTurn * i / kLines;
    const double radius = 1000 + 100 * std::sin(40 * turn);
    return {radius * std::cos(turn), radius * std::sin(turn), 0};
  };
  std::vector<PX_ELEMENT> border;
  for (int i = 0; i < kLines; ++i) border.push_back(LineFrom(corner(i), corner(i + 1)));
  return border;
}
const std::vector<PX_ELEMENT> kBorder = WavyBorder();
const PX_ELEMENT kHatchLine = LineFrom({0, 0, 0}, {1, 1, 0});
constexpr double kPitch = 2200.0 / kLines;

void Hatch() {
  int pieces = 0;
  HatchWithLines(Region(kBorder), kHatchLine, kPitch, {[&](const PX_ELEMENT&) { ++pieces; }, {}});
  bench::Use(pieces);
}

void CrossEachWithEach() {
  const double tolerances[] = {1e-7, 1e-4};
  KoCAL_INIT(tolerances);
  KoCALCrossPoint crossing;
  int count = 0;
  for (int i = 0; i < kLines; ++i) {
    const double shift = (i - kLines / 2) * kPitch;
    for (const PX_ELEMENT& side : kBorder) {
      KoCAL2CLL({-2000 - shift, -2000 + shift, 0}, {2000 - shift, 2000 + shift, 0}, side.line.start, side.line.end,
                &crossing, &count);
      bench::Use(crossing);
    }
  }
}

const bench::Row kHatching{"1,000 hatch lines across 1,000 pieces", 1, Hatch, CrossEachWithEach};

// ---- a region of a scanned sheet: A1 at 400 dots per inch ----

constexpr int kColumns = 13244;
constexpr int kRows = 9354;

const std::vector<std::uint8_t>& Scan() {
  static const std::vector<std::uint8_t> pixels(PixelRowSize(kColumns) * kRows, 0x55);
  return pixels;
}

void EraseRegion() {
  PX_RASTER raster{};
  raster.pixelWidth = kColumns;
  raster.rows = kRows;
  raster.width = 2.2 * kColumns / kRows * 1000;  // the border reaches nearly to its edges
  raster.height = 2.2 * 1000;
  raster.scaleX = raster.scaleY = 1;
  PXioFreePicture(PXioCreateRaster(kColumns, kRows, SheetRegion(kBorder, raster, 1).WithoutIt(Scan().data())));
}

void CopyPixels() { bench::Use(std::vector<std::uint8_t>(Scan())); }

const bench::Row kErasing{"erase a region of a scanned sheet", 5, EraseRegion, CopyPixels};

}  // namespace
