#include "figures.h"

namespace {

double Distance(DPOINT a, DPOINT b) { return std::hypot(a.x - b.x, a.y - b.y); }

PX_NODE* Append(PX_DB& db, const PX_ELEMENT& element) { return PXioAppendElement(&element, &db); }

// ---- ends, middles and centres ----

TEST(Snap, TakesTheNearestOfAllEnds) {
  for (const DPOINT origin : {DPOINT{}, DPOINT{3e8, -2e8, 0}}) {
    Drawing db;
    std::mt19937 random(5);
    std::uniform_real_distribution<double> within(0, 100);
    std::vector<DPOINT> ends;
    for (int i = 0; i < 500; ++i) {
      const PX_ELEMENT line = Line(origin.x + within(random), origin.y + within(random), origin.x + within(random),
                                   origin.y + within(random));
      Append(db, line);
      ends.insert(ends.end(), {line.line.start, line.line.end});
    }
    for (int i = 0; i < 500; ++i) {
      const DPOINT cursor{origin.x + within(random), origin.y + within(random), 0};
      const double reach = 2;
      std::optional<DPOINT> nearest;
      for (const DPOINT& end : ends) {
        if (std::fabs(end.x - cursor.x) >= reach || std::fabs(end.y - cursor.y) >= reach) continue;
        if (!nearest || Distance(end, cursor) < Distance(*nearest, cursor)) nearest = end;
      }
      PX_SNAP snap;
      ASSERT_EQ(PXioSerchPoint(cursor, reach, nullptr, &db, nullptr, 0, &snap), nearest.has_value());
      const DPOINT expected = nearest.value_or(cursor);
      ASSERT_EQ(+snap.point.x, +expected.x);
      ASSERT_EQ(+snap.point.y, +expected.y);
    }
  }
}

enum Kind { kEnd, kMiddle, kMiddleInReach, kCentre, kNearest };

int Snap(Kind kind, DPOINT cursor, PX_DB& db, PX_SNAP& snap, double reach = 1) {
  switch (kind) {
    case kEnd: return PXioSerchPoint(cursor, reach, nullptr, &db, nullptr, 0, &snap);
    case kMiddle:
    case kMiddleInReach: return PXioSerchPoint2(cursor, reach, nullptr, &db, 0, kind == kMiddleInReach, &snap);
    case kCentre: return PXioSerchPoint2_2(cursor, reach, &db, 0, &snap);
    case kNearest: return PXioSerchPoint4(cursor, reach, nullptr, &db, 0, &snap);
  }
  return 0;
}

TEST(Snap, FindsThePointsOfEachKindOfElement) {
  constexpr double kQuarter = std::numbers::pi / 2;
  const PX_ELEMENT line = Line(0, 0, 100, 0);
  PX_ELEMENT endless = line;
  endless.endMark = kEndless;
  const PX_ELEMENT arc = Arc({0, 0, 0}, 10, 0, kQuarter);
  const PX_ELEMENT ellipse = Ellipse({0, 0, 0}, {20, 0, 0}, 0.5);
  const double diagonal = 10 * std::sqrt(0.5);
  PX_ELEMENT moved = Text(0, 0, "AB");
  moved.text.offsetX = 50;
  const struct {
    const char* what;
    PX_ELEMENT element;
    Kind kind;
    DPOINT cursor;
    std::optional<DPOINT> expected;
  } cases[] = {
      {"an end", line, kEnd, {99.5, 0.5}, {{100, 0}}},
      {"an end just out of reach", line, kEnd, {99, 0}, {}},
      {"the middle of a line from anywhere on it", line, kMiddle, {90, 0.5}, {{50, 0}}},
      {"but not when the middle must be in reach", line, kMiddleInReach, {90, 0.5}, {}},
      {"the middle in reach", line, kMiddleInReach, {50.5, 0.5}, {{50, 0}}},
      {"the foot on a line", line, kNearest, {30, 0.5}, {{30, 0}}},
      {"no foot beyond its end", line, kNearest, {100.5, 0.5}, {{100, 0}}},
      {"but on a line that runs on", endless, kNearest, {500, 0.5}, {{500, 0}}},
      {"the centre of a circle as a point of it", Circle({0, 0, 0}, 30), kEnd, {0.5, 0}, {{0, 0}}},
      {"a quarter point", Circle({0, 0, 0}, 30), kEnd, {0, -30.5}, {{0, -30}}},
      {"the middle of a dot from its side", Circle({0, 0, 0}, 0.4), kEnd, {0.5, 0}, {{0, 0}}},
      {"the centre from the circle", Circle({0, 0, 0}, 30), kCentre, {0, -30.5}, {{0, 0}}},
      {"no centre from within", Circle({0, 0, 0}, 30), kCentre, {10, 0}, {}},
      {"a point on a circle of any size", Circle({0, 0, 0}, 5e6), kNearest, {3e6 - 0.3, 4e6 - 0.4}, {{3e6, 4e6}}},
      {"a quarter point that is not on the arc", arc, kEnd, {-10, 0}, {}},
      {"the middle of an arc", arc, kMiddle, {7, 7}, {{diagonal, diagonal}}},
      {"the middle of the rest of the circle",
       Arc({0, 0, 0}, 10, 0, kQuarter, true),
       kMiddle,
       {-7, -7},
       {{-diagonal, -diagonal}}},
      {"no point beside the arc", arc, kNearest, {-7, -7}, {}},
      {"the end of an ellipse's axis", ellipse, kEnd, {0, 10.5}, {{0, 10}}},
      {"the centre of an ellipse", ellipse, kCentre, {0, 10.5}, {{0, 0}}},
      {"a text's corner", Text(0, 0, "AB"), kEnd, {0.25, 0.25}, {{0, 0}}},
      {"nothing where a text is moved away from", moved, kEnd, {0.25, 0.25}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Drawing db;
    Append(db, c.element);
    PX_SNAP snap;
    EXPECT_EQ(Snap(c.kind, c.cursor, db, snap), c.expected.has_value());
    const DPOINT expected = c.expected.value_or(c.cursor);
    EXPECT_LT(Distance(snap.point, expected), kNearest == c.kind ? 2e-6 : 1e-9);
    EXPECT_EQ(snap.element != nullptr, c.expected.has_value());
  }
}

TEST(Snap, LandsOnTheNearestPointOfAnyCurve) {
  for (const DPOINT origin : {DPOINT{}, DPOINT{3e8, -2e8, 0}}) {
    Drawing unused;
    FigureDraughtsman user(unused, 3);
    for (int i = 0; i < 400; ++i) {
      PX_ELEMENT element = user.AnyFigure("text");
      if (element.type == PX_TYPE_TEXT || element.type == PX_TYPE_POINT || element.type == PX_TYPE_LINE) continue;
      const std::vector<DPOINT> points = PointsOf(element);
      const DPOINT on = points[static_cast<std::size_t>(user.Below(static_cast<int>(points.size())))];
      const DPOINT cursor = Out(on, user.Angle(), 0.5);
      element.circle.centre = {origin.x + element.circle.centre.x, origin.y + element.circle.centre.y, 0};
      if (element.type == PX_TYPE_ELLIPSE || element.type == PX_TYPE_ELLIPTIC_ARC) {
        element.ellipse.majorEnd = {origin.x + element.ellipse.majorEnd.x, origin.y + element.ellipse.majorEnd.y, 0};
      }
      Drawing db;
      Append(db, element);
      PX_SNAP snap;
      ASSERT_EQ(Snap(kNearest, {origin.x + cursor.x, origin.y + cursor.y, 0}, db, snap), 1);
      const DPOINT found{snap.point.x - origin.x, snap.point.y - origin.y, 0};
      double least = 1e9;
      double off = 1e9;
      for (const DPOINT& point : points) {
        least = std::min(least, Distance(point, cursor));
        off = std::min(off, Distance(point, found));
      }
      ASSERT_LE(Distance(found, cursor), least + 1e-6) << "type " << element.type;
      ASSERT_LE(off, kStep) << "type " << element.type;
    }
  }
}

TEST(Snap, AsksWhatMayBeDetectedAndGroupsButNotGroupsWithin) {
  Drawing db;
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  const PX_ELEMENT line = Line(0, 0, 10, 0);
  PX_NODE* outer = Append(db, group);
  PX_NODE* inner = PXioAppendMemberElement(outer, &group, &db);
  PXioAppendMemberElement(inner, &line, &db);
  PX_SNAP snap;
  EXPECT_EQ(Snap(kEnd, {0, 0, 0}, db, snap), 0);
  PX_NODE* member = PXioAppendMemberElement(outer, &line, &db);
  EXPECT_EQ(Snap(kEnd, {0, 0, 0}, db, snap), 1);
  EXPECT_EQ(snap.element, member);

  db.pages.detect.Set(0, false);  // may not be edited, but measured from
  EXPECT_EQ(Snap(kEnd, {0, 0, 0}, db, snap), 1);
  EXPECT_EQ(PXioGetPageDetFlag(), 0);
  db.info->layers.detect.Set(0, false);
  EXPECT_EQ(Snap(kEnd, {0, 0, 0}, db, snap), 0);

  Drawing empty;
  EXPECT_EQ(PXioSerchPoint({0, 0, 0}, 1, nullptr, &empty, &db, 0, &snap), 1);  // the second drawing may be hidden
}

TEST(Snap, SeesWhatASymbolShows) {
  Drawing db;
  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  const PX_ELEMENT line = Line(0, 0, 10, 0);
  PX_NODE* figure = PXioCreateFgroupHead(&head, &db);
  PXioAppendMemberElement(figure, &line, &db);
  PX_ELEMENT symbol = Symbol(100, 100);
  symbol.symbol.scale = 2;
  symbol.symbol.angle = std::numbers::pi / 2;
  PX_NODE* node = PXioAppendFgroup(figure, &symbol, &db);
  PX_SNAP snap;
  EXPECT_EQ(Snap(kEnd, {100, 120.5, 0}, db, snap), 1);
  EXPECT_LT(Distance(snap.point, {100, 120, 0}), 1e-9);
  EXPECT_EQ(snap.element, node);
}

// ---- crossings ----

// A figure through a given point.
PX_ELEMENT Through(DPOINT p, FigureDraughtsman& user) {
  const double angle = user.Angle();
  const double size = 5 + user.Below(50);
  const DPOINT centre = Out(p, angle, size);
  switch (user.Below(4)) {
    case 0: return Circle(centre, Distance(centre, p));
    case 1: return Arc(centre, Distance(centre, p), user.Angle(), user.Angle());
    case 2: return Ellipse(centre, p, 0.2 + user.Below(10) / 5.0);
    default: {
      const DPOINT end = Out(p, angle + std::numbers::pi, size);
      return Line(centre.x, centre.y, end.x, end.y);
    }
  }
}

double DistanceFromWhole(const PX_ELEMENT& element, DPOINT p) {
  PX_ELEMENT whole = element;
  if (element.type == PX_TYPE_ARC) whole.type = PX_TYPE_CIRCLE;
  Drawing db;
  Append(db, whole);
  PX_SNAP snap;
  return Snap(kNearest, p, db, snap) != 0 ? Distance(snap.point, p) : 1;
}

TEST(CrossingSnap, LiesOnBothFiguresAlsoFarFromTheOrigin) {
  const PX_SEARCH all = Everything();
  PXioDbSetSerch(&all);
  for (const double far : {0.0, 1e6, 3e8}) {
    Drawing unused;
    FigureDraughtsman user(unused, 11);
    const double rounding = 1e-9 + far * 1e-14;
    for (int i = 0; i < 300; ++i) {
      const DPOINT p{far + user.Below(100), -far + user.Below(100), 0};
      const PX_ELEMENT a = Through(p, user);
      const PX_ELEMENT b = Through(p, user);
      Drawing db;
      Append(db, a);
      Append(db, b);
      PX_SNAP snap;
      // Where they run along each other a crossing is anywhere near, or none.
      if (PXioSerchPoint3(Out(p, user.Angle(), 0.1), 1, nullptr, &db, 0, &snap) == 0) continue;
      ASSERT_LT(DistanceFromWhole(a, snap.point), 100 * rounding) << a.type << " and " << b.type;
      ASSERT_LT(DistanceFromWhole(b, snap.point), 100 * rounding) << a.type << " and " << b.type;
    }
  }
}

TEST(CrossingSnap, TakesTheNearestOfAllPairs) {
  const PX_SEARCH all = Everything();
  PXioDbSetSerch(&all);
  std::mt19937 random(5);
  std::uniform_real_distribution<double> within(0, 10);
  for (int round = 0; round < 50; ++round) {
    Drawing db;
    std::vector<PX_LINE> lines;
    for (int i = 0; i < 40; ++i) {
      lines.push_back({{within(random), within(random), 0}, {within(random), within(random), 0}});
      Append(db, Line(lines.back().start.x, lines.back().start.y, lines.back().end.x, lines.back().end.y));
    }
    const DPOINT cursor{within(random), within(random), 0};
    const double reach = 1;
    double nearest = std::numbers::sqrt2 * reach;
    const double limit = nearest;
    const auto touches = [&](const PX_LINE& line) {
      const PX_ELEMENT element = Line(line.start.x, line.start.y, line.end.x, line.end.y);
      return std::ranges::any_of(PointsOf(element), [&](const DPOINT& p) {
        return std::fabs(p.x - cursor.x) < reach && std::fabs(p.y - cursor.y) < reach;
      });
    };
    std::erase_if(lines, [&](const PX_LINE& line) { return !touches(line); });
    for (const PX_LINE& a : lines) {
      for (const PX_LINE& b : lines) {
        const double ax = a.end.x - a.start.x;
        const double ay = a.end.y - a.start.y;
        const double bx = b.end.x - b.start.x;
        const double by = b.end.y - b.start.y;
        const double t = ((b.start.x - a.start.x) * by - (b.start.y - a.start.y) * bx) / (ax * by - ay * bx);
        if (&a != &b) nearest = std::fmin(nearest, Distance({a.start.x + t * ax, a.start.y + t * ay, 0}, cursor));
      }
    }
    PX_SNAP snap;
    ASSERT_EQ(PXioSerchPoint3(cursor, reach, nullptr, &db, 0, &snap), nearest < limit);
    ASSERT_NEAR(Distance(snap.point, cursor), nearest < limit ? nearest : 0, 1e-9);
  }
}

TEST(CrossingSnap, LetsLinesAndArcsRunOn) {
  const PX_SEARCH all = Everything();
  PXioDbSetSerch(&all);
  PX_SNAP snap;
  {
    Drawing db;  // two lines that nearly meet in a corner
    Append(db, Line(0, 0, 9.5, 0));
    Append(db, Line(10, 0.5, 10, 10));
    EXPECT_EQ(PXioSerchPoint3({9.8, 0.2, 0}, 1, nullptr, &db, 0, &snap), 1);
    EXPECT_LT(Distance(snap.point, {10, 0, 0}), 1e-9);
  }
  {
    Drawing db;  // of two crossings as near the one of the earlier elements counts
    Append(db, Line(-10, 0, 10, 0));
    PX_NODE* second = Append(db, Line(1, -10, 1, 10));
    Append(db, Line(-1, -10, -1, 10));
    PXioDeleteElement(second, &db);
    Append(db, Line(1, -10, 1, 10));
    EXPECT_EQ(PXioSerchPoint3({0, 0, 0}, 2, nullptr, &db, 0, &snap), 1);
    EXPECT_EQ(+snap.point.x, -1);
    EXPECT_EQ(PXioSerchPoint3({0, 5, 0}, 2, nullptr, &db, 0, &snap), 0);
    EXPECT_EQ(+snap.point.y, 5);
  }
  {
    Drawing db;  // nobody aims at the side of a dot
    Append(db, Line(-10, 0, 10, 0));
    Append(db, Circle({0, 0, 0}, 0.4));
    EXPECT_EQ(PXioSerchPoint3({0.5, 0, 0}, 1, nullptr, &db, 0, &snap), 0);
  }
}

}  // namespace
