#include "lib/drawdb/draw/element_drawing.h"
#include "lib/drawdb/draw/styles.h"
#include "lib/records/roles.h"

namespace {

using Outline = std::vector<QPointF>;

double Distance(QPointF a, QPointF b) { return std::hypot(a.x() - b.x(), a.y() - b.y()); }
double Gap(QPointF point, const Outline& piece) {
  return std::min(Distance(point, piece.front()), Distance(point, piece.back()));
}

// Puts the pieces behind one another. A member may be drawn from either end: it runs on from where the last one ended.
Outline Join(std::span<Outline> pieces) {
  Outline joined;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    Outline& piece = pieces[i];
    const bool runsBack = !joined.empty()
                              ? Distance(joined.back(), piece.back()) < Distance(joined.back(), piece.front())
                          : i + 1 < pieces.size() ? Gap(piece.front(), pieces[i + 1]) < Gap(piece.back(), pieces[i + 1])
                                                  : false;
    if (runsBack) std::ranges::reverse(piece);
    joined.insert(joined.end(), piece.begin(), piece.end());
  }
  return joined;
}

}  // namespace

bool IsOutline(const PX_ELEMENT& member) {
  return member.type == PX_TYPE_LINE || member.type == PX_TYPE_CIRCLE || member.type == PX_TYPE_ARC ||
         member.type == PX_TYPE_ELLIPSE || member.type == PX_TYPE_ELLIPTIC_ARC;
}

void FillOutlines(Pass& pass, int kind, bool covers, std::span<const PX_ELEMENT> members) {
  std::vector<Outline> outlines;
  std::vector<Outline> pieces;
  const auto close = [&] {
    if (!pieces.empty()) outlines.push_back(Join(pieces));
    pieces.clear();
  };
  for (const PX_ELEMENT& member : members) {
    if (member.subType == PX_ROLE_FIRST_OF_OUTLINE) close();
    Outline piece = member.type == PX_TYPE_LINE ? Outline{pass.At(member.line.start), pass.At(member.line.end)}
                                                : pass.canvas.PointsOf(ArcOf(pass, geometry::CurveOf(member)));
    if (!piece.empty()) pieces.push_back(std::move(piece));
  }
  close();
  const bool clear = (kind == PX_ROLE_CLEAR_FILL || kind == PX_ROLE_CLEAR_WHOLE_FILL) && !covers;
  pass.canvas.FillArea(outlines, {.evenOdd = kind == PX_ROLE_FILL || kind == PX_ROLE_CLEAR_FILL,
                                  .rim = CurrentDrawSettings().rimmedAreas && !clear,
                                  .opacity = clear ? 0.5 : 1});
}
