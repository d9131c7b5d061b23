/*
 * Finds the loop of drawing elements around a point, and serves the pieces and joints from which
 * an outline is followed by hand. Elements are cut when a search reaches them: CutElement splits
 * one at its neighbours, and AddPiece enters the pieces as ways at their joints. LoopAround looks
 * upward for a hit, walks round the room below it and lets LoopHolding pick the loop, or goes on
 * above an island. Strands, joints and pieces stay from one call to the next, so an element with a
 * strand is not read again.
 */
#include "lib/shared/region/region_map.h"

#include <limits>
#include <unordered_set>

#include "lib/shared/region/region.h"

using namespace geometry;

namespace {

constexpr double kFar = 1e10;

// All geometry below a map's functions goes by its own tolerance.
class UseTolerance {
 public:
  // Uses may nest: the inner one puts back what the outer one had set.
  explicit UseTolerance(double length) : old_(tolerances) { tolerances.length = length; }
  ~UseTolerance() { tolerances = old_; }
  UseTolerance(const UseTolerance&) = delete;
  UseTolerance& operator=(const UseTolerance&) = delete;

 private:
  Tolerances old_;
};

DRECT Around(DPOINT a, DPOINT b, double margin) {
  return {std::fmin(a.x, b.x) - margin, std::fmax(a.y, b.y) + margin, std::fmax(a.x, b.x) + margin,
          std::fmin(a.y, b.y) - margin};
}

// Where a figure meets the upright line through a point.
std::vector<DPOINT> PointsAbove(const ElementFigure& figure, DPOINT p, double tolerance) {
  PX_ELEMENT upright{};
  upright.type = PX_TYPE_LINE;
  upright.startMark = upright.endMark = kEndless;
  upright.line = {p, {p.x, p.y + 1, 0}};
  std::vector<DPOINT> points;
  for (const ElementCrossing& crossing : CrossElements(figure, ElementFigure(upright))) {
    if (crossing.within[0]) points.push_back(crossing.point);
  }
  for (const DPOINT end : {figure.At(0), figure.At(1)}) {  // also of an upright line
    if (std::fabs(end.x - p.x) <= tolerance) points.push_back(end);
  }
  // What is no more than the tolerance above p goes, or a search that starts from a hit would find
  // that hit again.
  std::erase_if(points, [&](DPOINT point) { return !(point.y > p.y + tolerance); });
  return points;
}

}  // namespace

RegionMap::RegionMap(ElementSource drawing, double tolerance)
    : drawing_(std::move(drawing)), tolerance_(tolerance), points_(tolerance) {}

// ---- cutting ----

RegionMap::Strand* RegionMap::StrandOf(PX_NODE* element) {
  const auto known = strands_.find(element);
  if (known != strands_.end()) return &known->second;
  const PX_ELEMENT record = drawing_.read(element);
  if (!HasFigure(record.type)) return nullptr;
  const ElementFigure figure(record);
  if (!figure.IsUsable()) return nullptr;
  return &strands_.try_emplace(element, Strand{record, figure, false, {}}).first->second;
}

// Looked for in short boxes along the figure: the one box around a slanting line may be the whole sheet.
std::vector<PX_NODE*> RegionMap::Neighbours(const ElementFigure& figure) const {
  constexpr double kMostBoxes = 64;
  const DPOINT start = figure.At(0);
  const DPOINT end = figure.At(1);
  double count = 8;
  if (figure.IsLine()) {
    const double narrower = std::fmin(std::fabs(end.x - start.x), std::fabs(end.y - start.y));
    count = narrower > 0 ? std::ceil(narrower / std::fmax(reach_, narrower / kMostBoxes)) : 1;
  }
  std::unordered_set<PX_NODE*> seen;
  std::vector<PX_NODE*> neighbours;
  const auto search = [&](const DRECT& box) {
    for (PX_NODE* element : drawing_.elementsIn(box)) {
      if (seen.insert(element).second) neighbours.push_back(element);
    }
  };
  for (double i = 0; i < count; ++i) {
    const DPOINT from = figure.At(i / count);
    const DPOINT to = figure.At((i + 1) / count);
    const DPOINT middle = figure.At((i + 0.5) / count);
    // The box is drawn around the ends of the stretch, so the margin has to cover how far the arc
    // swells beyond its chord.
    const double bulge = figure.IsLine() ? 0 : 2 * Distance(middle, Moved(from, From(from, to) * 0.5));
    search(Around(from, to, bulge + 2 * tolerance_));
  }
  for (const double side : {-1.0, 1.0}) {
    const DPOINT far = Moved(side < 0 ? start : end, figure.TangentAt(0) * (side * kFar));
    // A line that still holds a point kFar beyond its end is endless there, so the search goes on
    // along it.
    if (figure.IsLine() && figure.Holds(far)) search(Around(side < 0 ? start : end, far, 2 * tolerance_));
  }
  return neighbours;
}

int RegionMap::JointAt(DPOINT p, PX_NODE* through) {
  const int joint = points_.At(p);
  // points_ numbers its points in order and is added to here alone, so a number equal to the size
  // of joints_ is a new joint.
  if (joint == static_cast<int>(joints_.size())) joints_.emplace_back();
  std::vector<PX_NODE*>& elements = joints_[static_cast<std::size_t>(joint)].elements;
  if (std::ranges::find(elements, through) == elements.end()) elements.push_back(through);
  return joint;
}

std::vector<RegionMap::Cut> RegionMap::CutsOf(PX_NODE* element, const Strand& strand) {
  const ElementFigure& figure = strand.figure;
  std::vector<Cut> cuts;
  const auto cut = [&](DPOINT p, double place, PX_NODE* other) {
    JointAt(p, other);
    cuts.push_back({place, JointAt(p, element)});
  };
  const auto touches = [&](const ElementFigure& other, DPOINT p) {
    return Distance(other.NearestTo(p), p) <= tolerance_;
  };
  const std::array<DPOINT, 2> ends{figure.At(0), figure.At(1)};
  if (!figure.IsClosed()) {
    for (int i = 0; i < 2; ++i) cut(ends[static_cast<std::size_t>(i)], i, element);
  }
  for (PX_NODE* node : Neighbours(figure)) {
    const Strand* other = node == element ? nullptr : StrandOf(node);
    if (other == nullptr) continue;
    if (!other->figure.IsClosed()) {
      for (const DPOINT end : {other->figure.At(0), other->figure.At(1)}) {
        if (touches(figure, end)) cut(end, figure.PlaceOf(end), node);
      }
    }
    if (!figure.IsClosed()) {
      for (const DPOINT end : ends) {
        // The ends are cuts of this element already. The other one is noted at the joint so that
        // Open cuts it too when a walk gets there.
        if (touches(other->figure, end)) JointAt(end, node);
      }
    }
    const bool isFirst = std::less<>()(element, node);  // both get the very same points
    for (const ElementCrossing& crossing :
         CrossElements((isFirst ? strand : *other).figure, (isFirst ? *other : strand).figure)) {
      if (crossing.IsOnBoth()) cut(crossing.point, crossing.places[isFirst ? 0 : 1], node);
    }
  }
  std::ranges::sort(cuts, {}, &Cut::place);
  return cuts;
}

void RegionMap::CutElement(PX_NODE* element) {
  // The reference is held while CutsOf may add strands, so strands_ must keep its entries in
  // place. The element must have a usable figure, or StrandOf gives null.
  Strand& strand = *StrandOf(element);
  if (std::exchange(strand.isCut, true)) return;
  std::vector<Cut> cuts = CutsOf(element, strand);
  if (cuts.empty()) cuts.push_back({0, JointAt(strand.figure.At(0), element)});  // a circle by itself
  if (strand.figure.IsClosed()) cuts.push_back({cuts[0].place + 1, cuts[0].joint});
  const Cut* from = &cuts[0];
  for (const Cut& to : std::span(cuts).subspan(1)) {
    const double length = (to.place - from->place) * strand.figure.SpeedAt((from->place + to.place) / 2);
    // Two cuts that fell into one joint leave a scrap, which is skipped; the next piece then
    // starts at the earlier cut. A longer way back to the same joint, such as a whole circle, is a
    // real piece.
    if (from->joint == to.joint && length <= 4 * tolerance_) continue;
    const int piece = AddPiece(strand, *from, to);
    strand.pieces.push_back(piece);
    from = &to;
  }
}

RegionMap::Way RegionMap::WayOf(int piece, const ElementFigure& figure, double place, bool isBack) {
  const double side = isBack ? -1 : 1;
  const Vector along = figure.TangentAt(place) * side;
  return {piece, isBack, std::atan2(along.y, along.x), figure.CurvatureAt(place) * side};
}

int RegionMap::AddPiece(const Strand& strand, const Cut& from, const Cut& to) {
  Joint& start = joints_[static_cast<std::size_t>(from.joint)];
  const DPOINT middle = strand.figure.At((from.place + to.place) / 2);
  for (const Way& way : start.ways) {  // elements may lie on each other
    // A piece is known already if it links the same joints and passes this middle. The direction
    // it was drawn in does not matter, since joints also list the ways back. Both strands then
    // share the piece, and a walk meets no double border.
    if (EndOf(way) == to.joint && Distance((*this)[way.piece].figure.NearestTo(middle), middle) <= tolerance_) {
      return way.piece;
    }
  }
  PX_ELEMENT record = PartOf(strand.record, from.place, to.place);
  if (record.startMark == kEndless) record.startMark = 0;
  if (record.endMark == kEndless) record.endMark = 0;
  const int piece = static_cast<int>(pieces_.size());
  pieces_.push_back({record, ElementFigure(record), {from.joint, to.joint}});

  start.ways.push_back(WayOf(piece, strand.figure, from.place, false));
  joints_[static_cast<std::size_t>(to.joint)].ways.push_back(WayOf(piece, strand.figure, to.place, true));
  return piece;
}

void RegionMap::Open(int joint) {
  // Indexed anew each time, because cutting can add joints to joints_ and elements to this very
  // list.
  for (std::size_t i = 0; i < joints_[static_cast<std::size_t>(joint)].elements.size(); ++i) {
    CutElement(joints_[static_cast<std::size_t>(joint)].elements[i]);
  }
}

// ---- around a point ----

std::optional<RegionMap::Hit> RegionMap::NextAbove(DPOINT p) {
  constexpr double kFirstHeight = 1000;
  constexpr double kGrowth = 8;
  for (double height = kFirstHeight; height < kFar; height *= kGrowth) {
    std::optional<Hit> nearest;
    for (PX_NODE* element : drawing_.elementsIn(Around(p, {p.x, p.y + height, 0}, tolerance_))) {
      const Strand* strand = StrandOf(element);
      if (strand == nullptr) continue;
      for (const DPOINT point : PointsAbove(strand->figure, p, tolerance_)) {
        if (!nearest || point.y < nearest->point.y) nearest = {element, point};
      }
    }
    // A tall element can be met above the box, while a nearer one in between is not in the box at
    // all. A hit at 5000 from a box 1000 high is therefore dropped, and the next box, 8000 high,
    // also sees something at 3000.
    if (nearest && nearest->point.y <= p.y + height) return nearest;
  }
  return std::nullopt;
}

// Of all ways from a joint the first one clockwise from another: by its direction, and where that is the same, by how
// it bends away.
const RegionMap::Way* RegionMap::FirstToTheRight(std::span<const Way> ways, const Way& of) {
  constexpr double kSame = 1e-6;
  const auto turnTo = [&](const Way& way) {
    if (way.piece == of.piece && way.isBack == of.isBack) return 2 * kFullTurn;  // back, where nothing else goes on
    // Clockwise from 90 degrees, ways at 0 and 180 turn by 90 and 270, so the one at 0 comes
    // first.
    const double turn = NormalizeAngle(of.direction - way.direction);
    if (turn > kSame && turn < kFullTurn - kSame) return turn;
    // Of ways that set out alike, one that bends more to the right lies just clockwise and comes
    // at once; the others come after a full turn.
    return way.curvature < of.curvature ? 0 : kFullTurn;
  };
  const Way* first = nullptr;
  double least = 0;
  for (const Way& way : ways) {
    const double turn = turnTo(way);
    const bool isSame = first != nullptr && std::fabs(turn - least) <= kSame;
    // Among equal turns the way with the greater curvature wins, as it is the first one met
    // clockwise.
    if (first != nullptr && (isSame ? way.curvature <= first->curvature : turn > least)) continue;
    first = &way;
    least = turn;
  }
  return first;
}

// The way that has the room below a hit to its left.
std::optional<RegionMap::Way> RegionMap::WayAround(const Hit& hit) {
  // Cut before points_ is asked, since cutting is what creates the joints.
  CutElement(hit.element);
  std::vector<Way> ways;
  const int joint = points_.Find(hit.point);
  if (joint >= 0) {
    Open(joint);
    ways = joints_[static_cast<std::size_t>(joint)].ways;
  } else if (const int piece = PieceNear(hit.element, hit.point); piece >= 0) {
    const ElementFigure& figure = (*this)[piece].figure;
    const double place = figure.PlaceOf(hit.point);
    ways = {WayOf(piece, figure, place, false), WayOf(piece, figure, place, true)};
  }
  // Under a level line the way at 180 degrees turns by 90 from here and the one at 0 by 270. The
  // walk so sets out at 180 degrees and has the room below on its left.
  const Way down{-1, false, -kFullTurn / 4, 0};
  const Way* way = FirstToTheRight(ways, down);
  return way != nullptr ? std::optional(*way) : std::nullopt;
}

// Along the border of one room, until it comes round. At a dead end it turns back.
std::vector<RegionMap::Way> RegionMap::Walk(Way first, const std::function<bool()>& isStopped) {
  std::vector<Way> walk;
  std::unordered_set<int> walked;
  // A piece may be walked once in each direction, so the key holds both: piece 3 gives 6 forward
  // and 7 back.
  for (Way way = first; walked.insert(2 * way.piece + way.isBack).second;) {
    if (isStopped && isStopped()) return {};
    walk.push_back(way);
    const int joint = EndOf(way);
    Open(joint);
    const std::vector<Way>& ways = joints_[static_cast<std::size_t>(joint)].ways;
    const auto back = std::ranges::find_if(
        ways, [&](const Way& other) { return other.piece == way.piece && other.isBack != way.isBack; });
    // The first way clockwise from the way back is the sharpest left turn, which keeps to the same
    // room. The way back is there because AddPiece enters a piece at both its joints; with nothing
    // else to take, it is the one returned.
    way = *FirstToTheRight(ways, *back);
  }
  return walk;
}

// Where a walk comes to a joint again, a loop splits off: one that turns left all in all may hold the point, others are
// islands that touch the border, or dead ends.
std::vector<PX_ELEMENT> RegionMap::LoopHolding(DPOINT p, std::span<const Way> walk) const {
  std::vector<Way> open;
  std::unordered_map<int, std::size_t> visited;  // joints, and how many ways were open there
  const auto startOf = [&](const Way& way) { return (*this)[way.piece].joints[way.isBack ? 1 : 0]; };
  visited[startOf(walk[0])] = 0;
  for (const Way& way : walk) {
    open.push_back(way);
    const int joint = EndOf(way);
    const auto [place, isNew] = visited.try_emplace(joint, open.size());
    if (isNew) continue;
    // For joints A, B, C, B, D, A: back at B, the ways B-C and C-B split off and one way stays
    // open; back at A, the loop is A-B, B-D, D-A.
    std::vector<Way> loop(open.begin() + static_cast<std::ptrdiff_t>(place->second), open.end());
    open.resize(place->second);
    for (const Way& closed : loop) {
      // These joints are no longer on the open path, and their counts would point past its end.
      // The joint itself stays, with its old count.
      if (EndOf(closed) != joint) visited.erase(EndOf(closed));
    }

    double area = 0;
    std::vector<PX_ELEMENT> records;
    for (const Way& part : loop) {
      const Piece& piece = (*this)[part.piece];
      area += piece.figure.AreaFrom(p) * (part.isBack ? -1 : 1);
      records.push_back(piece.record);
    }
    // A dead end walked out and back adds up to no area, and the outside of an island to a
    // negative one.
    if (!(area > 0) || Region(records).Find(p) != Region::Place::kInside) continue;
    // It begins with the piece above the point, if that belongs to it.
    const auto first = std::ranges::find(loop, walk[0].piece, &Way::piece);
    const auto offset = first == loop.end() ? 0 : first - loop.begin();
    std::ranges::rotate(records, records.begin() + offset);
    // Where the first piece is walked against its drawing, the others change order, so that the
    // outline runs the way this piece was drawn.
    if (loop[static_cast<std::size_t>(offset)].isBack) std::reverse(records.begin() + 1, records.end());
    return records;
  }
  return {};
}

std::vector<PX_ELEMENT> RegionMap::LoopAround(DPOINT p, const std::function<bool()>& isStopped) {
  const UseTolerance use(tolerance_);
  DPOINT from = p;
  while (const std::optional<Hit> hit = NextAbove(from)) {
    reach_ = hit->point.y - p.y;
    const std::optional<Way> first = WayAround(*hit);
    if (!first) return {};
    const std::vector<Way> walk = Walk(*first, isStopped);
    if (walk.empty()) return {};
    std::vector<PX_ELEMENT> loop = LoopHolding(p, walk);
    if (!loop.empty()) return loop;
    // It was an island. The room goes on above the highest place where the way up leaves it.
    from = hit->point;
    for (const Way& way : walk) {
      for (const DPOINT point : PointsAbove((*this)[way.piece].figure, p, tolerance_)) {
        // The next search starts no lower than this hit and skips what is within the tolerance
        // above its start, so it climbs with each round.
        if (point.y > from.y) from.y = point.y;
      }
    }
    // A hit may be an end up to the tolerance beside p; without this the search could drift
    // sideways from island to island.
    from.x = p.x;
  }
  return {};
}

// ---- by hand ----

int RegionMap::PieceNear(PX_NODE* element, DPOINT p) {
  const UseTolerance use(tolerance_);
  if (StrandOf(element) == nullptr) return -1;
  CutElement(element);
  int nearest = -1;
  double least = std::numeric_limits<double>::infinity();
  for (const int piece : strands_.at(element).pieces) {
    const double distance = Distance((*this)[piece].figure.NearestTo(p), p);
    if (distance >= least) continue;
    least = distance;
    nearest = piece;
  }
  return nearest;
}

std::vector<int> RegionMap::PiecesAt(int joint) {
  const UseTolerance use(tolerance_);
  Open(joint);
  std::vector<int> pieces;
  // A piece that starts and ends at this joint has two ways here but is listed once, since
  // OutlineTrace takes more than one entry for a choice.
  for (const Way& way : joints_[static_cast<std::size_t>(joint)].ways) {
    if (std::ranges::find(pieces, way.piece) == pieces.end()) pieces.push_back(way.piece);
  }
  return pieces;
}
