#include "platform/pixels.h"

namespace platform {

namespace {

// Numbers with 32 binary places.
constexpr double kOne = 4294967296.0;
std::int64_t Fixed(double value) { return static_cast<std::int64_t>(value * kOne); }
int Nearest(std::int64_t fixed) { return static_cast<int>((fixed + (std::int64_t{1} << 31)) >> 32); }

QRgb Mix(QRgb under, QRgb over, unsigned share) {  // of 256
  const unsigned redBlue = ((under & 0xFF00FF) * (256 - share) + (over & 0xFF00FF) * share) >> 8;
  const unsigned green = ((under & 0x00FF00) * (256 - share) + (over & 0x00FF00) * share) >> 8;
  return 0xFF000000 | (redBlue & 0xFF00FF) | (green & 0x00FF00);
}

}  // namespace

bool Pixels::AreIn(const QImage& picture) { return picture.format() == QImage::Format_RGB32; }

void Pixels::Open(QImage& picture) {
  first_ = reinterpret_cast<QRgb*>(picture.bits());
  row_ = picture.bytesPerLine() / static_cast<std::ptrdiff_t>(sizeof(QRgb));
  whole_ = picture.rect();
  SetClip(whole_);
}

void Pixels::SetClip(const QRect& part) {
  clip_ = part & whole_;
  axes_ = {Axis{row_, clip_.top(), clip_.bottom()}, Axis{1, clip_.left(), clip_.right()}};
}

// The line passes the middle of each pixel along its way within half a pixel. Both ends are drawn where they are, so
// that lines meet; which is the first makes no difference, and a clip leaves the rest as it was. Short lines run in all
// directions, which no processor foresees: so there are choices between values here, but hardly any between ways.
void Pixels::Line(QPointF from, QPointF to, QRgb colour) {
  const std::int64_t x0 = Fixed(from.x());
  const std::int64_t y0 = Fixed(from.y());
  const std::int64_t x1 = Fixed(to.x());
  const std::int64_t y1 = Fixed(to.y());
  const bool flat = std::abs(x1 - x0) >= std::abs(y1 - y0);
  const bool back = flat ? x0 > x1 : y0 > y1;
  const std::int64_t startX = back ? x1 : x0;
  const std::int64_t startY = back ? y1 : y0;
  const std::int64_t endX = back ? x0 : x1;
  const std::int64_t endY = back ? y0 : y1;
  const std::int64_t start = flat ? startX : startY;  // along the axis on which each place has one pixel
  const std::int64_t end = flat ? endX : endY;
  const std::int64_t startAcross = flat ? startY : startX;
  const std::int64_t endAcross = flat ? endY : endX;
  const Axis along = axes_[flat];
  const Axis across = axes_[!flat];
  QRgb* const origin = first_;

  const auto plot = [&](int a, int b) {
    if (a >= along.first && a <= along.last && b >= across.first && b <= across.last) {
      origin[a * along.step + b * across.step] = colour;
    }
  };
  int a = Nearest(start);
  int last = Nearest(end);
  plot(a, Nearest(startAcross));
  plot(last, Nearest(endAcross));
  a = std::max(a + 1, along.first);
  last = std::min(last - 1, along.last);
  if (a > last) return;

  const double slope = static_cast<double>(endAcross - startAcross) / static_cast<double>(end - start);
  const std::int64_t step = Fixed(slope);
  const double way = static_cast<double>((static_cast<std::int64_t>(a) << 32) - start);
  std::int64_t b = startAcross + static_cast<std::int64_t>(way * slope) + (std::int64_t{1} << 31);
  const auto isIn = [&](std::int64_t place) { return place >> 32 >= across.first && place >> 32 <= across.last; };
  QRgb* pixel = origin + a * along.step;
  if (isIn(b) && isIn(b + step * (last - a))) {
    for (; a <= last; ++a, b += step, pixel += along.step) pixel[(b >> 32) * across.step] = colour;
  } else {
    for (; a <= last; ++a, b += step, pixel += along.step) {
      if (isIn(b)) pixel[(b >> 32) * across.step] = colour;
    }
  }
}

// Thin lines side by side. Most places are whole numbers; a little beside them, the last digits of these make no
// difference.
void Pixels::Line(QPointF from, QPointF to, QRgb colour, double width) {
  constexpr double kAside = 1e-3;
  const QPointF way = to - from;
  const double length = std::hypot(way.x(), way.y());
  const QPointF direction = length > 0 ? way / length : QPointF(1, 0);
  const QPointF beyond = direction * ((width - 1) / 2);
  const bool flat = std::abs(direction.x()) >= std::abs(direction.y());
  const int count = static_cast<int>(std::lround(width / std::abs(flat ? direction.x() : direction.y())));
  for (int i = 0; i < count; ++i) {
    const double aside = i - (count - 1) / 2.0 + kAside;
    const QPointF shift = flat ? QPointF(0, aside) : QPointF(aside, 0);
    Line(from - beyond + shift, to + beyond + shift, colour);
  }
}

void Pixels::Stamp(const Coverage& shape, QPoint place, std::uint32_t colour) {
  const QRect target = shape.area.translated(place);
  const QRect seen = target & clip_;
  for (int y = seen.top(); y <= seen.bottom(); ++y) {
    const std::uint8_t* covered = shape.rows.data() + static_cast<std::ptrdiff_t>(y - target.top()) * target.width();
    QRgb* pixel = first_ + y * row_;
    for (int x = seen.left(); x <= seen.right(); ++x) {
      const unsigned share = covered[x - target.left()];
      if (share == 0) continue;  // most of a character
      pixel[x] = Mix(pixel[x], colour, share + (share >> 7));
    }
  }
}

}  // namespace platform
