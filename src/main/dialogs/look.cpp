// Small windows for what the user sees at any time: the cursor, its coordinates, and the frames of the sheet.
#include "main/dialogs/dialogs.h"
#include "main/dialogs/settings_rows.h"
#include "main/panels/panels.h"
#include "main/system/system.h"
#include "main/view/view.h"
#include "main/window/window.h"

using namespace rows;

void SetUpCursor() {
  // Kept to tell afterwards whether the setting has changed: the configuration is saved if OK was
  // given and the value differs. The frame layout message and the focus follow either way.
  const int hand = GetCadSystem().config.CURSOR02TYPE;
  std::vector<Row> rows = CursorRows("クロス（小）カーソル"_sj);
  rows.push_back(OkCancel());
  Dialog window("カーソル形状の設定（指定後 [OK] ｸﾘｯｸしてください。）"_sj, rows);
  if (window.Run() == 1 && hand != GetCadSystem().config.CURSOR02TYPE) GetCadSystem().SaveConfigData();
  platform::Send(GetMainFrameWnd(), {KOMSG_FRAME_LAYOUT});
  GiveFocusToView();
}

void SetUpCoordinates() {
  // A reference into the setup, so there is nothing to copy back after Run(), whose answer is
  // therefore not looked at.
  int& mode = GetCadSystem().setup.bDispLastPosFg;
  Dialog window("座標表示モード（指定後 [OK] ｸﾘｯｸしてください。）"_sj,
                {Radio(1200, "図面の中心点を原点とする座標"_sj, mode, 0), Radio(1201, "直前の点からの距離"_sj, mode, 1),
                 OkCancel()});
  window.Run();
  RefreshToolPanel();
}

void SetUpMargins() {
  // The rows edit this input; paper_margin is written by Take() after OK and not before.
  MarginInput input(GetCadSystem().setup.paper_margin);
  std::vector<Row> rows = MarginRows(input, 0);
  rows.push_back(OkCancel());
  Dialog window("マージンの設定（指定後 [OK] ｸﾘｯｸしてください。）"_sj, rows);
  if (window.Run() == 1) input.Take(GetCadSystem().setup.paper_margin);
  RepaintWindows();
}
