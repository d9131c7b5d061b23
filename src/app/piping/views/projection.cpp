#include "app/piping/views/projection.h"

#include "lib/curves/angles.h"
#include "lib/curves/element_figure.h"
#include "lib/piping/profile.h"
#include "lib/piping/sides.h"
#include "lib/shared/figures.h"

using namespace geometry;

int CurvePieces::Of(std::uint16_t type) const {
  const int pieces = type == PX_TYPE_CIRCLE    ? circle
                     : type == PX_TYPE_ARC     ? arc
                     : type == PX_TYPE_ELLIPSE ? ellipse
                                               : ellipticArc;
  return std::clamp(pieces, 3, 128);
}

DPOINT Projection::operator()(DPOINT point, double level) const {
  const Vector from = From(base, point);
  return Moved(place, x * from.x + y * from.y + height * level);
}

double Projection::Way(double angle) const {
  const Vector seen = x * std::cos(angle) + y * std::sin(angle);
  return NormalizeAngle(AngleOf(seen));
}

std::vector<PX_ELEMENT> Projection::Seen(const PX_ELEMENT& element, double level, const CurvePieces& pieces) const {
  if (element.type == PX_TYPE_TEXT) {
    PX_ELEMENT seen = element;
    const DPOINT at = element.text.position;
    const Line line((*this)(at, level), (*this)(Moved(at, Direction(element.text.angle) * element.text.height), level));
    if (line.IsTooShort()) return {};
    const DPOINT above = (*this)(Moved(at, Direction(element.text.angle + std::numbers::pi / 2)), level);
    if (Cross(line.direction, From(line.start, above)) < 0) {  // seen from behind it still can be read
      Place(seen, Mirroring(at, Moved(at, Direction(element.text.angle))));
    }
    seen.text.position = line.start;
    seen.text.angle = NormalizeAngle(AngleOf(line.direction));
    seen.text.height = line.length;
    TurnUpright(seen.text);
    return {seen};
  }
  if (!HasFigure(element.type)) return {};
  const ElementFigure figure(element);
  const int count = figure.IsLine() ? 1 : pieces.Of(element.type);
  std::vector<PX_ELEMENT> seen;
  const auto at = [&](int i) { return (*this)(figure.At(double(i) / count), level); };
  for (int i = 0; i < count; ++i) {
    PX_ELEMENT piece = MakeLine(at(i), at(i + 1));
    piece.layer = element.layer;
    piece.colour = element.colour;
    piece.lineType = element.lineType;
    piece.lineWidth = element.lineWidth;
    if (Distance(piece.line.start, piece.line.end) > tolerances.length) seen.push_back(piece);
  }
  return seen;
}

std::vector<ElementTree> Projection::Seen(const ElementTree& tree, double level, const CurvePieces& pieces) const {
  std::vector<ElementTree> all;
  for (const PX_ELEMENT& element : Seen(tree.element, level, pieces)) {
    all.push_back({.element = element, .text = tree.text});
    all.back().element.node = nullptr;
  }
  std::vector<ElementTree> members;
  for (const ElementTree& member : tree.members) {
    for (ElementTree& seen : Seen(member, level, pieces)) members.push_back(std::move(seen));
  }
  if (IsFilledArea(tree.element) && !members.empty()) {
    all.push_back({.element = tree.element, .members = std::move(members)});
    all.back().element.node = nullptr;
  } else {
    std::ranges::move(members, std::back_inserter(all));
  }
  return all;
}

Projection Isometry::At(DPOINT base, DPOINT place) const {
  const auto along = [&](double degrees, double ratio) {
    return Direction(degrees * kDegree) * (scale * ratio / ratios[0]);
  };
  return {base, place, along(angles[0], ratios[0]), along(angles[1], ratios[1]), {0, scale * ratios[2] / ratios[0]}};
}

Projection SideView(int form, DPOINT base, DPOINT place, double scale) {
  const Vector across = SideOf(form).across;
  return {base, place, {across.x * scale, 0}, {across.y * scale, 0}, {0, scale}};
}

Vector SizeOf(const PartDrawing& shape) {
  std::vector<ElementTree> lines = shape.Placed({}, {.layer = -1});
  std::erase_if(lines, [](const ElementTree& line) { return line.element.layer == kHintLayer; });
  const DRECT box = PartDrawing::Of(lines).Extent();
  return {box.right - box.left, box.top - box.bottom};
}

CoveredPipe CoversOfPipe(const PartDrawing& upright, const CurvePieces& pieces) {
  double left = 0, right = 0;
  const auto reach = [&](double x) {
    left = std::min(left, x);
    right = std::max(right, x);
  };
  for (const ElementTree& member : upright.Placed({}, {})) {
    for (const ElementTree& piece : Projection().Seen(member, 0, pieces)) {
      if (piece.element.type != PX_TYPE_LINE) continue;
      const DPOINT start = piece.element.line.start, end = piece.element.line.end;
      for (const DPOINT point : {start, end}) {
        if (std::fabs(point.y) <= tolerances.length) reach(point.x);
      }
      if (start.y * end.y < 0) reach(std::lerp(start.x, end.x, start.y / (start.y - end.y)));
    }
  }
  return {-left, right};
}
