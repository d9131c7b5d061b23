#include "app/cmdraster/settings.h"

#include "app/cmdraster/layer_widths.h"
#include "lib/plot/messages.h"
#include "lib/plot/windows.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/modules.h"

using namespace rows;

namespace {

std::filesystem::path SettingsFile() { return platform::UserFolder() / "tolm.ini"; }

}  // namespace

plot::Environment ReadSettings(const PX_DBHEAD& drawing) {
  plot::Environment environment(plot::Environment::kRaster, drawing);
  environment.Read(platform::ReadFile(SettingsFile()).value_or(""));
  return environment;
}

void ChangeSettings(const PX_DBHEAD& drawing, double resolution) {
  plot::Environment environment = ReadSettings(drawing);
  const PX_STYLES& styles = drawing.styles;
  const double shown = resolution > 0 ? resolution : environment.Real("TOLMSAVE");
  std::vector<std::string> offered;
  for (std::size_t i = 0; i < 20 && !environment.Text("TOLMRATE", i).empty(); ++i) {
    offered.push_back(environment.Text("TOLMRATE", i));
  }
  const std::string current = std::to_string(static_cast<int>(shown));
  if (std::ranges::find(offered, current) == offered.end()) offered.push_back(current);
  std::string chosen = current;
  std::vector<LayerWidth> layerWidths = ReadLayerWidths();
  const auto changeColours = [&] {
    if (environment.Whole("TOLMCOLLAY") != 0) return ChangeLayerWidths(layerWidths);
    environment.Whole("ペン番号"_sj) = 0;
    plot::ChangeColours(environment, styles);
  };
  int& texts = environment.Whole("漢字"_sj);
  if (texts == 3) texts = 1;

  Dialog window("環境設定"_sj,
                {Enabled([=] { return resolution <= 0; }, Choose(654, "解像度(dpi)"_sj, chosen, offered)),
                 Box("[ 文字 ]"_sj,
                     {Beside({Radio(403, "画面に従う"_sj, texts, 0), Radio(404, "ベクトル辞書を使用"_sj, texts, 1)})}),
                 Beside({Button(321, "要素サイズ"_sj, [&] { plot::ChangeElementSizes(environment); }),
                         Button(303, "線種"_sj, [&] { plot::ChangeLineTypes(environment, styles); }),
                         Button(8000, "線幅"_sj, [&] { plot::ChangeLineWidths(environment, styles); }),
                         Button(306, "色と線幅"_sj, changeColours)}),
                 OkCancel("保存"_sj, "取消"_sj)});
  if (window.Run() != 1) return;
  if (chosen != current) environment.Real("TOLMSAVE") = std::atof(chosen.c_str());
  const std::string text = environment.Write();
  platform::FileWriter file(SettingsFile());
  const bool areWidthsKept = environment.Whole("TOLMCOLLAY") == 0 || WriteLayerWidths(layerWidths);
  if (!areWidthsKept || !file.Write(text.data(), text.size()) || !file.Commit()) plot::ShowMessage(370);
}
