// A page that shows another drawing holds copies of its elements. What was changed there goes back to its file.
#include "main/files/files.h"
#include "main/server/pages.h"
#include "main/view/cad_view.h"
#include "main/window/window_table.h"

namespace {

bool IsSameTime(const PX_DATE& a, const PX_DATE& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

}  // namespace

bool SaveReference(int page, PX_DB& drawing) {
  PX_PAGE& record = *PXioGetPtPage(page, &drawing);
  const std::string name(platform::FieldText(record.info.fileName));
  std::error_code error;
  const char* const obstacle =
      !std::filesystem::exists(platform::PathOf(name), error)
          ? "この図面が見つからないため、変更を保存できません。\n移動した図面は、元の場所に戻してください。"_sj
      : FindCadWndByFileName(name, nullptr) != nullptr
          ? "この図面は別のウィンドウで開かれているため、変更を保存できません。\n先にそのウィンドウを閉じてください。"_sj
          : nullptr;
  if (obstacle != nullptr) {
    ShowErrorBox(platform::Format("%s\n\n%s", name.c_str(), obstacle));
    return false;
  }
  const platform::WindowId before = GetCurrentCadWnd()->Id();
  if (OpenDrawingFile(name) == 0) return false;
  CCadwinView* const view = GetCurrentCadWnd();
  const std::shared_ptr<PX_DB> other = view->document.database;
  const bool isAsRead = IsSameTime(other->info->saved, record.info.saved);
  if (!isAsRead) view->document.file->written = {};  // the user is told that others changed it
  const bool isTaken = TakeFromPage(page, &drawing, other.get());
  if (!isTaken) ShowErrorBox(platform::Format("%s\n\nこの図面に変更を書き込めません。"_sj, name.c_str()));
  const bool isSaved = isTaken && SaveDrawingFileAs(view, 2) == 1;
  if (isSaved) {
    record.info.saved = other->info->saved;
    record.head.modified = 0;
  }
  SetDocumentModified(view, false);
  CloseCadWnd(view);
  SwitchToCadWnd(CadWndOfId(before));
  return isSaved;
}
