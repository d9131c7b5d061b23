// JW-CAD読込: drawings of the program before JWW; symbols are placed.
#include "app/jwwio/jwc_settings.h"
#include "lib/cadapi/protocol.h"
#include "lib/exchange/windows.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/plugin_frame.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

PX_DBHEAD_RECORD lastHead{};  // of the drawing that was read last, with its layers
PX_LAYER_TABLE lastLayers{};

std::optional<jww::JwcDrawing> ReadDrawing(const std::string& path) {  // says why it fails
  std::string why = "図面の読み込みに失敗しました。"_sj;
  const std::optional<std::string> bytes = platform::ReadFile(platform::PathOf(path));
  std::optional<jww::JwcDrawing> drawing;
  if (bytes) drawing = jww::ReadJwc(*bytes, ReadJwcSettings(), why);
  if (!drawing) Say(why, "JW-CAD入力"_sj, platform::Icon::Error);
  return drawing;
}

class CLoadJwc final : public CCmdBase {
 public:
  void Execute() override {
    std::string path = CmdArgText();
    if (path.empty()) path = Choose();
    if (path.empty()) return;
    const std::optional<jww::JwcDrawing> drawing = ReadDrawing(path);
    if (!drawing) return SetCmdResult(-1);
    const bool isPlaced = drawing->isSymbol && GivenDrawing() == nullptr && KoGET_NOWDB() != nullptr;
    if (isPlaced) {  // by the program
      constexpr int kPlaceFile = 6;
      platform::Send(OwnerWindow(), {KOMSG_FILE_QUERY, kPlaceFile, reinterpret_cast<std::intptr_t>(path.c_str())});
      return;
    }
    Report report;
    const ShownWork work(report);
    jww::OwnNumbers profile;
    if (!ShowInWindow(drawing->model, profile, report, path)) SetCmdResult(-1);
  }

 private:
  static std::string Choose() {
    const platform::FileExtras extras{.buttons = {{"設定"_sj, [](const std::vector<std::string>&) {
                                                     EditJwcSettings();
                                                     return std::vector<std::string>();
                                                   }}}};
    const auto chosen = platform::AskForFiles("JW-CADファイル入力"_sj, "JW-CAD (*.jwc *.jwk);;All Files (*)",
                                              platform::FileWish::Open, "", "", extras);
    return chosen.empty() ? "" : chosen.front();
  }
};

class CLoadJwcOption final : public CCmdBase {
 public:
  void Execute() override { EditJwcSettings(); }
};

const Command<CLoadJwc> kLoad("JW-CAD読込"_sj);
const Command<CLoadJwcOption> kSettings("LoadJwcOption");

}  // namespace

extern "C" {

EXPORTED int Jwc_LoadingDB(platform::WindowId owner, const char* path, PX_DB* database) {
  ServeOwner(owner);
  const std::optional<jww::JwcDrawing> drawing = ReadDrawing(path);
  if (!drawing) return 0;
  Report report;
  jww::OwnNumbers profile;
  PutIntoDrawing(drawing->model, profile, *database, report);
  lastHead = *database->info;
  lastLayers = database->info->layers;
  return 1;
}

EXPORTED int LoadingDB_Info(platform::WindowId owner, const char* path, PX_DB* database, PX_DBHEAD_RECORD* head,
                            PX_LAYER_TABLE* layers) {
  const int isLoaded = Jwc_LoadingDB(owner, path, database);
  *head = lastHead;
  *layers = lastLayers;
  return isLoaded;
}

// What windows for files tell about one.
EXPORTED int GetJWCHead(const char* path, PX_DBHEAD_RECORD* head) {
  *head = {};
  const std::filesystem::path file = platform::PathOf(path);
  const std::optional<std::string> bytes = platform::ReadFile(file);
  if (bytes && jww::ReadJwcHead(*bytes, *head)) {
    platform::CopyText(head->fileName, platform::NameOf(file.filename()));
    return 1;
  }
  KoLog(1, "図面の読み込みに失敗しました。"_sj);
  return 0;
}

}  // extern "C"
