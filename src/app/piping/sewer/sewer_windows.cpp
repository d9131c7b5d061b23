/*
 * Holds two dialogs for sewers: one edits a manhole with the pipes that meet there, the other
 * reckons the depths along a chain from a gradient. Both give lengths to their fields as
 * TypedLength, which knows its measure and whether the user typed it. PipesHere serves the first
 * dialog: its fields show one pipe at a time, and it stores and swaps that pipe when another is
 * chosen. At the end it returns just the runs that need to be updated.
 */
#include "app/piping/sewer/sewer_windows.h"

#include "lib/cadapi/cadapi.h"
#include "lib/shared/elements.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/reckoned.h"

using namespace rows;

namespace {

constexpr double kMost = 99999.9;
constexpr std::size_t kLongestNumber = 20, kLongestText = 30;

// Rewrites each offered value in the field's unit and decimals. An entry that doesn't begin with a
// number turns into 0.
std::vector<std::string> LengthsIn(const PipingMasters& masters, const char* file, Measure measure) {
  std::vector<std::string> texts = masters.List(file, kLongestNumber);
  for (std::string& text : texts) text = measure.Text(std::strtod(text.c_str(), nullptr));
  return texts;
}

Row InUnit(Row field, Measure measure) { return Beside({std::move(field), Note(measure.Name())}); }

// The values run on from ANY, so NOT_NEGATIVE is 5 and POSITIVE is 6; a new entry in between would
// shift them.
enum Typed { ANY = 4, NOT_NEGATIVE, POSITIVE };  // as calculators count them

struct LengthField {
  int id;
  const char* caption;
  const char* file;  // with what is offered
  Typed kind = NOT_NEGATIVE;
  // Falls back to the caption, which must therefore be declared before it.
  const char* title = caption;  // of the calculator
};

// `least`: below what the calculator takes where depths that were reckoned may lie.
Row LengthRow(const LengthField& field, TypedLength& length, const PipingMasters& masters, double least = 0) {
  const Measure measure = length.measure;
  const Row combo = Combo(field.id, field.caption, length.shown, LengthsIn(masters, field.file, measure),
                          {.least = least, .most = kMost, .decimals = measure.Decimals()});
  return InUnit(Reckoned(combo, field.kind, field.title), measure);
}

// ---- pipes at a manhole ----

class PipesHere {
 public:
  // pipes_ and runs_ go by the same index. runs_ keeps the runs as they came and is what later
  // changes are measured against. The shown pipe is highlighted from construction until the
  // destructor puts it out.
  PipesHere(const Network& network, const PipingMasters& masters, const SewerMeasures& measures, PX_NODE* manhole,
            std::vector<SewerRun> runs);
  ~PipesHere() { Light(false); }

  Row Rows(const PipingMasters& masters);
  void Choose();                // the list says which
  void RaiseGround(double by);  // from where it was at first
  std::vector<SewerRun> Changed(double risen);

 private:
  struct Here {
    int end;  // of the run
    TypedLength bottom, wall, diameter;
    std::vector<PipeSize> sizes;
    int size;
  };
  // The piece next to the manhole: the first one of a run that starts here, the last one of a run
  // that ends here.
  PX_NODE* Pipe(std::size_t i) const { return Leaves(i) ? runs_[i].pipes.front() : runs_[i].pipes.back(); }
  bool Leaves(std::size_t i) const { return pipes_[i].end == 0; }
  const char* Direction(std::size_t i) const { return Leaves(i) ? "流出"_sj : "流入"_sj; }
  std::vector<std::string> Lines() const;
  void Light(bool on) const;

  const std::vector<SewerRun> runs_;
  const SewerMeasures& measures_;
  std::vector<Here> pipes_;
  // What the list selects. It runs ahead of shownPipe_ until Choose has stored the fields and
  // switched over.
  int chosen_ = 0;
  std::size_t shownPipe_ = 0;
  // For the pipe in the fields this copy is the current one, and its entry in pipes_ may be out of
  // date until Choose or Changed writes it back.
  Here shown_{0, {0, {}}, {0, {}}, {0, {}}, {}, 0};  // what the fields hold
  std::string direction_;
};

// Gives the sizes of the pipe's kind and the position of the run's own. A size that isn't listed
// is added at the end: 125 beside 100 and 150 gets position 2. So there is always at least one
// size and `current` is valid.
std::vector<PipeSize> SizesOf(const PipingMasters& masters, const Pipe& pipe, const SewerRun& run, int& current) {
  std::vector<PipeSize> sizes;
  const auto kinds = masters.Kinds(static_cast<piping::System>(std::max(pipe.System(), 0)));
  const auto kind = std::ranges::find(kinds, platform::FieldText(pipe.data.kind), &PipeKind::name);
  if (kind != kinds.end()) sizes = kind->sizes;
  const auto own = std::ranges::find(sizes, static_cast<int>(run.size), &PipeSize::nominal);
  // Must come before push_back, which may move the vector and invalidate `own`. If nothing was
  // found it is the old length, exactly where the new entry goes.
  current = static_cast<int>(own - sizes.begin());
  if (own == sizes.end()) sizes.push_back({static_cast<int>(run.size), run.sizeName});
  return sizes;
}

PipesHere::PipesHere(const Network& network, const PipingMasters& masters, const SewerMeasures& measures,
                     PX_NODE* manhole, std::vector<SewerRun> runs)
    : runs_(std::move(runs)), measures_(measures) {
  for (const SewerRun& run : runs_) {
    // A run that doesn't start at this manhole is taken to end here.
    const int end = run.manholes[0] == manhole ? 0 : 1;
    int size = 0;
    const std::vector<PipeSize> sizes = SizesOf(masters, network.PipeOf(run.pipes.front()), run, size);
    pipes_.push_back(
        {end, {run.bottoms[end], measures.bottom}, {run.wall, measures.wall}, {run.size, measures.size}, sizes, size});
  }
  if (!pipes_.empty()) {
    shown_ = pipes_[0];
    direction_ = Direction(0);
  }
  Light(true);
}

// It blinks beside the manhole.
void PipesHere::Light(bool on) const {
  constexpr int kColour = 2;
  if (pipes_.empty()) return;
  KoSET_HILIGHT_COL(kColour, on);
  on ? KoDSP_HILIGHT_ON(Pipe(shownPipe_)) : KoDSP_HILIGHT_OFF(Pipe(shownPipe_));
  // Sets the highlight colour back, so it doesn't stay changed for others.
  KoSET_HILIGHT_COL(kColour, 0);
}

std::vector<std::string> PipesHere::Lines() const {
  std::vector<std::string> lines;
  for (std::size_t i = 0; i < pipes_.size(); ++i) {
    // The shown pipe's depth comes from the fields, so the list follows what is being typed.
    const TypedLength& bottom = (i == shownPipe_ ? shown_ : pipes_[i]).bottom;
    lines.push_back(std::string(Direction(i)) + "        " + measures_.bottom.Text(bottom.Length()));
  }
  return lines;
}

void PipesHere::Choose() {
  if (pipes_.empty() || chosen_ < 0) return;
  // Light works on shownPipe_, so the old pipe has to go dark before the index changes. The fields
  // are stored before they are overwritten, otherwise what was typed for the old pipe would be
  // lost.
  Light(false);
  pipes_[shownPipe_] = shown_;
  shownPipe_ = static_cast<std::size_t>(chosen_);
  shown_ = pipes_[shownPipe_];
  direction_ = Direction(shownPipe_);
  Light(true);
}

// Where nobody has told how deep a drain is, it stays at its level.
void PipesHere::RaiseGround(double by) {
  const auto follow = [&](Here& here, const SewerRun& run) {
    // Always starts from the run's original depth, so repeated calls don't add up: with a bottom
    // at 800, raising the ground by 200 and then to 300 in all gives 1000, then 1100.
    if (!run.hasDepths && !here.bottom.IsTyped()) here.bottom = {run.bottoms[here.end] + by, measures_.bottom};
  };
  for (std::size_t i = 0; i < pipes_.size(); ++i) follow(i == shownPipe_ ? shown_ : pipes_[i], runs_[i]);
}

Row PipesHere::Rows(const PipingMasters& masters) {
  constexpr int kLines = 6;
  const auto sizes = [this] {
    std::vector<std::string> texts;
    for (const PipeSize& size : shown_.sizes) texts.push_back(measures_.size.Text(size.nominal));
    return texts;
  };
  // Mechanical piping takes any diameter; otherwise the user picks from the sizes of the pipe's
  // kind.
  const Row size = kPiping.isMechanical ? LengthRow({1009, "管径"_sj, "KANKEI.CSV"}, shown_.diameter, masters)
                                        : InUnit(List(1009, "管径"_sj, shown_.size, sizes), measures_.size);
  const Row list = List(
      1005, "", chosen_, [this] { return Lines(); }, kLines);
  // All fields work on shown_, so replacing it is enough to switch them to another pipe. The
  // direction is only displayed, and negative depths are allowed.
  const Row fields = Box(nullptr, {Enabled([] { return false; }, Text(1000, "入/出"_sj, direction_, kLongestText)),
                                   LengthRow({1008, "管底深さ"_sj, "KANDIP.CSV"}, shown_.bottom, masters, -kMost), size,
                                   LengthRow({1010, "管厚"_sj, "KANATU.CSV"}, shown_.wall, masters)});
  return Enabled([this] { return !pipes_.empty(); },
                 Box("管情報"_sj, {Beside({Box(nullptr, {Note("入/出        管底深さ"_sj), list}), fields})}));
}

std::vector<SewerRun> PipesHere::Changed(double risen) {
  std::vector<SewerRun> changed;
  // The shown pipe's latest values exist only in shown_, so they are stored before the loop reads
  // pipes_.
  if (!pipes_.empty()) pipes_[shownPipe_] = shown_;
  for (std::size_t i = 0; i < pipes_.size(); ++i) {
    const Here& here = pipes_[i];
    SewerRun run = runs_[i];
    run.bottoms[here.end] = here.bottom.Length();
    run.wall = here.wall.Length();
    // A list without a selection counts as the first size. SizesOf leaves at least one, so the
    // index holds.
    const PipeSize& size = here.sizes[static_cast<std::size_t>(std::max(here.size, 0))];
    if (!kPiping.isMechanical) {
      run.size = size.nominal;
      run.sizeName = size.name;
    } else if (here.diameter.IsTyped()) {
      run.size = here.diameter.Length();
      run.sizeName = WithNumber(run.sizeName, static_cast<int>(run.size));
    }
    const bool isOther = here.bottom.IsTyped() || here.wall.IsTyped() || run.sizeName != runs_[i].sizeName;
    // Runs with depths of their own keep them when the ground moves, so their levels change and
    // they are returned though nothing was typed. A run without depths stays at its level and
    // needs no update for that.
    if (isOther || (risen != 0 && run.hasDepths)) changed.push_back(std::move(run));
  }
  return changed;
}

}  // namespace

// `runs` comes in with all the runs at the manhole and goes out with just those that must be
// updated. If the window isn't accepted, neither the manhole nor the runs are touched.
bool EditManhole(const Network& network, const PipingMasters& masters, const SewerMeasures& measures, Manhole& manhole,
                 std::vector<SewerRun>& runs, QPoint& place) {
  std::string kind = manhole.kind, standard = manhole.standard;
  TypedLength ground(manhole.ground, measures.ground), depth(manhole.depth, measures.depth);
  PipesHere pipes(network, masters, measures, manhole.node, runs);
  Dialog window(
      "桝情報設定"_sj,
      {Box("桝情報"_sj, {ComboText(1001, "種別"_sj, kind, kLongestText, masters.List("MASUSYUBETU.CSV", kLongestText)),
                         ComboText(1002, "規格"_sj, standard, kLongestText, masters.List("masusyu.csv", kLongestText)),
                         LengthRow({1003, "ＧＬ"_sj, "GL.CSV", ANY, "GL"}, ground, masters, -kMost),
                         LengthRow({1004, "桝深さ"_sj, "MASUDIP.CSV"}, depth, masters, -kMost)}),
       pipes.Rows(masters), OkCancel()});
  window.On(1005, [&] { pipes.Choose(); });
  // manhole.ground still holds the old value while the window is open, so this is the whole rise
  // so far and not the latest step.
  window.On(1003, [&] { pipes.RaiseGround(ground.Length() - manhole.ground); });
  if (window.RunAt(place) != 1) return false;
  // Must come before manhole.ground is overwritten, or the rise would always be 0.
  runs = pipes.Changed(ground.Length() - manhole.ground);
  manhole.kind = kind;
  manhole.standard = standard;
  manhole.ground = ground.Length();
  manhole.depth = depth.Length();
  return true;
}

// The chain must have at least one manhole. It is reckoned in place while the window is open, so
// it is altered even if the user cancels, and the result tells whether to use it.
bool AskFall(const PipingMasters& masters, const SewerMeasures& measures, Fall fall, bool fromBelow, SewerChain& chain,
             QPoint& place) {
  TypedLength depth(fall.depth, measures.depth), step(fall.step, measures.step), mud(fall.mud, measures.mud);
  double gradient = fall.percent, endDepth = 0;
  const Measure ofGradients{2, measures.gradientDecimals};  // taken as they are
  // The manhole where reckoning finishes: the first of the chain when it starts from below,
  // otherwise the last. It is a reference, so it shows the new depth after each pass.
  const Manhole& end = (fromBelow ? chain.front() : chain.back()).manhole;
  const auto reckon = [&] {
    Reckon(chain,
           {.depth = depth.Length(),
            .percent = ofGradients.Typed(gradient),
            .step = step.Length(),
            .mud = mud.Length(),
            .unit = measures.depth.Step()},
           fromBelow);
    endDepth = measures.depth.Shown(end.depth);
  };
  // Fills in the end depth before the window is first shown; afterwards a change in any of the
  // four fields does so.
  reckon();
  constexpr LengthField kDepth{1005, "勾配計算開始桝深さ"_sj, "MASUDIP.CSV", NOT_NEGATIVE, "勾配計算開始深さ"_sj},
      kStep{1003, "段差"_sj, "DANSA.CSV"}, kMud{1004, "泥溜め"_sj, "DORO.CSV"};
  constexpr int kGradient = 1002;
  const Limits percent{.least = 0, .most = kMost, .decimals = ofGradients.Decimals()};
  const Limits asMeasured{.decimals = measures.depth.Decimals()};
  Dialog window(
      "勾配計算"_sj,
      {LengthRow(kDepth, depth, masters),
       Enabled([] { return false; },
               InUnit(Number(1006, "勾配計算終了桝深さ"_sj, endDepth, asMeasured), measures.depth)),
       Beside({Reckoned(Combo(kGradient, "勾配"_sj, gradient, LengthsIn(masters, "KOUBAI.CSV", ofGradients), percent),
                        POSITIVE, "勾配"_sj),
               Note("％"_sj)}),
       LengthRow(kStep, step, masters), LengthRow(kMud, mud, masters), OkCancel()});
  for (const int field : {kDepth.id, kGradient, kStep.id, kMud.id}) window.On(field, reckon);
  window.Accepts([&] {
    // A negative end depth is accepted only after the user confirms it; depths of 0 or more pass
    // without a question.
    return end.depth >= 0 || Confirms("勾配計算後の桝深さが負の値になります。よろしいですか？"_sj, "勾配計算"_sj,
                                      platform::Buttons::OkCancel);
  });
  return window.RunAt(place) == 1;
}
