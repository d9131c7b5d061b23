// New drawings: the user gives the sheet. The same window changes that of a drawing, and one like it begins the day.
#include <QGuiApplication>
#include <QLabel>

#include "main/dialogs/dialogs.h"
#include "main/dialogs/layer_patterns.h"
#include "main/dialogs/sheet.h"
#include "main/files/files.h"
#include "main/panels/panels.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/window/window_table.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// New and Start make a drawing and take texts and layer pattern from the last one; Change edits
// the sheet of an existing drawing. Start also offers to open a file.
enum class Wish { New, Change, Start };
// These are the numbers of the buttons as well as what Run() gives back.
enum Answer { kOk = 1, kCancelled = 2, kOpenFile = 1803 };

// The next new drawing begins with these.
void RememberSheet(const Sheet& sheet) {
  LocalSettingsSetup& setup = GetCadSystem().setup;
  setup.iDefPaperType = sheet.Paper();
  setup.dDefPaperScale = sheet.scale;
  setup.dDelPaperCx = sheet.width;
  setup.dDelPaperCy = sheet.height;
  setup.szDefPaperStr1 = sheet.name;
  setup.szDefPaperStr2 = sheet.author;
  setup.szDefPaperStr3 = sheet.remarks;
}

// Writes to info and to the remembered settings after OK alone. Any other answer leaves both as
// they were and goes back to the caller.
int AskForSheet(PX_DBHEAD& info, Wish wish) {
  LocalSettingsSetup& setup = GetCadSystem().setup;
  Sheet sheet(info);
  if (wish != Wish::Change) {
    sheet.name = setup.szDefPaperStr1;
    sheet.author = setup.szDefPaperStr2;
    sheet.remarks = setup.szDefPaperStr3;
  }
  // Taken after the remembered texts are filled in, for the comparison with what the user leaves
  // behind.
  const Sheet before = sheet;
  // Made 0 or 1 to match the values of the two radio buttons, so that comparing it with isAtCorner
  // later is exact.
  const int wasAtCorner = info.originAtCorner != 0;
  int isAtCorner = wasAtCorner;
  std::vector<std::string> patterns = ListLayerPatterns();
  patterns.emplace(patterns.begin(), "設定しない"_sj);
  const auto last = std::ranges::find(patterns, setup.szLPatRd);
  // Entry 0 means no pattern, so the listed ones count from 1: with A and B in the list, a
  // remembered B gives 2. A name no longer listed falls back to 0.
  int pattern = last == patterns.end() ? 0 : static_cast<int>(last - patterns.begin());

  std::vector<Row> rows = SheetRows(sheet);
  QLabel picture;  // that an office gave its program
  picture.setPixmap(QPixmap(platform::ToQt(platform::NameOf(GetExeDir() / "start.bmp"))));
  if (wish == Wish::Start) {
    rows.insert(rows.begin(), Button(kOpenFile, "開　く"_sj));
    // Inserted at the front after the button, so the picture stands above it. Without a readable
    // start.bmp the pixmap is null and the row is left out.
    if (!picture.pixmap().isNull()) rows.insert(rows.begin(), Own(1807, picture));
  }
  rows.push_back(
      Beside({Note("原点"_sj), Radio(1200, "左下"_sj, isAtCorner, 1), Radio(1201, "中央"_sj, isAtCorner, 0)}));
  if (wish != Wish::Change) rows.push_back(List(1402, "レイヤパターン"_sj, pattern, patterns));
  rows.push_back(OkCancel());
  const char* const caption = wish == Wish::New ? "新規図面を開く（各種設定後 [OK] ｸﾘｯｸしてください。）"_sj
                              : wish == Wish::Start ? "スタート"_sj
                                                    : GetMessageText(5115);
  Dialog window(caption, std::move(rows));
  FollowPaper(window, sheet);
  // Ends the window with its own number, which MakeDrawing() hands on to ShowStartWindow() without
  // making a drawing.
  window.On(kOpenFile, [&] { window.End(kOpenFile); });
  const int answer = window.Run();
  if (answer != kOk) return answer;
  // OK without a change counts as cancelled, so ChangeDrawingInfo() neither changes the sheet nor
  // touches the undo steps.
  if (wish == Wish::Change && sheet == before && isAtCorner == wasAtCorner) return kCancelled;  // it stays as it is
  sheet.WriteTo(info);
  info.originAtCorner = isAtCorner;
  RememberTexts(sheet);
  RememberSheet(sheet);
  // MakeDrawing() reads this name right after the answer, and the next window for a new drawing
  // starts with it.
  if (wish != Wish::Change) setup.szLPatRd = pattern == 0 ? "" : patterns[static_cast<std::size_t>(pattern)];
  return kOk;
}

// Gives the user's answer.
int MakeDrawing(Wish wish) {
  if (IsWindowTableFull()) {
    platform::Ask(GetMainFrameWnd(), GetMessageText(7237), GetMessageText(5150));
    return kCancelled;
  }
  // Made before the user is asked, since the window starts from its head and writes to it. If the
  // answer is not OK, the database goes away with this pointer.
  std::shared_ptr<PX_DB> drawing = MakeDatabase();
  if (drawing == nullptr) return kCancelled;
  const int answer = AskForSheet(*drawing->info, wish);
  if (answer != kOk) return answer;
  const std::string& pattern = GetCadSystem().setup.szLPatRd;
  // Has to come before OpenNewCadWnd(), which takes the pointer over.
  if (!pattern.empty()) LoadLayerPattern(pattern, *drawing);
  OpenNewCadWnd(std::move(drawing));
  RefreshToolPanel();
  return kOk;
}

}  // namespace

void NewDrawing() { MakeDrawing(Wish::New); }

// Returns true once there is a drawing to work on. Opening files may end without a window, for
// instance when the user picks none; then the start window comes again until the user gives OK or
// cancels.
bool ShowStartWindow() {
  int answer = kOpenFile;
  while (answer == kOpenFile) {
    answer = MakeDrawing(Wish::Start);
    if (answer != kOpenFile) continue;
    OpenDrawings();
    if (GetCurrentCadWnd() != nullptr) return true;
  }
  return answer == kOk;
}

void BeginWork() {
  const CCadSystem& system = GetCadSystem();
  // The start window is for a user who begins by hand. With an automatic command or file, a link
  // command or no real screen, a message asks for a new drawing instead.
  const bool isAsked = system.setup.iStartOpenDlgFg == 0 && system.config.AUTOCMD == 0 &&
                       system.config.File.AUTOZ.empty() && LinkCommandOf(system.linkTask) == 0 &&
                       QGuiApplication::platformName() != QStringLiteral("offscreen");  // where nobody could answer
  if (!isAsked) return platform::Post(GetMainFrameWnd(), {KOMSG_NEW_DRAWING});
  // Queued, so BeginWork() returns first and the window opens from the event loop. A drawing may
  // be open by then, which is why the current window is tested inside; cancelling the start window
  // quits the program.
  QMetaObject::invokeMethod(
      MainFrameWidget(),
      [] {
        constexpr int kQuit = 4006;
        if (GetCurrentCadWnd() == nullptr && !ShowStartWindow()) PostCommand(kQuit);
      },
      Qt::QueuedConnection);
}

void ChangeDrawingInfo() {
  CloseInputScale();  // the drawing may get another one
  const std::shared_ptr<PX_DB> drawing = CadWndInfo(GetCurrentCadWnd())->database;
  // The window edits a copy of the head, so the drawing still has its old values when
  // ChangeSheet() gets the new ones.
  const auto info = std::make_unique<PX_DBHEAD>(*drawing->info);
  if (AskForSheet(*info, Wish::Change) != kOk) return;
  ChangeSheet(*info, drawing.get());
  BreakUndoStep();
  ShowInfoChanged();
  ZoomActiveWndToSheet();
}
