#include "lib/shared/plugin_frame.h"

#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace {

std::string argumentText;
platform::WindowId ownerWindow = 0;
CCmdBase* runningCommand = nullptr;

// Runs the command of that name; false when there is none.
bool DispatchCommand(const CommandText& text) {
  for (const CCadAppObj& entry : PluginCommands()) {
    if (text.name != entry.name) continue;
    argumentText = text.arguments;
    const std::unique_ptr<CCmdBase> command = entry.make();
    runningCommand = command.get();
    const std::shared_ptr<void> atEnd(nullptr, [](void*) { runningCommand = nullptr; });  // also when it throws
    command->Execute();
    return true;
  }
  return false;
}

}  // namespace

const std::string& CmdArgText() { return argumentText; }

platform::WindowId OwnerWindow() { return ownerWindow; }

int RubberBandCallback(DPOINT cursor, int /*flag*/) {
  return runningCommand == nullptr ? 0 : runningCommand->RubberBandProc(cursor);
}

CommandText ParseCommandText(std::string_view text) {
  std::string name;
  std::string arguments;
  bool inName = false;
  while (!text.empty()) {
    const std::string_view character = text.substr(0, platform::CharacterLength(text));
    if (character == " " || character == "\t") inName = false;
    if (!inName && (text.starts_with("/C:") || text.starts_with("/c:"))) {
      inName = true;
      text.remove_prefix(3);
      continue;
    }
    (inName ? name : arguments) += character;
    text.remove_prefix(character.size());
  }
  return {std::string(platform::Trimmed(name)), std::string(platform::Trimmed(arguments))};
}

extern "C" {

EXPORTED int StartCmd(platform::WindowId owner, const char* text) {
  static char ownModule;  // its address names this plug-in
  const KO_SYSPARA_TABLE table{&ownModule};
  ownerWindow = owner;
  KoSetPara2(owner, &table);
  if (!DispatchCommand(ParseCommandText(text))) {
    platform::Ask(owner, "コマンドが起動できません。\nシステムが正しくインストールされているか確認してください。"_sj,
                  "エラー"_sj, platform::Icon::Warning);
  }
  return 0;
}

// 1 lets the main program keep the parameters of the command.
EXPORTED int VtCmdSaveFg() { return 1; }

}  // extern "C"
