#include "app/piping/views/view_notes.h"

#include "lib/curves/angles.h"

using namespace geometry;

std::string NoteOf(const piping::PipeData& pipe, double length, bool isRiser, const ViewNotes& notes) {
  std::string note;
  const auto add = [&](std::string_view text) {
    if (!note.empty() && !text.empty()) note += ' ';
    note += text;
  };
  if ((isRiser ? notes.tellsKindOfRisers : notes.tellsKind) == 1) {
    add(platform::FieldText(pipe.kind));
    add(platform::FieldText(pipe.size));
    if (pipe.insulation[0] != '\0') {
      add(platform::FieldText(pipe.insulation));
      add(platform::FieldText(pipe.insulationSize));
    }
  }
  if ((isRiser ? notes.tellsLengthOfRisers : notes.tellsLength) == 1) add(platform::Format("%.1f", Metres(length)));
  return note;
}

namespace {

// So much of the stroke lies in a frame along the line, so far to both sides of it.
double LengthWithin(const Line& along, double half, const DPOINT ends[2], double beyond) {
  double from = 0, to = 1;  // of the stroke
  const auto stayWithin = [&](double start, double end, double least, double most) {
    if (start == end) {
      if (start < least || start > most) to = -1;
      return;
    }
    const auto [in, out] = std::minmax({(least - start) / (end - start), (most - start) / (end - start)});
    from = std::max(from, in);
    to = std::min(to, out);
  };
  stayWithin(along.Along(ends[0]), along.Along(ends[1]), -beyond, along.length + beyond);
  stayWithin(along.Aside(ends[0]), along.Aside(ends[1]), -half - beyond, half + beyond);
  return std::max(to - from, 0.0) * Distance(ends[0], ends[1]);
}

}  // namespace

constexpr double kLeastHeight = 0.1;  // whatever the settings say

NotePlaces::NotePlaces(const ViewNotes& notes, double drawingScale)
    : notes_(notes),
      scale_(drawingScale),
      height_(std::max(notes.height, kLeastHeight) / drawingScale),
      cell_(height_ * 10),
      letter_(height_ / 2 * notes.widthRatio),
      pitch_(std::max(notes.pitch, 0.0) / drawingScale) {}

std::vector<NotePlaces::Cell> NotePlaces::CellsAlong(const Stroke& stroke) const {
  constexpr double kMostSteps = 1000;
  const Line way(stroke.ends[0], stroke.ends[1]);
  const int steps = static_cast<int>(std::min(std::ceil(way.length / cell_ * 2), kMostSteps));
  std::vector<Cell> cells;
  for (int i = 0; i <= steps; ++i) {
    const DPOINT at = way.At(steps > 0 ? way.length * i / steps : 0);
    const Cell cell{std::llround(at.x / cell_), std::llround(at.y / cell_)};
    if (cells.empty() || cells.back() != cell) cells.push_back(cell);
  }
  return cells;
}

void NotePlaces::Add(const Stroke& stroke) {
  for (const Cell& cell : CellsAlong(stroke)) cells_[cell].push_back(strokes_.size());
  strokes_.push_back(stroke);
}

void NotePlaces::KeepClearOf(const PX_ELEMENT& line) {
  if (line.type == PX_TYPE_LINE) Add({{line.line.start, line.line.end}, 0, 1});
}

double NotePlaces::CostOf(const Stroke& note) const {
  std::vector<std::size_t> near;
  for (const auto& [x, y] : CellsAlong(note)) {
    for (const int i : {-1, 0, 1}) {
      for (const int k : {-1, 0, 1}) {
        const auto cell = cells_.find({x + i, y + k});
        if (cell != cells_.end()) near.insert(near.end(), cell->second.begin(), cell->second.end());
      }
    }
  }
  std::ranges::sort(near);
  near.erase(std::ranges::unique(near).begin(), near.end());
  const Line along(note.ends[0], note.ends[1]);
  double cost = 0;
  for (const std::size_t i : near) {
    const Stroke& stroke = strokes_[i];
    cost += stroke.cost * LengthWithin(along, note.half, stroke.ends, stroke.half) / height_;
  }
  return cost;
}

void NotePlaces::MakeRoom(const PX_ELEMENT& line, const std::string& text) {
  if (text.empty()) return;
  const double room = Distance(line.line.start, line.line.end) - height_;
  pitch_ = std::clamp(room / static_cast<double>(text.size()) - letter_, 0.0, pitch_);
}

std::optional<ElementTree> NotePlaces::Along(const PX_ELEMENT& line, const std::string& text) {
  constexpr int kCostOfNotes = 3;
  constexpr double kNoMatter = 0.1;
  constexpr double kBeyond = 0.75;                     // of half a note may lie beyond its line at last
  constexpr double kShifts[] = {0, 0.5, -0.5, 1, -1};  // of the way that there is to either side
  const Line along(line.line.start, line.line.end);
  if (text.empty() || along.IsTooShort()) return {};
  double angle = NormalizeAngle(AngleOf(along.direction));
  if (angle >= std::numbers::pi / 2 + tolerances.length && angle <= 1.5 * std::numbers::pi) angle -= std::numbers::pi;
  const Vector way = Direction(angle), up = Left(way) * (height_ / 2 + notes_.gap / scale_);
  const DPOINT middle = along.At(along.length / 2);
  const double half = static_cast<double>(text.size()) * (letter_ + pitch_) / 2;

  DPOINT at{};
  double least = std::numeric_limits<double>::infinity();
  Stroke best;
  const auto tryAt = [&](double beyond, double shift, int side) {
    const double free = std::max((along.length - height_) / 2 - half, 0.0) + beyond * half;
    const DPOINT place = Moved(Moved(middle, way * (shift * free)), up * side);
    const Stroke note{{Moved(place, way * -half), Moved(place, way * half)}, height_ / 2, kCostOfNotes};
    const double cost = CostOf(note);
    if (cost > least - kNoMatter) return;
    least = cost;
    best = note;
    at = place;
  };
  for (const double beyond : {0.0, kBeyond}) {
    for (const int side : {1, -1}) {
      for (const double shift : kShifts) {
        if (least > kNoMatter) tryAt(beyond, shift, side);
      }
    }
  }
  Add(best);

  ElementTree note{.tag = piping::kFirstTextTag, .text = text};
  note.element.type = PX_TYPE_TEXT;
  note.element.layer = line.layer;
  note.element.text = {.colour = static_cast<std::uint16_t>(notes_.colour),
                       .alignment = 5,
                       .angle = NormalizeAngle(angle),
                       .height = height_,
                       .widthRatio = notes_.widthRatio,
                       .pitch = pitch_,
                       .style = PX_TEXT_HALF_WIDTH,
                       .position = at};
  platform::CopyText(note.element.text.font, notes_.font);
  return note;
}
