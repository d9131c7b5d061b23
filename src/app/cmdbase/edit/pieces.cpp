#include "app/cmdbase/edit/pieces.h"

using geometry::ElementFigure;

namespace {

bool AreApart(const ElementFigure& figure, double from, double to) {
  return to - from > 0.5 ||
         (to > from && geometry::Distance(figure.At(from), figure.At(to)) > geometry::tolerances.length);
}

PX_ELEMENT Piece(const PX_ELEMENT& element, double from, double to, bool isFirst, bool isLast) {
  PX_ELEMENT piece = geometry::PartOf(element, from, to);
  const bool isReversed = (element.type == PX_TYPE_ARC && element.arc.reversed == 1) ||
                          (element.type == PX_TYPE_ELLIPTIC_ARC && element.ellipse.reversed == 1);
  if (!isFirst) (isReversed ? piece.endMark : piece.startMark) = 0;
  if (!isLast) (isReversed ? piece.startMark : piece.endMark) = 0;
  return piece;
}

}  // namespace

std::vector<PX_ELEMENT> PiecesBetween(const PX_ELEMENT& element, std::vector<double> places) {
  if (places.empty()) return {element};
  const ElementFigure figure(element);
  const bool isClosed = figure.IsClosed();
  if (isClosed) {
    for (double& place : places) place -= std::floor(place);
  }
  std::ranges::sort(places);

  // A line that runs on is cut beyond its points, too.
  const double start = figure.RunsOn(false) && places.front() <= 0 ? places.front() - 1 : 0;
  const double end = isClosed ? places.front() + 1 : figure.RunsOn(true) && places.back() >= 1 ? places.back() + 1 : 1;
  std::vector<double> ends{isClosed ? places.front() : start};
  for (const double place : places) {
    if (AreApart(figure, ends.back(), place) && AreApart(figure, place, end)) ends.push_back(place);
  }
  if (ends.size() == 1) return {element};
  ends.push_back(end);

  std::vector<PX_ELEMENT> pieces;
  for (std::size_t i = 1; i < ends.size(); ++i) {
    pieces.push_back(Piece(element, ends[i - 1], ends[i], !isClosed && i == 1, !isClosed && i + 1 == ends.size()));
  }
  return pieces;
}
