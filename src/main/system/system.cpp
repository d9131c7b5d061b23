#include "main/system/system.h"

#include "lib/cadapi/cadapi.h"
#include "lib/drawdb/drawdb.h"
#include "main/frame/frame.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/startup_args.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kNoRubberDbs = -556;

void SetTolerances(const LocalSettingsSetup& setup) {
  PXioSetEps(setup.dEps, setup.dEpsAngle);
  PXioSetDBInfoEpsValue(setup.dEps, setup.dEpsAngle);
}

}  // namespace

CCadSystem& GetCadSystem() {
  static CCadSystem system;
  return system;
}

int CCadSystem::Init(const std::string& /*commandLine*/) {
  Kolib_SetTheConfigDataPtr(&config);
  Kolib_SetCmdPanelType(0);
  SetTolerances(setup);
  if (LoadRightMenuFile() == 0) {
    platform::Ask(0, platform::Format("%s ファイルが無いか異常です。"_sj, config.File.RMENU.c_str()), "エラー"_sj,
                  platform::Icon::Error);
  }
  commands.ReadRegistry();
  WriteSystemLog(1, "[system      ] : Init System Config Ok!");
  return 0;
}

int CCadSystem::SubInitialize(const std::string& commandLine) {
  Kolib_InitCadApi(GetMainFrameWnd());
  ProcessStartupArgs(commandLine);
  if (CreateRubberDbs() != 0) return 0;
  WriteSystemLog(0, "■ BASEio   :ラバーDB作成エラー"_sj);
  platform::Ask(GetMainFrameWnd(), "システムの初期化に失敗しました。(CMainFrame::SubInitialize)\n作業を中止します。"_sj,
                "エラー"_sj, platform::Icon::Warning);
  return kNoRubberDbs;
}

int CCadSystem::Terminate() {
  DeleteRubberDbs();
  PXioAllFreeEBuffer();
  return 0;
}
