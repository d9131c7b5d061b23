#include "lib/shared/region/sheet_pixels.h"

using namespace geometry;

namespace {

// The first pixel whose middle lies at or behind a place.
int FirstFrom(double place, int count) {
  return static_cast<int>(std::clamp(std::ceil(place - 0.5), 0.0, static_cast<double>(count)));
}

void Whiten(std::uint8_t* bytes, int first, int end) {
  if (first >= end) return;
  const int firstByte = first / 8;
  const int lastByte = (end - 1) / 8;
  const auto before = static_cast<std::uint8_t>(~(0xFF >> first % 8));
  const auto behind = static_cast<std::uint8_t>(0x7F >> (end - 1) % 8);
  if (firstByte == lastByte) {
    bytes[firstByte] &= before | behind;
  } else {
    bytes[firstByte] &= before;
    std::memset(bytes + firstByte + 1, 0, static_cast<std::size_t>(lastByte - firstByte - 1));
    bytes[lastByte] &= behind;
  }
}

}  // namespace

SheetRegion::SheetRegion(std::span<const PX_ELEMENT> border, const PX_RASTER& raster, double drawingScale)
    : sheet_(raster, drawingScale),
      region_(Placed(border, Moving(raster.centre, {}, -raster.angle))),
      columns_(raster.pixelWidth),
      rows_(raster.rows) {
  if (region_.IsEmpty() || !sheet_.HasSize()) return;
  const auto rowAt = [&](double y) { return FirstFrom((0.5 - y / sheet_.Height()) * sheet_.Rows(), raster.rows); };
  firstRow_ = rowAt(region_.Extent().top);
  endRow_ = rowAt(region_.Extent().bottom);
}

const std::vector<SheetRegion::Run>& SheetRegion::RunsIn(int row, std::vector<double>& places,
                                                         std::vector<Run>& runs) const {
  runs.clear();
  region_.CrossLevel((0.5 - (row + 0.5) / sheet_.Rows()) * sheet_.Height(), places);
  const auto columnAt = [&](double x) { return FirstFrom((x / sheet_.Width() + 0.5) * sheet_.Columns(), columns_); };
  for (std::size_t i = 1; i < places.size(); i += 2) runs.push_back({columnAt(places[i - 1]), columnAt(places[i])});
  return runs;
}

std::vector<std::uint8_t> SheetRegion::WithoutIt(const std::uint8_t* pixels) const {
  const std::size_t rowSize = PixelRowSize(columns_);
  const auto startOf = [&](int row) { return pixels + rowSize * static_cast<std::size_t>(row); };
  std::vector<std::uint8_t> result;
  result.reserve(rowSize * static_cast<std::size_t>(rows_));
  result.insert(result.end(), pixels, startOf(firstRow_));
  std::vector<double> places;
  std::vector<Run> runs;
  for (int row = firstRow_; row < endRow_; ++row) {
    result.insert(result.end(), startOf(row), startOf(row + 1));
    std::uint8_t* const bytes = result.data() + result.size() - rowSize;
    for (const auto [first, end] : RunsIn(row, places, runs)) Whiten(bytes, first, end);
  }
  result.insert(result.end(), startOf(endRow_), startOf(rows_));
  return result;
}

bool SheetRegion::Copy(const Source& source, const Placement& toSource, std::uint8_t* pixels,
                       const std::function<bool()>& isStopped) const {
  // Middles of large pixels lie between small ones: rounding must not take now one of these, now the other.
  constexpr double kAside = 1e-3;
  const auto drawingPoint = [&](double column, double row) {
    return toSource(sheet_.ToDrawing({column + 0.5, row + 0.5, 0}));
  };
  const auto sourcePixel = [&](double column, double row) { return source.sheet.ToPixel(drawingPoint(column, row)); };
  const DPOINT origin = sourcePixel(0, 0);
  const Vector across = From(origin, sourcePixel(sheet_.Columns(), 0)) * (1 / sheet_.Columns());
  const Vector down = From(origin, sourcePixel(0, sheet_.Rows())) * (1 / sheet_.Rows());
  const double columns = source.sheet.Columns();
  const double rows = source.sheet.Rows();
  const std::size_t sourceRowSize = PixelRowSize(static_cast<int>(columns));

  std::vector<double> places;
  std::vector<Run> runs;
  for (int row = firstRow_; row < endRow_; ++row) {
    if (isStopped()) return false;
    std::uint8_t* const bytes = pixels + PixelRowSize(columns_) * static_cast<std::size_t>(row);
    const DPOINT start = Moved(origin, down * row + Vector{-kAside, -kAside});
    for (const auto [first, end] : RunsIn(row, places, runs)) {
      for (int column = first; column < end; ++column) {
        const double x = start.x + across.x * column;
        const double y = start.y + across.y * column;
        if (!(x >= 0 && y >= 0 && x < columns && y < rows)) continue;
        const auto from = static_cast<std::size_t>(x);
        const std::uint8_t byte = source.pixels[sourceRowSize * static_cast<std::size_t>(y) + from / 8];
        if ((byte & 0x80 >> from % 8) == 0) continue;
        if (source.frame) {
          const DPOINT p = drawingPoint(column, row);
          const DRECT& frame = *source.frame;
          if (p.x < frame.left || p.x > frame.right || p.y < frame.bottom || p.y > frame.top) continue;
        }
        bytes[column / 8] |= static_cast<std::uint8_t>(0x80 >> column % 8);
      }
    }
  }
  return true;
}
