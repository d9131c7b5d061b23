// 線分結合: of lines that lie on each other one stays, and lines that continue each other straight on become one.
#include "lib/shared/draw_command.h"
#include "lib/shared/long_work.h"
#include "lib/shared/region/joints.h"
#include "lib/shared/selection_panel.h"

namespace {

// ---- the lines ----

class LineSet {
 public:
  LineSet(const Mark& chosen, double tolerance);

  std::size_t Count() const { return lines_.size(); }
  void DropDoubles(std::size_t line);  // others that lie on it
  void Lengthen(std::size_t line);     // by all that continue it
  bool Commit(LongWork& work) const;

 private:
  struct Line {
    PX_NODE* element;
    PX_ELEMENT record;
    int ends[2];      // joints
    double bend = 0;  // how far the lines that it was joined from may lie beside it
    bool isChanged = false;
    bool isGone = false;
  };

  bool MayMeet(const Line& a, const Line& b) const;
  bool Join(Line& line, int end, Line& other);
  bool LengthenOnce(Line& line);

  double tolerance_;
  Joints joints_;
  std::vector<Line> lines_;
  std::vector<std::vector<std::size_t>> linesAt_;  // each joint
};

LineSet::LineSet(const Mark& chosen, double tolerance) : tolerance_(tolerance), joints_(tolerance) {
  for (PX_NODE* const element : chosen) {
    const PX_ELEMENT record = Read(element);
    if (record.type != PX_TYPE_LINE || KoGetPageDetBit(record.page) == 0) continue;  // more may be chosen beforehand
    lines_.push_back({element, record, {joints_.At(record.line.start), joints_.At(record.line.end)}});
    for (const int end : lines_.back().ends) {
      linesAt_.resize(std::max(linesAt_.size(), static_cast<std::size_t>(end) + 1));
      linesAt_[static_cast<std::size_t>(end)].push_back(lines_.size() - 1);
    }
  }
}

// Two that are there, on the same page and layer, and look the same.
bool LineSet::MayMeet(const Line& a, const Line& b) const {
  const auto look = [](const PX_ELEMENT& line) {
    return std::array<int, 8>{line.page,     line.paperSpace, line.layer,     line.colour,
                              line.lineType, line.lineWidth,  line.startMark, line.endMark};
  };
  return &a != &b && !a.isGone && !b.isGone && look(a.record) == look(b.record);
}

void LineSet::DropDoubles(std::size_t index) {
  const Line& line = lines_[index];
  const auto& atStart = linesAt_[static_cast<std::size_t>(line.ends[0])];
  const auto& atEnd = linesAt_[static_cast<std::size_t>(line.ends[1])];
  for (const std::size_t i : atStart.size() < atEnd.size() ? atStart : atEnd) {
    Line& other = lines_[i];
    if (MayMeet(line, other) && std::ranges::is_permutation(line.ends, other.ends)) other.isGone = true;
  }
}

void LineSet::Lengthen(std::size_t index) {
  while (LengthenOnce(lines_[index])) {
  }
}

bool LineSet::LengthenOnce(Line& line) {
  for (const int end : {1, 0}) {
    for (const std::size_t i : linesAt_[static_cast<std::size_t>(line.ends[end])]) {
      if (MayMeet(line, lines_[i]) && Join(line, end, lines_[i])) return true;
    }
  }
  return false;
}

// The other one goes on from that end of the line, straight on.
bool LineSet::Join(Line& line, int end, Line& other) {
  const int otherFar = other.ends[0] == line.ends[end] ? 1 : 0;
  const auto pointOf = [](const Line& of, int end) { return end == 0 ? of.record.line.start : of.record.line.end; };
  const DPOINT from = pointOf(line, 1 - end);
  const DPOINT joint = pointOf(line, end);
  const DPOINT to = pointOf(other, otherFar);
  if (Dot(geometry::From(from, joint), geometry::From(joint, to)) < 0) return false;
  const double bend = std::fmax(line.bend, other.bend) + std::fabs(geometry::Line(from, to).Aside(joint));
  if (bend > tolerance_) return false;
  line.record.line = {from, to};
  line.ends[0] = line.ends[1 - end];
  line.ends[1] = other.ends[otherFar];
  line.bend = bend;
  line.isChanged = true;
  other.isGone = true;
  return true;
}

bool LineSet::Commit(LongWork& work) const {
  Replacement change;
  for (const Line& line : lines_) {
    if (line.isGone || line.isChanged) change.Put(line.element, std::span(&line.record, line.isGone ? 0 : 1));
  }
  return change.Commit(nullptr, &work);
}

// ---- the command ----

enum Part { DOUBLES = 1, CONTINUATIONS, DONE, CANCEL };

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, DOUBLES, "重複"_sj, {10, 0, 6, 1}},
    {PanelPart::CHECK, CONTINUATIONS, "連結"_sj, {10, 1, 6, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {8, 9, 8, 1}},
    {PanelPart::PUSH, CANCEL, "取消"_sj, {0, 9, 8, 1}},
};

constexpr MenuRow kMenu[] = {{21, "重複"_sj, DOUBLES}, {22, "連結"_sj, CONTINUATIONS}, kSeparator};

class CEditJoinOverlap final : public DrawCommand {
 public:
  CEditJoinOverlap() : DrawCommand("JOIN_OVL", kPanel, kMenu) {}

 private:
  std::vector<Parameter> Parameters() override {
    return {{"枠検出モード"_sj, options_},
            {"重複ボタン"_sj, dropsDoubles_, DOUBLES},
            {"連結ボタン"_sj, joins_, CONTINUATIONS}};
  }

  bool Choose() override { return ChooseElements(PX_KIND_LINE, options_) && chosen_; }
  const char* Prompt() const override {
    return "結合する種類を選択し、[完了]をクリックしてください。(ESC=要素選択)"_sj;
  }
  Awaited Awaits() const override { return {.events = 0}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPanelEvent(int part, int before) override;

  bool Run();  // false: the user stopped it

  int options_ = KO_SELECT_INSIDE;
  int dropsDoubles_ = 1;
  int joins_ = 1;
};

void CEditJoinOverlap::OnPanelEvent(int part, int /*before*/) {
  if (!dropsDoubles_ && !joins_) {  // one of them always holds
    (part == DOUBLES ? dropsDoubles_ : joins_) = 1;
    SetValue(part, 1);
  }
  if (part == DONE ? Run() : part == CANCEL) StartAgain();
}

bool CEditJoinOverlap::Run() {
  LongWork work("線分結合処理実行中"_sj);
  LineSet lines(chosen_, Tolerance());
  const double steps = static_cast<double>(lines.Count()) * (dropsDoubles_ + joins_);
  double done = 0;
  const auto forEach = [&](void (LineSet::*step)(std::size_t)) {
    for (std::size_t i = 0; i < lines.Count() && !work.IsStopped(); ++i) {
      (lines.*step)(i);
      work.Reached(++done / steps);
    }
  };
  if (dropsDoubles_) forEach(&LineSet::DropDoubles);
  if (joins_) forEach(&LineSet::Lengthen);
  lines.Commit(work);
  if (work.IsStopped()) return false;
  KoDSP_MSG("結合処理が終了しました。"_sj);
  return true;
}

const Command<CEditJoinOverlap> kCommand("線分結合"_sj);

}  // namespace
