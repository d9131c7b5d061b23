#include "lib/piping/hidden_parts.h"

#include "lib/shared/figures.h"

using namespace geometry;

HiddenPart HiddenAcross(DPOINT start, DPOINT end, double startAngle, double endAngle, double width, bool isDotted) {
  constexpr double kBeyond = 1;      // of the outermost line
  constexpr double kSlanting = 0.1;  // sine of the flattest cut
  const Line axis(start, end);
  const auto across = [&](double angle) {
    const Vector way = Direction(angle);
    const double sine = Cross(axis.direction, way);
    return way * ((width / 2 / std::max(std::fabs(sine), kSlanting) + kBeyond) * (sine < 0 ? -1 : 1));
  };
  const Vector atStart = across(startAngle);
  const Vector atEnd = across(endAngle);
  const std::array<DPOINT, 4> corners{Moved(start, atStart), Moved(start, atStart * -1), Moved(end, atEnd * -1),
                                      Moved(end, atEnd)};  // in turn
  HiddenPart part{.isDotted = isDotted};
  for (std::size_t i = 0; i < 4; ++i) part.outline.push_back(MakeLine(corners[i], corners[(i + 1) % 4]));
  part.holds = [corners](DPOINT point) {
    for (std::size_t i = 0; i < 4; ++i) {
      if (Cross(From(corners[i], corners[(i + 1) % 4]), From(corners[i], point)) < 0) return false;
    }
    return true;
  };
  return part;
}

std::vector<VisiblePart> VisibleParts(const PX_ELEMENT& element, std::span<const HiddenPart> hidden) {
  const ElementFigure figure(element);
  if (!figure.IsUsable()) return {};
  const auto at = [&](double place) {
    DPOINT point = figure.At(place);
    point.z = figure.IsLine() ? std::lerp(element.line.start.z, element.line.end.z, place) : element.circle.centre.z;
    return point;
  };
  std::vector<double> places{0, 1};
  for (const HiddenPart& part : hidden) {
    for (const PX_ELEMENT& side : part.outline) {
      for (const ElementCrossing& crossing : CrossElements(figure, ElementFigure(side))) {
        if (crossing.IsOnBoth()) places.push_back(crossing.places[0]);
      }
    }
  }
  if (places.size() == 2 && std::ranges::none_of(hidden, [&](const HiddenPart& part) { return part.holds(at(0.5)); })) {
    return {{element}};  // as it is
  }
  std::ranges::sort(places);
  struct Stretch {
    double from, to;
    bool isShown, isDotted;
  };
  std::vector<Stretch> stretches;
  for (std::size_t i = 1; i < places.size(); ++i) {
    const double from = std::max(places[i - 1], 0.0);
    const double to = std::min(places[i], 1.0);
    if ((to - from) * figure.SpeedAt(0) <= tolerances.length) continue;
    Stretch stretch{from, to, true, false};
    for (const HiddenPart& part : hidden) {
      if (!part.holds(at((from + to) / 2))) continue;
      stretch.isShown &= part.isDotted;
      stretch.isDotted |= part.isDotted;
    }
    const bool goesOn = !stretches.empty() && stretches.back().isShown == stretch.isShown &&
                        stretches.back().isDotted == stretch.isDotted;
    if (goesOn) {
      stretches.back().to = to;
    } else {
      stretches.push_back(stretch);
    }
  }
  if (figure.IsClosed() && stretches.size() > 2 && stretches.front().isShown && stretches.back().isShown &&
      stretches.front().isDotted == stretches.back().isDotted) {  // one goes on as the other
    stretches.back().to += stretches.front().to;
    stretches.erase(stretches.begin());
  }
  std::vector<VisiblePart> parts;
  for (const Stretch& stretch : stretches) {
    if (stretch.isShown) parts.push_back({PartOf(element, stretch.from, stretch.to), stretch.isDotted});
  }
  return parts;
}
