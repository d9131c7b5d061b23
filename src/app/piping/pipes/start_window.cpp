#include "app/piping/pipes/start_window.h"

#include "app/piping/notes/label_steps.h"
#include "app/piping/pipes/cut_crossings.h"
#include "app/piping/pipes/fitting_patterns.h"
#include "lib/parts/part_windows.h"
#include "lib/piping/layers.h"
#include "lib/shared/parameter_panel.h"
#include "lib/shared/reckoned.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

constexpr const char* kIntervals[] = {"0", "1", "2", "3", "10", "15", "20", "30"};

}  // namespace

bool ChoosePipeStyle(PipeStyleChoice& choice, LabelSettings& labels, const PipingMasters& masters) {
  PipingSettings settings = PipingSettings::Stored();
  const auto system = [&] { return static_cast<piping::System>(choice.system); };
  const auto looks = [&]() -> PipingSettings::System& {
    return settings.systems[static_cast<std::size_t>(choice.system)];
  };

  // The rows show one system at a time.
  PipingSettings::System shown;
  int style = 0, page = 0, layer = 0;
  std::string code = choice.code;
  const auto styles = [&] {
    return PartGroup(PipingFolder(), PipingMasters::StyleList(system(), choice.doubleLine != 0), "");
  };
  const auto findStyle = [&] {
    const PartGroup group = styles();
    const MasterPart* const part = group.Find(code);
    style = part != nullptr ? static_cast<int>(part - group.Parts().data()) : 0;
  };
  const auto show = [&] {
    shown = looks();
    layer = shown.pipe.layer - 1;
    findStyle();
  };
  const auto keep = [&] {
    shown.pipe.layer = layer + 1;
    looks() = shown;
  };
  show();

  const bool isFixed = choice.system >= piping::kGas;  // these begin with a system of their own
  std::vector<std::string> names(kSystemNames.begin(), isFixed ? kSystemNames.end() : kSystemNames.begin() + 4);
  names[piping::kWaste] = "下水"_sj;  // as users call it
  const auto pictures = [&] {
    const PipeLook& look = shown.pipe;
    return ThumbnailsOf(styles(), false,
                        {.colour = look.colour, .lineType = look.lineType, .lineWidth = look.lineWidth});
  };

  PipingSettings::Cut& cut = settings.cut;
  int gapShape = PlaceOfGapShape(cut.shape);
  const std::string refusal = platform::Format("切断間隔は%d～%dの範囲内で設定してください。"_sj,
                                               static_cast<int>(cut.least), static_cast<int>(cut.most));
  int chosenSystem = choice.system;
  RunOptions& options = choice.options;
  Dialog window(
      "配線・配管スタイル"_sj,
      {Enabled([=] { return !isFixed; }, List(1026, "設備"_sj, chosenSystem, names)),
       OnDoubleClick(1, Gallery(1021, style, pictures)),
       Beside({Radio(1031, "単線"_sj, choice.doubleLine, 0), Radio(1032, "複線"_sj, choice.doubleLine, 1)}),
       Beside(
           {Box("表示"_sj,
                {Colour(1022, "色"_sj, shown.pipe.colour), Picker(1024, "施工"_sj, Pick::LineType, shown.pipe.lineType),
                 Picker(1002, "線幅"_sj, Pick::LineWidth, shown.pipe.lineWidth),
                 Beside({Check(1010, "レイヤ"_sj, shown.ownLayer),
                         Enabled([&] { return shown.ownLayer != 0; }, Layer(1025, "", page, layer, WithPipeLayers()))}),
                 Beside({Check(1018, "中心線"_sj, shown.hasCentreLine),
                         Enabled([&] { return shown.hasCentreLine != 0; }, Colour(1023, "", shown.centreLine.colour))}),
                 Check(1017, "自動継手"_sj, options.hasFittings), Check(1063, "流れ方向指示"_sj, options.asksFlow),
                 Button(1033, "継手変換マスタ編集"_sj, [&] { EditFittingPatterns(masters, system()); })}),
            Box(nullptr,
                {Box("文字"_sj, {Check(1055, "配管文字"_sj, labels.isAutomatic),
                                 Beside({Check(1011, "管長"_sj, labels.items, kLength),
                                         Check(1012, "管種・径"_sj, labels.items, kKindAndSize),
                                         Check(1013, "レベル"_sj, labels.items, kLevels)}),
                                 Beside({Check(1014, "勾配"_sj, labels.items, kGradient),
                                         List(1027, "", labels.notation, {"表記①"_sj, "表記②"_sj})}),
                                 Beside({Check(1015, "注記"_sj, labels.hasNote),
                                         List(1034, "", labels.hasLeader, {"引出なし"_sj, "引出あり"_sj})}),
                                 Beside({Button(1035, "注記選択"_sj, [&] { ChooseNote(labels.note); }),
                                         Text(1057, "", labels.note, 80)})}),
                 Box("交差"_sj, {Beside({Check(1056, "切断"_sj, cut.automatic),
                                         List(1028, "", gapShape,
                                              {"ストレート切断"_sj, "ツバ付切断"_sj, "円弧溝"_sj, "点線切断"_sj}),
                                         Button(1030, "種類"_sj, [&] { ChooseGapShape(gapShape); })}),
                                 Reckoned(Combo(1029, "間隔"_sj, cut.gap, kIntervals,
                                                {.least = cut.least, .most = cut.most, .refusal = refusal.c_str()}),
                                          kNumberFromZero, "間隔"_sj)})})}),
       OkCancel()});
  window.On(1026, [&] {
    keep();
    choice.system = chosenSystem;
    show();
    window.Refresh();
  });
  window.On(1021, [&] { code = styles().Parts().at(static_cast<std::size_t>(style)).code; });
  for (const int id : {1031, 1032}) {
    window.On(id, [&] {
      findStyle();
      window.Refresh();
    });
  }
  window.On(1014, [&] {
    if ((labels.items & kGradient) != 0) labels.hasNote = 0;
    window.Refresh();
  });
  window.On(1015, [&] {
    if (labels.hasNote != 0) labels.items &= ~kGradient;
    window.Refresh();
  });
  const PipeStyleChoice before = choice;
  const LabelSettings labelsBefore = labels;
  if (window.Run() != 1) {
    choice = before;
    labels = labelsBefore;
    return false;
  }
  keep();
  cut.shape = GapShapeAt(gapShape);
  settings.StoreLooks();
  settings.StoreCut();
  labels.StoreItems();
  options.hasGaps = cut.automatic;
  const PartGroup group = styles();
  choice.code = group.Parts().empty() ? "" : group.Parts()[static_cast<std::size_t>(style)].code;
  return true;
}
