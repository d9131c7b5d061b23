// PKigo: marks in the lines of pipes, which tell what flows in them.
#include "lib/parts/part_windows.h"
#include "lib/piping/edit.h"
#include "lib/piping/marks.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/pick.h"
#include "platform/number_text.h"

namespace {

enum Part { MODE = 1, CHOOSE, NAME, SIZE, SIZE_CAPTION };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "作成,削除"_sj, {0, 0, 16, 1}},
    {PanelPart::PUSH, CHOOSE, "管記号選択"_sj, {0, 2, 16, 1}},
    {PanelPart::LIST, NAME, nullptr, {0, 3, 16, 1}},
    {PanelPart::TEXT, SIZE_CAPTION, "サイズ"_sj, {0, 5, 6, 1}},
    {PanelPart::COMBO, SIZE, nullptr, {6, 5, 10, 1}, "サイズ"_sj, "サイズ"_sj, kPositiveNumber},
};

// The same kinds serve both picks, so a mark can be deleted wherever one can be set.
constexpr std::uint32_t kMarked = piping::kPipe | piping::kRiserLine;

// Puts a mark into a pipe, or takes one out. Creating takes two clicks: OnPick keeps the pipe,
// OnPointEvent places the mark. Deleting takes one free click, from which the mark is searched.
// Mark serves the rubber band as well as the final click, so what is shown is what gets stored.
class CPKigo final : public DrawCommand {
 public:
  CPKigo() : DrawCommand("PKIGO", kPanel, {}, PipingFile()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"記号色"_sj, colour_},
            {"処理種別"_sj, deletes_, MODE},
            {"記号コード"_sj, code_},
            {"サイズリスト"_sj, sizeList_},
            {"サイズ"_sj, size_},
            {"1/50サイズ"_sj, usualSize_},
            {"1/100サイズ"_sj, smallScaleSize_},
            {"サイズ最小値"_sj, leastSize_},
            {"サイズ最大値"_sj, mostSize_}};
  }
  std::vector<std::string> Entries(int part) override;
  bool Choose() override;
  void OnPanelMade() override { ShowChoice(); }
  void ShowChoice();
  bool ChooseMark();
  std::size_t Row() const;

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return pipe_ != nullptr; }
  void DropFigure() override { pipe_ = nullptr; }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  std::optional<ElementTree> Mark(const Network& network, DPOINT cursor) const;
  void Delete(DPOINT point);

  PartGroup marks_{PipingFolder(), "Pkigo.ini", ""};
  // Shape of the mark that code_ names, loaded by ShowChoice. OnPick takes no pipe without it,
  // which is why Mark may use it unasked.
  std::optional<PipeMarkShape> shape_;
  int colour_ = 7;  // -1: the pipe's
  int deletes_ = 0;
  std::string code_;
  std::string sizeList_ = "1.0,2.0,3.0,4.0,5.0,6.0,7.0,8.0,9.0,10.0";
  double size_ = 5, usualSize_ = 5, smallScaleSize_ = 3, leastSize_ = 0.1, mostSize_ = 100;  // on paper

  PX_NODE* pipe_ = nullptr;
};

// ---- the mark ----

std::size_t CPKigo::Row() const {
  const std::vector<MasterPart>& parts = marks_.Parts();
  const auto found = std::ranges::find(parts, code_, &MasterPart::code);
  return found != parts.end() ? static_cast<std::size_t>(found - parts.begin()) : 0;
}

std::vector<std::string> CPKigo::Entries(int part) {
  if (part == SIZE) return {sizeList_};  // with its commas
  std::vector<std::string> names;
  for (const MasterPart& mark : marks_.Parts()) names.push_back(mark.name);
  return names;
}

bool CPKigo::Choose() {
  if (!ChooseMark()) return false;
  // Only here does the scale set the size; choosing another mark later from the panel leaves a
  // typed size alone.
  size_ = IsSmallScale(DrawingScale()) ? smallScaleSize_ : usualSize_;
  return true;
}

void CPKigo::ShowChoice() {
  ShowNumber(SIZE, size_);
  if (marks_.Parts().empty()) return;
  const MasterPart& part = marks_.Parts()[Row()];
  SetValue(NAME, static_cast<int>(Row()));
  shape_ = MarkShape(marks_.Open(part), part.code);
}

// 管記号スタイル
bool CPKigo::ChooseMark() {
  int isReversed = 0;
  int chosen = static_cast<int>(Row());
  int hasColour = colour_ >= 0 ? 1 : 0;
  // With -1, the pipe's own colour, the colour field still needs a value to start from.
  int colour = std::max(colour_, 1);
  // The gallery may show the master backwards: of 10 marks, the one shown at 2 is then number 7 in
  // the master, and number 7 is shown at 2.
  const auto place = [&] {  // in the master, and back
    return isReversed != 0 ? static_cast<int>(marks_.Parts().size()) - 1 - chosen : chosen;
  };
  const auto pictures = [&] {
    return ThumbnailsOf(marks_, isReversed != 0,
                        {.layer = -1, .colour = hasColour != 0 ? colour : -1, .hintLayer = kHintLayer});
  };
  Dialog window(
      "管記号スタイル"_sj,
      {rows::OnDoubleClick(1, rows::Gallery(1021, chosen, pictures)),
       rows::Box("色"_sj,
                 {rows::Beside({rows::Check(1009, "指定色"_sj, hasColour),
                                rows::Enabled([&] { return hasColour != 0; }, rows::Colour(1022, "", colour))})}),
       rows::Beside({rows::Button(1011, [&] { return isReversed != 0 ? "昇順"_sj : "逆順"_sj; }),
                     rows::Button(1026, "移動"_sj)}),
       rows::OkCancel()});
  window.On(1011, [&] {
    isReversed = 1 - isReversed;
    chosen = place();
    window.Refresh();
  });
  window.On(1026, [&] {
    // ChangeOrder works on places in the master, so the shown place is converted before the call
    // and the new one converted back after it.
    int moved = place();
    if (!ChangeOrder(marks_, moved)) return;
    chosen = moved;
    chosen = place();
    window.Refresh();
  });
  if (window.Run() != 1) return false;
  colour_ = hasColour != 0 ? colour : -1;
  const int row = place();
  // With an empty master there is no row to take, and code_ keeps its value.
  if (row >= 0 && row < static_cast<int>(marks_.Parts().size())) {
    code_ = marks_.Parts()[static_cast<std::size_t>(row)].code;
  }
  return true;
}

void CPKigo::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case MODE: return DropFigure();
    case CHOOSE:
      if (!ChooseMark()) return;
      // The held pipe is let go before ShowChoice loads another shape, so no begun mark goes on
      // with a shape that may have come back empty.
      DropFigure();
      ChangePanel(kPanel);  // its list has their order
      return ShowChoice();
    case NAME:
      if (marks_.Parts().empty()) return;
      code_ = marks_.Parts()[static_cast<std::size_t>(GetValue(NAME))].code;
      DropFigure();
      return ShowChoice();
    case SIZE: {
      const double typed = platform::ReadNumber(GetText(SIZE));
      // A size outside leastSize_ to mostSize_ is not taken; the next line then shows the old one
      // again. With the usual limits 0.1 and 100, typing 250 leaves 5 at 5.
      if (typed >= leastSize_ && typed <= mostSize_) size_ = typed;
      size_ = ShowNumber(SIZE, size_);
      return;
    }
    default: return;
  }
}

// ---- its steps ----

const char* CPKigo::Prompt() const {
  if (deletes_ != 0) return "記号を指示して下さい。(ESC=取消)"_sj;
  return pipe_ == nullptr ? "配管を指示して下さい。(ESC=取消)"_sj : "記号作画位置を指示して下さい。(ESC=配管指示)"_sj;
}

Awaited CPKigo::Awaits() const {
  if (deletes_ != 0) return {PEV_GETPOS_FREE};
  if (pipe_ != nullptr) return {};
  return {PEV_GETELEM, PX_KIND_GROUP, IsPiping({.kinds = kMarked})};
}

void CPKigo::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (!shape_) return;
  pipe_ = element;
  Hold(element);
}

std::optional<ElementTree> CPKigo::Mark(const Network& network, DPOINT cursor) const {
  // The size is meant on paper, and dividing by the scale turns it into drawing units: 5 at a
  // scale of 0.02 gives 250.
  return MarkAt(network.PipeOf(pipe_), *shape_, size_ / DrawingScale(), colour_, cursor);
}

void CPKigo::OnPointEvent(DPOINT point) {
  if (deletes_ != 0) return Delete(point);
  PipingEdit edit;
  const std::optional<ElementTree> mark = Mark(edit, point);
  // Without a mark at that point the pipe stays held, and the user can click elsewhere.
  if (!mark) return;
  // Changes are made to a copy of the pipe, which counts only once it is put back and the edit
  // committed.
  Pipe pipe = edit.PipeOf(pipe_);
  pipe.marks.push_back(*mark);
  edit.Put(pipe);
  edit.Commit();
  DropFigure();
}

void CPKigo::Delete(DPOINT point) {
  const Network network;
  // Tells PickAt which mark of a candidate pipe is meant, within the cursor's reach; a pipe
  // without one there yields null.
  const auto markOf = [&, reach = KoGetCursorArea()](PX_NODE* pipe) {
    const ElementTree* const mark = FindMark(network.PipeOf(pipe), point, reach);
    return mark != nullptr ? mark->element.node : nullptr;
  };
  const std::optional<PX_NODE*> mark = PickAt(point, SearchFor(PX_KIND_GROUP), IsPiping({.kinds = kMarked}),
                                              {.question = "よろしいですか？"_sj, .meant = markOf});
  if (!mark || *mark == nullptr) return;
  PipingEdit edit;
  // The answer is the mark's own node, so its pipe is found again as the owner.
  Pipe pipe = edit.PipeOf(KoGET_OWNER(*mark));
  // Compared by node, so another mark of the same shape in that pipe stays.
  std::erase_if(pipe.marks, [&](const ElementTree& each) { return each.element.node == *mark; });
  edit.Put(pipe);
  edit.Commit();
}

int CPKigo::RubberBandProc(DPOINT cursor) {
  if (pipe_ == nullptr) return 0;
  if (const std::optional<ElementTree> mark = Mark(Network(), cursor)) ShowTree(*mark);
  KoRUB_DSPALL(0);
  return 1;
}

const Command<CPKigo> kCommand("PKigo");

}  // namespace
