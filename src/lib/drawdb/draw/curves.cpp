#include <numbers>

#include "lib/drawdb/draw/element_drawing.h"

namespace {

constexpr double kPi = std::numbers::pi;
constexpr int kEndless = 15;  // instead of a mark: the line runs on to the edge of the view

double Length(QPointF vector) { return std::hypot(vector.x(), vector.y()); }
double AngleOf(QPointF vector) { return std::atan2(-vector.y(), vector.x()); }

// How far a curve runs hidden inside the mark at its end. `at` gives its points from the mark on, `most` is its other
// end and `beyond` a place that surely lies outside the mark.
template <class Curve>
double HiddenPart(const EndMark& mark, double most, double beyond, Curve at) {
  if (!mark.IsOpen()) return 0;
  double outside = std::min(most, beyond);
  if (mark.Hides(at(outside))) return outside;
  double inside = 0;
  for (int i = 0; i < 40; ++i) {
    const double middle = (inside + outside) / 2;
    (mark.Hides(at(middle)) ? inside : outside) = middle;
  }
  return outside;
}

// Draws a curve and the marks at its ends. The marks stand where the element says, whichever way the curve runs.
void DrawCurve(Pass& pass, platform::Arc curve, const PX_ELEMENT& element, bool reversed, bool dashFromEnd) {
  if (element.startMark == 0 && element.endMark == 0) {
    if (dashFromEnd) {
      curve.start += curve.sweep;
      curve.sweep = -curve.sweep;
    }
    pass.canvas.Draw(curve);
    return;
  }

  const double cosine = std::cos(curve.tilt);
  const double sine = std::sin(curve.tilt);
  const auto turned = [&](double x, double y) { return QPointF(x * cosine - y * sine, -x * sine - y * cosine); };
  const auto at = [&](double t) {
    return curve.centre + turned(curve.radius * std::cos(t), curve.radiusAcross * std::sin(t));
  };
  const auto heading = [&](double t, double way) {
    return AngleOf(way * turned(-curve.radius * std::sin(t), curve.radiusAcross * std::cos(t)));
  };

  const double from = curve.start;
  const double to = curve.start + curve.sweep;
  const EndMark first(pass, reversed ? element.endMark : element.startMark, reversed, at(from), heading(from, 1),
                      reversed ? element.endMarkSize : element.startMarkSize);
  const EndMark last(pass, reversed ? element.startMark : element.endMark, !reversed, at(to), heading(to, -1),
                     reversed ? element.startMarkSize : element.endMarkSize);
  const double thin = std::max(std::min(curve.radius, curve.radiusAcross), 1e-9);
  const double hiddenFirst =
      HiddenPart(first, curve.sweep, first.Reach() / thin, [&](double t) { return at(from + t); });
  const double hiddenLast = HiddenPart(last, curve.sweep, last.Reach() / thin, [&](double t) { return at(to - t); });
  curve.start = from + hiddenFirst;
  curve.sweep = to - hiddenLast - curve.start;
  if (curve.sweep > 0) {
    if (dashFromEnd) {
      curve.start += curve.sweep;
      curve.sweep = -curve.sweep;
    }
    pass.canvas.Draw(curve);
  }
  first.Draw(pass);
  last.Draw(pass);
}

// From one angle anticlockwise to the other; equal ones are a full turn.
double Sweep(double from, double to) {
  const double sweep = std::remainder(to - from, 2 * kPi);
  return sweep < 1e-8 ? sweep + 2 * kPi : sweep;
}

}  // namespace

void DrawLine(Pass& pass, const PX_ELEMENT& element) {
  QPointF from = pass.At(element.line.start);
  QPointF to = pass.At(element.line.end);
  if (element.startMark == 0 && element.endMark == 0) {
    pass.canvas.Line(from, to);
    return;
  }
  const double length = Length(to - from);
  if (length == 0) return;
  const QPointF along = (to - from) / length;
  const QRectF area = pass.canvas.Area();
  const double endless = Length(area.center() - from) + length + area.width() + area.height();
  const EndMark first(pass, element.startMark, false, from, AngleOf(along), element.startMarkSize);
  const EndMark last(pass, element.endMark, true, to, AngleOf(-along), element.endMarkSize);
  const auto hidden = [&](const EndMark& mark, QPointF place, QPointF way) {
    return HiddenPart(mark, length, mark.Reach(), [&](double s) { return place + way * s; });
  };
  const double begin = element.startMark == kEndless ? -endless : hidden(first, from, along);
  const double end = element.endMark == kEndless ? length + endless : length - hidden(last, to, -along);
  if (begin < end) pass.canvas.Line(from + along * begin, from + along * end);
  first.Draw(pass);
  last.Draw(pass);
}

void DrawCircleOrArc(Pass& pass, const PX_ELEMENT& element) {
  platform::Arc curve{.centre = pass.At(element.arc.centre), .radius = std::abs(element.arc.radius) * pass.param.zoom};
  curve.radiusAcross = curve.radius;
  if (element.type == PX_TYPE_CIRCLE) {
    pass.canvas.Draw(curve);
    return;
  }
  const bool reversed = element.arc.reversed == 1;
  curve.start = reversed ? element.arc.endAngle : element.arc.startAngle;
  curve.sweep = Sweep(curve.start, reversed ? element.arc.startAngle : element.arc.endAngle);
  DrawCurve(pass, curve, element, reversed, element.arc.lineTypeFromEnd == 1);
}

void DrawEllipse(Pass& pass, const PX_ELEMENT& element) {
  const PX_ELLIPSE& ellipse = element.ellipse;
  const QPointF centre = pass.At(ellipse.centre);
  const QPointF axis = pass.At(ellipse.majorEnd) - centre;
  platform::Arc curve{.centre = centre, .radius = Length(axis), .radiusAcross = Length(axis) * std::abs(ellipse.ratio)};
  curve.tilt = AngleOf(axis);
  if (element.type == PX_TYPE_ELLIPSE) {
    pass.canvas.Draw(curve);
    return;
  }
  // The record names directions from the centre; the curve wants its own parameter.
  const auto parameter = [&](double direction) {
    return std::atan2(std::sin(direction - curve.tilt), std::cos(direction - curve.tilt) * std::abs(ellipse.ratio));
  };
  const bool reversed = ellipse.reversed == 1;
  curve.start = parameter(reversed ? ellipse.endAngle : ellipse.startAngle);
  curve.sweep = Sweep(curve.start, parameter(reversed ? ellipse.startAngle : ellipse.endAngle));
  DrawCurve(pass, curve, element, reversed, ellipse.lineTypeFromEnd == 1);
}
