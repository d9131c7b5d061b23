// Where two elements cross near the cursor. Each figure counts as a whole: a line runs on, an arc is its circle.
#include "lib/drawdb/db/element_curve.h"
#include "lib/drawdb/search/filters.h"
#include "lib/drawdb/search/frame_search.h"
#include "lib/drawdb/search/seen_elements.h"

using namespace drawdb;
using namespace geometry;

namespace {

struct Figure {
  PX_NODE* node;
  std::size_t place;  // in drawing order
  bool isLine;
  bool isEndless;
  Line line;
  Ellipse ellipse;
  double distance;  // from the cursor

  Figure(PX_NODE* node, std::size_t place, const PX_ELEMENT& element, DPOINT cursor)
      : node(node),
        place(place),
        isLine(element.type == PX_TYPE_LINE),
        isEndless(isLine && (element.startMark == kEndless || element.endMark == kEndless)),
        line(isLine ? Line(element.line.start, element.line.end) : Line({}, {})),
        ellipse(isLine ? Ellipse({}, 0) : CurveOf(element).Whole()),
        distance(isLine ? std::fabs(line.Aside(cursor)) : DistanceFromEllipse(cursor)) {}

  bool IsCircle() const { return ellipse.first == ellipse.second; }
  bool IsUsable() const { return isLine ? line.length > 0 : !ellipse.IsTooShort() && !ellipse.IsFlat(); }

 private:
  double DistanceFromEllipse(DPOINT cursor) const {
    if (!IsUsable()) return 0;
    DPOINT feet[4];
    double least = Distance(ellipse.centre, cursor) + ellipse.first + ellipse.second;
    for (int i = FindFeet(ellipse, cursor, feet); i > 0; --i) least = std::fmin(least, Distance(feet[i - 1], cursor));
    return least;
  }
};

int IntersectLines(const Line& a, const Line& b, DPOINT points[4]) {
  const double sine = Cross(a.direction, b.direction);
  if (!(std::fabs(sine) > tolerances.length)) return 0;
  points[0] = a.At(Cross(From(a.start, b.start), b.direction) / sine);
  return 1;
}

int IntersectFigures(const Figure& a, const Figure& b, DPOINT points[4]) {
  if (a.isLine && b.isLine) return IntersectLines(a.line, b.line, points);
  if (a.isLine || b.isLine) {
    const Figure& line = a.isLine ? a : b;
    double along[2];
    int count = 0;
    for (int i = 0, all = Intersect(line.line, (a.isLine ? b : a).ellipse, along); i < all; ++i) {
      if (line.isEndless || line.line.Holds(along[i])) points[count++] = line.line.At(along[i]);
    }
    return count;
  }
  if (a.IsCircle() && b.IsCircle()) {
    return IntersectCircles(a.ellipse.centre, a.ellipse.first, b.ellipse.centre, b.ellipse.first, points);
  }
  return Intersect(a.ellipse, b.ellipse, points);
}

std::vector<Figure> FiguresNear(DPOINT cursor, double reach, const PX_MARK* among, const PX_DB& db, int space) {
  std::vector<PX_NODE*> nodes;
  if (among != nullptr) {
    for (PX_NODE* node = nullptr; (node = PXioGetExtNextMark(node, among)) != nullptr;) nodes.push_back(node);
  } else {
    const DRECT box = Around(cursor, reach);
    nodes = FindInFrame(db, space, &box);
  }
  std::vector<Figure> figures;
  for (PX_NODE* node : nodes) {
    const PX_ELEMENT& record = node->record;
    if (record.type != PX_TYPE_LINE && !IsCurve(record.type)) continue;
    if (PXioChkFindElement(record.page, record.layer, record.paperSpace, space, &db) == 0) continue;
    Seen(*node, db, [&](const PX_ELEMENT& element) {
      const Figure figure(node, figures.size(), element, cursor);
      if (figure.IsUsable()) figures.push_back(figure);
    });
  }
  return figures;
}

// A crossing is no nearer than either of its figures. So the nearest are tried first, until the rest lie too far away.
int FindCrossing(DPOINT cursor, double reach, std::vector<Figure> figures, PX_SNAP* snap) {
  std::ranges::stable_sort(figures, {}, &Figure::distance);
  const double most = std::numbers::sqrt2 * reach;
  using Rank = std::tuple<double, std::size_t, std::size_t>;  // of crossings as near, the first in the drawing counts
  std::optional<Rank> best;
  for (std::size_t i = 1; i < figures.size(); ++i) {
    const double limit = best ? std::get<0>(*best) : most;
    if (figures[i].distance > limit + tolerances.length) break;
    for (std::size_t j = 0; j < i; ++j) {
      const bool inOrder = figures[j].place < figures[i].place;
      const Figure& a = figures[inOrder ? j : i];
      const Figure& b = figures[inOrder ? i : j];
      DPOINT points[4];
      for (int n = 0, count = IntersectFigures(a, b, points); n < count; ++n) {
        const Rank rank{Distance(cursor, points[n]), a.place, b.place};
        if (!(std::get<0>(rank) <= most) || (best && !(rank < *best))) continue;
        best = rank;
        if (snap != nullptr) *snap = {points[n], a.node};
      }
    }
  }
  return best.has_value();
}

}  // namespace

int PXioSerchPoint3(DPOINT point, double reach, const PX_MARK* among, PX_DB* db, int space, PX_SNAP* snap) {
  if (snap != nullptr) *snap = {point, nullptr};
  if (db == nullptr || db->store == nullptr) return 0;
  return OrNothing([&] {
    const SearchGuard guard;
    switches.ignoresPageDetection = 1;
    return FindCrossing(point, reach, FiguresNear(point, reach, among, *db, space), snap);
  });
}
