#include "lib/piping/fitting_body.h"

#include "lib/curves/angles.h"
#include "lib/piping/joint_outline.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr double kSocket = 0.45, kNeck = 0.85;  // of the arm's length, and of the socket's width

double SocketOf(const FittingArm& arm) { return arm.hasSocket ? std::min(arm.length * kSocket, arm.half) : 0; }
double NeckOf(const FittingArm& arm) { return arm.hasSocket ? arm.half * kNeck : arm.half; }

DPOINT At(DPOINT centre, const FittingArm& arm, double along) {
  return {centre.x + arm.way.x * along, centre.y + arm.way.y * along, centre.z + arm.way.z * along};
}

// Those that make the outline: not what runs along the sight, nor what lies behind or before another.
std::vector<std::size_t> ArmsBeside(const std::vector<FittingArm>& arms) {
  constexpr double kSameWay = 0.1;
  std::vector<std::size_t> beside;
  const auto wayOf = [&](std::size_t i) { return std::atan2(arms[i].way.y, arms[i].way.x); };
  for (std::size_t i = 0; i < arms.size(); ++i) {
    const double seen = arms[i].length * std::hypot(arms[i].way.x, arms[i].way.y);
    const double bulge = NeckOf(arms[i]) * std::fabs(arms[i].way.z);  // of its end, an ellipse
    const auto covers = [&](std::size_t other) { return TurnBetween(wayOf(other), wayOf(i)) < kSameWay; };
    if (seen > bulge && std::ranges::none_of(beside, covers)) beside.push_back(i);
  }
  return beside;
}

// What lies below the round corner outside of a bend: the arms end in its middle.
void AddHeel(std::vector<Barrel>& barrels, DPOINT centre, std::span<const JointArm> arms, const PX_ARC& corner) {
  const auto add = [&](DPOINT from, DPOINT to, double radius) {
    from.z = to.z = centre.z;
    barrels.push_back({{from, to}, radius});
  };
  add(corner.centre, corner.centre, corner.radius);
  for (const JointArm& arm : arms) {
    const Vector way = Direction(arm.way);
    const double along = Dot(From(centre, corner.centre), way);
    if (along < 0) add(centre, Moved(centre, way * along), arm.half);
  }
}

}  // namespace

FittingBody BodyOf(DPOINT centre, std::vector<FittingArm>& arms) {
  FittingBody body;
  const auto add = [&](const std::vector<PX_ELEMENT>& lines) {
    body.lines.insert(body.lines.end(), lines.begin(), lines.end());
  };
  const std::vector<std::size_t> beside = ArmsBeside(arms);
  std::vector<JointArm> seen;
  for (const std::size_t i : beside) {
    const double cosine = std::hypot(arms[i].way.x, arms[i].way.y);
    seen.push_back({std::atan2(arms[i].way.y, arms[i].way.x), NeckOf(arms[i]),
                    (arms[i].length - SocketOf(arms[i])) * cosine, arms[i].way.z / cosine});
  }
  if (beside.size() == 1 && arms.size() == 2) {
    // The other one runs along the sight or the same way, so that one sees the back of a bend.
    const JointArm& arm = seen[0];
    const FittingArm& other = arms[beside[0] == 0 ? 1 : 0];
    const double half = NeckOf(other);
    const Vector way = Direction(arm.way);
    for (const double side : {1.0, -1.0}) {
      add({MakeLine(Moved(centre, Left(way) * (side * half)),
                    Moved(centre, way * arm.length + Left(way) * (side * arm.half)))});
      body.lines.back().line.start.z = centre.z;
      body.lines.back().line.end.z = centre.z + arm.rise * arm.length;
    }
    const bool hasRing = !other.hasSocket && other.way.z > 1 - tolerances.angle;  // its end, which looks this way
    if (!hasRing) {
      add({MakeArc(centre, half, NormalizeAngle(arm.way + std::numbers::pi / 2),
                   NormalizeAngle(arm.way - std::numbers::pi / 2))});
    }
  } else {
    add(SidesOf(centre, seen, Corners::SOFT));
    for (const PX_ELEMENT& line : body.lines) {
      if (line.type == PX_TYPE_ARC) AddHeel(body.barrels, centre, seen, line.arc);
    }
  }
  for (std::size_t i = 0; i < beside.size(); ++i) {  // as long as their corners need
    FittingArm& arm = arms[beside[i]];
    const double cosine = std::hypot(arm.way.x, arm.way.y);
    arm.length = std::max(arm.length, seen[i].length / cosine + SocketOf(arm));
  }

  for (std::size_t i = 0; i < arms.size(); ++i) {
    const FittingArm& arm = arms[i];
    const double neck = arm.length - SocketOf(arm);
    body.barrels.push_back({{centre, At(centre, arm, neck)}, NeckOf(arm)});
    const bool isBeside = std::ranges::find(beside, i) != beside.end();
    if (arm.hasSocket) {
      add(body.barrels.emplace_back(Barrel{{At(centre, arm, neck), At(centre, arm, arm.length)}, arm.half}).Outline());
    } else {
      if (!isBeside) add(body.barrels.back().Sides());
      add(body.barrels.back().EndLines(1));
    }
  }
  return body;
}

std::vector<PX_ELEMENT> SeenAlone(const FittingBody& body) {
  std::vector<RankedBarrel> barrels;
  for (const Barrel& barrel : body.barrels) barrels.push_back({barrel, 0});
  const HidingBarrels hiding(barrels);
  std::vector<PX_ELEMENT> seen;
  for (const PX_ELEMENT& line : body.lines) {
    for (const PX_ELEMENT& part : hiding.Visible(line, 0)) seen.push_back(part);
  }
  return seen;
}
