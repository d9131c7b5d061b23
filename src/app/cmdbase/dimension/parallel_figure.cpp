/*
 * Turns a measured span and the place of its dimension line into the elements of a figure, and
 * describes the settings window with its sample. Draw() finds where the two extension lines meet
 * the dimension line, orders them in reading direction, and then chooses the layout by where the
 * text lies and whether it fits. DrawSample() runs the same Draw(), so the window shows real
 * dimensions made with the settings being edited.
 */
#include "app/cmdbase/dimension/parallel_figure.h"

#include "lib/shared/figures.h"

using namespace geometry;

namespace {

// Where the extension line of a point runs.
struct Extension {
  Extension(DPOINT point, const ParallelDimension& dimension, const DimensionSettings& look) : point(point) {
    const Vector up = Left(Direction(dimension.span.direction));
    const double height = Dot(From(point, dimension.line), up);
    const double slant = look.slant * kFullTurn / 360;
    // A slanting line needs more length to cover the same height. At 60 degrees the factor is 2,
    // so a height of 10 takes a length of 20. If the slant would run along the dimension line, the
    // extension stands straight instead.
    stretch = std::abs(std::cos(slant)) > tolerances.angle ? 1 / std::cos(slant) : 1;
    // The sign turns it towards the dimension line, on whichever side that lies.
    away = Turned(up * (height < 0 ? -1 : 1), stretch != 1 ? slant : 0);
    length = std::abs(height) * stretch;
  }
  DPOINT At(double along) const { return Moved(point, away * along); }

  DPOINT point;
  Vector away;
  double length;   // up to the dimension line
  double stretch;  // of slanting ones
};

}  // namespace

bool ParallelDimension::Draw(DimensionFigure& figure) const {
  const DimensionSettings& look = figure.Look();
  const double angle = ReadingAngle(span.direction);
  const Vector along = Direction(angle);
  Extension ends[] = {{span.from, *this, look}, {span.to, *this, look}};
  // A span from right to left is swapped, so that ends[0] is where reading begins and distances
  // along the line grow from there.
  const bool turned = Dot(From(span.from, span.to), along) < 0;
  if (turned) std::swap(ends[0], ends[1]);
  const DPOINT start = ends[0].At(ends[0].length);
  const double length = Dot(From(start, ends[1].At(ends[1].length)), along);
  if (!(length > tolerances.length)) return false;

  std::vector<DPOINT> measured;
  for (const Extension& end : ends) {
    // In a chain, the dimension before has already drawn the extension line at span.from, which is
    // ends[1] after a swap.
    const bool stands = continues && (&end == &ends[0]) != turned;
    const double gap = look.extensionGap * end.stretch;
    // A point too near to the dimension line gets neither an extension line nor a point to snap
    // to.
    if (stands || end.length - gap <= tolerances.length) continue;
    figure.ExtensionLine(110, end.At(gap), end.At(end.length + look.extensionEnd * end.stretch));
    measured.push_back(end.point);
  }

  const auto at = [&](double distance) { return Moved(start, along * distance); };
  const double width = figure.TextWidth();
  double beside = text ? Dot(From(start, *text), along) : length / 2;
  if (beside < 0) {
    // The text is kept at least beforeText away from the start. With beforeText 3, a cursor at -1
    // gives -3; with width 10 and beyondText 2, the line then runs out to -15.
    beside = std::min(beside, -look.beforeText);
    figure.Line(118, start, at(length));
    figure.Text(114, at(beside), angle, DimensionFigure::ENDS);
    figure.Line(114, start, at(beside - width - look.beyondText), look.startMark);
    figure.Line(117, at(length), at(length + look.stub), look.endMark);
  } else if (beside > length) {
    // The mirror image: with a length of 30 and the same settings, a cursor at 31 gives 33, and
    // the line ends at 45.
    beside = std::max(beside, length + look.beforeText);
    figure.Line(118, start, at(length));
    figure.Text(116, at(beside), angle, DimensionFigure::BEGINS);
    figure.Line(115, start, at(-look.stub), look.startMark);
    figure.Line(116, at(length), at(beside + width + look.beyondText), look.endMark);
  } else if (!outside && width <= length) {
    figure.Line(112, start, at(length), look.startMark, look.endMark);
    figure.Text(112, at(beside), angle, DimensionFigure::MIDDLE);
  } else {
    // The text does not fit or the outer shape is chosen, so the marks sit on short stubs outside,
    // and the text stays over the line.
    figure.Line(113, start, at(length));
    figure.Text(112, at(beside), angle, DimensionFigure::MIDDLE);
    figure.Line(115, start, at(-look.stub), look.startMark);
    figure.Line(117, at(length), at(length + look.stub), look.endMark);
  }
  for (const DPOINT point : measured) figure.Measured(point);
  return true;
}

// ---- the settings ----

namespace {

// The numbers that begin the labels are the ones DrawSample() puts beside the distances, so both
// have to change together.
constexpr DimensionWindow::Length kLengths[] = {
    {1310, "1. 寸法文字と寸法線間距離"_sj, &DimensionSettings::textGap},
    {1311, "2. 引き出し線と作図点距離"_sj, &DimensionSettings::extensionGap},
    {1312, "3. 外寸引き出し線延長距離"_sj, &DimensionSettings::beyondText},
    {1313, "4. 寸法線延長の距離の長さ"_sj, &DimensionSettings::stub},
    {1314, "5. 引き出し線延長距離長さ"_sj, &DimensionSettings::extensionEnd},
    {1315, "6. 外寸引き出し線文字距離"_sj, &DimensionSettings::beforeText},
};

// The text stands within the upper dimension, and outside the lower one.
void DrawSample(DimensionSample& sample) {
  constexpr double kWidth = 30;
  constexpr double kLower = 10;
  constexpr double kUpper = 20;
  const DimensionSettings& look = sample.Look();
  const ParallelSpan span{{0, 0, 0}, {kWidth, 0, 0}, 0};
  DimensionFigure upper = sample.NewFigure();
  ParallelDimension{.span = span, .line = {0, kUpper, 0}}.Draw(upper);
  DimensionFigure lower = sample.NewFigure();
  // The text position lies just past the end, which makes Draw() take the branch for text behind
  // the line and move it out to beforeText.
  ParallelDimension{.span = span, .line = {0, kLower, 0}, .text = DPOINT{kWidth + 1e-3, 0, 0}}.Draw(lower);
  for (const DimensionFigure* figure : {&upper, &lower}) sample.Add(*figure);
  sample.Add(MakeLine(span.from, span.to));

  // Where the text of the lower dimension begins, following the same sum as in Draw().
  const double text = kWidth + look.beforeText;
  sample.Number(1, {kWidth / 2 + upper.TextWidth() / 2 + 2, kUpper + look.textGap + 1, 0});
  sample.Number(2, {2, look.extensionGap / 2, 0});
  sample.Number(3, {text + lower.TextWidth() + look.beyondText, kLower - 2, 0});
  sample.Number(4, {-look.stub, kLower - 2, 0});
  sample.Number(5, {-2, kUpper + look.extensionEnd, 0});
  sample.Number(6, {text, kLower - 2, 0});
}

constexpr DimensionWindow::Page kPages[] = {{"標準型"_sj, kLengths, 1332, DrawSample}};

}  // namespace

constexpr DimensionWindow kParallelWindow{.title = "平行寸法設定（指定後 [保存] ｸﾘｯｸしてください。）"_sj,
                                          .defaults = "PDIM_DEFAULT",
                                          .hasTwoMarks = true,
                                          .hasExtensions = true,
                                          .pages = kPages};
