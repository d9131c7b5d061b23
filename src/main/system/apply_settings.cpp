// From the stored settings to the running program.
#include <QGuiApplication>
#include <QScreen>

#include <fstream>

#include "lib/drawdb/drawdb.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

// Replaces empty or out-of-range settings with usual values and hands the results to the drawing
// library and the snap modes. ApplyConfigData treats the configuration and tries out the backup
// folder, while ApplyLocalSettings treats the setup and window data, tolerances first. Both
// correct the stored members in place, so later readers find the corrected values.
constexpr std::size_t kMouseCommands = 8;  // of the ten that are stored

constexpr const char* kUsualScales[] = {"1",     "1/2",   "1/3",   "1/5",   "1/10",  "1/20",  "1/35",  "1/50",
                                        "1/100", "1/150", "1/200", "1/250", "1/300", "1/350", "1/500", "1/1000"};

constexpr const char* kUsualToolBars[] = {"0,1,2,7", "0,1,2,14", "0,2,0,16", "0,1,1,6", "0,1,1,3",  "0,1,0,0",
                                          "0,1,0,5", "0,1,1,13", "0,1,1,14", "0,1,0,2", "0,1,0,11", "0,1,0,12",
                                          "0,1,0,9", "0,1,1,10", "0,1,0,8",  "0,1,0,1", "0,1,1,6"};

constexpr int kFirstMouseCommand = 1000;
constexpr int kLastMouseCommand = 1339;

// Numbers from 1 to 15 pass; 0 or 16 become 3.
std::int32_t RubberColour(std::int32_t number) { return number >= 1 && number <= 15 ? number : 3; }

// Copies of unsaved drawings are worth nothing when they turn out to be impossible after a crash.
void CheckBackupFolder() {
  std::error_code ignored;  // the trial tells
  std::filesystem::create_directories(GetBackupFolder(), ignored);
  const std::filesystem::path trial = GetBackupFolder() / "tmp$bootchk.tmp";
  // The flush makes a failed write show in the state of the stream. The stream is a temporary that
  // closes at the end of this statement, so the file is no longer open when it is removed.
  const bool isWritten = (std::ofstream(trial) << ' ' << std::flush).good();
  // Deleting must work too, otherwise the message appears; the program carries on after it.
  if (isWritten && std::filesystem::remove(trial, ignored)) return;
  platform::Ask(0,
                "テンポラリファイルが書き込みできない場所にインストールされています。\n"
                "本システムはインストール先のフォルダにバックアップファイル／設定ファイルの情報等を書き込み為、\n"
                "インストール先に書き込み権限が必要になります。"_sj,
                "テンポラリチェックエラー"_sj);
}

// A screen may be gone since the window stood there.
bool IsOnScreen(const RectEx& place) {
  const QRect window(QPoint(place.left, place.top), QPoint(place.right, place.bottom));
  // Any overlap with one screen is enough, so a window that is partly outside keeps its place.
  return std::ranges::any_of(QGuiApplication::screens(),
                             [&](const QScreen* screen) { return screen->geometry().intersects(window); });
}

}  // namespace

std::filesystem::path GetBackupFolder() { return ExpandFolderMacros(GetCadSystem().config.File.BACKUPDIR); }

void CCadSystem::ApplyConfigData() {
  if (config.SCALE.empty()) config.SCALE.assign(std::begin(kUsualScales), std::end(kUsualScales));
  // Both ends of the range count: 1000 and 1339 stay, 999 and 1340 become 0. Entries after the
  // first eight are left as stored.
  for (std::int32_t& command : std::span(config.MOUSEMOVECMD).first<kMouseCommands>()) {
    if (command < kFirstMouseCommand || command > kLastMouseCommand) command = 0;
  }
  config.SystemColor.RUBBERCOL = RubberColour(config.SystemColor.RUBBERCOL);
  // A read-only configuration skips the trial, which would write to the disk.
  if (config.File.RDONLY == 0) CheckBackupFolder();
}

void CCadSystem::ApplyTolerances(bool reset) {
  // Has to come first, because the library calls below pass on the values that it leaves in setup.
  UpdateEps(setup, reset);
  PXioSetEps(setup.dEps, setup.dEpsAngle);
  PXioSetDBInfoEpsValue(setup.dEps, setup.dEpsAngle);
}

void CCadSystem::ApplyLocalSettings() {
  // A negative mode asks for the tolerances to be reset.
  ApplyTolerances(setup.iEpsMode < 0);
  NxSetHighlightColor(setup.iHighlightColor);

  SetSnapModes(setup.LMsFg);
  setup.iRubberCol = RubberColour(setup.iRubberCol);
  if (setup.iCursorShape < 0 || setup.iCursorShape > 2) setup.iCursorShape = 0;
  if (setup.iGridCutFg == 0) setup.iGridNoDetFlg = 0;
  setup.iRMenuFg = 1;
  if (config.Menu.TMENU_TMENULASTPOS == 0) setup.lMenuMode = 0;

  if (window.TbarDisp.empty()) window.TbarDisp.assign(std::begin(kUsualToolBars), std::end(kUsualToolBars));
  // With one screen 1920 pixels wide from 0, a window stored at left 2000 touches nothing and its
  // place is emptied.
  if (!IsOnScreen(window.Screen)) window.Screen = {};
}
