// Moving, turning, scaling and mirroring whole elements.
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

// Of a text: 1 to 3 stand for the left side from top to bottom, 4 to 6 for the middle, 7 to 9 for the right side, 10
// and 11 for the first and the last character.
constexpr std::uint8_t kUpsideDown[] = {0, 3, 2, 1, 6, 5, 4, 9, 8, 7, 10, 11};
constexpr std::uint8_t kTurned[] = {0, 9, 8, 7, 6, 5, 4, 3, 2, 1, 11, 10};

bool CanBeRead(double angle) {  // from below or from the right
  constexpr double kRounding = 1e-9;
  return std::cos(angle) > kRounding || (std::cos(angle) > -kRounding && std::sin(angle) > 0);
}

void MirrorText(PX_TEXT& text, double axis, bool staysReadable) {
  const bool couldBeRead = CanBeRead(text.angle);
  text.angle = KoCALNormalizeAngle(2 * axis - text.angle);
  if (text.alignment >= std::size(kTurned)) return;
  const bool runsDown = (text.style & PX_TEXT_VERTICAL) != 0;
  text.alignment = (runsDown && text.alignment >= 10 ? kTurned : kUpsideDown)[text.alignment];
  if (staysReadable && couldBeRead && !CanBeRead(text.angle)) {
    text.angle = KoCALNormalizeAngle(text.angle + std::numbers::pi);
    text.alignment = kTurned[text.alignment];
  }
}

int Mirror(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd, bool staysReadable) {
  const ElementFields* fields = FieldsOfFigure(*element);
  if (fields == nullptr || Line(axisStart, axisEnd).IsTooShort()) return 0;
  ChangeFields<DPOINT>(*element, fields->points, [&](DPOINT point) {
    KoCAL2MIR(axisStart, axisEnd, &point, 1, &point);
    return point;
  });
  if (KeepsItsAngles(*element)) return 1;
  const double axis = std::atan2(axisEnd.y - axisStart.y, axisEnd.x - axisStart.x);
  if (element->type == PX_TYPE_TEXT) {
    MirrorText(element->text, axis, staysReadable);
    return 1;
  }
  ChangeFields<double>(*element, fields->angles, [&](double old) { return KoCALNormalizeAngle(2 * axis - old); });
  const auto turnRound = [](auto& arc) {  // it runs anticlockwise again
    const double start = arc.startAngle;
    arc.startAngle = arc.endAngle;
    arc.endAngle = start;
  };
  if (element->type == PX_TYPE_ARC) turnRound(element->arc);
  if (element->type == PX_TYPE_ELLIPTIC_ARC) turnRound(element->ellipse);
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
  return element->type <= PX_TYPE_TEXT && Mirror(element, axisStart, axisEnd, false);
}

int MirrorElemReadable(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd) {
  return Mirror(element, axisStart, axisEnd, true);
}
