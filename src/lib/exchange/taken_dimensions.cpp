// Dimensions, labels, polylines and splines: groups whose members tell by their roles what they are.
#include <cstring>

#include "lib/curves/angles.h"
#include "lib/curves/element_curve.h"
#include "lib/exchange/feature_maker.h"

using geometry::Distance;

namespace {

constexpr double kNear = 1e-4;
constexpr double kStub = 0.005;  // lines up to this length only carry an arrow

struct Mark {
  int kind = 0;
  double size = 1;
};

Mark MarkAt(const PX_ELEMENT& element, bool atEnd) {
  const double size = atEnd ? element.endMarkSize : element.startMarkSize;
  return {atEnd ? element.endMark : element.startMark, size > kNear ? size : 1};
}

struct Piece {  // of a dimension, as it lies in the figure
  const ElementTree* tree;
  PX_ELEMENT element;
};

std::vector<Piece> PiecesOf(const ElementTree& group, const Frame& frame, std::uint16_t type) {
  std::vector<Piece> pieces;
  for (const ElementTree& member : group.members) {
    if (member.element.type != type) continue;
    pieces.push_back({&member, member.element});
    geometry::Place(pieces.back().element, frame);
  }
  return pieces;
}

bool HasRole(const Piece& piece, std::initializer_list<int> roles) {
  return std::ranges::find(roles, int{piece.element.subType}) != roles.end();
}

}  // namespace

// ---- polylines and splines ----

namespace {

struct Vertex {
  int order;
  DPOINT at;
};

std::vector<DPOINT> InOrderOf(std::vector<Vertex>& vertices) {
  std::ranges::stable_sort(vertices, {}, &Vertex::order);
  std::vector<DPOINT> points;
  for (const Vertex& vertex : vertices) points.push_back(vertex.at);
  return points;
}

}  // namespace

bool FeatureMaker::TakePolyline(const ElementTree& group, const Place& place, Items& figure) {
  std::vector<Vertex> vertices;
  const ElementTree* last = nullptr;
  for (const ElementTree& member : group.members) {
    if (member.element.type != PX_TYPE_LINE) continue;
    vertices.push_back({member.element.subType, place.frame(member.element.line.start)});
    if (last == nullptr || member.element.subType >= last->element.subType) last = &member;
  }
  if (last == nullptr) return false;
  vertices.push_back({last->element.subType + 1, place.frame(last->element.line.end)});
  std::optional<feature::Style> style = CodesOf(*last);
  if (!style) return true;
  style->layer = LayerOfGroup(group, style->layer);
  figure.push_back({0, feature::Polyline{*style, InOrderOf(vertices)}});
  return true;
}

bool FeatureMaker::TakeSpline(const ElementTree& group, const Place& place, Items& figure) {
  std::vector<Vertex> vertices;
  const ElementTree* source = nullptr;
  for (const ElementTree& member : group.members) {
    if (member.element.subType < 1000) {
      source = &member;
    } else if (member.element.type == PX_TYPE_POINT) {
      vertices.push_back({member.element.subType, place.frame(member.element.point.position)});
    }
  }
  if (vertices.size() < 4 || source == nullptr) return false;
  std::optional<feature::Style> style = CodesOf(*source);
  if (!style) return true;
  style->layer = LayerOfGroup(group, style->layer);
  std::vector<DPOINT> points = InOrderOf(vertices);
  const bool isOpen = Distance(points.front(), points.back()) > kNear;
  figure.push_back({0, feature::Spline{*style, isOpen, std::move(points)}});
  return true;
}

// ---- what all dimensions share ----

bool FeatureMaker::TakeDimension(const ElementTree& group, const Place& place, Items& figure) {
  const PX_DIMENSION kind = DimensionOf(group.element);
  if (!profile_.knowsAll && kind != PX_DIMENSION_LINEAR) return false;
  switch (kind) {
    case PX_DIMENSION_LINEAR: return TakeAlongLine<feature::LinearDimension>(group, place, figure);
    case PX_DIMENSION_ANGULAR: return TakeAngular(group, place, figure);
    case PX_DIMENSION_RADIUS: return TakeAlongLine<feature::RadiusDimension>(group, place, figure);
    case PX_DIMENSION_DIAMETER: return TakeAlongLine<feature::DiameterDimension>(group, place, figure);
    case PX_DIMENSION_LABEL:
      return group.element.subType == PX_ROLE_CIRCLE_DIMENSION || group.element.subType == PX_ROLE_ANGULAR_DIMENSION
                 ? TakeLabelOfTwoLines(group, place, figure)
                 : TakeLabel<feature::Label>(group, place, figure);
    case PX_DIMENSION_BALLOON: return TakeLabel<feature::Balloon>(group, place, figure);
    default: return false;
  }
}

void FeatureMaker::SetText(const ElementTree& group, const Place& place, auto& dimension) {
  dimension.hasText = 0;
  for (const ElementTree& member : group.members) {
    if (member.element.type != PX_TYPE_TEXT) continue;
    if (member.element.text.colour != 0) dimension.hasText = 1;
    dimension.letters = LettersOf(member, place);
    dimension.letters.colour = profile_.CodesOf(OwnOf(member)).colour;
  }
  if (dimension.hasText == 0 && platform::Trimmed(dimension.letters.text).empty()) dimension.letters = {};
}

namespace {

feature::Arrow ArrowOf(const OwnDimension::Arrow& own) {
  return {own.shape, own.side, {own.x, own.y, 0}, double{own.size}};
}

feature::ExtensionLine LineOf(const OwnDimension::ExtensionLine& own) {
  double p[6];
  std::memcpy(p, &own.points, sizeof p);
  return {0, {p[0], p[1], 0}, {p[2], p[3], 0}, {p[4], p[5], 0}, {}};
}

bool LiesOn(DPOINT p, DPOINT a, DPOINT b) {
  const geometry::Line line(a, b);
  return std::fabs(line.Aside(p)) <= kNear;
}

}  // namespace

// `cross` tells where a line meets the dimension's own.
void FeatureMaker::SetExtensions(const ElementTree& group, const Place& place, const std::optional<OwnDimension>& own,
                                 const std::function<std::optional<DPOINT>(DPOINT, DPOINT)>& cross, auto& dimension) {
  for (feature::ExtensionLine& line : dimension.extensions) line = {};
  if (own) {
    dimension.extensions[0] = LineOf(own->firstLine);
    dimension.extensions[1] = LineOf(own->secondLine);
  }
  const std::vector<Piece> points = PiecesOf(group, place.frame, PX_TYPE_POINT);
  for (const Piece& piece : PiecesOf(group, place.frame, PX_TYPE_LINE)) {
    if (!HasRole(piece, {110, 130})) continue;
    const DPOINT start = piece.element.line.start, end = piece.element.line.end;
    const std::optional<DPOINT> at = cross(start, end);
    bool isSecond = at && Distance(*at, dimension.arrows[0].at) > Distance(*at, dimension.arrows[1].at);
    if (own && own->areSwapped == 1) isSecond = !isSecond;
    if (dimension.extensions[isSecond].isThere == 1) isSecond = !isSecond;
    feature::ExtensionLine& line = dimension.extensions[isSecond];
    if (line.isThere == 1) continue;  // there are two at most
    line = {1, start, start, end, CodesOf(*piece.tree)};
    const auto base =
        std::ranges::find_if(points, [&](const Piece& p) { return LiesOn(p.element.point.position, start, end); });
    if (base != points.end()) line.base = base->element.point.position;
  }
}

// ---- along a line ----

namespace {

// The whole line of a dimension: it runs on where another line begins at its end. That one may carry the arrow.
struct Span {
  DPOINT ends[2];
  feature::Arrow arrows[2];
};

Span SpanOf(const PX_ELEMENT& line, std::span<const Piece> others, Profile& profile) {
  Span span{{line.line.start, line.line.end}, {}};
  for (const bool atEnd : {false, true}) {
    const DPOINT at = span.ends[atEnd];
    feature::Arrow& arrow = span.arrows[atEnd];
    arrow.at = at;
    if (const Mark mark = MarkAt(line, atEnd); mark.kind != 0) arrow = {profile.ArrowOf(mark.kind), 1, at, mark.size};
    for (const Piece& other : others) {
      const DPOINT start = other.element.line.start, end = other.element.line.end;
      const bool isAtStart = Distance(start, at) <= kNear;
      if (!isAtStart && Distance(end, at) > kNear) continue;
      if (const Mark mark = MarkAt(other.element, !isAtStart); mark.kind != 0) {
        arrow = {profile.ArrowOf(mark.kind), 2, at, mark.size};
      }
      if (Distance(start, end) > kStub) span.ends[atEnd] = isAtStart ? end : start;
      break;
    }
  }
  return span;
}

}  // namespace

template <class Dimension>
bool FeatureMaker::TakeAlongLine(const ElementTree& group, const Place& place, Items& figure) {
  constexpr bool isLinear = std::is_same_v<Dimension, feature::LinearDimension>;
  constexpr bool isRadius = std::is_same_v<Dimension, feature::RadiusDimension>;
  std::vector<Piece> lines = PiecesOf(group, place.frame, PX_TYPE_LINE);
  if (isLinear) std::erase_if(lines, [](const Piece& piece) { return HasRole(piece, {110}); });
  if (lines.empty()) return false;
  auto middle = std::ranges::find_if(lines, [](const Piece& piece) {
    return isLinear   ? HasRole(piece, {112, 113, 118})
           : isRadius ? HasRole(piece, {123, 125, 127})
                      : HasRole(piece, {120, 121, 126, 127});
  });
  if (middle == lines.end())
    middle = lines.size() == 1 || HasRole(lines[0], {123, 125}) ? lines.begin() : lines.end() - 1;
  const Piece line = *middle;
  lines.erase(middle);

  const std::optional<feature::Style> style = CodesOf(*line.tree);
  if (!style) return false;
  Dimension dimension;
  dimension.style = *style;
  dimension.style.layer = LayerOfGroup(group, style->layer);
  const std::optional<OwnDimension> own = Carried<OwnDimension>(group, kCarriedFeature);

  auto [ends, arrows] = SpanOf(line.element, lines, profile_);
  dimension.start = ends[0];
  dimension.end = ends[1];
  if constexpr (isRadius) {
    if (arrows[0].side == 1 && line.element.subType == 123) arrows[0].side = 2;  // its role keeps the side
    dimension.arrow = arrows[1].side != 0 || arrows[0].side == 0 ? arrows[1] : arrows[0];
    if (dimension.arrow.side == 0 && own) dimension.arrow = ArrowOf(own->firstArrow);
  } else {
    for (std::size_t i = 0; i < 2; ++i) {
      if (arrows[i].side == 0 && own) arrows[i] = ArrowOf(i == 0 ? own->firstArrow : own->secondArrow);
      dimension.arrows[i] = arrows[i];
    }
  }
  if constexpr (isLinear) {
    const geometry::Line whole(line.element.line.start, line.element.line.end);
    SetExtensions(
        group, place, own,
        [&](DPOINT a, DPOINT b) -> std::optional<DPOINT> {
          const geometry::Line other(a, b);
          const double sine = geometry::Cross(whole.direction, other.direction);
          if (std::fabs(sine) < 1e-9) return std::nullopt;
          return whole.At(geometry::Cross(geometry::From(whole.start, a), other.direction) / sine);
        },
        dimension);
  }
  SetText(group, place, dimension);
  figure.push_back({0, std::move(dimension)});
  return true;
}

// ---- along an arc ----

bool FeatureMaker::TakeAngular(const ElementTree& group, const Place& place, Items& figure) {
  std::vector<Piece> arcs = PiecesOf(group, place.frame, PX_TYPE_ARC);
  const auto middle = std::ranges::find_if(arcs, [](const Piece& piece) { return HasRole(piece, {131, 139}); });
  if (middle == arcs.end()) return false;
  const Piece main = *middle;
  arcs.erase(middle);
  const std::optional<feature::Style> style = CodesOf(*main.tree);
  if (!style) return false;
  feature::AngularDimension dimension;
  dimension.style = *style;
  dimension.style.layer = LayerOfGroup(group, style->layer);
  const PX_ARC& arc = main.element.arc;
  dimension.centre = arc.centre;
  dimension.radius = arc.radius;
  const std::optional<OwnDimension> own = Carried<OwnDimension>(group, kCarriedFeature);
  const auto at = [&](double angle) { return geometry::Moved(arc.centre, geometry::Direction(angle) * arc.radius); };

  double angles[2] = {arc.startAngle, arc.endAngle};
  for (const bool atEnd : {false, true}) {
    feature::Arrow& arrow = dimension.arrows[atEnd];
    arrow.at = at(angles[atEnd]);
    if (const Mark mark = MarkAt(main.element, atEnd); mark.kind != 0) {
      arrow = {profile_.ArrowOf(mark.kind), 1, arrow.at, mark.size};
    }
    for (const Piece& outer : arcs) {
      const double start = outer.element.arc.startAngle, end = outer.element.arc.endAngle;
      const bool isAtStart = Distance(at(start), arrow.at) <= kNear;
      if (!isAtStart && Distance(at(end), arrow.at) > kNear) continue;
      if (const Mark mark = MarkAt(outer.element, !isAtStart); mark.kind != 0) {
        arrow = {profile_.ArrowOf(mark.kind), 2, arrow.at, mark.size};
      }
      if (geometry::NormalizeAngle(end - start) > kStub) angles[atEnd] = isAtStart ? end : start;
      break;
    }
    if (!own) continue;
    const feature::Arrow stored = ArrowOf(atEnd ? own->secondArrow : own->firstArrow);
    if (arrow.side == 0) arrow = stored;
    if (Distance(arrow.at, stored.at) < 1e-5) arrow.at = stored.at;
  }
  dimension.start = angles[0] / geometry::kDegree;
  dimension.end = angles[1] / geometry::kDegree;
  SetExtensions(
      group, place, own,
      [&](DPOINT a, DPOINT b) -> std::optional<DPOINT> {
        double along[2];
        const geometry::Line line(a, b);
        const int count = geometry::Intersect(line, geometry::Ellipse(arc.centre, arc.radius), along);
        if (count == 0) return std::nullopt;
        const double end = line.length;  // such lines run out to the arc
        return line.At(count == 2 && std::fabs(along[1] - end) < std::fabs(along[0] - end) ? along[1] : along[0]);
      },
      dimension);
  SetText(group, place, dimension);
  figure.push_back({0, std::move(dimension)});
  return true;
}

// ---- labels ----

template <class Label>
bool FeatureMaker::TakeLabel(const ElementTree& group, const Place& place, Items& figure) {
  constexpr int kFirst = 1000;
  Label label;
  std::vector<Vertex> vertices;
  const Piece* last = nullptr;
  const std::vector<Piece> lines = PiecesOf(group, place.frame, PX_TYPE_LINE);
  Mark mark;
  for (const Piece& line : lines) {
    if (line.element.subType < kFirst) continue;
    vertices.push_back({line.element.subType, line.element.line.start});
    if (last == nullptr || line.element.subType > last->element.subType) last = &line;
    if (line.element.subType == kFirst) mark = MarkAt(line.element, false);
  }
  const std::optional<OwnStyle> own = Carried<OwnStyle>(group, kCarriedStyle);
  if (last == nullptr || (mark.kind == 0 && !own)) return false;  // a label of ours without an arrow is only a group
  vertices.push_back({last->element.subType + 1, last->element.line.end});
  const std::optional<feature::Style> style = CodesOf(*last->tree);
  if (!style) return false;
  label.style = *style;
  label.style.layer = LayerOfGroup(group, style->layer);
  label.points = InOrderOf(vertices);
  label.arrow = mark.kind != 0 ? profile_.ArrowOf(mark.kind) : 0;
  label.arrowSize = mark.size;
  if constexpr (std::is_same_v<Label, feature::Balloon>) {
    const std::vector<Piece> circles = PiecesOf(group, place.frame, PX_TYPE_CIRCLE);
    if (circles.empty()) return false;  // it was stretched, and stays as it looks
    label.centre = circles.back().element.circle.centre;
    label.radius = circles.back().element.circle.radius;
  }
  SetText(group, place, label);
  figure.push_back({0, std::move(label)});
  return true;
}

bool FeatureMaker::TakeLabelOfTwoLines(const ElementTree& group, const Place& place, Items& figure) {
  const std::vector<Piece> lines = PiecesOf(group, place.frame, PX_TYPE_LINE);
  if (lines.size() < 2) return false;
  feature::Label label;
  Mark mark;
  DPOINT tip{};
  for (std::size_t i = 0; i < 2; ++i) {
    for (const bool atEnd : {false, true}) {
      if (mark.kind != 0) continue;
      mark = MarkAt(lines[i].element, atEnd);
      tip = atEnd ? lines[i].element.line.end : lines[i].element.line.start;
    }
  }
  const std::optional<feature::Style> style = CodesOf(*lines.back().tree);
  if (mark.kind == 0 || !style) return false;
  label.style = *style;
  label.style.layer = LayerOfGroup(group, style->layer);
  label.arrow = profile_.ArrowOf(mark.kind);
  label.arrowSize = mark.size;
  // Where both meet is the middle of three points.
  const DPOINT a[] = {lines[0].element.line.start, lines[0].element.line.end};
  const DPOINT b[] = {lines[1].element.line.start, lines[1].element.line.end};
  std::size_t i = 1, k = 1;
  for (const auto& [first, second] : {std::pair{0, 0}, {0, 1}, {1, 0}}) {
    if (Distance(a[first], b[second]) > kNear) continue;
    i = static_cast<std::size_t>(first), k = static_cast<std::size_t>(second);
    break;
  }
  label.points = {a[1 - i], a[i], b[1 - k]};
  if (Distance(tip, label.points.back()) < Distance(tip, label.points.front())) std::ranges::reverse(label.points);
  SetText(group, place, label);
  figure.push_back({0, std::move(label)});
  return true;
}
