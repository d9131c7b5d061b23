// The window in which the user chooses drawings, to open or to delete them.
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

constexpr int kOpenTitle = 5123;
constexpr const char* kPlacedFilter = "図面ファイル (*.kcf *.KCF *.okcf *.OKCF)"_sj;
constexpr const char* kFilter = "図面ファイル (*.kcf *.KCF *.okcf *.OKCF *.tif *.TIF)"_sj;

platform::FilePreview PreviewDrawing(const std::string& name) {
  const WaitCursor wait;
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
  preview.text =
      std::string(platform::FieldText(drawing->info->texts[kTextDrawingName])) + "\n" + SheetText(*drawing->info);
  return preview;
}

// ---- deleting ----

bool ConfirmDeletion(const std::vector<std::string>& /*files*/) {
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
  const std::string& own = GetCadSystem().setup.SysZumenDir;
  return own.empty() ? GetCadSystem().config.File.ZUMENDIR : own;
}

void OpenDrawings() {
  const auto files = platform::AskForFiles(GetMessageText(kOpenTitle), kFilter, platform::FileWish::OpenMany, {},
                                           DrawingFolder(), {.preview = PreviewDrawing});
  for (const std::string& file : files) OpenDrawingFile(file);
}

void PlaceDrawing() {
  if (GetCurrentCadWnd() == nullptr) return;
  const auto files = platform::AskForFiles("図面配置"_sj, kPlacedFilter, platform::FileWish::Open, {}, DrawingFolder(),
                                           {.preview = PreviewDrawing});
  for (const std::string& file : files) PlaceDrawingFile(file);
}

void DeleteDrawings() {
  const auto files =
      platform::AskForFiles("図面削除"_sj, kFilter, platform::FileWish::OpenMany, {}, DrawingFolder(),
                            {.preview = PreviewDrawing, .accept = "削除"_sj, .confirm = ConfirmDeletion});
  if (!files.empty()) DeleteDrawingFiles(files);
}

void DeleteDrawingFiles(const std::vector<std::string>& files) {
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
