// Drawings of other programs: plug-ins read and write them, as commands with fixed ids.
#include "lib/widgets/widgets.h"
#include "main/files/drawing_files.h"
#include "main/files/files.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/window_table.h"

namespace {

using StartCmd = int(platform::WindowId mainWindow, const char* text);
using LoadingDB = int(platform::WindowId mainWindow, const char* path, PX_DB* database);

bool HasPlugin(const std::string& name, int command) {
  if (GetCadSystem().commands.HasCmdModule(command)) return true;
  ShowErrorBox(platform::Format("%s\n\nこの形式の図面を扱うプラグインが登録されていません。"_sj, name.c_str()));
  return false;
}

// ---- how they read ----

template <class... Arguments>
int Call(int command, const char* name, Arguments... arguments) {
  int result = 0;
  CallPlugin(command, name, [&](void* entry, const std::string&) {
    result = reinterpret_cast<int (*)(Arguments...)>(entry)(arguments...);
  });
  return result;
}

rows::Row SettingsOf(int id, const char* caption, int command, std::function<void()> open) {
  return rows::Enabled([=] { return GetCadSystem().commands.HasCmdModule(command); },
                       rows::Button(id, caption, std::move(open)));
}

// ---- what plug-ins ask ----

std::intptr_t AnswerFileQuery(std::intptr_t wParam, std::intptr_t lParam) {
  constexpr int kExchange = 7805;
  const std::string text = (wParam == 0 || wParam >= 5) && lParam != 0 ? reinterpret_cast<const char*>(lParam) : "";
  switch (wParam) {
    case 0: return LoadLinkedImage(text, true);
    case 1: return KeepEmptyDrawings(true), 1;
    case 2: return KeepEmptyDrawings(false), 1;
    case 3: return HasOpenedScan();
    case 5: return RunPluginCmd(kExchange, text);
    case 6: return WhenIdle(MainFrameWidget(), [text] { PlaceDrawingFile(text, true); }), 1;
    default: return 0;
  }
}

constexpr Handler kHandlers[] = {{KOMSG_FILE_QUERY, AnswerFileQuery}};

}  // namespace

HandlerTable FileHandlers() { return kHandlers; }

int OpenWithPlugin(const std::string& name, const DrawingFormat& format, bool isChosen) {
  const int reader = isChosen && format.chosenReader != 0 ? format.chosenReader : format.reader;
  if (!HasPlugin(name, reader)) return 0;
  const CCadwinView* const before = GetCurrentCadWnd();
  const platform::WindowId idBefore = before != nullptr ? before->Id() : 0;
  const int isRead = RunPluginCmd(reader, name);
  CCadwinView* const view = GetCurrentCadWnd();
  if (isRead == 0 || view == nullptr || view->Id() == idBefore) return isRead;
  const bool isDwg = format.reader == kDwgReader && GetCadWndElementCount(view) > 0;      // never emptied
  const bool isNamed = platform::FieldText(view->document.Db()->info->fileName) == name;  // by the plug-in
  if (isDwg || isNamed) {                                                                 // it is saved there, too
    SetDocumentFileName(view, name);
    NoteDocumentFile(view->document);
  }
  if (isDwg && isChosen) LoadLinkedImage(name, true);
  return ShowOpened(view);
}

std::shared_ptr<PX_DB> LoadWithPlugin(const std::string& name, int reader) {
  std::shared_ptr<PX_DB> drawing = MakeDatabase();
  if (drawing == nullptr || !HasPlugin(name, reader)) return nullptr;
  const char* const entry = reader == kJwcReader ? "Jwc_LoadingDB" : "LoadingDB";
  int isLoaded = 0;
  CallPlugin(reader, entry, [&](void* load, const std::string&) {
    isLoaded = reinterpret_cast<LoadingDB*>(load)(GetMainFrameWnd(), name.c_str(), drawing.get());
  });
  if (isLoaded != 0) {
    TakeFileDate(name, *drawing);
    return drawing;
  }
  if (reader != kJwcReader) {  // that one says it itself
    ShowErrorBox(platform::Format("%s\n\n%s", name.c_str(), ReasonOf(PX_FILE_FORM)));
  }
  return nullptr;
}

// The plug-in says what fails, and answers what it left out. To us the file tells whether it was written.
int SaveWithPlugin(const std::string& name, int writer, std::int32_t& status) {
  if (writer == 0) {
    ShowErrorBox("現在、この図面フォーマットには対応していません"_sj);
    return 0;
  }
  if (!HasPlugin(name, writer)) return 0;
  std::error_code error;
  const auto before = std::filesystem::last_write_time(platform::PathOf(name), error);
  const int isRun = CallPlugin(writer, "StartCmd", [&](void* start, const std::string& command) {
    status = reinterpret_cast<StartCmd*>(start)(GetMainFrameWnd(), (command + " " + name).c_str());
  });
  if (isRun == 0) return 0;
  const auto after = std::filesystem::last_write_time(platform::PathOf(name), error);
  return status >= 0 && !error && after != before;
}

bool ReadJwcHead(const std::string& name, PX_DBHEAD& info) {
  return GetCadSystem().commands.HasCmdModule(kJwcReader) &&
         Call(kJwcReader, "GetJWCHead", name.c_str(), static_cast<PX_DBHEAD_RECORD*>(&info)) != 0;
}

void ChooseLoadSettings() {
  const platform::WindowId frame = GetMainFrameWnd();
  constexpr platform::WindowId kThisWindow = 0;  // the one in front
  Dialog("各種読み込みの設定　選択してください。"_sj,
         {SettingsOf(1001, "JWC からの読み込みの設定"_sj, kJwcReader,
                     [=] { Call(kJwcReader, "LoadJwcOption", frame, kThisWindow); }),
          SettingsOf(1002, "JWW からの読み込みの設定"_sj, kJwcReader,
                     [=] { Call(kJwcReader, "LoadJwwOption", frame, kThisWindow); }),
          SettingsOf(7002, "DWG/DXF からの読み込みの設定"_sj, kDxfReader,
                     [=] { Call(kDxfReader, "StartCmd", frame, "/C:LoadDwgOption"); }),
          rows::Button(2, "閉じる"_sj)})
      .Run();
}
