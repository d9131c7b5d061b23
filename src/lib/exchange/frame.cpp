/*
 * Carries drawing elements through any mix of moving, turning, mirroring and stretching. A Frame
 * holds what the two unit axes and the zero point become, and Place applies it to one element or a
 * whole tree. Place does nothing for the identity, uses an ordinary Placement where both axes
 * stretch alike, and goes by element type for the rest. There a mirror is taken out first, so
 * StretchCurve and StretchText get a frame that keeps the sense of rotation. The axes must span
 * some area, as several steps divide by it or by a length.
 */
#include "lib/exchange/frame.h"

#include "lib/curves/element_curve.h"

using geometry::Cross;
using geometry::Dot;
using geometry::Length;
using geometry::Vector;

// The result applies inner first, then this frame. The axes go through the Vector overload, which
// leaves origin out; inner.origin goes through as a point and is moved too.
Frame Frame::Within(const Frame& inner) const {
  return {(*this)(inner.across), (*this)(inner.up), (*this)(inner.origin)};
}

Frame Frame::Inverse() const {
  const double area = Cross(across, up);
  // Inverts the 2 by 2 matrix whose columns are across and up, so area must not be 0. Across {2,
  // 0}, up {0, 4} and origin {6, 8} give area 8, axes {0.5, 0} and {0, 0.25}, and origin {-3, -2}.
  Frame inverse{{up.y / area, -across.y / area}, {-up.x / area, across.x / area}, {}};
  // inverse.origin is still zero during this call, so just the inverted axes act on the negated
  // origin.
  inverse.origin = inverse(DPOINT{-origin.x, -origin.y, 0});
  return inverse;
}

bool Frame::IsAlike() const {
  constexpr double kAlike = 1e-9;
  const double size = Length(across);
  // Both tolerances grow with the frame, the dot product by the square of its size. A mirror
  // passes as well, since neither test sees the sign of the area.
  return std::fabs(Length(up) - size) <= kAlike * size && std::fabs(Dot(across, up)) <= kAlike * size * size;
}

bool Frame::IsUsable() const {
  const double area = std::fabs(Cross(across, up));
  return area > 1e-24 && area < 1e24;  // false for NaN
}

bool Frame::IsStraight() const {
  return across.x == 1 && across.y == 0 && up.x == 0 && up.y == 1 && origin.x == 0 && origin.y == 0;
}

Frame FrameOf(DPOINT at, double degrees, double ratioX, double ratioY) {
  // Quarter turns are exact.
  const double quarters = degrees / 90;
  // Brings the quarters into one turn, also from below zero: -90 degrees gives -1 - 4 * -1 = 3,
  // and 450 gives 1.
  const double turned = quarters - 4 * std::floor(quarters / 4);
  constexpr Vector kQuarters[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  // A tiny negative angle can round up to exactly 4, one past the table, hence the upper bound.
  // NaN fails the tests and goes to Direction.
  const Vector way = turned == std::floor(turned) && turned >= 0 && turned < 4
                         ? kQuarters[static_cast<int>(turned)]
                         : geometry::Direction(degrees * std::numbers::pi / 180);
  return {way * ratioX, geometry::Left(way) * ratioY, {at.x, at.y, 0}};
}

Frame FrameOf(const geometry::Placement& placement) {
  const DPOINT origin = placement({0, 0, 0});
  // A Placement turns first and then stretches along the fixed axes, so scaleX goes with both x
  // parts and scaleY with both y parts.
  return {{placement.scaleX * placement.cosine, placement.scaleY * placement.sine},
          {-placement.scaleX * placement.sine, placement.scaleY * placement.cosine},
          origin};
}

namespace {

// Across {0, 2} with up {2, 0} is a mirror: size 2, scaleY -2, cosine 0 and sine -1. FrameOf turns
// these back into the same two axes.
geometry::Placement AsPlacement(const Frame& frame) {  // of one that stretches alike both ways
  const double size = Length(frame.across);
  const double way = frame.IsMirror() ? -1 : 1;  // turned back, then mirrored
  return {.scaleX = size,
          .scaleY = way * size,
          .angle = way * std::atan2(frame.across.y, frame.across.x),
          .cosine = frame.across.x / size,
          .sine = way * frame.across.y / size,
          .to = frame.origin};
}

// The half axes of what a circle or an ellipse becomes, and its ends as directions from the centre.
void StretchCurve(PX_ELEMENT& element, const Frame& frame) {
  const geometry::ElementCurve curve = geometry::CurveOf(element);
  Vector first = frame(geometry::From(DPOINT{}, curve.a));
  Vector second = frame(geometry::From(DPOINT{}, curve.b));
  double turn = 0;  // along the curve, to its new first axis
  // The images of two perpendicular half axes need not be perpendicular. Those that still are,
  // within rounding, keep their roles and turn stays 0.
  if (std::fabs(Dot(first, second)) > 1e-12 * (Dot(first, first) + Dot(second, second))) {
    // The angle where the distance from the centre is greatest. First {1, 0} and second {1, 1}
    // give atan2(2, -1) / 2, about 58.3 degrees, and half axes of about 1.618 and 0.618.
    turn = std::atan2(2 * Dot(first, second), Dot(first, first) - Dot(second, second)) / 2;
    const Vector old = first;
    first = old * std::cos(turn) + second * std::sin(turn);
    second = second * std::cos(turn) + old * -std::sin(turn);
  }
  const DPOINT centre = frame(curve.centre);
  // Takes an angle parameter of the old curve. Subtracting turn finds the same point from the new
  // axes, and atan2 gives its true direction in the drawing, not a parameter.
  const auto direction = [&](double along) {
    const Vector to = first * std::cos(along - turn) + second * std::sin(along - turn);
    return geometry::NormalizeAngle(std::atan2(to.y, to.x));
  };
  const bool isArc = element.type == PX_TYPE_ARC || element.type == PX_TYPE_ELLIPTIC_ARC;
  // Has to be read before the type is changed and the ellipse cleared below.
  const std::uint8_t lineTypeFromEnd =
      element.type == PX_TYPE_ARC ? element.arc.lineTypeFromEnd : element.ellipse.lineTypeFromEnd;
  element.type = isArc ? PX_TYPE_ELLIPTIC_ARC : PX_TYPE_ELLIPSE;
  element.ellipse = {};
  element.ellipse.centre = centre;
  element.ellipse.majorEnd = geometry::Moved(centre, first);
  element.ellipse.ratio = Length(second) / Length(first);
  if (!isArc) return;
  element.ellipse.startAngle = direction(curve.start);
  element.ellipse.endAngle = direction(curve.start + curve.sweep);
  element.ellipse.lineTypeFromEnd = lineTypeFromEnd;
}

void StretchText(PX_TEXT& text, const Frame& frame) {
  const Vector along = frame(geometry::Direction(text.angle));
  const double width = Length(along);
  // The height is the area of the stretched unit square divided by its width, so a slant is
  // dropped. An unturned text under across {2, 0} and up {0, 3} gets width 2 and height 3, and its
  // widthRatio is multiplied by 2/3.
  const double height = std::fabs(Cross(along, frame(geometry::Left(geometry::Direction(text.angle))))) / width;
  text.position = frame(text.position);
  text.angle = geometry::NormalizeAngle(std::atan2(along.y, along.x));
  text.height *= height;
  text.widthRatio *= width / height;
  text.pitch *= (text.style & PX_TEXT_VERTICAL) != 0 ? height : width;
  text.offsetX *= width;
  text.offsetY *= height;
}

}  // namespace

void geometry::Place(PX_ELEMENT& element, const Frame& given) {
  if (given.IsStraight()) return;
  if (given.IsAlike()) return Place(element, AsPlacement(given));
  Frame frame = given;
  if (given.IsMirror()) {
    // Flipping y in the element and then negating up cancel out, so the whole map stays the same
    // while the remaining frame has a positive area.
    Place(element, Placement{.scaleY = -1});
    frame.up = frame.up * -1;
  }
  switch (element.type) {
    case PX_TYPE_LINE:
      element.line.start = frame(element.line.start);
      element.line.end = frame(element.line.end);
      return;
    case PX_TYPE_CIRCLE:
    case PX_TYPE_ARC:
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC: return StretchCurve(element, frame);
    case PX_TYPE_TEXT: return StretchText(element.text, frame);
    default: {  // what cannot be stretched keeps its shape
      // An even stretch of the same area stands in: across {4, 0} and up {0, 1} give size 2 both
      // ways.
      const double size = std::sqrt(std::fabs(Cross(frame.across, frame.up)));
      const Vector along = frame.across * (size / Length(frame.across));
      // Taken before Place moves the element. A point has no shape to keep, so it gets its exact
      // position under the uneven frame.
      const DPOINT at = frame(element.point.position);
      Place(element, AsPlacement(Frame{along, Left(along), frame.origin}));
      if (element.type == PX_TYPE_POINT) element.point.position = at;
      return;
    }
  }
}

void geometry::Place(ElementTree& tree, const Frame& frame) {
  if (frame.IsStraight()) return;
  if (frame.IsAlike()) return Place(tree, AsPlacement(frame));
  Place(tree.element, frame);
  // Members get the same frame as their parent, not one relative to it.
  for (ElementTree& member : tree.members) Place(member, frame);
}
