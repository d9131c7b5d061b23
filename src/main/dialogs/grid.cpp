// The grid: its spacing, what divides it, and whether points snap to it.
#include "main/view/grid.h"
#include "lib/drawdb/drawdb.h"
#include "lib/widgets/calculator.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/settings_rows.h"
#include "main/system/system.h"
#include "main/window/window.h"

using namespace rows;

namespace {

constexpr int kX = 1300;
constexpr int kY = 1301;
constexpr int kSetGridCentre = 1350;  // the command

}  // namespace

// Shown, it goes away; hidden, it is set up and comes.
void SetUpGrid() {
  if (IsGridShown()) return ShowGrid(false);
  const PX_DB* const drawing = GetCurrentCadDb();
  if (drawing == nullptr) return;
  LocalSettingsSetup& setup = GetCadSystem().setup;
  // The stored value is one more than the place in the list: 1 stands for no division at place 0,
  // 3 for "1/3" at place 2. With 0 the place becomes -1, but then the list is hidden and nothing
  // is written back from it.
  int division = setup.iGridCutFg - 1;
  const auto canDivide = [&] { return setup.iGridCutFg != 0; };
  int asksForCentre = 0;

  std::vector<Row> rows = GridRows(drawing->info->drawingWidth / 2, drawing->info->drawingHeight / 2);
  // Relies on GridRows giving the X row first and the Y row second. Each is wrapped together with
  // a calculator that works on the same number.
  rows[0] = Beside({rows[0], Reckon(1001, rows[0], "X の入力"_sj)});
  rows[1] = Beside({rows[1], Reckon(1002, rows[1], "Y の入力"_sj)});
  rows.insert(
      rows.end(),
      {Visible(canDivide, List(1401, "グリッド点間の分割"_sj, division, {"なし"_sj, "1/2", "1/3", "1/4", "1/5"})),
       Visible(canDivide, Beside({Note("[ 点検出 ]"_sj), Radio(1207, "検出あり"_sj, setup.iGridNoDetFlg, 0),
                                  Radio(1208, "表示のみ"_sj, setup.iGridNoDetFlg, 1)})),
       Check(1103, "グリッドの中心点を指示する"_sj, asksForCentre), OkCancel()});
  Dialog window("グリッドの設定 指定後 [OK] ｸﾘｯｸしてください。"_sj, rows);
  window.Accepts([&] {
    if (window.Focused() != kX) return true;
    window.Focus(kY);  // Enter leads on from X
    return false;
  });
  if (window.Run() != 1) return;
  if (canDivide()) setup.iGridCutFg = division + 1;
  // The command is posted to ask for the centre, so the grid is not shown from here in that case.
  asksForCentre != 0 ? PostCommand(kSetGridCentre) : ShowGrid(true);
}
