// Moving, turning, scaling and mirroring whole elements.
#include "lib/curves/placement.h"
#include "lib/records/element_fields.h"
#include "lib/shared/geometry/kernel.h"

using namespace geometry;

namespace {

constexpr const char* kUnknownElement = "未対応要素！"_sj;

// Null for a kind that cannot be moved so.
const ElementFields* FieldsOfFigure(const PX_ELEMENT& element) {
  const bool isFigure = element.type <= PX_TYPE_ELLIPTIC_ARC || element.type == PX_TYPE_SYMBOL;
  return isFigure ? FieldsOf(element.type) : nullptr;
}

// A full turn looks the same in every direction; turned, its ends would become equal and leave nothing of it.
template <class ArcRecord>
bool IsFullTurn(const ArcRecord& arc) {
  return std::fabs(arc.endAngle - arc.startAngle) >= kFullTurn - tolerances.angle;
}

bool KeepsItsAngles(const PX_ELEMENT& element) {
  switch (element.type) {
    case PX_TYPE_POINT: return true;  // its marker stays upright
    case PX_TYPE_ARC: return IsFullTurn(element.arc);
    case PX_TYPE_ELLIPTIC_ARC: return IsFullTurn(element.ellipse);
    default: return false;
  }
}

bool CanBeRead(double angle) {  // from below or from the right
  constexpr double kRounding = 1e-9;
  return std::cos(angle) > kRounding || (std::cos(angle) > -kRounding && std::sin(angle) > 0);
}

void TurnRound(PX_TEXT& text) {  // where it stands
  constexpr std::uint8_t kOpposite[] = {0, 9, 8, 7, 6, 5, 4, 3, 2, 1, 11, 10};
  text.angle = KoCALNormalizeAngle(text.angle + std::numbers::pi);
  text.alignment = kOpposite[text.alignment];
}

int Mirror(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd) {
  const ElementFields* fields = FieldsOfFigure(*element);
  if (fields == nullptr || Line(axisStart, axisEnd).IsTooShort()) return 0;
  const double marker = element->point.angle;
  Place(*element, Mirroring(axisStart, axisEnd));
  if (element->type == PX_TYPE_POINT) element->point.angle = marker;
  if (!KeepsItsAngles(*element)) ChangeFields<double>(*element, fields->angles, KoCALNormalizeAngle);
  return 1;
}

}  // namespace

int KoElemOffset(PX_ELEMENT* element, double dx, double dy) {
  if (!IsReady("KoElemOffset", kNotReady)) return 0;
  const ElementFields* fields = FieldsOfFigure(*element);
  if (fields == nullptr) return Fail("KoElemOffset", 101, kUnknownElement);
  ChangeFields<DPOINT>(*element, fields->points, [&](DPOINT p) { return DPOINT{p.x + dx, p.y + dy, p.z}; });
  return 1;
}

int KoElemRotScl(PX_ELEMENT* element, DPOINT base, double angle, double factor) {
  if (!IsReady("KoElemRotScl", kNotReady)) return 0;
  if (!(factor > tolerances.length)) return Fail("KoElemRotScl", 101, "指定された倍率が０である！"_sj);
  const ElementFields* fields = FieldsOfFigure(*element);
  if (fields == nullptr) return Fail("KoElemRotScl", 101, kUnknownElement);

  ChangeFields<DPOINT>(*element, fields->points, [&](DPOINT point) {
    KoPointRotScl(&point, base, angle, factor);
    return point;
  });
  ChangeFields<double>(*element, fields->lengths, [&](double length) { return length * factor; });
  if (KeepsItsAngles(*element)) return 1;
  ChangeFields<double>(*element, fields->angles, [&](double old) { return KoCALNormalizeAngle(old + angle); });
  return 1;
}

int MirrorElem(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd) {
  return element->type <= PX_TYPE_TEXT && Mirror(element, axisStart, axisEnd);
}

int MirrorElemReadable(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd) {
  const bool isText = element->type == PX_TYPE_TEXT && element->text.alignment <= 11;
  const bool couldBeRead = isText && CanBeRead(element->text.angle);
  if (!Mirror(element, axisStart, axisEnd)) return 0;
  if (couldBeRead && !CanBeRead(element->text.angle)) TurnRound(element->text);
  return 1;
}
