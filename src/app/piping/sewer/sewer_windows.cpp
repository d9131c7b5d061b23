#include "app/piping/sewer/sewer_windows.h"

#include "lib/shared/elements.h"
#include "lib/shared/plugin_frame.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr double kMost = 99999.9;
constexpr std::size_t kLongestNumber = 20, kLongestText = 30;
constexpr Limits kFromZero{.least = 0, .most = kMost};

std::vector<std::string> LengthsIn(const PipingMasters& masters, const char* file, Measure measure) {
  std::vector<std::string> texts = masters.List(file, kLongestNumber);
  for (std::string& text : texts) text = measure.Text(std::strtod(text.c_str(), nullptr));
  return texts;
}

Row InUnit(Row field, Measure measure) { return Beside({std::move(field), Note(measure.Name())}); }

// ---- pipes at a manhole ----

class PipesHere {
 public:
  PipesHere(const Network& network, const PipingMasters& masters, const SewerMeasures& measures, PX_NODE* manhole,
            std::vector<SewerRun>& runs);
  ~PipesHere() { Light(false); }

  Row Rows(const PipingMasters& masters, const SewerMeasures& measures);
  void Choose();  // the list says which
  void Store();

 private:
  struct Here {
    int end;  // of the run
    TypedLength bottom, wall;
    std::vector<PipeSize> sizes;
    int size;
  };
  PX_NODE* Pipe(std::size_t i) const { return Leaves(i) ? runs_[i].pipes.front() : runs_[i].pipes.back(); }
  bool Leaves(std::size_t i) const { return pipes_[i].end == 0; }
  const char* Direction(std::size_t i) const { return Leaves(i) ? "流出"_sj : "流入"_sj; }
  std::vector<std::string> Lines() const;
  void Light(bool on) const;

  std::vector<SewerRun>& runs_;
  const SewerMeasures& measures_;
  std::vector<Here> pipes_;
  int chosen_ = 0;
  std::size_t shownPipe_ = 0;
  Here shown_{0, {0, {}}, {0, {}}, {}, 0};  // what the fields hold
};

std::vector<PipeSize> SizesOf(const PipingMasters& masters, const Pipe& pipe, const SewerRun& run, int& current) {
  std::vector<PipeSize> sizes;
  const auto kinds = masters.Kinds(static_cast<piping::System>(std::max(pipe.System(), 0)));
  const auto kind = std::ranges::find(kinds, platform::FieldText(pipe.data.kind), &PipeKind::name);
  if (kind != kinds.end()) sizes = kind->sizes;
  const auto own = std::ranges::find(sizes, static_cast<int>(run.size), &PipeSize::nominal);
  current = static_cast<int>(own - sizes.begin());
  if (own == sizes.end()) sizes.push_back({static_cast<int>(run.size), run.sizeName});
  return sizes;
}

PipesHere::PipesHere(const Network& network, const PipingMasters& masters, const SewerMeasures& measures,
                     PX_NODE* manhole, std::vector<SewerRun>& runs)
    : runs_(runs), measures_(measures) {
  for (const SewerRun& run : runs) {
    const int end = run.manholes[0] == manhole ? 0 : 1;
    int size = 0;
    const std::vector<PipeSize> sizes = SizesOf(masters, network.PipeOf(run.pipes.front()), run, size);
    pipes_.push_back({end, {run.bottoms[end], measures.bottom}, {run.wall, measures.wall}, sizes, size});
  }
  if (!pipes_.empty()) shown_ = pipes_[0];
  Light(true);
}

void PipesHere::Light(bool on) const {
  if (pipes_.empty()) return;
  on ? KoDSP_HILIGHT_ON(Pipe(shownPipe_)) : KoDSP_HILIGHT_OFF(Pipe(shownPipe_));
}

std::vector<std::string> PipesHere::Lines() const {
  std::vector<std::string> lines;
  for (std::size_t i = 0; i < pipes_.size(); ++i) {
    const TypedLength& bottom = (i == shownPipe_ ? shown_ : pipes_[i]).bottom;
    lines.push_back(std::string(Direction(i)) + "        " + measures_.bottom.Text(bottom.Length()));
  }
  return lines;
}

void PipesHere::Choose() {
  if (pipes_.empty() || chosen_ < 0) return;
  Light(false);
  pipes_[shownPipe_] = shown_;
  shownPipe_ = static_cast<std::size_t>(chosen_);
  shown_ = pipes_[shownPipe_];
  Light(true);
}

Row PipesHere::Rows(const PipingMasters& masters, const SewerMeasures& measures) {
  constexpr int kLines = 6;
  const auto sizes = [this] {
    std::vector<std::string> texts;
    for (const PipeSize& size : shown_.sizes) texts.push_back(measures_.size.Text(size.nominal));
    return texts;
  };
  const auto direction = [this] { return std::string(pipes_.empty() ? "" : Direction(shownPipe_)); };
  Row fields =
      Box(nullptr,
          {Note(direction),
           InUnit(Combo(1008, "管底深さ"_sj, shown_.bottom.shown, LengthsIn(masters, "KANDIP.CSV", measures.bottom),
                        {.least = -kMost, .most = kMost}),
                  measures.bottom),
           InUnit(List(1009, "管径"_sj, shown_.size, sizes), measures.size),
           InUnit(Combo(1010, "管厚"_sj, shown_.wall.shown, LengthsIn(masters, "KANATU.CSV", measures.wall), kFromZero),
                  measures.wall)});
  return Enabled([this] { return !pipes_.empty(); },
                 Box("管情報"_sj, {Beside({List(
                                               1005, "", chosen_, [this] { return Lines(); }, kLines),
                                           fields})}));
}

void PipesHere::Store() {
  if (pipes_.empty()) return;
  pipes_[shownPipe_] = shown_;
  for (std::size_t i = 0; i < pipes_.size(); ++i) {
    const Here& here = pipes_[i];
    runs_[i].bottoms[here.end] = here.bottom.Length();
    runs_[i].wall = here.wall.Length();
    const PipeSize& size = here.sizes[static_cast<std::size_t>(std::max(here.size, 0))];
    runs_[i].size = size.nominal;
    runs_[i].sizeName = size.name;
  }
}

}  // namespace

bool EditManhole(const Network& network, const PipingMasters& masters, const SewerMeasures& measures, Manhole& manhole,
                 std::vector<SewerRun>& runs) {
  std::string kind = manhole.kind, standard = manhole.standard;
  TypedLength ground(manhole.ground, measures.ground), depth(manhole.depth, measures.depth);
  PipesHere pipes(network, masters, measures, manhole.node, runs);
  Dialog window(
      "桝情報設定"_sj,
      {Box("桝情報"_sj, {ComboText(1001, "種別"_sj, kind, kLongestText, masters.List("MASUSYUBETU.CSV", kLongestText)),
                         ComboText(1002, "規格"_sj, standard, kLongestText, masters.List("masusyu.csv", kLongestText)),
                         InUnit(Combo(1003, "ＧＬ"_sj, ground.shown, LengthsIn(masters, "GL.CSV", measures.ground),
                                      {.least = -kMost, .most = kMost}),
                                measures.ground),
                         InUnit(Combo(1004, "桝深さ"_sj, depth.shown, LengthsIn(masters, "MASUDIP.CSV", measures.depth),
                                      {.least = -kMost, .most = kMost}),
                                measures.depth)}),
       pipes.Rows(masters, measures), OkCancel()});
  window.On(1005, [&] { pipes.Choose(); });
  if (window.Run() != 1) return false;
  manhole.kind = kind;
  manhole.standard = standard;
  manhole.ground = ground.Length();
  manhole.depth = depth.Length();
  pipes.Store();
  return true;
}

bool AskFall(const PipingMasters& masters, const SewerMeasures& measures, Fall fall, bool fromBelow,
             SewerChain& chain) {
  TypedLength depth(fall.depth, measures.depth), step(fall.step, measures.step), mud(fall.mud, measures.mud);
  double gradient = fall.percent, endDepth = 0;
  const Manhole& end = (fromBelow ? chain.front() : chain.back()).manhole;
  const auto reckon = [&] {
    Reckon(chain,
           {.depth = depth.Length(),
            .percent = gradient,
            .step = step.Length(),
            .mud = mud.Length(),
            .unit = measures.depth.Step()},
           fromBelow);
    endDepth = measures.depth.Shown(end.depth);
  };
  reckon();
  std::vector<std::string> gradients = masters.List("KOUBAI.CSV", kLongestNumber);
  for (std::string& text : gradients) {
    text = platform::Format("%.*f", std::clamp(measures.gradientDecimals, 0, 9), std::strtod(text.c_str(), nullptr));
  }
  constexpr int kFields[] = {1005, 1002, 1003, 1004};
  Dialog window(
      "勾配計算"_sj,
      {InUnit(Combo(kFields[0], "勾配計算開始桝深さ"_sj, depth.shown, LengthsIn(masters, "MASUDIP.CSV", measures.depth),
                    kFromZero),
              measures.depth),
       Enabled([] { return false; }, InUnit(Number(1006, "勾配計算終了桝深さ"_sj, endDepth), measures.depth)),
       Beside({Combo(kFields[1], "勾配"_sj, gradient, gradients, kFromZero), Note("％"_sj)}),
       InUnit(Combo(kFields[2], "段差"_sj, step.shown, LengthsIn(masters, "DANSA.CSV", measures.step), kFromZero),
              measures.step),
       InUnit(Combo(kFields[3], "泥溜め"_sj, mud.shown, LengthsIn(masters, "DORO.CSV", measures.mud), kFromZero),
              measures.mud),
       OkCancel()});
  for (const int field : kFields) window.On(field, reckon);
  window.Accepts([&] {
    return end.depth >= 0 ||
           platform::Ask(OwnerWindow(), "勾配計算後の桝深さが負の値になります。よろしいですか？"_sj, "勾配計算"_sj,
                         platform::Icon::Question, platform::Buttons::OkCancel) == platform::Answer::Ok;
  });
  return window.Run() == 1;
}
