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
  clip_ = whole_ = picture.rect();
}

void Pixels::Line(QPointF from, QPointF to, QRgb colour) {
  const Axis x{1, clip_.left(), clip_.right()};
  const Axis y{row_, clip_.top(), clip_.bottom()};
  if (std::abs(to.x() - from.x()) >= std::abs(to.y() - from.y())) {
    Run(from.x(), from.y(), to.x(), to.y(), x, y, colour);
  } else {
    Run(from.y(), from.x(), to.y(), to.x(), y, x, colour);
  }
}

// The line passes the middle of each pixel along its way within half a pixel. Both ends are drawn where they are, so
// that lines meet; which is the first makes no difference, and a clip leaves the rest as it was.
void Pixels::Run(double a0, double b0, double a1, double b1, Axis along, Axis across, QRgb colour) {
  if (a0 > a1) {
    std::swap(a0, a1);
    std::swap(b0, b1);
  }
  const auto plot = [&](int a, int b) {
    if (a >= along.first && a <= along.last && b >= across.first && b <= across.last) {
      first_[a * along.step + b * across.step] = colour;
    }
  };
  int a = Nearest(Fixed(a0));
  int last = Nearest(Fixed(a1));
  plot(a, Nearest(Fixed(b0)));
  plot(last, Nearest(Fixed(b1)));
  a = std::max(a + 1, along.first);
  last = std::min(last - 1, along.last);
  if (a > last) return;

  const double slope = (b1 - b0) / (a1 - a0);
  const std::int64_t step = Fixed(slope);
  std::int64_t b = Fixed(b0 + (a - a0) * slope) + (std::int64_t{1} << 31);
  const auto isIn = [&](std::int64_t place) { return place >> 32 >= across.first && place >> 32 <= across.last; };
  QRgb* pixel = first_ + a * along.step;
  if (isIn(b) && isIn(b + step * (last - a))) {
    for (; a <= last; ++a, b += step, pixel += along.step) pixel[(b >> 32) * across.step] = colour;
  } else {
    for (; a <= last; ++a, b += step, pixel += along.step) {
      if (isIn(b)) pixel[(b >> 32) * across.step] = colour;
    }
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
      if (share != 0) pixel[x] = Mix(pixel[x], colour, share + (share >> 7));
    }
  }
}

}  // namespace platform
