#include "lib/drawdb/draw/element_drawing.h"

namespace {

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

void Draw(Pass& pass, const geometry::ElementCurve& curve, bool dashFromEnd) {
  platform::Arc arc = ArcOf(pass, curve);
  if (dashFromEnd) {
    arc.start += arc.sweep;
    arc.sweep = -arc.sweep;
  }
  pass.canvas.Draw(arc);
}

}  // namespace

platform::Arc ArcOf(const Pass& pass, const geometry::ElementCurve& curve) {
  return {.centre = pass.At(curve.centre),
          .radius = pass.param.zoom * std::hypot(curve.a.x, curve.a.y),
          .radiusAcross = pass.param.zoom * std::hypot(curve.b.x, curve.b.y),
          .tilt = std::atan2(curve.a.y, curve.a.x),
          .start = curve.start,
          .sweep = curve.sweep};
}

void DrawLine(Pass& pass, const PX_ELEMENT& element) {
  QPointF from = pass.At(element.line.start);
  QPointF to = pass.At(element.line.end);
  if (element.startMark == 0 && element.endMark == 0) {
    pass.canvas.Line(from, to);
    return;
  }
  const double length = Length(to - from);
  const QPointF along = length > 0 ? (to - from) / length : QPointF(1, 0);
  const QRectF area = pass.canvas.Area();
  const double endless = Length(area.center() - from) + length + area.width() + area.height();
  const EndMark first(pass, element.startMark, false, from, AngleOf(along), element.startMarkSize);
  const EndMark last(pass, element.endMark, true, to, AngleOf(-along), element.endMarkSize);
  const auto hidden = [&](const EndMark& mark, QPointF place, QPointF way) {
    return HiddenPart(mark, length, mark.Reach(), [&](double s) { return place + way * s; });
  };
  const double begin = element.startMark == kEndless ? -endless : hidden(first, from, along);
  const double end = element.endMark == kEndless ? length + endless : length - hidden(last, to, -along);
  if (length > 0 && begin < end) pass.canvas.Line(from + along * begin, from + along * end);
  first.Draw(pass);
  last.Draw(pass);
}

void DrawCurve(Pass& pass, const PX_ELEMENT& element) {
  geometry::ElementCurve curve = geometry::CurveOf(element);
  const bool circular = element.type == PX_TYPE_ARC;
  const bool hasEnds = circular || element.type == PX_TYPE_ELLIPTIC_ARC;
  const bool dashFromEnd = hasEnds && (circular ? element.arc.lineTypeFromEnd : element.ellipse.lineTypeFromEnd) == 1;
  if (!hasEnds || (element.startMark == 0 && element.endMark == 0)) return Draw(pass, curve, dashFromEnd);

  // The marks stand where the record names the ends, whichever way the curve runs, and look into it.
  const auto at = [&](double t) { return pass.At(curve.At(t)); };
  const auto heading = [&](double t) {
    const geometry::Vector along = curve.Slope(t);
    return std::atan2(along.y, along.x);
  };
  const double from = curve.start;
  const double to = curve.start + curve.sweep;
  const bool reversed = (circular ? element.arc.reversed : element.ellipse.reversed) == 1;
  const auto mark = [&](bool atEnd, double t, double direction) {
    return EndMark(pass, atEnd ? element.endMark : element.startMark, atEnd, at(t), direction,
                   atEnd ? element.endMarkSize : element.startMarkSize);
  };
  const EndMark first = mark(reversed, from, heading(from));
  const EndMark last = mark(!reversed, to, heading(to) + std::numbers::pi);

  const double radius = std::min(std::hypot(curve.a.x, curve.a.y), std::hypot(curve.b.x, curve.b.y)) * pass.param.zoom;
  const double beyond = std::max(first.Reach(), last.Reach()) / std::max(radius, 1e-9);
  const double hiddenFirst = HiddenPart(first, curve.sweep, beyond, [&](double t) { return at(from + t); });
  const double hiddenLast = HiddenPart(last, curve.sweep, beyond, [&](double t) { return at(to - t); });
  curve.start += hiddenFirst;
  curve.sweep -= hiddenFirst + hiddenLast;
  if (curve.sweep > 0) Draw(pass, curve, dashFromEnd);
  first.Draw(pass);
  last.Draw(pass);
}
