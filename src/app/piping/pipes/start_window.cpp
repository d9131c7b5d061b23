#include "app/piping/pipes/start_window.h"

#include "lib/curves/curves.h"
#include "lib/piping/layers.h"
#include "lib/shared/figures.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

// As the style draws it, in the looks of the system.
void DrawSample(PX_DB& drawing, std::string_view code, const PipeLook& look, bool isDouble) {
  constexpr DPOINT kStraight[] = {{0, 0}, {100, 0}};
  constexpr DPOINT kFurther[] = {{0, 0}, {40, 0}, {40, 40}, {100, 40}};
  const std::span<const DPOINT> way = code == kThroughPoints ? std::span<const DPOINT>(kFurther) : kStraight;
  for (std::size_t i = 1; i < way.size(); ++i) {
    const geometry::Line leg(way[i - 1], way[i]);
    for (const double aside : {-4.0, 4.0}) {
      const geometry::Vector beside = geometry::Left(leg.direction) * (isDouble ? aside : 0);
      PX_ELEMENT line = MakeLine(geometry::Moved(way[i - 1], beside), geometry::Moved(way[i], beside));
      line.colour = static_cast<std::uint16_t>(look.colour);
      line.lineType = static_cast<std::uint8_t>(look.lineType);
      line.lineWidth = static_cast<std::uint8_t>(look.lineWidth);
      Draw(drawing, line);
    }
  }
}

}  // namespace

bool ChoosePipeStyle(PipeStyleChoice& choice, const PipingMasters& masters) {
  PipingSettings settings = PipingSettings::Stored();
  const auto system = [&] { return static_cast<piping::System>(choice.system); };
  const auto looks = [&]() -> PipingSettings::System& {
    return settings.systems[static_cast<std::size_t>(choice.system)];
  };

  // The rows show one system at a time.
  PipingSettings::System shown;
  int style = 0, page = 0, layer = 0;
  const auto show = [&] {
    shown = looks();
    layer = shown.pipe.layer - 1;
    const auto styles = masters.Styles(system());
    const auto found = std::ranges::find(styles, choice.code, &PipeStyle::code);
    style = found != styles.end() ? static_cast<int>(found - styles.begin()) : 0;
  };
  const auto keep = [&] {
    shown.pipe.layer = layer + 1;
    looks() = shown;
  };
  show();

  const bool isFixed = choice.system >= piping::kGas;  // these begin with a system of their own
  const std::vector<std::string> names(kSystemNames.begin(), isFixed ? kSystemNames.end() : kSystemNames.begin() + 4);
  const auto thumbnails = [&] {
    std::vector<Thumbnail> pictures;
    for (const PipeStyle& each : masters.Styles(system())) {
      pictures.push_back({each.name, [&shown, &choice, code = each.code](PX_DB& drawing) {
                            DrawSample(drawing, code, shown.pipe, choice.doubleLine != 0);
                          }});
    }
    return pictures;
  };
  int chosenSystem = choice.system;
  Dialog window("配線・配管スタイル"_sj,
                {Enabled([=] { return !isFixed; }, List(1026, "設備"_sj, chosenSystem, names)),
                 OnDoubleClick(1, Gallery(1021, style, thumbnails)),
                 Beside({Radio(1031, "単線"_sj, choice.doubleLine, 0), Radio(1032, "複線"_sj, choice.doubleLine, 1)}),
                 Colour(1022, "色"_sj, shown.pipe.colour), Picker(1024, "施工"_sj, Pick::LineType, shown.pipe.lineType),
                 Picker(1002, "線幅"_sj, Pick::LineWidth, shown.pipe.lineWidth),
                 Beside({Check(1010, "レイヤ"_sj, shown.ownLayer),
                         Enabled([&] { return shown.ownLayer != 0; }, Layer(1025, "", page, layer, WithPipeLayers()))}),
                 Beside({Check(1018, "中心線"_sj, shown.hasCentreLine),
                         Enabled([&] { return shown.hasCentreLine != 0; }, Colour(1023, "", shown.centreLine.colour))}),
                 OkCancel()});
  window.On(1026, [&] {
    keep();
    choice.system = chosenSystem;
    show();
    window.Refresh();
  });
  const PipeStyleChoice before = choice;
  if (window.Run() != 1) {
    choice = before;
    return false;
  }
  keep();
  settings.StoreLooks();
  const auto styles = masters.Styles(system());
  choice.code = styles.empty() ? "" : styles[static_cast<std::size_t>(style)].code;
  return true;
}
