#include "main/program/start.h"

#include "lib/cadapi/cadapi.h"
#include "lib/drawdb/drawdb.h"
#include "main/dialogs/dialogs.h"
#include "main/files/file_backup.h"
#include "main/panels/panels.h"
#include "main/program/startup_args.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/system/user_ini.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"
#include "platform/ui/single_instance.h"

namespace {

std::unique_ptr<platform::SingleInstance> onlyCopy;
bool isStarted = false;

// The largest coordinate of a drawing, when the program's ini file limits it.
void SetMaxCoord() {
  const UserIni ini("NorvoCad.ini", kBaseData);
  PXioSetMaxCoord(ini.GetInt("CONFIG", "MAX_COORD_VALUE_FLG", 0), ini.GetReal("CONFIG", "MAX_COORD_VALUE", 1e100));
}

// The drawing that every start opens.
std::string UsualDrawing(const ConfigDataFile& files) {
  const std::filesystem::path path = platform::PathOf(files.AUTOZ);
  return platform::NameOf(path.is_absolute() ? path
                                             : platform::PathBelow(platform::PathOf(files.ZUMENDIR), files.AUTOZ));
}

// A later start hands its command line over instead of opening a second window.
void TakeLaterStart(const std::string& commandLine) {
  QWidget* const frame = MainFrameWidget();
  if (frame == nullptr) return;
  frame->setWindowState(frame->windowState() & ~Qt::WindowMinimized);
  frame->raise();
  frame->activateWindow();
  AfterCommand(frame, [commandLine] {
    if (!ProcessStartupArgs(commandLine)) BeginWork();
  });
}

// 0 none, 1 it has taken over, -1 it does not answer.
int FindOtherCopy(const std::string& commandLine) {
  if (GetCadSystem().config.MULTIBOOT == 1) return 0;
  onlyCopy = std::make_unique<platform::SingleInstance>("NorvoCad");
  if (onlyCopy->IsFirst()) return 0;
  if (onlyCopy->HandOver(commandLine)) return 1;
  platform::Ask(0, GetMessageText(7223), GetMessageText(7572));
  return -1;
}

// False: give up.
bool BeginInWindow(const std::string& commandLine) {
  Kolib_InitCadApi(GetMainFrameWnd());
  if (onlyCopy != nullptr) onlyCopy->Listen(TakeLaterStart);
  ServeOtherPrograms(true);
  if (CreateRubberDbs() == 0) {
    WriteSystemLog(0, "■ BASEio   :ラバーDB作成エラー"_sj);
    platform::Ask(GetMainFrameWnd(),
                  "システムの初期化に失敗しました。(CMainFrame::SubInitialize)\n作業を中止します。"_sj, "エラー"_sj,
                  platform::Icon::Warning);
    return false;
  }
  GetFileBackup().OfferRestore();
  if (!ProcessStartupArgs(commandLine) && GetCurrentCadWnd() == nullptr) BeginWork();
  const ConfigData& config = GetCadSystem().config;
  if (!config.File.AUTOZ.empty()) platform::Post(GetMainFrameWnd(), {KOMSG_OPEN_DRAWING}, UsualDrawing(config.File));
  if (const int ordered = LinkCommandOf(GetCadSystem().linkTask); ordered != 0) {
    PostCommand(ordered);
  } else if (config.AUTOCMD != 0 && ReadStartupArgs(commandLine).switchKey.empty()) {
    PostCommand(static_cast<int>(config.AUTOCMD));
  }
  return true;
}

}  // namespace

int StartSystem(const std::string& commandLine) {
  CCadSystem& system = GetCadSystem();
  system.LoadConfigData();
  if (const int other = FindOtherCopy(commandLine); other != 0) return other;
  OpenSystemLog();
  system.LoadLocalSettings();
  system.linkTask = ReadLinkStartMode();
  SetMaxCoord();

  Kolib_SetTheConfigDataPtr(&system.config);
  Kolib_SetCmdPanelType(0);
  system.ApplyConfigData();
  if (LoadRightMenuFile() == 0) {
    platform::Ask(0, platform::Format("%s ファイルが無いか異常です。"_sj, system.config.File.RMENU.c_str()),
                  "エラー"_sj, platform::Icon::Error);
  }
  WriteSystemLog(1, "[system      ] : Init System Config Ok!                   ");
  system.ApplyLocalSettings();
  system.commands.ReadRegistry();
  isStarted = true;
  return 0;
}

std::unique_ptr<CMainFrame> MakeMainFrame(const std::string& commandLine) {
  auto frame = std::make_unique<CMainFrame>();
  frame->whenStanding = [commandLine] { return BeginInWindow(commandLine); };
  frame->whenClosing = [commandLine] { RunCommandAtEnd(commandLine); };
  return frame;
}

void EndSystem() {
  GetFileBackup().DeleteAll();
  if (isStarted) GetCadSystem().SaveLocalSettings();  // a refused start leaves those of the running copy alone
  onlyCopy.reset();
  ServeOtherPrograms(false);
  DeleteRubberDbs();
  PXioAllFreeEBuffer();
}
