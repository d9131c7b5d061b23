/*
 * Measures lines and curves alike by places from 0 to 1, and cuts and crosses elements with them.
 * The constructor fills either the line or the curve and leaves the other with length 0; it builds
 * whole_ from curve_, so curve_ must stay declared before it. PartOf turns places into points and
 * writes these back into a record. CrossElements first meets the whole figures, then asks each one
 * for the place of every point and whether it holds it.
 */
#include "lib/curves/element_figure.h"

#include <algorithm>
#include <array>

namespace geometry {

// ---- points ----

ElementFigure::ElementFigure(const PX_ELEMENT& element)
    : isLine_(element.type == PX_TYPE_LINE),
      endlessStart_(isLine_ && element.startMark == kEndless),
      endlessEnd_(isLine_ && element.endMark == kEndless),
      line_(isLine_ ? Line(element.line.start, element.line.end) : Line({}, {})),
      curve_(isLine_ ? ElementCurve{} : CurveOf(element)),
      whole_(curve_.Whole()) {}

bool ElementFigure::IsUsable() const { return isLine_ ? line_.length > 0 : !whole_.IsTooShort() && !whole_.IsFlat(); }

DPOINT ElementFigure::At(double place) const {
  return isLine_ ? line_.At(line_.length * place) : curve_.At(curve_.start + curve_.sweep * place);
}

Vector ElementFigure::TangentAt(double place) const {
  if (isLine_) return line_.direction;
  const Vector along = curve_.Slope(curve_.start + curve_.sweep * place);
  return along * (1 / Length(along));
}

double ElementFigure::CurvatureAt(double place) const {
  if (isLine_) return 0;
  const double speed = Length(curve_.Slope(curve_.start + curve_.sweep * place));
  // The cross product of the curve's first and second derivatives is the product of the half axes
  // everywhere. With half axes 2 and 1, the speed at the end of the longer one is 1 and the
  // curvature 2.
  return whole_.first * whole_.second / (speed * speed * speed);
}

double ElementFigure::SpeedAt(double place) const {
  return isLine_ ? line_.length : Length(curve_.Slope(curve_.start + curve_.sweep * place)) * curve_.sweep;
}

double ElementFigure::PlaceOf(DPOINT on) const {
  if (isLine_) return line_.Along(on) / line_.length;
  const double way = NormalizeAngle(curve_.AngleOf(on) - curve_.start);
  // The gap outside the arc is split in its middle. With a sweep of 1.57 the limit is 3.93, so a
  // way of 5.5 becomes -0.78 and the place about -0.5. A whole curve has no gap and gets no
  // negative places.
  const bool isBeforeStart = way > (curve_.sweep + kFullTurn) / 2;  // nearer to the start than to the end
  return (isBeforeStart ? way - kFullTurn : way) / curve_.sweep;
}

bool ElementFigure::Holds(DPOINT on) const {
  if (isLine_) {
    const double along = line_.Along(on);
    return (endlessStart_ || along >= -tolerances.length) && (endlessEnd_ || along <= line_.length + tolerances.length);
  }
  // Passes allows only for rounding in the angle; the distances to both ends add the tolerance in
  // length.
  return curve_.Passes(on) || Distance(on, At(0)) <= tolerances.length || Distance(on, At(1)) <= tolerances.length;
}

DPOINT ElementFigure::NearestTo(DPOINT p) const {
  if (!isLine_) return curve_.NearestTo(p);
  double along = line_.Along(p);
  if (!endlessStart_) along = std::fmax(along, 0);
  if (!endlessEnd_) along = std::fmin(along, line_.length);
  return line_.At(along);
}

double ElementFigure::AreaFrom(DPOINT p) const {
  const DPOINT start = At(0);
  const DPOINT end = At(1);
  if (isLine_) return Cross(From(p, start), From(p, end)) / 2;
  // The first term is the share of the centre's offset from p, the second that of the turn around
  // the centre. On a whole circle start and end coincide, so only the second counts: radius 2
  // gives 4π, wherever p lies.
  return (Cross(From(p, curve_.centre), From(start, end)) + whole_.first * whole_.second * curve_.sweep) / 2;
}

// ---- parts ----

PX_ELEMENT PartOf(const PX_ELEMENT& element, double from, double to) {
  const ElementFigure figure(element);
  const DPOINT start = figure.At(from);
  const DPOINT end = figure.At(to);
  PX_ELEMENT part = element;
  if (from == 0 && to == 1) return part;
  if (figure.IsLine()) {  // an end that stays is copied, so that it keeps all its digits
    if (from != 0) part.line.start = {start.x, start.y, element.line.start.z};
    if (to != 1) part.line.end = {end.x, end.y, element.line.end.z};
    return part;
  }
  const PX_ELLIPSE& ellipse = element.ellipse;
  const bool wasWhole = element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ELLIPSE;
  // Places may run beyond the ends: half a circle taken from 0 to 2 comes to a full turn. A figure
  // that was whole already is returned unchanged, wherever the part would start.
  if (std::fabs(to - from) * figure.AsCurve().sweep >= kFullTurn - tolerances.angle) {
    if (wasWhole) return part;
    if (element.type == PX_TYPE_ARC) {
      part.type = PX_TYPE_CIRCLE;
      part.circle.normal = element.arc.normal;
    } else {
      part.type = PX_TYPE_ELLIPSE;
      part.ellipse.normal = ellipse.arcNormal;
    }
    return part;
  }
  if (wasWhole) part.startMarkSize = part.endMarkSize = 1;  // it has ends now
  if (element.type == PX_TYPE_CIRCLE) {
    part.type = PX_TYPE_ARC;
    part.arc = {.centre = element.circle.centre, .radius = element.circle.radius, .normal = element.circle.normal};
  } else if (element.type == PX_TYPE_ELLIPSE) {
    part.type = PX_TYPE_ELLIPTIC_ARC;
    part.ellipse.reversed = 0;
    part.ellipse.arcNormal = ellipse.normal;
    part.ellipse.lineTypeFromEnd = 0;
  }
  const auto bound = [&](auto& arc) {
    const auto directionOf = [&](DPOINT point) {
      const Vector out = From(figure.AsCurve().centre, point);
      return NormalizeAngle(std::atan2(out.y, out.x));
    };
    const bool isReversed = arc.reversed == 1;
    // Records hold directions seen from the centre, not the curve's own angle, also for ellipses.
    // In a reversed arc the anticlockwise start is the record's end angle. An end that stays keeps
    // its number, but a former circle needs both: from 0.25 to 0.5 it gets 1.57 and 3.14.
    if (wasWhole || from != 0) (isReversed ? arc.endAngle : arc.startAngle) = directionOf(start);
    if (wasWhole || to != 1) (isReversed ? arc.startAngle : arc.endAngle) = directionOf(end);
  };
  part.type == PX_TYPE_ARC ? bound(part.arc) : bound(part.ellipse);
  return part;
}

// ---- crossings ----

namespace {

int CrossLines(const Line& a, const Line& b, DPOINT points[4]) {
  const double sine = Cross(a.direction, b.direction);
  // Both directions have length 1, so this is the sine of the angle between them. Parallel lines
  // stop here, also when they coincide, before the division by it.
  if (!(std::fabs(sine) > tolerances.length)) return 0;
  // For a along x from 0,0 and b upwards from 3,-1 the products are 3 and 1, so they meet 3 along
  // a.
  points[0] = a.At(Cross(From(a.start, b.start), b.direction) / sine);
  return 1;
}

}  // namespace

bool LieOnOne(const ElementFigure& a, const ElementFigure& b) {
  if (a.IsLine() != b.IsLine()) return false;
  return std::ranges::all_of(std::array{0.0, 0.5, 1.0}, [&](double place) {
    const DPOINT p = b.At(place);
    const double aside = a.IsLine() ? a.AsLine().Aside(p) : a.Whole().Aside(a.Whole().Inward(p));
    return std::fabs(aside) <= tolerances.length;
  });
}

int CrossWhole(const ElementFigure& a, const ElementFigure& b, DPOINT points[4]) {
  if (a.IsLine() && b.IsLine()) return CrossLines(a.AsLine(), b.AsLine(), points);
  if (a.IsLine() || b.IsLine()) {
    const Line& line = (a.IsLine() ? a : b).AsLine();
    double along[2];
    const int count = Intersect(line, (a.IsLine() ? b : a).Whole(), along);
    for (int i = 0; i < count; ++i) points[i] = line.At(along[i]);
    return count;
  }
  // Exact equality will do, because CircleOf makes both half axes from the same radius.
  const auto isCircle = [](const Ellipse& ellipse) { return ellipse.first == ellipse.second; };
  if (isCircle(a.Whole()) && isCircle(b.Whole())) {
    return IntersectCircles(a.Whole().centre, a.Whole().first, b.Whole().centre, b.Whole().first, points);
  }
  return Intersect(a.Whole(), b.Whole(), points);
}

std::vector<ElementCrossing> CrossElements(const ElementFigure& a, const ElementFigure& b) {
  // PlaceOf divides by the length of a line and by the axes of a curve, so figures without these
  // must be turned away first.
  if (!a.IsUsable() || !b.IsUsable()) return {};
  DPOINT points[4];
  const int count = CrossWhole(a, b, points);
  std::vector<ElementCrossing> crossings;
  for (int i = 0; i < count; ++i) {
    const DPOINT& p = points[i];
    // Crossings beyond the ends are kept, too, with `within` false; callers choose by IsOnBoth or
    // by the places.
    crossings.push_back({p, {a.PlaceOf(p), b.PlaceOf(p)}, {a.Holds(p), b.Holds(p)}});
  }
  return crossings;
}

}  // namespace geometry
