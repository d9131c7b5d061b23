// The pictures of raster and image elements. Their records only point to them, so copies of a record, undo and other
// drawings share one picture, which goes with its last holder. What it shows never changes: whoever edits pixels makes
// a new picture.
//
//   const PictureHolder picture = MakePicture(tiffFile);
//   element.picture = picture.get();
//   Append(db, element);  // now the drawing holds it too
#pragma once

#include <QImage>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "lib/records/raster_sheet.h"

struct PX_PICTURE;

namespace drawdb {

// Pixels in black and white: a bit for each, the leftmost the highest of its byte, 1 is black. Rows run from top to
// bottom and are padded to 16 bits.
struct BitImage {
  int width = 0;
  int rows = 0;
  std::vector<std::uint8_t> bytes;

  BitImage() = default;
  BitImage(int columns, int lines) : width(columns), rows(lines), bytes(RowSize() * static_cast<std::size_t>(lines)) {}

  std::size_t RowSize() const { return PixelRowSize(width); }
  std::uint8_t* Row(int y) { return bytes.data() + RowSize() * static_cast<std::size_t>(y); }
  const std::uint8_t* Row(int y) const { return bytes.data() + RowSize() * static_cast<std::size_t>(y); }
};

struct ReleasePicture {
  void operator()(PX_PICTURE* picture) const noexcept;
};
using PictureHolder = std::unique_ptr<PX_PICTURE, ReleasePicture>;

// What drawing files keep. Of a raster it is a whole TIFF file; of an image a bitmap without its file head: 40 bytes
// about it, the colour table, and the rows. A packed one is in a coding that only other programs know.
PictureHolder MakePicture(std::string_view file, bool packed = false);
PictureHolder MakePicture(BitImage pixels);  // of a raster; a drawing that takes it writes the file
PictureHolder Share(PX_PICTURE* picture) noexcept;

}  // namespace drawdb

struct PX_PICTURE {
  std::string file;
  bool packed = false;
  int holders = 1;  // drawings, and callers that made it or asked to share it

  // Decoded when they are first asked for. What can't be shown has no rows, or is null.
  const drawdb::BitImage& Pixels();  // of a raster
  const QImage& Image();             // of an image

  std::optional<drawdb::BitImage> pixels;
  std::optional<QImage> image;
};
