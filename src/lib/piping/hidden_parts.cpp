#include "lib/piping/hidden_parts.h"

#include "lib/shared/figures.h"

using namespace geometry;

HiddenPart::HiddenPart(DPOINT start, DPOINT end, double startAngle, double endAngle, double width, bool isDotted)
    : isDotted_(isDotted) {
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
  corners_[0] = Moved(start, atStart);
  corners_[1] = Moved(start, atStart * -1);
  corners_[2] = Moved(end, atEnd * -1);
  corners_[3] = Moved(end, atEnd);
}

bool HiddenPart::Holds(DPOINT point) const {
  for (int i = 0; i < 4; ++i) {
    if (Cross(From(corners_[i], corners_[(i + 1) % 4]), From(corners_[i], point)) < 0) return false;
  }
  return true;
}

void HiddenPart::FindCrossings(const ElementFigure& figure, std::vector<double>& places) const {
  for (int i = 0; i < 4; ++i) {
    const ElementFigure side(MakeLine(corners_[i], corners_[(i + 1) % 4]));
    for (const ElementCrossing& crossing : CrossElements(figure, side)) {
      if (crossing.IsOnBoth()) places.push_back(crossing.places[0]);
    }
  }
}

std::vector<VisiblePart> VisibleParts(const PX_ELEMENT& element, std::span<const HiddenPart> hidden) {
  const ElementFigure figure(element);
  if (!figure.IsUsable()) return {};
  std::vector<double> places{0, 1};
  for (const HiddenPart& part : hidden) part.FindCrossings(figure, places);
  if (places.size() == 2 &&
      std::ranges::none_of(hidden, [&](const HiddenPart& part) { return part.Holds(figure.At(0.5)); })) {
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
      if (!part.Holds(figure.At((from + to) / 2))) continue;
      stretch.isShown &= part.IsDotted();
      stretch.isDotted |= part.IsDotted();
    }
    const bool goesOn = !stretches.empty() && stretches.back().isShown == stretch.isShown &&
                        stretches.back().isDotted == stretch.isDotted;
    if (goesOn) {
      stretches.back().to = to;
    } else {
      stretches.push_back(stretch);
    }
  }
  std::vector<VisiblePart> parts;
  for (const Stretch& stretch : stretches) {
    if (stretch.isShown) parts.push_back({PartOf(element, stretch.from, stretch.to), stretch.isDotted});
  }
  return parts;
}
