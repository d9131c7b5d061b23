// What commands ask of the program and of the drawing in front, beside its elements.
#include "main/files/files.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/window/window_table.h"

namespace {

std::intptr_t PluginOf(int command) {
  static std::string module;
  module = GetCadSystem().commands.GetCmdModule(command);
  return module.empty() ? 0 : reinterpret_cast<std::intptr_t>(module.c_str());
}

std::intptr_t WorkReferenceMode(CCadwinView* view, std::intptr_t mode) {
  if (view == nullptr) return 0;
  constexpr int kAsk = 2;
  if (mode == kAsk) return CadWndInfo(view)->referenceMode;
  if (mode != 0 && mode != 1) return 0;
  SetReferenceMode(view, mode == 1);
  return 1;
}

std::intptr_t AnswerQuery(std::intptr_t wParam, std::intptr_t lParam) {
  CCadwinView* const view = GetCurrentCadWnd();
  const PDBINFO* const document = CadWndInfo(view);
  switch (wParam) {
    case KO_QUERY_GET_SAVE_HOOK: return document == nullptr ? -1 : document->file->savedByCommand;
    case KO_QUERY_SET_SAVE_HOOK:
      if (document == nullptr || (lParam != 0 && lParam != 1)) return 0;
      document->file->savedByCommand = lParam == 1;
      return 1;
    case KO_QUERY_COMMAND: return RunningCmdId();
    case KO_QUERY_REFERENCE_MODE: return WorkReferenceMode(view, lParam);
    case KO_QUERY_PLUGIN: return PluginOf(static_cast<int>(lParam));
    case KO_QUERY_CALL_EVENT: return RunDocumentEventCmd(nullptr, DOCUMENT_CALLED);
    case KO_QUERY_MODIFIED: return document == nullptr ? -1 : document->modified;
    case KO_QUERY_SAVE_AS: return SaveDrawingFileAs(view, 0);
    case KO_QUERY_BACKGROUND: return GetCadSystem().setup.bBkColor;
    case KO_QUERY_CLASH_MODE: return GetCadSystem().setup.bColorMode;
    default: return 0;
  }
}

std::intptr_t GetDrawingVersion(std::intptr_t, std::intptr_t) {
  const PX_DB* const db = GetCurrentCadDb();
  return db == nullptr ? 0 : db->info->version;
}

constexpr Handler kHandlers[] = {
    {KOMSG_SYS_QUERY, AnswerQuery},
    {KOMSG_GET_DB_VERSION, GetDrawingVersion},
    // Nothing depends on these two: elements are picked by one way only, and windows close one after the other.
    {KOMSG_SET_SELPBOX_MODE, [](std::intptr_t, std::intptr_t lParam) -> std::intptr_t { return lParam != 0; }},
    {KOMSG_CLEAR_FLAG28, [](std::intptr_t, std::intptr_t) -> std::intptr_t { return 0; }},
    {KOMSG_LOGBOX_CLOSE,
     [](std::intptr_t, std::intptr_t) -> std::intptr_t { return 0; }},  // the highest that a box shows
};

}  // namespace

HandlerTable QueryHandlers() { return kHandlers; }
