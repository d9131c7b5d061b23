#include "app/cmdarch/structure/envelope.h"

#include <gtest/gtest.h>

#include <random>
#include <set>
#include <sstream>

#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr double kThickness = 200;

Body::Outline Faces(DPOINT start, DPOINT end, double half) {
  const Vector aside = Left(Line(start, end).direction) * half;
  const DPOINT corners[] = {Moved(start, aside * -1), Moved(end, aside * -1), Moved(start, aside), Moved(end, aside)};
  return {MakeLine(corners[0], corners[1]), MakeLine(corners[2], corners[3]), MakeLine(corners[0], corners[2]),
          MakeLine(corners[1], corners[3])};
}

Body Wall(DPOINT start, DPOINT end, double finish = 0, int level = 0) {
  return {
      Body::kWall, Faces(start, end, kThickness / 2), Faces(start, end, kThickness / 2 + finish), level, {start, end}};
}

Body ArcWall(DPOINT centre, double radius, double from, double to) {
  const auto at = [&](double r, double angle) { return Moved(centre, Direction(angle) * r); };
  const double inner = radius - kThickness / 2, outer = radius + kThickness / 2;
  return {Body::kWall,
          {MakeArc(centre, inner, from, to), MakeArc(centre, outer, from, to),
           MakeLine(at(inner, from), at(outer, from)), MakeLine(at(inner, to), at(outer, to))},
          {},
          0,
          {at(radius, from), at(radius, to)}};
}

Body Column(DPOINT centre, double width, double depth) {
  return {Body::kColumn,
          MakeFrame({centre.x - width / 2, centre.y - depth / 2}, {centre.x + width / 2, centre.y + depth / 2})};
}

// What stands in a drawing, joined each time that something comes to it.
class Plan {
 public:
  void Add(std::vector<Body> bodies) {
    const std::size_t old = bodies_.size();
    for (Body& body : bodies) {
      auto& lines = lines_.emplace_back();
      for (const PX_ELEMENT& line : body.core) lines.push_back({line});
      bodies_.push_back(std::move(body));
    }
    Envelope envelope;
    for (const Body& body : bodies_) envelope.Add(body);
    for (std::size_t a = 0; a < bodies_.size(); ++a) {
      for (std::size_t b = a + 1; b < bodies_.size(); ++b) {
        if (Meet(bodies_[a], bodies_[b])) {
          envelope.Join(static_cast<int>(a), static_cast<int>(b), b >= old, b >= old);
        }
      }
    }
    for (std::size_t i = 0; i < bodies_.size(); ++i) {
      for (std::size_t tag = 0; tag < lines_[i].size(); ++tag) {
        lines_[i][tag] = envelope.Left(static_cast<int>(i), static_cast<int>(tag) + 1, lines_[i][tag]);
      }
    }
  }

  std::vector<PX_ELEMENT> Lines() const {
    std::vector<PX_ELEMENT> all;
    for (const auto& member : lines_) {
      for (const auto& lines : member) all.insert(all.end(), lines.begin(), lines.end());
    }
    return all;
  }

 private:
  static bool Meet(const Body& a, const Body& b) {
    if (a.kind == Body::kColumn && b.kind == Body::kColumn) return false;
    const Region first(a.core), second(b.core);
    const auto touches = [](const Region& region, const Body& body) {
      return std::ranges::any_of(body.core, [&](const PX_ELEMENT& side) {
        const auto parts = region.Cut(side);
        return parts.size() > 1 || (parts.size() == 1 && parts[0].place != Region::Place::kOutside) ||
               region.Find(ElementFigure(side).At(0)) != Region::Place::kOutside;
      });
    };
    return touches(first, b) || touches(second, a);
  }

  std::vector<Body> bodies_;
  std::vector<std::vector<std::vector<PX_ELEMENT>>> lines_;  // by member and tag
};

double LengthOf(std::span<const PX_ELEMENT> lines) {
  double length = 0;
  for (const PX_ELEMENT& line : lines) length += ElementFigure(line).SpeedAt(0.5);
  return length;
}

// The pieces of 100 that lines along the axes consist of; those that lie on each other count twice.
std::multiset<std::array<int, 4>> Pieces(std::span<const PX_ELEMENT> lines) {
  std::multiset<std::array<int, 4>> pieces;
  for (const PX_ELEMENT& line : lines) {
    const Line whole(line.line.start, line.line.end);
    const int count = static_cast<int>(std::lround(whole.length / 100));
    for (int i = 0; i < count; ++i) {
      const auto place = [&](int at) {
        const DPOINT point = whole.At(100.0 * at);
        return std::pair(static_cast<int>(std::lround(point.x / 100)), static_cast<int>(std::lround(point.y / 100)));
      };
      auto from = place(i), to = place(i + 1);
      if (to < from) std::swap(from, to);
      pieces.insert({from.first, from.second, to.first, to.second});
    }
  }
  return pieces;
}

// What one has more often than the other; nothing when both are the same.
std::string Difference(const std::multiset<std::array<int, 4>>& found,
                       const std::multiset<std::array<int, 4>>& wanted) {
  std::ostringstream text;
  const auto tell = [&](const char* word, const auto& some, const auto& others) {
    std::vector<std::array<int, 4>> rest;
    std::ranges::set_difference(some, others, std::back_inserter(rest));
    for (const auto& [x1, y1, x2, y2] : rest) text << word << x1 << "," << y1 << "-" << x2 << "," << y2;
  };
  tell(" +", found, wanted);
  tell(" -", wanted, found);
  return text.str();
}

}  // namespace

TEST(Envelope, FourWallsCloseARectangle) {
  Plan plan;
  const DPOINT corners[] = {{0, 0}, {6000, 0}, {6000, 4000}, {0, 4000}, {0, 0}};
  std::vector<Body> walls;
  for (std::size_t i = 0; i < 4; ++i) walls.push_back(Wall(corners[i], corners[i + 1]));
  plan.Add(walls);
  EXPECT_NEAR(LengthOf(plan.Lines()), 40000, 1e-6);
  EXPECT_EQ(plan.Lines().size(), 8);
}

TEST(Envelope, AWallOpensTheOneInWhichItEnds) {
  for (const bool isFirst : {true, false}) {
    for (const double from : {0.0, 100.0}) {  // the middle of the other wall, or its face
      Plan plan;
      const Body along = Wall({0, 0}, {5000, 0}), across = Wall({2500, from}, {2500, 3000});
      plan.Add({isFirst ? along : across});
      plan.Add({isFirst ? across : along});
      EXPECT_EQ(
          Difference(Pieces(plan.Lines()),
                     Pieces(std::vector{MakeLine({0, -100}, {5000, -100}), MakeLine({0, 100}, {2400, 100}),
                                        MakeLine({2600, 100}, {5000, 100}), MakeLine({0, -100}, {0, 100}),
                                        MakeLine({5000, -100}, {5000, 100}), MakeLine({2400, 100}, {2400, 3000}),
                                        MakeLine({2600, 100}, {2600, 3000}), MakeLine({2400, 3000}, {2600, 3000})})),
          "");
    }
  }
}

// Walls on a grid of 1000 and columns anywhere on one of 100: what stays is the border of all together.
TEST(Envelope, RandomPlansHaveTheBorderOfTheirUnionInAnyOrder) {
  constexpr int kSize = 5;  // of the grid
  constexpr int kCells = (kSize + 2) * 10;
  std::mt19937 random(1);
  const auto any = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
  for (int round = 0; round < 500; ++round) {
    std::vector<Body> bodies;
    std::set<std::array<int, 3>> taken;       // steps of the grid
    std::map<std::pair<int, int>, int> ways;  // at each crossing, by direction
    std::vector<std::vector<bool>> filled(kCells, std::vector<bool>(kCells));
    const auto fill = [&](int left, int bottom, int right, int top) {  // in hundreds
      for (int x = left; x < right; ++x) {
        for (int y = bottom; y < top; ++y)
          filled[static_cast<std::size_t>(x + 10)][static_cast<std::size_t>(y + 10)] = true;
      }
    };
    const int count = 2 + any(8);
    for (int i = 0; i < count; ++i) {
      const int x = any(kSize - 1), y = any(kSize - 1), upwards = any(2),
                length = 1 + any(kSize - 1 - (upwards ? y : x));
      bool isFree = true;
      for (int k = 0; k < length; ++k)
        isFree &= !taken.contains({x + (upwards ? 0 : k), y + (upwards ? k : 0), upwards});
      if (!isFree) continue;
      for (int k = 0; k <= length; ++k) {
        const int atX = x + (upwards ? 0 : k), atY = y + (upwards ? k : 0);
        if (k < length) taken.insert({atX, atY, upwards});
        ways[{atX, atY}] |= 1 << upwards;
      }
      DPOINT ends[] = {{x * 1000.0, y * 1000.0},
                       {(x + (upwards ? 0 : length)) * 1000.0, (y + (upwards ? length : 0)) * 1000.0}};
      if (any(2)) std::swap(ends[0], ends[1]);
      bodies.push_back(Wall(ends[0], ends[1]));
      upwards ? fill(x * 10 - 1, y * 10, x * 10 + 1, (y + length) * 10)
              : fill(x * 10, y * 10 - 1, (x + length) * 10, y * 10 + 1);
    }
    for (const auto& [place, directions] : ways) {  // corners are filled
      if (directions == 3)
        fill(place.first * 10 - 1, place.second * 10 - 1, place.first * 10 + 1, place.second * 10 + 1);
    }
    for (int i = any(3); i > 0; --i) {
      const int x = any(kSize) * 10 + any(3) - 1, y = any(kSize) * 10 + any(3) - 1, half = 2 + any(2);
      bodies.push_back(Column({x * 100.0, y * 100.0}, half * 200.0, half * 200.0));
      fill(x - half, y - half, x + half, y + half);
      break;  // columns don't join each other
    }
    std::multiset<std::array<int, 4>> border;
    for (int x = 1; x < kCells; ++x) {
      for (int y = 1; y < kCells; ++y) {
        const auto at = [&](int i, int k) { return filled[static_cast<std::size_t>(i)][static_cast<std::size_t>(k)]; };
        if (at(x, y) != at(x - 1, y)) border.insert({x - 10, y - 10, x - 10, y - 9});
        if (at(x, y) != at(x, y - 1)) border.insert({x - 10, y - 10, x - 9, y - 10});
      }
    }
    std::ranges::shuffle(bodies, random);
    Plan atOnce, oneByOne;
    atOnce.Add(bodies);
    for (const Body& body : bodies) oneByOne.Add({body});
    ASSERT_EQ(Difference(Pieces(atOnce.Lines()), border), "") << "round " << round;
    ASSERT_EQ(Difference(Pieces(oneByOne.Lines()), border), "") << "one by one, round " << round;
  }
}

TEST(Envelope, APostThatLiesInWallsKeepsItsBox) {
  const Body along = Wall({0, 0}, {3000, 0}), up = Wall({0, 0}, {0, 3000}), down = Wall({0, 0}, {0, -3000}),
             slanting = Wall({0, 0}, {-2000, -2000});
  for (const std::vector<Body>& walls : {std::vector{along, up}, {along, up, down}, {along, slanting}}) {
    for (const double size : {105.0, 120.0}) {
      Envelope envelope;
      const int post = envelope.Add(Column({0, 0}, size, size));
      std::vector<int> places;
      for (const Body& wall : walls) places.push_back(envelope.Add(wall));
      for (std::size_t i = 0; i < places.size(); ++i) {
        envelope.Join(post, places[i]);
        for (std::size_t k = 0; k < i; ++k) envelope.Join(places[k], places[i]);
      }
      double length = 0;
      for (int tag = 1; tag <= 4; ++tag) length += LengthOf(envelope.Left(post, tag));
      EXPECT_NEAR(length, 4 * size, 1e-6);
    }
  }
}

TEST(Envelope, ArcWallsCloseWithTheWallsAtTheirEnds) {
  // A half circle on a straight wall: its faces end at the wall's, and the wall is open between them.
  Plan plan;
  plan.Add({Wall({-3000, 0}, {3000, 0}), ArcWall({0, 0}, 2000, 0, std::numbers::pi)});
  for (const PX_ELEMENT& line : plan.Lines()) {
    const ElementFigure figure(line);
    int met = 0;
    for (const PX_ELEMENT& other : plan.Lines()) {
      const ElementFigure beside(other);
      for (const double end : {0, 1}) {
        for (const double place : {0, 1}) met += Distance(figure.At(end), beside.At(place)) < 1e-3;
      }
    }
    EXPECT_EQ(met, 4);  // each end meets itself and one other
  }
}

TEST(Envelope, TheStrongerWallKeepsItsLines) {
  Plan plan;
  plan.Add({Wall({0, 0}, {5000, 0}, 0, 1), Wall({2500, -2000}, {2500, 2000}, 0, 0)});
  EXPECT_EQ(
      Difference(Pieces(plan.Lines()),
                 Pieces(std::vector{MakeLine({0, -100}, {2400, -100}), MakeLine({2600, -100}, {5000, -100}),
                                    MakeLine({0, 100}, {2400, 100}), MakeLine({2600, 100}, {5000, 100}),
                                    MakeLine({0, -100}, {0, 100}), MakeLine({5000, -100}, {5000, 100}),
                                    MakeLine({2400, -2000}, {2400, 2000}), MakeLine({2600, -2000}, {2600, 2000}),
                                    MakeLine({2400, -2000}, {2600, -2000}), MakeLine({2400, 2000}, {2600, 2000})})),
      "");
}

TEST(Envelope, OpeningsTakeTheirStretchOfAWall) {
  Envelope envelope;
  const int wall = envelope.Add(Wall({0, 0}, {5000, 0}));
  for (const double middle : {1600.0, 2500.0, 3400.0}) {
    envelope.Join(wall, envelope.Add({Body::kOpening, MakeFrame({middle - 400, -200}, {middle + 400, 200})}), true,
                  false);
  }
  for (const int face : {1, 2}) {
    std::vector<std::pair<double, double>> left;
    for (const PX_ELEMENT& piece : envelope.Left(wall, face)) left.emplace_back(piece.line.start.x, piece.line.end.x);
    EXPECT_EQ(left, (std::vector<std::pair<double, double>>{{0, 1200}, {2000, 2100}, {2900, 3000}, {3800, 5000}}));
  }
  EXPECT_EQ(envelope.Left(wall, 3).size(), 1);
}
