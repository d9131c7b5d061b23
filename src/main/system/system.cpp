#include "main/system/system.h"

#include "lib/cadapi/cadapi.h"
#include "lib/drawdb/drawdb.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/startup_args.h"
#include "main/system/user_ini.h"
#include "main/window/window.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"
#include "platform/ui/single_instance.h"

namespace {

constexpr int kNoRubberDbs = -556;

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

}  // namespace

CCadSystem::CCadSystem() = default;
CCadSystem::~CCadSystem() = default;

CCadSystem& GetCadSystem() {
  static CCadSystem system;
  return system;
}

int CCadSystem::Init(const std::string& commandLine) {
  LoadConfigData();
  if (const int other = FindOtherCopy(commandLine); other != 0) return other;
  OpenSystemLog();
  LoadLocalSettings();
  linkTask = ReadLinkStartMode();
  SetMaxCoord();

  Kolib_SetTheConfigDataPtr(&config);
  Kolib_SetCmdPanelType(0);
  ApplyConfigData();
  if (LoadRightMenuFile() == 0) {
    platform::Ask(0, platform::Format("%s ファイルが無いか異常です。"_sj, config.File.RMENU.c_str()), "エラー"_sj,
                  platform::Icon::Error);
  }
  WriteSystemLog(1, "[system      ] : Init System Config Ok!                   ");
  ApplyLocalSettings();
  commands.ReadRegistry();
  isStarted_ = true;
  return 0;
}

int CCadSystem::FindOtherCopy(const std::string& commandLine) {
  if (config.MULTIBOOT == 1) return 0;
  onlyCopy_ = std::make_unique<platform::SingleInstance>("NorvoCad");
  if (onlyCopy_->IsFirst()) return 0;
  if (onlyCopy_->HandOver(commandLine)) return 1;
  platform::Ask(0, GetMessageText(7223), GetMessageText(7572));
  return -1;
}

int CCadSystem::SubInitialize(const std::string& commandLine) {
  Kolib_InitCadApi(GetMainFrameWnd());
  if (onlyCopy_ != nullptr) onlyCopy_->Listen(TakeLaterStart);
  ServeOtherPrograms(true);
  if (CreateRubberDbs() == 0) {
    WriteSystemLog(0, "■ BASEio   :ラバーDB作成エラー"_sj);
    platform::Ask(GetMainFrameWnd(),
                  "システムの初期化に失敗しました。(CMainFrame::SubInitialize)\n作業を中止します。"_sj, "エラー"_sj,
                  platform::Icon::Warning);
    return kNoRubberDbs;
  }
  backup.OfferRestore();
  if (!ProcessStartupArgs(commandLine) && GetCurrentCadWnd() == nullptr) BeginWork();
  if (!config.File.AUTOZ.empty()) platform::Post(GetMainFrameWnd(), {KOMSG_OPEN_DRAWING}, UsualDrawing(config.File));
  if (const int ordered = LinkCommandOf(linkTask); ordered != 0) {
    PostCommand(ordered);
  } else if (config.AUTOCMD != 0 && ReadStartupArgs(commandLine).switchKey.empty()) {
    PostCommand(static_cast<int>(config.AUTOCMD));
  }
  return 0;
}

int CCadSystem::Terminate() {
  backup.DeleteAll();
  if (isStarted_) SaveLocalSettings();  // a refused start leaves those of the running copy alone
  onlyCopy_.reset();
  ServeOtherPrograms(false);
  DeleteRubberDbs();
  PXioAllFreeEBuffer();
  return 0;
}
