#include "app/piping/pipes/cut_crossings.h"

#include "app/piping/pipes/choose.h"
#include "lib/piping/crossings.h"
#include "lib/piping/edit.h"
#include "lib/shared/components.h"
#include "lib/shared/figures.h"
#include "lib/widgets/widgets.h"

namespace {

struct Cut {
  PX_NODE* upper;
  PX_NODE* lower;
  bool isChosen;  // by the user
};

// Nothing: the user gave no answer.
std::optional<std::vector<Cut>> CutsAround(const std::vector<PX_NODE*>& pipes) {
  std::vector<Cut> cuts;
  for (std::size_t i = 0; i < pipes.size(); ++i) {
    const Network network;
    const Pipe& pipe = network.PipeOf(pipes[i]);
    for (PX_NODE* const other : network.Near(pipe)) {
      const auto done = pipes.begin() + static_cast<std::ptrdiff_t>(i);
      if (std::find(pipes.begin(), done, other) != done || IsUnseen(other)) continue;
      const std::vector<PipeCrossing> crossings = CrossingsWithFittings(network, pipe, network.PipeOf(other));
      const auto has = [&](int lower) {
        return std::ranges::any_of(crossings, [&](const PipeCrossing& one) { return one.Lower() == lower; });
      };
      if (has(0)) cuts.push_back({other, pipes[i], false});
      if (has(1)) cuts.push_back({pipes[i], other, false});
      if (!has(-1)) continue;
      const std::optional<PX_NODE*> lower =
          ChooseOfTwo(pipes[i], other, "低い配管（切断される配管）を選択してください。(ESC=取消)"_sj);
      if (!lower) return {};
      cuts.push_back({*lower == other ? pipes[i] : other, *lower, true});
    }
  }
  return cuts;
}

}  // namespace

bool CutCrossings(const std::vector<PX_NODE*>& pipes) {
  KoDSP_MSG("切断処理中"_sj);
  const std::optional<std::vector<Cut>> cuts = CutsAround(pipes);
  if (!cuts) return false;
  if (cuts->empty()) return true;
  PipingEdit edit;
  for (const Cut& cut : *cuts) {
    Pipe lower = edit.PipeOf(cut.lower);
    const std::vector<PipeGap> gaps =
        GapsUnder(WithFittings(edit, edit.PipeOf(cut.upper)), lower, edit.Settings(), DrawingScale(), cut.isChosen);
    OpenGaps(lower, gaps);
    edit.Put(lower);
  }
  return edit.Commit();
}

// ---- how gaps look ----

namespace {

constexpr int kPlaces[] = {PipeGap::PLAIN, PipeGap::FLANGED, PipeGap::GROOVE, PipeGap::DOTTED};
constexpr const char* kNames[] = {"ストレート切断"_sj, "ツバ付切断"_sj, "円弧溝"_sj, "点線切断"_sj};

void DrawSample(PX_DB& drawing, int shape) {
  const auto pipe = [](DPOINT start, DPOINT end) {
    Pipe pipe;
    pipe.ends[0] = {start, start};
    pipe.ends[1] = {end, end};
    pipe.line = {1, 7, 0, 0};
    return pipe;
  };
  PipingSettings settings;
  settings.cut.shape = shape;
  settings.cut.gap = 24;
  settings.cut.flange = 8;
  const Pipe upper = pipe({0, -40}, {0, 40});
  Pipe lower = pipe({-60, 0}, {60, 0});
  lower.gaps = GapsUnder(upper, lower, settings, 1, true);
  const auto draw = [&](const auto& self, const ElementTree& tree) -> void {
    if (tree.element.type != 0 && tree.element.type != PX_TYPE_POINT) rows::Draw(drawing, tree.element);
    for (const ElementTree& member : tree.members) self(self, member);
  };
  for (const Pipe& each : {upper, lower}) draw(draw, Drawn(each, settings, 1));
}

}  // namespace

int PlaceOfGapShape(int shape) {
  const int* const found = std::ranges::find(kPlaces, shape);
  return found != std::end(kPlaces) ? static_cast<int>(found - kPlaces) : 0;
}

int GapShapeAt(int place) {
  return place >= 0 && place < static_cast<int>(std::size(kPlaces)) ? kPlaces[place] : PipeGap::PLAIN;
}

bool ChooseGapShape(int& place) {
  std::vector<rows::Thumbnail> pictures;
  for (std::size_t i = 0; i < std::size(kPlaces); ++i) {
    pictures.push_back({kNames[i], [shape = kPlaces[i]](PX_DB& drawing) { DrawSample(drawing, shape); }});
  }
  int chosen = place;
  Dialog window("切断種別の選択"_sj, {rows::OnDoubleClick(1, rows::Gallery(1021, chosen, pictures)), rows::OkCancel()});
  if (window.Run() != 1) return false;
  place = chosen;
  return true;
}
