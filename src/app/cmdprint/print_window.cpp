// The window in which the user says what comes where on the paper, and the one that lists the set-ups.
#include "app/cmdprint/print_run.h"
#include "lib/cadapi/cadapi.h"
#include "lib/plot/messages.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// Shows the two windows in which the user arranges a print. The controls of AskWhatToPrint work on
// the PrintRun itself; printing and previewing happen while it is open, whereas picking on the
// drawing or changing the set-up closes it with a Wish that the caller carries out before asking
// again. ChooseSetUp edits the names and the number of the set-up in use and reads the settings of
// a newly chosen one.
enum Id { kOutput = 1, kRange = 318, kOrigin = 319, kScale = 404, kFits = 405, kSetUps = 317 };

// What keeps the user from printing is said here.
bool MayPrint(PrintRun& run) {
  if (run.printer) return true;
  plot::ShowMessage(400);
  return false;
}

std::string PaperText(const std::string& name, double width, double height) {
  return name + (name.empty() ? "" : "  ") + platform::Format("%g × %g mm"_sj, width, height);
}

std::vector<std::string> ScalesOf(PrintRun& run) {
  std::vector<std::string> scales;
  for (std::size_t i = 0; i < 20; ++i) scales.push_back(run.environment.Text("OUT_SCALE", i));
  std::erase(scales, "");
  const std::string own = platform::Format("%.5f", run.ratio);
  // The ratio in use must be among the choices. It goes behind the first entry, or to the front of
  // an empty list: "1", "0.5" and a ratio of 0.02 give "1", "0.02000", "0.5". Texts are compared,
  // not numbers, so "1" does not count as "1.00000".
  if (std::ranges::find(scales, own) == scales.end()) scales.insert(scales.begin() + !scales.empty(), own);
  return scales;
}

}  // namespace

Wish AskWhatToPrint(PrintRun& run) {
  const PX_DBHEAD& info = *run.drawing.info;
  // Centring needs a picked range at a given scale, and an origin would already settle the
  // position.
  const auto mayCentre = [&] { return run.hasOrigin == 0 && run.fits == 0 && run.hasRange != 0; };
  const auto setUpName = [&] {
    // Numbers count from 1 and the array from 0. The number must be valid by now, which
    // CPrintOut::Prepare sees to.
    const std::string& name = run.setUps[static_cast<std::size_t>(run.number - 1)].name;
    return name.empty() ? platform::Format("ﾌﾟﾛｯﾀ番号（%d） 名称未定義"_sj, run.number) : name;
  };
  Dialog window(
      "プロッタ出力（設定して [出力] をｸﾘｯｸしてください。）"_sj,
      {Box("[ ﾌﾟﾘﾝﾀ設定 ]"_sj,
           {Note(setUpName), Note([&] { return run.printer ? run.PrinterName() : plot::kNoPrinter; }),
            Visible([&] { return run.printer && !run.printer->port.empty(); },
                    Note([&] { return run.printer ? run.printer->port : ""; })),
            Beside({Button(301, "環境設定"_sj, [&] { ChangeSettings(run); }), Button(kSetUps, "設定切替"_sj)})}),
       Beside({Box("[ 図面用紙サイズ ]"_sj,
                   {Note(PaperText(plot::PaperName(info.paperCode), info.paperWidth, info.paperHeight))}),
               Box("[ 出力用紙サイズ ]"_sj, {Note([&] {
                     const plot::Paper paper = run.Paper();
                     return PaperText(run.PaperName(), paper.width, paper.height);
                   })})}),
       Box("[ 縮尺 ]"_sj,
           {Beside({Radio(kFits, "自動縮尺"_sj, run.fits, 1),
                    Enabled([&] { return run.fits != 0; },
                            Check(410, "印刷可能範囲に合わせる"_sj, run.environment.Whole("PAPERFITFG")))}),
            Beside({Radio(406, "指定縮尺"_sj, run.fits, 0),
                    Enabled([&] { return run.fits == 0; },
                            Combo(kScale, "", run.ratio, ScalesOf(run),
                                  {.least = 1e-5, .refusal = "指定の縮尺値では出力できません\nERROR:450"_sj}))})}),
       Beside({Check(kRange, "出力範囲"_sj, run.hasRange), Check(kOrigin, "原点指定"_sj, run.hasOrigin),
               Enabled(mayCentre, Check(407, "用紙中央に印刷"_sj, run.isCentred))}),
       Beside({Button(309, "ﾌﾟﾚﾋﾞｭｰ"_sj,
                      [&] {
                        if (MayPrint(run)) ShowPreview(run);
                      }),
               OkCancel("出力"_sj)})});

  // Keeps wishes apart from the results of the buttons: Wish::Range leaves as 11, while anything
  // below 10 is read as Leave at the end.
  constexpr int kFirstWish = 10;
  const auto leave = [&](Wish wish) { window.End(kFirstWish + static_cast<int>(wish)); };
  const auto settle = [&] {
    // A tick in a check box that is no longer enabled would still reach Placement, so it is taken
    // out.
    if (!mayCentre()) run.isCentred = 0;
  };
  window.On(kFits, [&] {
    run.ratio = 1;
    settle();
  });
  window.On(kRange, [&] {
    run.Log().Line(run.hasRange != 0 ? "出力範囲指定"_sj : "出力範囲指定解除"_sj);
    // The box has already been toggled here. If it is now on, the flag is cleared and the window
    // leaves for PickRange, which sets it again when it has a range; a pick that fails thus leaves
    // no range switched on. If it is now off, only the centring has to follow.
    if (std::exchange(run.hasRange, 0) != 0) leave(Wish::Range);  // it holds once it is picked
    settle();
  });
  window.On(kOrigin, [&] {
    // The same course as for the range, with PickOrigin setting the flag.
    if (std::exchange(run.hasOrigin, 0) != 0) leave(Wish::Origin);
    settle();
  });
  window.On(kSetUps, [&] { leave(Wish::SetUp); });
  window.Accepts([&] {
    // True closes the window, so it goes only after a print that succeeded; a failed or cancelled
    // one leaves it open for another try.
    if (window.Focused() == kOutput) return MayPrint(run) && Print(run);
    window.Focus(kOutput);  // Enter only ends what was typed
    return false;
  });
  KoDSP_MSG("ﾌﾟﾘﾝﾀ設定=[環境設定] 印刷=[出力]をｸﾘｯｸしてください。"_sj);
  const int result = window.Run();
  return result < kFirstWish ? Wish::Leave : static_cast<Wish>(result - kFirstWish);
}

void ChooseSetUp(PrintRun& run) {
  const int before = run.number;
  std::vector<Row> rows;
  for (int i = 1; i <= static_cast<int>(run.setUps.size()); ++i) {
    SetUp& setUp = run.setUps[static_cast<std::size_t>(i - 1)];
    rows.push_back(Beside({Radio(300 + i, platform::Format("%d=ﾌﾟﾛｯﾀ"_sj, i), run.number, i),
                           Text(900 + i, "", setUp.name, 200), Note(setUp.printer)}));
  }
  rows.push_back(OkCancel("変更"_sj));
  Dialog window("プロッタ番号選択（設定後 [変更] ｸﾘｯｸしてください。）"_sj, std::move(rows));
  window.Accepts([&] {
    for (std::size_t i = 0; i < run.setUps.size(); ++i) {
      // The list file separates name and printer with a comma, so a name containing one would be
      // cut there when it is next read.
      if (run.setUps[i].name.find(',') == std::string::npos) continue;
      platform::Ask(0, "設定名称に「,」は使えません。"_sj, "入力チェック"_sj, platform::Icon::Warning);
      // The text fields have the ids 901 to 905, while i starts at 0.
      window.Focus(901 + static_cast<int>(i));
      return false;
    }
    return true;
  });
  if (window.Run() != 1) return;
  // Settings and printer options belong to the number, so another number needs its own files read
  // before anything is printed.
  if (run.number != before) ReadSetUp(run);
  if (!WriteSetUps(run)) plot::ShowMessage(370);
}
