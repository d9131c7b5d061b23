// The pixels of characters, kept for as long as the same faces are drawn: making them takes a hundred times as long as
// putting them down.
#pragma once

#include <functional>
#include <memory>
#include <unordered_map>

#include "platform/pixels.h"

namespace platform {

struct TextFace;

// Of one face in one size and direction.
class CharacterPixels {
 public:
  // The area is seen from the upper left corner of the character's cell. `make` is asked for what is not here yet.
  const Coverage& Of(char16_t character, const std::function<Coverage(char16_t)>& make);

 private:
  std::unordered_map<char16_t, Coverage> shapes_;
};

// What is drawn in a picture of which `upperLeft` is the first pixel, white on black.
Coverage CoverageIn(const QImage& picture, QPoint upperLeft);

std::shared_ptr<CharacterPixels> PixelsOf(const TextFace& face);

// False also for a place that is not a number.
inline bool IsNear(const QRectF& area, QPointF place, double reach) {
  return place.x() >= area.left() - reach && place.x() <= area.right() + reach && place.y() >= area.top() - reach &&
         place.y() <= area.bottom() + reach;
}

}  // namespace platform
