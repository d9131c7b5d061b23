// JWW読込: a JWW drawing in a window of its own.
#include "app/jwwio/line_types.h"
#include "lib/exchange/pictures.h"
#include "lib/exchange/windows.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/plugin_frame.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

std::optional<Model> ReadModel(const std::string& path, Report& report, std::string& why) {
  report.Advance("ファイル初期化中"_sj);
  const std::filesystem::path file = platform::PathOf(path);
  const std::optional<std::string> bytes = platform::ReadFile(file);
  if (!bytes) {
    why = platform::Format("読込失敗( %s )"_sj, path.c_str());
    return std::nullopt;
  }
  const std::optional<jww::Drawing> drawing = jww::Read(*bytes, why);
  if (!drawing) return std::nullopt;
  Model model = jww::ModelOf(*drawing, report);
  if (model.sheet.name.empty()) model.sheet.name = platform::NameOf(file.filename());
  FindPictures(model, file);
  return model;
}

class CLoadJww final : public CCmdBase {
 public:
  void Execute() override {
    std::string path = CmdArgText();
    if (path.empty()) {
      const auto chosen =
          platform::AskForFiles("ファイルの読込"_sj, "JWWファイル (*.jww);;All Files (*)"_sj, platform::FileWish::Open);
      if (chosen.empty()) return;
      path = chosen.front();
    }
    KoLog(2, "JWW LOAD START");
    KoLog(2, "%s", path.c_str());
    Report report;
    const ShownWork work(report);
    std::string why;
    const std::optional<Model> model = ReadModel(path, report, why);
    jww::JwwProfile profile(ReadLineTypes());
    if (!model) Say(why, "JWW読み込み"_sj, platform::Icon::Error);
    if (!model || !ShowInWindow(*model, profile, report, path)) return SetCmdResult(-1);
    KoLog(2, "JWW LOAD END");
    if (report.lacksRaster) report.lines.insert(report.lines.begin(), "画像ファイルが読み込めませんでした。"_sj);
    if (report.lines.empty()) return;
    ShowFaults("JWW読み込み"_sj, "読み込みましたが、次の点が異なります。"_sj, report.lines);
  }
};

const Command<CLoadJww> kCommand("JWW読込"_sj);

}  // namespace

// Into a drawing that the caller has; without a word.
extern "C" EXPORTED int LoadingDB(platform::WindowId owner, const char* path, PX_DB* drawing) {
  ServeOwner(owner);
  Report report;
  std::string why;
  const std::optional<Model> model = ReadModel(path, report, why);
  if (!model) return 0;
  jww::JwwProfile profile(ReadLineTypes());
  PutIntoDrawing(*model, profile, *drawing, report);
  return 1;
}
