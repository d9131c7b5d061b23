// The pixels of a 32-bit picture, written directly: drawings have thin lines and characters by the hundred thousand.
// Places are pixels of the picture; a pixel belongs to the whole numbers at its middle.
#pragma once

#include <QImage>
#include <QPointF>
#include <QRect>

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace platform {

// How much of each pixel something covers, 255 is all of it.
struct Coverage {
  QRect area;
  std::vector<std::uint8_t> rows;
};

class Pixels {
 public:
  static bool AreIn(const QImage& picture);  // whether its format is one of ours
  void Open(QImage& picture);                // stays there as long as it is written to
  bool IsOpen() const { return first_ != nullptr; }
  void SetClip(const QRect& part);

  void Line(QPointF from, QPointF to, QRgb colour);                // from not much further than the picture is wide
  void Line(QPointF from, QPointF to, QRgb colour, double width);  // a few pixels; its ends are square
  void Stamp(const Coverage& shape, QPoint place, std::uint32_t colour);  // moved by `place`

 private:
  struct Axis {
    std::ptrdiff_t step;  // in pixels of the memory
    int first, last;      // within the clip
  };

  QRgb* first_ = nullptr;
  std::ptrdiff_t row_ = 0;  // pixels from one to the next
  QRect whole_;
  QRect clip_;
  std::array<Axis, 2> axes_{};  // down, across
};

}  // namespace platform
