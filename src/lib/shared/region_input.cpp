#include "lib/shared/region_input.h"

#include "lib/records/roles.h"
#include "lib/shared/long_work.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/picked_chain.h"
#include "lib/shared/region/region.h"
#include "lib/shared/room_around.h"

using namespace geometry;

namespace {

constexpr std::uint32_t kAnywhere = PEV_GETPOS | PEV_GETPOS_FREE;  // clicks don't snap

constexpr int kAreaColour = 15;
constexpr int kLineColour = 3;

// Whether two lines touch. Where the second begins on the first one's end, only if they lie on each other.
bool Meet(const PX_ELEMENT& a, const PX_ELEMENT& b) {
  const ElementFigure first(a);
  const ElementFigure second(b);
  const auto isOn = [](const ElementFigure& figure, DPOINT p) {
    return Distance(figure.NearestTo(p), p) <= tolerances.length;
  };
  if (Distance(a.line.end, b.line.start) <= tolerances.length)
    return isOn(first, b.line.end) || isOn(second, a.line.start);
  return std::ranges::any_of(CrossElements(first, second), &ElementCrossing::IsOnBoth) || isOn(first, b.line.start) ||
         isOn(first, b.line.end) || isOn(second, a.line.start) || isOn(second, a.line.end);
}

}  // namespace

// ---- areas ----

void RegionInput::Take(const Outline& outline) {
  DropOutline();
  const bool isAdded = mayOverlap_ ? !IsOneOf(outline, areas_) : MayStandBeside(outline, areas_);
  if (isAdded) {
    areas_.push_back(Merged(outline));
    OnAreasChanged();
  } else if (!mayOverlap_) {  // otherwise a second click into an area changes nothing
    Warn("以前の領域と交わっています｡"_sj);
  }
  Show();
}

RegionInput::Outline RegionInput::Outlines() const {
  Outline outlines;
  for (const Outline& area : areas_) {
    outlines.insert(outlines.end(), area.begin(), area.end());
    outlines.back().subType = PX_ROLE_LAST_OF_OUTLINE;
    outlines.end()[-static_cast<std::ptrdiff_t>(area.size())].subType = PX_ROLE_FIRST_OF_OUTLINE;
  }
  return outlines;
}

void RegionInput::DropAreas() {
  DropOutline();
  areas_.clear();
  OnAreasChanged();
  Show();
}

void RegionInput::DropFigure() { DropAreas(); }

void RegionInput::StepBack() {
  if (!points_.empty()) {
    points_.pop_back();
  } else if (!trace_ || !trace_->StepBack()) {
    if (!joined_.StepBack() && !areas_.empty()) {
      areas_.pop_back();
      OnAreasChanged();
    }
  }
  Show();
}

void RegionInput::DropOutline() {
  points_.clear();
  joined_ = {};
  trace_.reset();
  map_.reset();
}

std::size_t RegionInput::Given() const {
  return points_.size() + joined_.Pieces().size() + (trace_ ? trace_->Pieces().size() : 0);
}

// ---- the modes ----

const RegionMode& RegionInput::Mode() const {
  const auto mode = std::ranges::find(modes_, mode_, &RegionMode::number);
  return mode != modes_.end() ? *mode : modes_.front();
}

void RegionInput::ShowMode() {
  for (const RegionMode& mode : modes_) SetValue(mode.part, &mode == &Mode());
}

void RegionInput::OnPanelEvent(int part, int /*before*/) {
  const auto mode = std::ranges::find(modes_, part, &RegionMode::part);
  if (mode == modes_.end()) return;
  mode_ = mode->number;
  ShowMode();
  DropOutline();
  Show();
}

const char* RegionInput::Prompt() const {
  const RegionMode::Prompts& prompts = Mode().prompts;
  std::size_t step = std::min(Given(), std::size(prompts) - 1);
  while (prompts[step][0] == nullptr) --step;
  const char* const later = prompts[step][1];
  return areas_.empty() || later == nullptr ? prompts[step][0] : later;
}

Awaited RegionInput::Awaits() const {
  switch (Mode().way) {
    case RegionWay::kAround: return {kAnywhere};
    case RegionWay::kTrace:
      if (IsOutlineBegun()) return {kAnywhere};
      [[fallthrough]];
    case RegionWay::kChain:
    case RegionWay::kElements: return {PEV_GETELEM | PEV_GRPFIND, kLinesAndCurves};
    default: return {};
  }
}

void RegionInput::OnPointEvent(DPOINT point) {
  switch (Mode().way) {
    case RegionWay::kAround: FindAround(point); break;
    case RegionWay::kTrace: TakeTrace(trace_->Choose(point)); break;
    case RegionWay::kRectangle: AddCorner(point); break;
    case RegionWay::kPoints: AddPoint(point); break;
    case RegionWay::kChain:
    case RegionWay::kElements: break;
  }
}

void RegionInput::OnPick(PX_NODE* element, DPOINT at) {
  if (Mode().way == RegionWay::kElements) {
    TakeJoined(joined_.Pick(element, Read(element), at,
                            [this](std::span<const PX_ELEMENT> pieces) { return AskFor(pieces); }));
  } else if (Mode().way == RegionWay::kChain) {
    TakeChain(element, at);
  } else {
    map_.emplace(ActiveDrawing(), Tolerance());
    trace_.emplace(*map_);
    TakeTrace(trace_->Begin(element, at));
  }
}

// ---- around a point ----

void RegionInput::FindAround(DPOINT point) {
  Outline outline;
  {
    LongWork work("処理中です。しばらくお待ちください。"_sj);
    outline = RoomAround(point, Tolerance(), [&] { return work.IsStopped(); });
    if (work.IsStopped()) return;
  }
  if (outline.empty()) return Warn("指示点を内側に含む領域がありません。"_sj);
  Take(outline);
}

// ---- along elements ----

void RegionInput::TakeTrace(OutlineTrace::State state) {
  switch (state) {
    case OutlineTrace::State::kClosed: return Take(trace_->Outline());
    case OutlineTrace::State::kCannotClose: Warn("閉じることができない要素です。"_sj); break;
    case OutlineTrace::State::kLedNowhere: Warn("トレース方向がありません。"_sj); break;
    case OutlineTrace::State::kCrossedItself: Warn("トレース要素と交差しています。"_sj); break;
    default: break;
  }
  Show();
}

void RegionInput::TakeChain(PX_NODE* element, DPOINT at) {
  const std::optional<ConnectedChain> chain = PickConnectedChain(element, at);
  if (!chain) return;
  std::ranges::for_each(chain->elements, KoDSP_HILIGHT_OFF);
  Outline outline = chain->records;
  if (!chain->isClosed) outline.push_back(MakeLine(chain->ends[0], chain->ends[1]));
  const ElementFigure first(outline[0]);
  const auto runsAlong = [&](const PX_ELEMENT& piece) { return LieOnOne(first, ElementFigure(piece)); };
  if (first.IsLine() && std::ranges::all_of(outline, runsAlong)) return Warn("領域が作成できません｡"_sj);
  Take(outline);
}

// Shows the pieces that two elements would become: 1 for yes, 0 for others, -1 for none.
int RegionInput::AskFor(std::span<const PX_ELEMENT> pieces) const {
  std::vector<PX_NODE*> shown;
  for (const PX_ELEMENT& piece : pieces) shown.push_back(Hover(piece, wayColour_));
  VtTempDisplay();
  const int answer = KoYNC("これでよろしいですか？"_sj, 0, 0);
  std::ranges::for_each(shown, VtTempDelElement);
  return answer == 2 ? -1 : answer;
}

void RegionInput::TakeJoined(JoinedOutline::State state) {
  switch (state) {
    case JoinedOutline::State::kClosed: return Take(joined_.Pieces());
    case JoinedOutline::State::kNotMet: Warn("交点が存在しません｡"_sj); break;
    case JoinedOutline::State::kCrosses: Warn("以前の要素と交差しています｡"_sj); break;
    case JoinedOutline::State::kNoArea: Warn("領域を作成できません。"_sj); break;
    default: break;
  }
  Show();
}

// ---- by points ----

void RegionInput::AddCorner(DPOINT point) {
  if (points_.empty()) {
    points_.push_back(point);
    return;
  }
  const Outline outline = Rectangle(point);
  outline.empty() ? Warn("領域が作成できません｡"_sj) : Take(outline);
}

RegionInput::Outline RegionInput::Rectangle(DPOINT opposite) const {
  const DPOINT& first = points_[0];
  if (std::fabs(opposite.x - first.x) <= Tolerance() || std::fabs(opposite.y - first.y) <= Tolerance()) return {};
  return MakeFrame(first, opposite);
}

RegionInput::Outline RegionInput::Lines() const {
  Outline lines;
  for (std::size_t i = 1; i < points_.size(); ++i) lines.push_back(MakeLine(points_[i - 1], points_[i]));
  return lines;
}

void RegionInput::AddPoint(DPOINT point) {
  constexpr std::size_t kMostPoints = 1000;
  if (points_.size() > 1 && Distance(points_[0], point) <= Tolerance()) return ClosePolygon();
  if (!points_.empty() && Distance(points_.back(), point) <= Tolerance()) return Warn("同一点を指示しました｡"_sj);
  if (points_.size() == kMostPoints - 1) return Warn("1000点目の位置が不正です｡"_sj);
  if (!points_.empty()) {
    const PX_ELEMENT next = MakeLine(points_.back(), point);
    if (std::ranges::any_of(Lines(), [&](const PX_ELEMENT& line) { return Meet(line, next); })) {
      return Warn("要素が交差しています｡"_sj);
    }
  }
  points_.push_back(point);
  Show();
}

void RegionInput::ClosePolygon() {
  const auto isBeside = [&](DPOINT p) { return std::fabs(Line(points_[0], points_[1]).Aside(p)) > tolerances.length; };
  if (points_.size() < 3 || std::ranges::none_of(points_, isBeside)) return Warn("領域が作成できません｡"_sj);
  Outline outline = Lines();
  const PX_ELEMENT last = MakeLine(points_.back(), points_[0]);
  const auto meetsLast = [&](const PX_ELEMENT& line) {
    return &line == &outline.front() ? Meet(last, line) : Meet(line, last);
  };
  if (std::ranges::any_of(outline, meetsLast)) return Warn("要素が交差しています｡"_sj);
  outline.push_back(last);
  Take(outline);
}

// ---- what hovers ----

PX_NODE* RegionInput::Hover(PX_ELEMENT element, int colour) {
  element.colour = static_cast<std::uint16_t>(colour);
  element.lineType = 0;
  return VtTempAddElement(&element);
}

void RegionInput::ShowAreas() const {
  for (const Outline& outline : areas_) {
    for (const PX_ELEMENT& piece : outline) Hover(piece, kAreaColour);
  }
}

void RegionInput::Show() {
  VtTempDBCreate();
  ShowAreas();
  for (const PX_ELEMENT& line : Lines()) Hover(line, kLineColour);
  for (const PX_ELEMENT& piece : joined_.Pieces()) Hover(piece, chosenColour_);
  if (trace_) {
    for (const PX_ELEMENT& piece : trace_->Outline()) Hover(piece, chosenColour_);
    for (const int way : trace_->Ways()) Hover((*map_)[way].record, wayColour_);
  }
  VtTempDisplay();
}

int RegionInput::RubberBandProc(DPOINT cursor) {
  if (trace_ && trace_->WayNear(cursor) >= 0) return ShowRubberBand((*map_)[trace_->WayNear(cursor)].record);
  if (points_.empty()) return 0;
  if (Mode().way == RegionWay::kRectangle) return ShowRubberBand(Rectangle(cursor));
  return ShowRubberBand(MakeLine(points_.back(), cursor));
}
