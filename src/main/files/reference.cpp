// A page that shows another drawing holds copies of its elements. What was changed there goes back to its file.
#include "main/files/files.h"
#include "main/server/pages.h"
#include "main/window/window_table.h"

namespace {

bool IsSameTime(const PX_DATE& a, const PX_DATE& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

std::shared_ptr<PX_DB> LoadOrMake(const std::string& name) {
  std::error_code error;
  return std::filesystem::exists(platform::PathOf(name), error) ? LoadDrawing(name) : MakeDatabase();
}

}  // namespace

bool SaveReference(int page, PX_DB& drawing) {
  PX_PAGE& record = *PXioGetPtPage(page, &drawing);
  const std::string name(platform::FieldText(record.info.fileName));
  const std::shared_ptr<PX_DB> other = LoadOrMake(name);
  if (other == nullptr) return false;
  const bool isAsRead = IsSameTime(other->info->saved, record.info.saved);
  TakeFromPage(page, &drawing, other.get());
  CCadwinView* const before = GetCurrentCadWnd();
  CCadwinView* const view = OpenNewCadWnd(other);
  if (view == nullptr) return false;
  SetDocumentFileName(view, name);
  if (isAsRead) NoteDocumentFile(*CadWndInfo(view));  // else the user is told that others changed it
  const bool isSaved = SaveDrawingFileAs(view, 2) == 1;
  if (isSaved) {
    record.info.saved = other->info->saved;
    record.head.modified = 0;
  }
  SetDocumentModified(view, false);
  CloseCadWnd(view);
  SwitchToCadWnd(before);
  return isSaved;
}
