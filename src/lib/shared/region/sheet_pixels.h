// The pixels of a scanned sheet that lie in a region of the drawing: those whose middles do.
#pragma once

#include "lib/curves/placement.h"
#include "lib/records/raster_sheet.h"
#include "lib/shared/region/region.h"

class SheetRegion {
 public:
  SheetRegion(std::span<const PX_ELEMENT> border, const PX_RASTER& raster, double drawingScale);

  bool IsEmpty() const { return firstRow_ >= endRow_; }

  std::vector<std::uint8_t> WithoutIt(const std::uint8_t* pixels) const;  // the sheet, white in the region

  // Of another sheet, or of the part of it that one sees in a frame.
  struct Source {
    const std::uint8_t* pixels;
    RasterSheet sheet;
    std::optional<DRECT> frame;
  };
  // Blackens what is black at the place from which each pixel comes. False when `isStopped`, asked before each row,
  // said so.
  bool Copy(const Source& source, const geometry::Placement& toSource, std::uint8_t* pixels,
            const std::function<bool()>& isStopped) const;

 private:
  struct Run {
    int first;
    int end;
  };
  const std::vector<Run>& RunsIn(int row, std::vector<double>& places, std::vector<Run>& runs) const;

  RasterSheet sheet_;
  Region region_;  // as seen from the middle of the sheet, along its sides
  int columns_;
  int rows_;
  int firstRow_ = 0;
  int endRow_ = 0;
};
