// Finds the one function that answers a numbered message.
#include <unordered_map>
#include <unordered_set>

#include "main/files/files.h"
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

using Answer = decltype(Handler::answer);

std::unordered_map<std::uint32_t, Answer> CollectHandlers() {
  std::unordered_map<std::uint32_t, Answer> handlers;
  for (const HandlerTable table :
       {CarriedDataHandlers(), ChangeHandlers(),     ColourHandlers(),  CommandHandlers(), CopyHandlers(),
        EventHandlers(),       DisplayHandlers(),    DrawingHandlers(), ElementHandlers(), GroupHandlers(),
        HighlightHandlers(),   InputScaleHandlers(), LinkHandlers(),    MarkHandlers(),    OtherProgramHandlers(),
        PageHandlers(),        QueryHandlers(),      RasterHandlers(),  UndoHandlers(),    PanelBoxHandlers(),
        RightMenuHandlers(),   SettingsHandlers(),   FrameHandlers(),   ViewHandlers(),    FileHandlers()}) {
    for (const Handler& handler : table) handlers.emplace(handler.message, handler.answer);
  }
  return handlers;
}

std::intptr_t RefuseMessage(const platform::Message& message) {
  static std::unordered_set<std::uint32_t> logged;
  if (logged.insert(message.id).second) WriteSystemLog(1, "message %u is not served", message.id);
  return 0;
}

}  // namespace

std::intptr_t AnswerSystemMessage(const platform::Message& message) {
  static const std::unordered_map<std::uint32_t, Answer> handlers = CollectHandlers();
  const auto found = handlers.find(message.id);
  return found == handlers.end() ? RefuseMessage(message) : found->second(message.wParam, message.lParam);
}
