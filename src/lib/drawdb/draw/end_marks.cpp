#include <numbers>

#include "lib/drawdb/draw/element_drawing.h"
#include "lib/records/end_marks.h"

namespace {

constexpr double kPi = std::numbers::pi;

QPointF Direction(double angle) { return {std::cos(angle), -std::sin(angle)}; }

}  // namespace

EndMark::EndMark(const Pass& pass, int code, bool atEnd, QPointF place, double direction, double factor)
    : code_(code),
      place_(place),
      along_(Direction(direction)),
      across_(Direction(direction + kPi / 2)),
      direction_(direction) {
  // The size factor is left out where marks keep their size on the device.
  const double scale = pass.param.fixedMarks != 0 ? pass.markScale : pass.markScale * (factor > 0 ? factor : 1);
  tick_ = pass.param.markWidth * scale;
  half_ = tick_ / 2;
  length_ = pass.param.markLength * scale;
  reach_ = 2 * length_;
  // One-sided marks stand above the start of a line and below its end, whichever way it runs.
  const bool rightwards = along_.x() >= -1e-12;
  side_ = rightwards != atEnd ? half_ : -half_;
}

bool EndMark::IsOpen() const {
  return code_ == PX_END_OPEN_SQUARE || code_ == PX_END_OPEN_CIRCLE || code_ == PX_END_OPEN_TRIANGLE;
}

bool EndMark::Hides(QPointF point) const {
  const double along = QPointF::dotProduct(point - place_, along_);
  const double across = std::abs(QPointF::dotProduct(point - place_, across_));
  switch (code_) {
    case PX_END_OPEN_SQUARE: return std::abs(along) < half_ && across < half_;
    case PX_END_OPEN_CIRCLE: return std::hypot(along, across) < half_;
    case PX_END_OPEN_TRIANGLE: return along >= 0 && along < length_ && across * length_ <= half_ * along;
  }
  return false;
}

void EndMark::Draw(Pass& pass) const {
  platform::Canvas& canvas = pass.canvas;
  const QPointF left = At(length_, half_);
  const QPointF right = At(length_, -half_);
  const QPointF square[] = {At(half_, half_), At(-half_, half_), At(-half_, -half_), At(half_, -half_),
                            At(half_, half_)};
  if (code_ < PX_END_ARROW || code_ > PX_END_WAVE) return;
  if (pass.param.fixedMarks != 0) {
    pass.SelectThinPen();
  } else {
    pass.SelectSolidPen();
  }
  switch (code_) {
    case PX_END_ARROW: canvas.Polyline(std::array{left, place_, right}); break;
    case PX_END_DOT: canvas.FillDisc(place_, half_); break;
    case PX_END_OPEN_SQUARE: canvas.Polyline(square); break;
    case PX_END_TICK: {
      const QPointF tick = tick_ * Direction(direction_ + kPi / 4);
      canvas.Line(place_ + tick, place_ - tick);
      break;
    }
    case PX_END_FILLED_ARROW: canvas.FillPolygon(std::array{left, place_, right}); break;
    case PX_END_OPEN_CIRCLE:
    case PX_END_CIRCLE: canvas.Draw({.centre = place_, .radius = half_}); break;
    case PX_END_FILLED_SQUARE: canvas.FillPolygon(std::span(square, 4)); break;
    case PX_END_HALF_ARROW: canvas.Line(place_, At(length_, side_)); break;
    case PX_END_RAISED_LINE: canvas.Line(At(0, side_), At(length_, side_)); break;
    case PX_END_TRIANGLE:
    case PX_END_OPEN_TRIANGLE: canvas.Polyline(std::array{place_, right, left, place_}); break;
    case PX_END_WAVE: {
      const double radius = tick_ / std::numbers::sqrt2;
      canvas.Draw({.centre = At(radius, 0), .radius = radius, .start = direction_ + kPi / 2, .sweep = kPi / 2});
      canvas.Draw({.centre = At(-radius, 0), .radius = radius, .start = direction_ - kPi / 2, .sweep = kPi / 2});
      break;
    }
  }
}

void DrawPointMarker(Pass& pass, const PX_ELEMENT& element, double size) {
  const PX_POINT& point = element.point;
  const QPointF centre = pass.At(point.position);
  const double factor = point.size != 0 ? point.size : 1;
  const double half = factor * size * (pass.param.fixedPoints != 0 ? 1.2 : pass.perMillimetre / 2);
  const QPointF along = half * Direction(point.angle);
  const QPointF up = half * Direction(point.angle + kPi / 2);
  const auto cross = [&](double angle) {
    const QPointF arm = half * Direction(point.angle + angle);
    pass.canvas.Line(centre - arm, centre + arm);
  };
  pass.SelectThinPen();
  switch (point.marker) {
    case 1:
      for (const double angle : {kPi / 6, -kPi / 6, kPi / 2}) cross(angle);
      break;
    case 2: pass.canvas.Draw({.centre = centre, .radius = half}); break;
    case 3:  // as large at every zoom
      for (const double y : {-1, 0, 1}) {
        const QPointF end = centre + pass.canvas.Thinnest() * QPointF(0, y);
        pass.canvas.Line(end - pass.canvas.Thinnest() * QPointF(1, 0), end);
      }
      break;
    case 4:
      for (const double angle : {0.0, kPi / 2}) cross(angle);
      break;
    case 5:
      pass.canvas.Polyline(std::array{centre + along + up, centre - along + up, centre - along - up,
                                      centre + along - up, centre + along + up});
      break;
    case 6: {
      const QPointF foot = centre - up * 2 / 3;
      const QPointF side = along * 2 / std::numbers::sqrt3;
      pass.canvas.Polyline(std::array{foot + side, foot - side, centre + up * 4 / 3, foot + side});
      break;
    }
    default:
      for (const double angle : {kPi / 4, -kPi / 4}) cross(angle);
  }
}
