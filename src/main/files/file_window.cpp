// The windows in which the user chooses drawings: to open them, to place one, or to delete them.
#include "lib/widgets/widgets.h"
#include "main/files/drawing_files.h"
#include "main/files/files.h"
#include "main/server/server.h"
#include "main/system/papers.h"
#include "main/system/system.h"
#include "main/window/window_table.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

namespace {

using Files = std::vector<std::string>;

// ---- what a file holds, without opening it ----

std::string TitleText(const PX_DBHEAD& info) {
  return std::string(platform::FieldText(info.texts[kTextDrawingName])) + "\n" + SheetText(info);
}

platform::FilePreview PreviewDrawing(const std::string& name) {
  if (const DrawingFormat* const format = FindDrawingFormat(name); format != nullptr && format->load == nullptr) {
    PX_DBHEAD info;
    return {{}, format->reader == kJwcReader && ReadJwcHead(name, info) ? TitleText(info) : ""};
  }
  if (IsScan(name)) {
    const std::shared_ptr<PX_DB> scan = LoadScan(name, false);
    return {{}, scan != nullptr ? SheetText(*scan->info) : ReasonOf(PX_FILE_FORM)};
  }
  const std::shared_ptr<PX_DB> drawing = MakeDatabase();
  if (drawing == nullptr) return {};
  int status = 0;
  const int loaded = LoadWith({PXioLoadInfoOfVTX, PXioLoadInfoOfVTU, PXioLoadInfoOfTVS, PXioLoadInfoOfGMA}, name, true,
                              *drawing, status);
  if (loaded == 0) return {{}, ReasonOf(status)};
  platform::FilePreview preview;
  PXioGetPreview(drawing.get(), &preview.picture);
  preview.text = TitleText(*drawing->info);
  return preview;
}

// ---- the window ----

struct Purpose {
  std::string_view title;
  std::string kinds;
  bool takesMany = true;
  const char* accept = "";  // on the button; empty: the usual word
  bool (*confirm)() = [] { return true; };
  bool offersSettings = true;  // of how they are read
};

Files ChooseByPicture(const Files& files, const Purpose& purpose) {
  std::vector<rows::Thumbnail> thumbnails;
  for (const std::string& file : files) {
    thumbnails.push_back(
        {.name = file.substr(file.rfind('/') + 1), .picture = [&file] { return PreviewDrawing(file).picture; }});
  }
  std::vector<int> places;
  int place = -1;
  const auto isAny = [&] { return !places.empty() || place >= 0; };
  Dialog window(files.empty() ? purpose.title : std::string_view(files[0]).substr(0, files[0].rfind('/')),
                {purpose.takesMany ? rows::Gallery(6000, places, thumbnails, kPreviewSize)
                                   : rows::OnDoubleClick(1, rows::Gallery(6000, place, thumbnails, kPreviewSize)),
                 rows::Beside({rows::Enabled(isAny, rows::Button(1, *purpose.accept != '\0' ? purpose.accept : "OK")),
                               rows::Button(2, "ｷｬﾝｾﾙ"_sj)})});
  window.Accepts(purpose.confirm);
  if (window.Run() != 1) return {};
  if (place >= 0) places = {place};
  Files chosen;
  for (const int each : places) chosen.push_back(files[static_cast<std::size_t>(each)]);
  return chosen;
}

Files AskForDrawings(const Purpose& purpose) {
  std::vector<platform::FileButton> buttons{
      {"一覧"_sj, [&](const Files& files) { return ChooseByPicture(files, purpose); }}};
  if (purpose.offersSettings) {
    buttons.push_back({"設定"_sj, [](const Files&) {
                         ChooseLoadSettings();
                         return Files();
                       }});
  }
  return platform::AskForFiles(
      purpose.title, purpose.kinds, purpose.takesMany ? platform::FileWish::OpenMany : platform::FileWish::Open, {},
      DrawingFolder(),
      {.preview = PreviewDrawing, .buttons = buttons, .accept = purpose.accept, .confirm = [&](const Files&) {
         return purpose.confirm();
       }});
}

std::string KindsToOpen() {
  const ConfigDataFile& file = GetCadSystem().config.File;
  return KindsToRead(file.OPEN_EXT0_N, file.OPEN_EXT0_E);
}

std::string KindsToPlace() {
  const ConfigDataFile& file = GetCadSystem().config.File;
  return KindsToRead(file.OPEN_EXT1_N, file.OPEN_EXT1_E);
}

// ---- deleting ----

bool ConfirmDeletion() {
  return platform::Ask(0, "選択されている図面を削除します。\n一度削除すると元に戻せません。よろしいですか？"_sj,
                       "削除確認"_sj, platform::Icon::Warning, platform::Buttons::YesNo) == platform::Answer::Yes;
}

// Not what a window shows, another user holds or is protected: the system itself would delete that, too.
bool Delete(const std::string& name) {
  const std::filesystem::path path = platform::PathOf(name);
  platform::FileLock lock;
  std::error_code error;
  return FindCadWndByFileName(name, nullptr) == nullptr && lock.Take(path) && std::filesystem::remove(path, error);
}

}  // namespace

std::string DrawingFolder() {
  for (const std::string& folder : {GetCadSystem().setup.SysZumenDir, GetCadSystem().config.File.ZUMENDIR}) {
    std::error_code error;  // of a disk that is not there today
    if (!folder.empty() && std::filesystem::is_directory(platform::PathOf(folder), error)) return folder;
  }
  const PDBINFO* const document = CadWndInfo(GetCurrentCadWnd());  // else where that in front lies
  return document == nullptr ? "" : platform::NameOf(platform::PathOf(document->fileName).parent_path());
}

void OpenDrawings() {
  constexpr int kTitle = 5123;
  for (const std::string& file : AskForDrawings({.title = GetMessageText(kTitle), .kinds = KindsToOpen()})) {
    OpenDrawingFile(file, true);
  }
}

void PlaceDrawing() {
  if (GetCurrentCadWnd() == nullptr) return;
  for (const std::string& file :
       AskForDrawings({.title = "図面配置"_sj, .kinds = KindsToPlace(), .takesMany = false})) {
    PlaceDrawingFile(file);
  }
}

Files ChooseReferences() { return AskForDrawings({.title = "外部参照"_sj, .kinds = KindsToPlace()}); }

void DeleteDrawings() {
  const Files files = AskForDrawings({.title = "図面削除"_sj,
                                      .kinds = KindsToOpen(),
                                      .accept = "削除"_sj,
                                      .confirm = ConfirmDeletion,
                                      .offersSettings = false});
  if (!files.empty()) DeleteDrawingFiles(files);
}

void DeleteDrawingFiles(const Files& files) {
  std::string kept;
  for (const std::string& file : files) {
    if (!Delete(file)) kept += "[" + file + "]\n";
  }
  if (kept.empty()) {
    platform::Ask(GetMainFrameWnd(), "ファイルの削除が終了しました。"_sj, "図面削除"_sj, platform::Icon::Information);
  } else {
    platform::Ask(
        GetMainFrameWnd(),
        "ファイルの削除に失敗しました\n"_sj + kept + "ファイルが使用中か、読取専用になっている可能性があります。"_sj,
        "図面削除"_sj, platform::Icon::Warning);
  }
}
