#include "app/cmdelec/drawings/straight_racks.h"

#include "lib/shared/elements.h"
#include "lib/shared/figures.h"

namespace straight_racks {

namespace {

struct Kind {
  std::string_view name;
  Filling filling;
};
constexpr Kind kKinds[] = {{"直線ラック"_sj, RUNGS},
                           {"ラック"_sj, NONE},
                           {"レースウェイ1"_sj, MIDDLE},
                           {"レースウェイ2"_sj, THIRDS},
                           {"ダクト"_sj, DIAGONAL}};

// Behind its kind a name has the width. Raceways are one kind with several looks.
bool IsNameOfOne(std::string_view name) {
  return std::ranges::any_of(
      kKinds, [&](const Kind& kind) { return name.starts_with(kind.name.substr(0, kind.name.find_first_of("12"))); });
}

double CoveredAlong(geometry::Vector way, std::span<const geometry::Line> lines) {
  constexpr double kParallel = 1e-6;
  std::vector<std::pair<double, double>> pieces;
  for (const geometry::Line& line : lines) {
    if (std::fabs(geometry::Cross(way, line.direction)) > kParallel) continue;
    const double start = geometry::Dot(way, geometry::From(lines[0].start, line.start));
    const double end = start + geometry::Dot(way, line.direction) * line.length;
    pieces.emplace_back(std::min(start, end), std::max(start, end));
  }
  std::ranges::sort(pieces);
  double length = 0;
  double reached = pieces.empty() ? 0 : pieces.front().first;
  for (const auto& [start, end] : pieces) {
    length += std::max(end - std::max(start, reached), 0.0);
    reached = std::max(reached, end);
  }
  return length;
}

}  // namespace

const Filling* FillingOf(std::string_view kind) {
  const auto* const found = std::ranges::find(kKinds, kind, &Kind::name);
  return found != std::end(kKinds) ? &found->filling : nullptr;
}

std::vector<PX_ELEMENT> Draw(Filling filling, DPOINT from, DPOINT to, double width, double rungs) {
  const geometry::Line way(from, to);
  const auto at = [&](double along, double aside) {  // of the width
    return geometry::Moved(way.At(along), geometry::Left(way.direction) * (aside * width));
  };
  const double length = way.length;
  std::vector<PX_ELEMENT> lines{MakeLine(at(0, 0.5), at(length, 0.5)), MakeLine(at(length, 0.5), at(length, -0.5)),
                                MakeLine(at(length, -0.5), at(0, -0.5)), MakeLine(at(0, -0.5), at(0, 0.5))};
  const auto along = [&](double start, double end) { lines.push_back(MakeLine(at(0, start), at(length, end))); };
  constexpr double kSixth = 1.0 / 6;
  constexpr double kMostRungs = 1000;
  switch (filling) {
    case NONE: break;
    case RUNGS:
      rungs = std::fmax(rungs, length / kMostRungs);
      for (double place = rungs; place < length - rungs / 2; place += rungs) {
        lines.push_back(MakeLine(at(place, 0.5), at(place, -0.5)));
      }
      break;
    case MIDDLE: along(0, 0); break;
    case THIRDS:
      along(kSixth, kSixth);
      along(-kSixth, -kSixth);
      break;
    case DIAGONAL: along(-0.5, 0.5); break;
  }
  return lines;
}

std::optional<double> LengthOf(PX_NODE* rack, std::string_view name) {
  if (!IsNameOfOne(name)) return std::nullopt;
  std::vector<geometry::Line> lines;
  for (PX_NODE* const member : MembersOf(rack)) {
    const PX_ELEMENT element = Read(member);
    if (element.type == PX_TYPE_LINE) lines.emplace_back(element.line.start, element.line.end);
  }
  if (lines.empty()) return 0;
  // They run along it or across, and there they cover its width.
  const geometry::Vector way = lines[0].direction;
  const double covered[] = {CoveredAlong(way, lines), CoveredAlong(geometry::Left(way), lines)};
  const double width = std::atof(std::string(name.substr(std::min(name.find('('), name.size() - 1) + 1)).c_str());
  return std::fabs(covered[0] - width) < std::fabs(covered[1] - width) ? covered[1] : covered[0];
}

}  // namespace straight_racks
