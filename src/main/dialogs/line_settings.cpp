// How the next lines are drawn: their width and what stands at their ends.
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/window/window.h"

using namespace rows;

// The pickers write into local copies and not into the window's attributes, so a cancelled window
// changes nothing. After OK the three values go back together, before PEV_INFO is posted and the
// tool panel is refreshed.
void SetUpLines() {
  KO_SYS_ATR& now = CadWndInfo(GetCurrentCadWnd())->attributes;
  int width = now.lineWidth;
  int startMark = now.startMark;
  int endMark = now.endMark;
  Dialog window("線の設定"_sj, {Picker(1136, "線の太さ"_sj, Pick::LineWidth, width),
                                Picker(1137, "線の始点記号"_sj, Pick::StartMark, startMark),
                                Picker(1138, "線の終点記号"_sj, Pick::EndMark, endMark), OkCancel()});
  if (window.Run() != 1) return;
  now.lineWidth = width;
  now.startMark = startMark;
  now.endMark = endMark;
  PostEvent(PEV_INFO);
  RefreshToolPanel();
}
