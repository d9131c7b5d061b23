// The settings of the set-up in use: its printer, and how the drawing looks on paper.
#include <QColorDialog>
#include <QLabel>

#include "app/cmdprint/print_run.h"
#include "lib/plot/messages.h"
#include "lib/plot/windows.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// Lets the user edit the set-up in use: its printer, the look of lines and text, and the output of
// rasters. The controls of ChangeSettings and the windows opened from it work directly on the
// shared environment, so giving up means reading the set-up back from its files, and saving means
// writing both those files and the list. ChangeRasters holds its colour in a local QColor and
// stores the three parts only when its window is accepted.
void ChangeRasters(plot::Environment& environment, const PX_STYLES& drawing) {
  const auto part = [&](std::size_t i) -> int& { return environment.Whole("FLONT_COLOR_RGB", i); };
  QColor colour(part(0), part(1), part(2));
  QLabel sample;
  // A label paints no background of its own accord, so the colour set in the palette would not be
  // seen without this.
  sample.setAutoFillBackground(true);
  sample.setMinimumSize(60, 20);
  const auto show = [&] { sample.setPalette(QPalette(colour)); };
  const auto choose = [&] {
    for (int i = 0; i < QColorDialog::customCount(); ++i) {
      // The custom colours of the dialog are filled with those of the drawing, from the second on:
      // slot 0 gets colour 1.
      const PX_COLOUR& own = drawing.colours[i + 1];
      QColorDialog::setCustomColor(i, QColor(own.red, own.green, own.blue));
    }
    const QColor chosen = QColorDialog::getColor(colour, sample.window());
    // Qt returns an invalid colour when the user cancels; the earlier one then stays.
    if (chosen.isValid()) colour = chosen;
  };
  Dialog window("ラスタ出力設定（設定後 [変更] ｸﾘｯｸしてください。）"_sj,
                {List(1042, "出力方法"_sj, environment.Whole("64kbyte"),
                      {"方法１:２色ビットマップ利用"_sj, "方法２:ﾃﾞﾊﾞｲｽ依存ﾋﾞｯﾄﾏｯﾌﾟ利用(ﾒﾓﾘ使用量大)"_sj}),
                 Beside({Check(1041, "色を指定する"_sj, environment.Whole("COLOR_CHANGE")), Own(1033, sample, show),
                         Button(1039, "選択"_sj, choose)}),
                 OkCancel("変更"_sj)});
  if (window.Run() != 1) return;
  part(0) = colour.red();
  part(1) = colour.green();
  part(2) = colour.blue();
}

}  // namespace

void ChangeSettings(PrintRun& run) {
  plot::Environment& environment = run.environment;
  const PX_STYLES& drawing = run.drawing.info->styles;
  // The window has buttons for 0 and 1 only, so with 3 neither would be chosen. It is treated as 1
  // from here on.
  if (environment.Whole("漢字"_sj) == 3) environment.Whole("漢字"_sj) = 1;
  if (platform::PrintersAnswer()) run.Find(run.PrinterName());  // it may have gone away meanwhile
  std::vector<std::string> printers = platform::PrinterNames();
  printers.insert(printers.begin(), plot::kNoPrinter);
  // A local copy, because the text for "no printer" must not get into the environment, where an
  // empty name stands for it.
  std::string chosen = run.printer ? run.PrinterName() : plot::kNoPrinter;

  const auto changeOptions = [&] {
    if (run.printer) return run.ChangeOptions(run.PrinterName());
    platform::Ask(0, "ドライバが選択されていません\nドライバの選択をして下さい"_sj, "PLOTOUT", platform::Icon::Warning);
  };
  // Whoever changes these wants them followed.
  const auto change = [&](auto window, const char* mode) {
    // The window and the mode are captured by value, since the function returned is called long
    // after this one has ended.
    return [&, window, mode] {
      // Accepting the window switches the mode to "follow the settings"; cancelling leaves it
      // alone.
      if (window(environment, drawing)) environment.Whole(mode) = 1;
    };
  };
  // Makes one group of the same pattern for widths, types and colours of lines. Its two radio
  // buttons share one mode, 0 for the default and 1 for the settings, and take the ids id and id +
  // 1, so the ids of the groups must lie at least two apart.
  const auto follows = [&](int id, const char* what, const char* mode, const char* own, int button, auto window) {
    return Box(what, {Beside({Radio(id, own, environment.Whole(mode), 0),
                              Radio(id + 1, "設定に従う"_sj, environment.Whole(mode), 1),
                              Button(button, "設定"_sj, change(window, mode))})});
  };
  Dialog window(
      "環境設定（設定して [保存] をｸﾘｯｸしてください。）"_sj,
      {Box("[ ﾌﾟﾘﾝﾀ ]"_sj, {Beside({Choose(402, "", chosen, printers), Button(301, "ｵﾌﾟｼｮﾝ"_sj, changeOptions)})}),
       Box("[ 文字 ]"_sj, {Beside({Radio(403, "画面表示に従う"_sj, environment.Whole("漢字"_sj), 0),
                                   Radio(404, "ベクトル辞書を使用"_sj, environment.Whole("漢字"_sj), 1)})}),
       Box("[ 要素サイズ ]"_sj, {Button(321, "設定"_sj, [&] { plot::ChangeElementSizes(environment); })}),
       follows(1038, "[ 線幅 ]"_sj, "PMODE3", "図面に従う"_sj, 8000, plot::ChangeLineWidths),
       follows(1040, "[ 線種 ]"_sj, "PMODE2", "図面に従う"_sj, 303, plot::ChangeLineTypes),
       follows(1042, "[ 出力色 ]"_sj, "PMODE1", "標準に従う"_sj, 306, plot::ChangeColours),
       Box("[ ラスター ]"_sj, {Beside({Radio(1044, "出力する"_sj, environment.Whole("RASTEROUT"), 1),
                                       Radio(1045, "出力しない"_sj, environment.Whole("RASTEROUT"), 0),
                                       Button(8001, "設定"_sj, [&] { ChangeRasters(environment, drawing); })})}),
       OkCancel("保存"_sj)});
  window.On(402, [&] {
    run.PrinterName() = chosen == plot::kNoPrinter ? "" : chosen;
    // The requests were made to the former printer and may mean nothing to the new one, so they go
    // before it is looked up.
    run.options.clear();
    run.Find(run.PrinterName());
  });
  if (window.Run() != 1) return ReadSetUp(run);
  // WriteSetUp comes first because it enters the printer's name in the list that WriteSetUps then
  // stores. If it fails, the list file is left as it was.
  if (!WriteSetUp(run) || !WriteSetUps(run)) plot::ShowMessage(370);
}
