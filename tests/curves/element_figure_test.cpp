#include "random_elements.h"

using namespace geometry;

TEST(ElementFigure, PartsRunAlongTheWhole) {
  RandomElements elements;
  for (const double far : {0.0, 1e6}) {
    elements.origin = {far, -far};
    for (int i = 0; i < 2000; ++i) {
      const PX_ELEMENT element = elements.Next();
      const ElementFigure whole(element);
      const double from = elements.Real(0, 0.9);
      const double to = elements.Real(from + 0.01, 1);
      const ElementFigure part(PartOf(element, from, to));
      for (const double place : {0.0, 0.3, 1.0}) {
        const DPOINT expected = whole.At(from + (to - from) * place);
        ASSERT_LT(Distance(part.At(place), expected), 1e-6) << element.type;
        ASSERT_NEAR(part.PlaceOf(expected), place, 1e-6) << element.type;
        ASSERT_TRUE(part.Holds(expected));
      }
    }
  }
}

TEST(ElementFigure, RunsOnBeyondItsEnds) {
  PX_ELEMENT arc{};
  arc.type = PX_TYPE_ARC;
  arc.arc = {.centre = {5, 5, 0}, .radius = 2, .startAngle = 6, .endAngle = 1, .normal = {0, 0, 1}};
  const ElementFigure figure(arc);
  EXPECT_LT(figure.PlaceOf(Moved(arc.arc.centre, Direction(5.9) * 2)), 0);
  EXPECT_GT(figure.PlaceOf(Moved(arc.arc.centre, Direction(1.1) * 2)), 1);

  const PX_ELEMENT longer = PartOf(arc, -0.1, 1.2);
  EXPECT_EQ(+longer.type, PX_TYPE_ARC);
  const double sweep = 1 + kFullTurn - 6;
  EXPECT_NEAR(longer.arc.startAngle, 6 - 0.1 * sweep, 1e-12);
  EXPECT_NEAR(longer.arc.endAngle, 1 + 0.2 * sweep, 1e-12);

  const PX_ELEMENT closed = PartOf(arc, 0, kFullTurn / sweep);
  EXPECT_EQ(+closed.type, PX_TYPE_CIRCLE);
  EXPECT_EQ(+closed.circle.normal.z, 1);
}

TEST(CrossElements, TellsWhereOnEachTheyCross) {
  RandomElements elements;
  int onBoth = 0;
  for (int i = 0; i < 5000; ++i) {
    const ElementFigure figures[] = {ElementFigure(elements.Next()), ElementFigure(elements.Next())};
    for (const ElementCrossing& crossing : CrossElements(figures[0], figures[1])) {
      for (int side = 0; side < 2; ++side) {
        const ElementFigure& figure = figures[side];
        ASSERT_LT(Distance(figure.At(crossing.places[side]), crossing.point), 1e-5);
        ASSERT_EQ(crossing.within[side], Distance(figure.NearestTo(crossing.point), crossing.point) < 1e-5);
      }
      onBoth += crossing.IsOnBoth();
    }
  }
  EXPECT_GT(onBoth, 1000);
}

TEST(CrossElements, KnowsEndlessLines) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {{0, 0, 0}, {1, 0, 0}};
  line.endMark = kEndless;
  PX_ELEMENT across = line;
  across.endMark = 0;
  for (const auto& [x, meets] : {std::pair{5.0, true}, {-5.0, false}}) {
    across.line = {{x, -1, 0}, {x, 1, 0}};
    const auto crossings = CrossElements(ElementFigure(line), ElementFigure(across));
    ASSERT_EQ(crossings.size(), 1U);
    EXPECT_EQ(crossings[0].IsOnBoth(), meets);
  }
}
