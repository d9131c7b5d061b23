/*
 * Turns chains of manholes and sewer runs into the lines and texts of a longitudinal profile, with
 * ground and pipes to scale above a table of values. The constructor flattens the chains into
 * columns from left to right, finds the level of the reference line, numbers the table's rows and
 * then lays the columns out; the last step needs the row numbers, so this order matters. Draw goes
 * through the columns and collects the elements in sheet_, which it hands over, so a Profile is
 * drawn once. Columns point into the caller's chains and look_ refers to the caller's look, so
 * both must outlive the Profile.
 */
#include "app/piping/sewer/profile_sheet.h"

#include "lib/curves/angles.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr std::uint8_t kFromUpperLeft = 1, kFromLeft = 2, kFromLowerLeft = 3, kCentred = 5;
// In the unit of the manholes' levels. The reference level is a multiple of it, and the scale at
// the left starts with this step.
constexpr double kBetweenTicks = 500;
constexpr double kUpwards = std::numbers::pi / 2;

struct Column {  // a manhole, from the left
  const Manhole* manhole;
  const SewerRun* run = nullptr;  // from the column before; null: another chain begins
  int end = 0;                    // of the run, where it is here
  const SewerRun* next = nullptr;
  double distance = 0;      // from the first one of its chain
  // The two differ where texts need more room than the run has at its scale: `at` is true to
  // scale, `cell` may lie further right.
  double at = 0, cell = 0;  // where it lies, and the middle of its cells

  // This and BottomBefore need a run, so they don't apply to the first column of a chain. Bottoms
  // are depths below the ground at the respective end.
  double BottomHere() const { return run->bottoms[end]; }
  double BottomBefore() const { return run->bottoms[1 - end]; }
  // Uses `end` although that belongs to the arriving run: all columns face the same way, so the
  // next run has its opposite end here. With the first manhole on the left `end` is 1, and this
  // reads bottoms[0] of the run that leaves.
  double NextBottom() const { return next->bottoms[1 - end]; }
};

class Profile {
 public:
  Profile(std::span<const SewerChain> chains, const ProfileLook& look, const DRECT& range, double drawingScale);
  std::vector<ElementTree> Draw();

 private:
  void AddColumns(const SewerChain& chain);
  void NumberRows();
  void LayOut();
  void DrawFrame();
  void DrawManhole(const Column& column);
  void DrawNote(const Column& column);
  void DrawCells(std::size_t i);
  void DrawBetween(const Column& before, const Column& here);

  // The level top_ lies on the reference line and lower levels below it: with fy_ at 20, a level
  // 1000 lower is 50 further down.
  double Height(double level) const { return reference_ + (level - top_) / fy_; }  // of the sheet
  // Holds only for rows that are drawn. With 9 rows of height 20, place 1 has its middle at 170
  // above the bottom and place 9 at 10; place 0 would fall above the table, so callers test for it
  // first.
  double RowMiddle(int row) const { return range_.bottom + rowHeight_ * (rows_ - places_[row] + 0.5); }
  double TableTop() const { return range_.bottom + rowHeight_ * rows_; }
  double First() const { return range_.left + 6 * titles_; }
  double WidthOf(const std::string& text, ProfileLook::TextOf style) const;
  std::string KindText(const SewerRun& run) const;
  std::string GradientText(const SewerRun& run, const Column& here, const Column& before) const;

  void AddLine(DPOINT start, DPOINT end, ProfileLook::LineOf style, const PipeLook& own = {});
  void AddText(const std::string& text, DPOINT at, ProfileLook::TextOf style, std::uint8_t alignment, double angle = 0);

  const ProfileLook& look_;
  const DRECT range_;
  // Members are initialised in the order they are declared, so this must stay ahead of titles_,
  // rowHeight_ and reference_, which are worked out from it.
  const double height_;  // of the range
  const double fx_, fy_;
  const double titles_;  // height of a title
  const double rowHeight_, reference_;
  double top_ = 0;  // the level that the reference line shows
  std::vector<Column> columns_;
  int rows_ = 0;
  // From 1 to rows_ without gaps, 0 where a row isn't drawn. These are not the places in the look,
  // which may have gaps or duplicates.
  std::array<int, ProfileLook::ROWS> places_{};
  std::vector<ElementTree> sheet_;
};

// Real lengths are divided by fx_ and fy_ to get those of the sheet: at a drawing scale of 1 and
// 1/100 across, a run of 20000 takes 200. Scales below 1 count as 1, so a look with 0 doesn't
// divide by zero here.
Profile::Profile(std::span<const SewerChain> chains, const ProfileLook& look, const DRECT& range, double drawingScale)
    : look_(look),
      range_(range),
      height_(range.top - range.bottom),
      fx_(drawingScale * std::max(look.across, 1.0)),
      fy_(drawingScale * std::max(look.upright, 1.0)),
      titles_(look.texts[ProfileLook::TITLES].height * height_),
      rowHeight_(height_ * look.rowHeight),
      reference_(range.top - height_ * look.referencePlace) {
  for (std::size_t i = 0; i < chains.size(); ++i) {
    // With the outlet on the left the chains are taken last to first, and AddColumns turns each
    // one round as well, so the whole sheet is reversed.
    AddColumns(chains[look.fromOutlet != 0 ? chains.size() - 1 - i : i]);
  }
  for (const Column& column : columns_) {
    if (column.manhole->ground <= 0) continue;
    // Takes the next multiple of 500 that is truly above the ground: 1200 gives 1500, and 1500
    // gives 2000. Where no ground is above 0 the level stays 0.
    top_ = std::max(top_, (std::floor(column.manhole->ground / kBetweenTicks) + 1) * kBetweenTicks);
  }
  NumberRows();
  LayOut();
}

void Profile::AddColumns(const SewerChain& chain) {
  const std::size_t count = chain.size();
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t place = look_.fromOutlet != 0 ? count - 1 - i : i;
    Column column{&chain[place].manhole};
    if (i > 0) {
      column.end = look_.fromOutlet != 0 ? 0 : 1;
      // `next` of a chain's entry is the run to the entry after it. For A, B, C from the left, B's
      // column takes the run of A; from the outlet the columns are C, B, A, and B's column takes
      // its own.
      column.run = &*chain[look_.fromOutlet != 0 ? place : place - 1].next;
      // The new column isn't stored yet, so the last one is still its neighbour on the left.
      columns_.back().next = column.run;
    }
    columns_.push_back(column);
  }
  // Reaches the chain's first column too. It has no run, but NextBottom needs its `end` to pick
  // the right side of the run that leaves.
  for (std::size_t i = columns_.size() - count; i < columns_.size(); ++i) {
    columns_[i].end = look_.fromOutlet != 0 ? 0 : 1;
  }
}

// Where two rows want one place, the second is not drawn.
void Profile::NumberRows() {
  // The map sorts by place, and try_emplace keeps the first row that asks for one. Wanted places
  // 1, 4, 4, 7 become 1, 2, not drawn, 3, and rows_ is 3.
  std::map<int, std::size_t> wanted;
  for (std::size_t row = 0; row < look_.rows.size(); ++row) {
    if (look_.rows[row].place > 0) wanted.try_emplace(look_.rows[row].place, row);
  }
  for (const auto& [place, row] : wanted) places_[row] = ++rows_;
}

// What stands between two manholes must have room; the table's columns make way for it.
void Profile::LayOut() {
  constexpr double kRoom = 1.05;
  // `shifted` is how far the latest cell lies to the right of its true position. The next chain
  // starts that much further on, so its columns stay clear of the cells before it.
  double at = First(), shifted = 0, distance = 0;
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    Column& column = columns_[i];
    if (column.run == nullptr) {
      at += shifted + 5 * titles_;
      shifted = distance = 0;
      column.cell = column.at = at;
      continue;
    }
    const Column& before = columns_[i - 1];
    distance += column.run->length;
    at += column.run->length / fx_;
    column.distance = distance;
    column.at = at;
    double room = 0;
    // Texts claim room only if their row is drawn.
    if (places_[ProfileLook::KIND] != 0) room = WidthOf(KindText(*column.run), ProfileLook::KIND_TEXT);
    if (places_[ProfileLook::GRADIENT] != 0) {
      room = std::max(room, WidthOf(GradientText(*column.run, column, before), ProfileLook::GRADIENT_TEXT));
    }
    // A cell is never left of its manhole. If the cell before is at 0, the run ends at 50 and its
    // text is 60 wide, the cell goes to 63 and `shifted` is 13; a long enough run afterwards
    // brings the cells back to their manholes.
    column.cell = std::max(at, before.cell + room * kRoom);
    shifted = column.cell - at;
  }
}

// ---- texts and lines ----

double Profile::WidthOf(const std::string& text, ProfileLook::TextOf style) const {
  const ProfileLook::Text& its = look_.texts[style];
  int characters = 0;
  for (std::size_t i = 0; i < text.size(); ++characters)
    i += platform::CharacterLength(std::string_view(text).substr(i));
  return its.height * height_ * its.ratio * 0.5 * static_cast<double>(text.size()) +
         std::max(characters - 1, 0) * its.pitch;
}

std::string Profile::KindText(const SewerRun& run) const {
  return run.kind + ' ' + look_.rows[ProfileLook::KIND].measure.Text(run.size);
}

std::string Profile::GradientText(const SewerRun& run, const Column& here, const Column& before) const {
  // Avoids dividing by a length near zero; the empty text takes no room and AddText leaves it out.
  if (run.length <= tolerances.length) return {};
  // The difference between the levels of the pipe's bottom at both ends. Its sign depends on which
  // manhole is on the left, so only the size is shown: a fall of 150 over 10000 gives 1.5 per 100.
  const double fall = (here.manhole->ground - here.BottomHere()) - (before.manhole->ground - here.BottomBefore());
  const int decimals = std::clamp(look_.rows[ProfileLook::GRADIENT].measure.decimals, 0, 9);
  return platform::FormatMeasured(std::fabs(fall) / run.length * 100, decimals, false) + " / 100";
}

// Each negative value is replaced on its own, so a style can fix the colour and still take width
// and type from `own`. Only manhole boxes and pipes pass `own`; other styles would get the values
// of a default PipeLook.
void Profile::AddLine(DPOINT start, DPOINT end, ProfileLook::LineOf style, const PipeLook& own) {
  if (Distance(start, end) <= tolerances.length) return;  // as the sides of a manhole without depth
  const ProfileLook::Line& its = look_.lines[style];
  PX_ELEMENT line = MakeLine(start, end);
  line.colour = static_cast<std::uint16_t>(its.colour < 0 ? own.colour : its.colour);
  line.lineWidth = static_cast<std::uint8_t>(its.lineWidth < 0 ? own.lineWidth : its.lineWidth);
  line.lineType = static_cast<std::uint8_t>(its.lineType < 0 ? own.lineType : its.lineType);
  sheet_.push_back({.element = line});
}

void Profile::AddText(const std::string& text, DPOINT at, ProfileLook::TextOf style, std::uint8_t alignment,
                      double angle) {
  if (text.empty()) return;
  const ProfileLook::Text& its = look_.texts[style];
  PX_ELEMENT element{};
  element.type = PX_TYPE_TEXT;
  element.text = {.colour = static_cast<std::uint16_t>(its.colour),
                  .alignment = alignment,
                  .angle = angle,
                  .height = its.height * height_,
                  .widthRatio = its.ratio,
                  .pitch = its.pitch,
                  .style = PX_TEXT_HALF_WIDTH,
                  .position = at};
  platform::CopyText(element.text.font, its.font);
  sheet_.push_back({.element = element, .text = text});
}

// ---- the sheet ----

void Profile::DrawFrame() {
  constexpr double kBesideTick = 0.05;
  const double edge = range_.left + 5 * titles_;
  AddLine({edge, range_.top}, {edge, range_.bottom}, ProfileLook::TABLE);
  double step = kBetweenTicks;  // at least as far apart as their texts are high
  while (step / fy_ < std::max(look_.texts[ProfileLook::LEVELS].height, 0.001) * height_) step *= 2;
  for (int i = 0;; ++i) {
    const double level = top_ - step * i;
    const double y = Height(level);
    // Ticks go down from the reference line and stop before the table's top edge, which Draw adds
    // as a line of its own.
    if (y <= TableTop() + tolerances.length) break;
    AddLine({range_.left, y}, {edge, y}, ProfileLook::TABLE);
    AddText(look_.datumMeasure.Text(look_.datum + level), {range_.left, y + (rowHeight_ - titles_) * kBesideTick},
            ProfileLook::LEVELS, kFromLowerLeft);
  }
  const double scales = look_.texts[ProfileLook::SCALES].height * height_;
  // Limited to 1 like the scales in the constructor, so that the text agrees with what is drawn
  // for scales below 1.
  const std::string lines[] = {"縮尺"_sj, platform::Format("横：1/%.0f"_sj, std::max(std::trunc(look_.across), 1.0)),
                               platform::Format("縦：1/%.0f"_sj, std::max(std::trunc(look_.upright), 1.0))};
  for (int i = 0; i < 3; ++i) {
    // Lines are one and a half text heights apart, the first half a height below the top: at
    // height 6 they start 3, 12 and 21 down.
    AddText(lines[i], {First(), range_.top - i * scales - (i + 1) * scales / 2}, ProfileLook::SCALES, kFromUpperLeft);
  }
  for (int row = 0; row < ProfileLook::ROWS; ++row) {
    if (places_[row] == 0) continue;
    AddText(look_.rows[row].title, {range_.left, RowMiddle(row)}, ProfileLook::TITLES, kFromLeft);
  }
}

void Profile::DrawManhole(const Column& column) {
  constexpr double kBend = 0.03;
  const double table = TableTop();
  if (std::fabs(column.cell - column.at) <= tolerances.length) {
    AddLine({column.at, reference_}, {column.at, table}, ProfileLook::MIDDLE);
  } else {
    // A shifted column keeps its line upright under the manhole until shortly above the table,
    // where it slants to the cell.
    const DPOINT bend{column.at, table + kBend * height_};
    AddLine({column.at, reference_}, bend, ProfileLook::MIDDLE);
    AddLine(bend, {column.cell, table}, ProfileLook::MIDDLE);
  }
  // Stops before the row of manhole numbers, whose cell holds a circle instead of a dividing line.
  // This relies on NUMBER being the last row of the enum.
  for (int row = 0; row < ProfileLook::NUMBER; ++row) {
    if (places_[row] == 0) continue;
    const double middle = RowMiddle(row);
    AddLine({column.cell, middle + rowHeight_ / 2}, {column.cell, middle - rowHeight_ / 2}, ProfileLook::TABLE);
  }
  if (look_.boxWidth <= 0) return;
  const double half = look_.boxWidth / fx_ / 2;
  const Manhole& manhole = *column.manhole;
  // The box reaches from the ground down to the manhole's depth, and its width follows the scale
  // across. A depth of 0 leaves sides without length, which AddLine drops.
  for (const PX_ELEMENT& side : MakeFrame({column.at - half, Height(manhole.ground)},
                                          {column.at + half, Height(manhole.ground - manhole.depth)})) {
    AddLine(side.line.start, side.line.end, ProfileLook::MANHOLE, manhole.line);
  }
}

void Profile::DrawNote(const Column& column) {
  constexpr double kRise = 0.05, kAside = 0.3;
  const Manhole& manhole = *column.manhole;
  const auto depth = [&](double length) {
    // A length of 1234 with a unit of 10 shows as +123.4. Anything that comes to less than 0.1
    // either way gets ± instead of a sign.
    const double shown = length / look_.noteUnit;
    const char* const sign = std::fabs(shown) < 0.1 ? "±"_sj : shown > 0 ? "+" : "-";
    return sign + platform::FormatMeasured(std::fabs(shown), 1, false);
  };
  std::string text;
  const auto add = [&](ProfileLook::NoteOf part, const std::string& told) {
    // Parts that are switched off or empty leave no gap. The space after each part also counts in
    // the length of the line under the text.
    if (look_.notes[part] != 0 && !told.empty()) text += told + ' ';
  };
  add(ProfileLook::NOTE_NUMBER, platform::Format(look_.numberFormat.c_str(), manhole.number));
  add(ProfileLook::NOTE_KIND, manhole.kind);
  add(ProfileLook::NOTE_STANDARD, manhole.standard);
  add(ProfileLook::NOTE_DEPTH, depth(manhole.depth));
  add(ProfileLook::NOTE_GROUND, depth(manhole.ground));
  const double angle = look_.noteAngle * kDegree;
  const Vector along{std::cos(angle), std::sin(angle)};
  // At right angles to the text's direction, 0.3 of its height, so that the letters stand off the
  // line they follow.
  const Vector aside = Vector{-along.y, along.x} * (kAside * look_.texts[ProfileLook::NOTES].height * height_);
  const DPOINT bend{column.cell, reference_ + kRise * height_};
  // A leader from the manhole on the reference line up to its cell's position, then a line at the
  // note's angle, as long as the text. The colour is fixed at 7 and doesn't come from the look.
  for (const PX_ELEMENT& line : {MakeLine({column.at, reference_}, bend),
                                 MakeLine(bend, Moved(bend, along * WidthOf(text, ProfileLook::NOTES)))}) {
    sheet_.push_back({.element = line});
    sheet_.back().element.colour = 7;
  }
  AddText(text, Moved(bend, aside), ProfileLook::NOTES, kFromLowerLeft, angle);
}

void Profile::DrawCells(std::size_t i) {
  constexpr double kBeside = 0.01;  // of the line between two columns
  const Column& column = columns_[i];
  const Manhole& manhole = *column.manhole;
  // Values are turned upright beside the column's line: side -1 puts them to its left, 1 to its
  // right.
  const auto write = [&](ProfileLook::RowOf row, double value, int side = -1) {
    if (places_[row] == 0) return;
    AddText(look_.rows[row].measure.Text(value), {column.cell + side * kBeside * height_, RowMiddle(row)},
            ProfileLook::VALUES, kCentred, kUpwards);
  };
  // Of the pipe that arrives and the one that leaves, where they differ.
  const auto writeBoth = [&](ProfileLook::RowOf row, const auto& valueOf) {
    const Measure& measure = look_.rows[row].measure;
    // Takes the arriving pipe, or at a chain's start the leaving one, so at least one of them must
    // be there; the check before the calls sees to that for a manhole that stands alone.
    const double left = valueOf(column.run != nullptr ? *column.run : *column.next,
                                column.run != nullptr ? column.BottomHere() : column.NextBottom());
    write(row, left);
    if (column.run == nullptr || column.next == nullptr) return;
    const double right = valueOf(*column.next, column.NextBottom());
    // Compares the texts and not the numbers, so a difference that is lost in rounding isn't
    // written twice.
    if (measure.Text(left) != measure.Text(right)) write(row, right, 1);
  };
  // What lies over the pipe: a bottom 1000 deep, a size of 150 and walls of 5 leave 840.
  const auto cover = [](const SewerRun& run, double bottom) { return bottom - run.size - 2 * run.wall; };
  if (column.run != nullptr || column.next != nullptr) {
    writeBoth(ProfileLook::COVER, cover);
    writeBoth(ProfileLook::BOTTOM,
              [&](const SewerRun&, double bottom) { return look_.datum + manhole.ground - bottom; });
  }
  write(ProfileLook::GROUND_LEVEL, look_.datum + manhole.ground);
  write(ProfileLook::DISTANCE, column.distance);
  write(ProfileLook::SECTION, column.run != nullptr ? column.run->length : 0);
  // With two pipes the leaving one counts, unless both have exactly the same cover, when the
  // arriving one does. At the ends of a chain it is the only one there is.
  const SewerRun* pipe = column.next != nullptr ? column.next : column.run;
  if (column.next != nullptr && column.run != nullptr &&
      cover(*column.run, column.BottomHere()) == cover(*column.next, column.NextBottom())) {
    pipe = column.run;
  }
  write(ProfileLook::TRENCH, manhole.depth + (look_.trenchHoldsWall && pipe != nullptr ? pipe->wall : look_.trench));
  if (places_[ProfileLook::NUMBER] == 0) return;
  const DPOINT middle{column.cell, RowMiddle(ProfileLook::NUMBER)};
  AddText(std::to_string(manhole.number), middle, ProfileLook::NUMBER_TEXT, kCentred);
  sheet_.push_back({.element = MakeCircle(middle, look_.texts[ProfileLook::NUMBER_TEXT].height * height_)});
  sheet_.back().element.colour = 7;
}

void Profile::DrawBetween(const Column& before, const Column& here) {
  const SewerRun& run = *here.run;
  const double grounds[] = {before.manhole->ground, here.manhole->ground};
  // Bottoms are depths, so each is taken from the ground of its own manhole before it becomes a
  // height on the sheet.
  const double bottoms[] = {Height(grounds[0] - here.BottomBefore()), Height(grounds[1] - here.BottomHere())};
  const double thick = (run.size + run.wall) / fy_;
  // Pipes stop at the sides of the boxes while the ground runs from centre to centre. Without
  // boxes the pipes reach the centres too.
  const double half = std::max(look_.boxWidth, 0.0) / fx_ / 2;
  AddLine({before.at, Height(grounds[0])}, {here.at, Height(grounds[1])}, ProfileLook::GROUND);
  for (const double above : {0.0, thick}) {
    AddLine({before.at + half, bottoms[0] + above}, {here.at - half, bottoms[1] + above}, ProfileLook::PIPE, run.line);
  }
  // Halfway between the cells, not the manholes, since LayOut made the room for these texts
  // between the cells.
  const double middle = (before.cell + here.cell) / 2;
  if (places_[ProfileLook::KIND] != 0) {
    AddText(KindText(run), {middle, RowMiddle(ProfileLook::KIND)}, ProfileLook::KIND_TEXT, kCentred);
  }
  if (places_[ProfileLook::GRADIENT] != 0) {
    AddText(GradientText(run, here, before), {middle, RowMiddle(ProfileLook::GRADIENT)}, ProfileLook::GRADIENT_TEXT,
            kCentred);
  }
}

std::vector<ElementTree> Profile::Draw() {
  DrawFrame();
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    DrawManhole(columns_[i]);
    DrawNote(columns_[i]);
    DrawCells(i);
    // The first column of a chain has no run, so nothing joins two chains, and columns_[i - 1]
    // exists whenever it is used.
    if (columns_[i].run != nullptr) DrawBetween(columns_[i - 1], columns_[i]);
  }
  // The table's lines reach at least the right edge of the range, and beyond it if the last cell
  // lies further out.
  const double right = columns_.empty() ? range_.right : std::max(range_.right, columns_.back().cell);
  for (int i = 0; i <= rows_; ++i) {
    const double y = range_.bottom + rowHeight_ * i;
    AddLine({range_.left, y}, {right, y}, ProfileLook::TABLE);
  }
  return std::move(sheet_);
}

}  // namespace

std::vector<ElementTree> DrawProfile(std::span<const SewerChain> chains, const ProfileLook& look, const DRECT& range,
                                     double drawingScale) {
  return Profile(chains, look, range, drawingScale).Draw();
}
