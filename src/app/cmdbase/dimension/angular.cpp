/*
 * Draws dimensions whose line is an arc, and notes on a leader, and lays out the settings pages
 * with their samples. A caller fills an AngularDimension and calls Draw, which takes the radius
 * from the point the arc runs through, places the text by its angle within or beside the sweep,
 * and then lays arcs and arrows to suit. DrawNote works from two points and a side, which
 * NoteRunsRight can choose. The samples use these same routines, so a change of geometry shows in
 * them too.
 */
#include "app/cmdbase/dimension/angular.h"

#include "lib/curves/angles.h"
#include "lib/shared/figures.h"
#include "lib/shared/geometry.h"

using namespace geometry;

bool AngularDimension::Draw(DimensionFigure& figure) const {
  const DimensionSettings& look = figure.Look();
  const double radius = Distance(centre, position);
  if (!(radius > tolerances.length)) return false;

  std::vector<DPOINT> measured;
  for (const int i : {0, 1}) {
    const Vector away = Direction(start + i * sweep);
    // One call looks outwards from the far side, the other inwards from the near side, and a line
    // appears where the dimension arc lies beyond the gap. With near 0, far 15, gap 1 and radius
    // 22 the first runs from 16 to 22 plus extensionEnd and the second gives none.
    const auto extend = [&](double from, int sign) {
      const double begin = from + sign * look.extensionGap;
      if (sign * (radius - begin) <= tolerances.length) return;
      figure.ExtensionLine(130, Moved(centre, away * begin), Moved(centre, away * (radius + sign * look.extensionEnd)));
      measured.push_back(Moved(centre, away * from));
    };
    extend(sides[i].far, 1);
    extend(sides[i].near, -1);
  }

  // All angles from here on count from the start.
  const double half = std::atan2(figure.TextWidth() / 2, radius);  // of the text
  double at =
      text == MIDDLE ? sweep / 2 : NormalizeAngle(SafeAtan2(position.y - centre.y, position.x - centre.x) - start);
  const bool isWithin = at <= sweep;
  // The middle of the part left open by the sweep divides before from after. With a sweep of 60°
  // that is 210°: text at 300° is before and becomes -60°, text at 100° is after. Both are then
  // kept at least `apart` from their end of the sweep.
  const bool isBefore = !isWithin && at >= (sweep + kFullTurn) / 2;
  const double apart = half + look.beforeTextAngle * kDegree;
  if (isBefore) at = std::min(at - kFullTurn, -apart);
  if (!isWithin && !isBefore) at = std::max(at, sweep + apart);

  const double angle = ReadingAngle(start + at - kFullTurn / 4);
  const Vector away = Direction(start + at);
  // The text is square to `away`, so the product is 1 where its top points away from the centre
  // and -1 where turning it for reading makes the top point inwards.
  const double above =
      Dot(Left(Direction(angle)), away) * (look.textGap + look.textHeight);  // farther out, or further in
  // Text that reaches inwards spans a wider angle there: half a width of 5 takes 14.0° at radius
  // 20 but 18.4° at 15. The lower limit holds where it would reach the centre.
  const double end =
      std::atan2(figure.TextWidth() / 2, std::max(radius + above, tolerances.length)) + look.beyondTextAngle * kDegree;
  const double stub = look.stubIsLength != 0 ? look.stubAngle / radius : look.stubAngle * kDegree;
  const auto arc = [&](int role, double from, double to, int startMark, int endMark) {
    figure.Arc(role, centre, radius, start + from, start + to, startMark, endMark);
  };

  const bool hasMarks = isWithin && !outside;
  arc(hasMarks ? 131 : 139, 0, sweep, hasMarks ? look.startMark : 0, hasMarks ? look.endMark : 0);
  figure.Text(isWithin ? 132 : isBefore ? 135 : 133, Moved(centre, away * radius), angle, DimensionFigure::MIDDLE);
  // Arrows from outside need arcs of their own. The side with the text gets one that runs on under
  // it, the other a stub; with the text within, both are stubs.
  if (!hasMarks) {
    isWithin || isBefore ? arc(134, sweep, sweep + stub, look.startMark, 0)
                         : arc(133, sweep, at + end, look.startMark, 0);
    isBefore ? arc(135, at - end, 0, 0, look.endMark) : arc(136, -stub, 0, 0, look.endMark);
  }
  for (const DPOINT point : measured) figure.Measured(point);
  return true;
}

void DrawNote(DPOINT from, DPOINT bend, bool rightwards, DimensionFigure& figure) {
  const DimensionSettings& look = figure.Look();
  const Vector level{rightwards ? 1.0 : -1.0, 0};
  const double length = look.beforeText + figure.TextWidth() + look.beyondText;
  // Where Line reports no leader, the level line carries the mark instead.
  const bool hasLeader = figure.Line(197, from, bend, look.startMark);
  figure.Line(198, bend, Moved(bend, level * length), hasLeader ? 0 : look.startMark);
  figure.Text(138, Moved(bend, level * look.beforeText), 0,
              rightwards ? DimensionFigure::BEGINS : DimensionFigure::ENDS);
}

bool NoteRunsRight(DPOINT from, DPOINT bend, DPOINT towards) {
  // A caller whose bend is still moving passes the same point twice. The bend's own side then
  // decides: left of `from` runs left, straight above it runs right.
  if (Distance(bend, towards) > tolerances.length) return towards.x > bend.x;
  return bend.x >= from.x - tolerances.length;
}

// ---- the settings ----

namespace {

constexpr DimensionWindow::Length kAcross[] = {
    {1310, "１．寸法文字と寸法線間距離"_sj, &DimensionSettings::textGap},
    {1311, "２．引き出し線と作図点距離"_sj, &DimensionSettings::extensionGap},
    {1312, "３．外寸引き出し線延長角"_sj, &DimensionSettings::beyondTextAngle},
    {1313, "４．寸法線延長の距離の角度"_sj, &DimensionSettings::stubAngle, "４．寸法線延長の距離"_sj},
    {1314, "５．引き出し線延長距離長"_sj, &DimensionSettings::extensionEnd},
    {1315, "６．外寸引き出し線文字角"_sj, &DimensionSettings::beforeTextAngle},
};
constexpr DimensionWindow::Length kNote[] = {
    {1310, "１．注釈文字と注釈線間距離"_sj, &DimensionSettings::textGap},
    {1326, "２．注釈線から文字開始距離"_sj, &DimensionSettings::beforeText},
    {1327, "３．終了位置から線延長距離"_sj, &DimensionSettings::beyondText},
};

// The text stands within the outer dimension, and beside the inner one.
void DrawSample(DimensionSample& sample) {
  constexpr double kMeasured = 15;
  constexpr double kInner = 22;
  constexpr double kOuter = 32;
  constexpr double kStart = 50 * kDegree;
  constexpr double kSweep = 60 * kDegree;
  const DimensionSettings& look = sample.Look();
  const auto at = [](double angle, double radius) { return Moved({}, Direction(angle) * radius); };
  for (const double radius : {kInner, kOuter}) {
    // Just short of the start, the inner text comes out at almost a full turn, so Draw takes it as
    // before the sweep and moves it clear.
    const double text = radius == kInner ? kStart - 1e-3 : kStart + kSweep / 2;
    DimensionFigure figure = sample.NewFigure();
    AngularDimension{{}, kStart, kSweep, {{0, kMeasured}, {0, kMeasured}}, at(text, radius), {}, false}.Draw(figure);
    sample.Add(figure);
  }
  for (const double angle : {kStart, kStart + kSweep}) sample.Add(MakeLine({}, at(angle, kMeasured)));

  const double text = kStart - look.beforeTextAngle * kDegree;
  const double width = sample.NewFigure().TextWidth() / kInner;
  sample.Number(1, at(kStart + kSweep / 2 - width, kOuter + look.textGap + 1));
  sample.Number(2, at(kStart + kSweep + 0.1, kMeasured + look.extensionGap / 2));
  sample.Number(3, at(text - width - look.beyondTextAngle * kDegree, kInner - 2));
  sample.Number(4, at(kStart + kSweep + look.stubAngle * kDegree, kInner - 2));
  sample.Number(5, at(kStart + kSweep + 0.05, kOuter + look.extensionEnd));
  sample.Number(6, at(text, kInner - 2));
}

void DrawNoteSample(DimensionSample& sample) {
  const DimensionSettings& look = sample.Look();
  const DPOINT bend{8, 15, 0};
  DimensionFigure figure = sample.NewFigure();
  DrawNote({}, bend, true, figure);
  sample.Add(figure);
  sample.Add(MakeLine({-10, -4, 0}, {10, 4, 0}));
  const DPOINT text = Moved(bend, {look.beforeText, 0});
  sample.Number(1, Moved(text, {figure.TextWidth() + 2, look.textGap + 1}));
  sample.Number(2, Moved(text, {0, -2}));
  sample.Number(3, Moved(text, {figure.TextWidth() + look.beyondText, -2}));
}

constexpr DimensionWindow::Page kPages[] = {{"標準型"_sj, kAcross, 1322, DrawSample},
                                            {"注釈型"_sj, kNote, 1328, DrawNoteSample}};

constexpr DimensionWindow WindowOf(const char* title) {
  return {.title = title, .defaults = "ADIM_DEFAULT", .hasTwoMarks = true, .hasExtensions = true, .pages = kPages};
}

}  // namespace

// The extern declarations in the header give both windows external linkage; constexpr alone would
// keep them local to this file.
constexpr DimensionWindow kAngleWindow = WindowOf("角度寸法設定（指定後 [保存] ｸﾘｯｸしてください。）"_sj);
constexpr DimensionWindow kArcLengthWindow = WindowOf("円弧長寸法設定（指定後 [保存] ｸﾘｯｸしてください。）"_sj);
