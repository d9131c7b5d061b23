// Moving, turning and scaling whole elements.
#include "lib/shared/geometry_kernel.h"

using namespace geometry;

namespace {

constexpr const char* kUnknownElement = "未対応要素！"_sj;

// Returns false for a kind that cannot be moved so.
template <class Move>
bool MovePoints(PX_ELEMENT& element, Move move) {
  // The end of an ellipse's major axis is a point in its own right and has to move with the
  // centre. That way turning and scaling the points already turns and scales the ellipse, and its
  // ratio can stay.
  switch (element.type) {
    case PX_TYPE_LINE:
      move(&element.line.start);
      move(&element.line.end);
      return true;
    case PX_TYPE_POINT: move(&element.point.position); return true;
    case PX_TYPE_CIRCLE: move(&element.circle.centre); return true;
    case PX_TYPE_ARC: move(&element.arc.centre); return true;
    case PX_TYPE_TEXT: move(&element.text.position); return true;
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC:
      move(&element.ellipse.centre);
      move(&element.ellipse.majorEnd);
      return true;
    case PX_TYPE_SYMBOL: move(&element.symbol.position); return true;
    default: return false;
  }
}

// A full turn looks the same in every direction; turned, its ends would become equal and leave nothing of it.
template <class ArcRecord>
void TurnEnds(ArcRecord& arc, double angle) {
  if (std::fabs(arc.endAngle - arc.startAngle) >= kFullTurn - tolerances.angle) return;
  // Both ends are normalized separately, so the start may come out larger than the end: 300° to
  // 350° turned by 30° becomes 330° to 20°.
  arc.startAngle = KoCALNormalizeAngle(arc.startAngle + angle);
  arc.endAngle = KoCALNormalizeAngle(arc.endAngle + angle);
}

}  // namespace

int KoElemOffset(PX_ELEMENT* element, double dx, double dy) {
  if (!IsReady("KoElemOffset", kNotReady)) return 0;
  // An unknown kind fails before any point is touched, so the element stays as it was.
  const bool moved = MovePoints(*element, [&](DPOINT* point) { Put(point, Moved(*point, {dx, dy})); });
  return moved ? 1 : Fail("KoElemOffset", 101, kUnknownElement);
}

int KoElemRotScl(PX_ELEMENT* element, DPOINT base, double angle, double factor) {
  if (!IsReady("KoElemRotScl", kNotReady)) return 0;
  // As the tolerance is at least 0, this also refuses negative factors; an element cannot be
  // mirrored this way.
  if (!(factor > tolerances.length)) return Fail("KoElemRotScl", 101, "指定された倍率が０である！"_sj);
  const bool moved = MovePoints(*element, [&](DPOINT* point) { KoPointRotScl(point, base, angle, factor); });
  if (!moved) return Fail("KoElemRotScl", 101, kUnknownElement);

  // The points are already in place; what remains are sizes and angles stored as plain numbers.
  // Lines and points have none, and a whole ellipse is complete with its two points.
  switch (element->type) {
    case PX_TYPE_CIRCLE: element->circle.radius *= factor; break;
    case PX_TYPE_ARC:
      element->arc.radius *= factor;
      TurnEnds(element->arc, angle);
      break;
    // The angles turn along with the major axis, so they are directions in the drawing and not
    // relative to that axis.
    case PX_TYPE_ELLIPTIC_ARC: TurnEnds(element->ellipse, angle); break;
    case PX_TYPE_TEXT:
      // The offsets are scaled but not turned, while the text's own angle takes up the rotation.
      element->text.offsetX *= factor;
      element->text.offsetY *= factor;
      element->text.height *= factor;
      element->text.pitch *= factor;
      element->text.angle = KoCALNormalizeAngle(element->text.angle + angle);
      break;
    case PX_TYPE_SYMBOL:
      element->symbol.scale *= factor;
      element->symbol.scale2 *= factor;
      element->symbol.angle = KoCALNormalizeAngle(element->symbol.angle + angle);
      break;
  }
  return 1;
}
