#include "lib/shared/plugin_frame.h"

#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace {

std::string argumentText;
platform::WindowId ownerWindow = 0;
CCmdBase* runningCommand = nullptr;
PX_DB* givenDrawing = nullptr;
int cmdResult = 0;

constinit const CommandEntry* firstEntry = nullptr;

std::unique_ptr<CCmdBase> Make(const CommandText& text) {
  argumentText = text.arguments;
  return CommandEntry::Make(text.name);
}

// Runs the command of that name; false when there is none.
bool DispatchCommand(const CommandText& text) {
  const std::unique_ptr<CCmdBase> command = Make(text);
  if (command == nullptr) return false;
  RunCommand(*command);
  return true;
}

int Start(platform::WindowId owner, const char* text, PX_DB* drawing) {
  ServeOwner(owner);
  givenDrawing = drawing;
  cmdResult = 0;
  const std::shared_ptr<void> atEnd(nullptr, [](void*) { givenDrawing = nullptr; });
  if (DispatchCommand(ParseCommandText(text))) return cmdResult;
  platform::Ask(owner, "コマンドが起動できません。\nシステムが正しくインストールされているか確認してください。"_sj,
                "エラー"_sj, platform::Icon::Warning);
  return -1;
}

}  // namespace

CommandEntry::CommandEntry(const char* name, std::function<std::unique_ptr<CCmdBase>()> make)
    : name_(name), make_(std::move(make)), next_(std::exchange(firstEntry, this)) {}

std::unique_ptr<CCmdBase> CommandEntry::Make(std::string_view name) {
  for (const CommandEntry* entry = firstEntry; entry != nullptr; entry = entry->next_) {
    if (name == entry->name_) return entry->make_();
  }
  return nullptr;
}

const std::string& CmdArgText() { return argumentText; }

platform::WindowId OwnerWindow() { return ownerWindow; }
void StartCommand(int id) { platform::Post(ownerWindow, {WM_COMMAND, id}); }

PX_DB* GivenDrawing() { return givenDrawing; }
void SetCmdResult(int result) { cmdResult = result; }

void ServeOwner(platform::WindowId owner) {
  static char ownModule;  // its address names this plug-in
  const KO_SYSPARA_TABLE table{&ownModule};
  ownerWindow = owner;
  KoSetPara2(owner, &table);
}

void RunCommand(CCmdBase& command) {
  runningCommand = &command;
  const std::shared_ptr<void> atEnd(nullptr, [](void*) { runningCommand = nullptr; });  // also when it throws
  command.Execute();
}

int RubberBandCallback(DPOINT cursor, int /*flag*/) {
  return runningCommand == nullptr ? 0 : runningCommand->RubberBandProc(cursor);
}

// Only the first word that begins so names the command: a path may hold the same letters.
CommandText ParseCommandText(std::string_view text) {
  const auto isBlank = [](char c) { return c == ' ' || c == '\t'; };
  std::size_t begin = 0;
  while (begin < text.size() &&
         !((begin == 0 || isBlank(text[begin - 1])) && platform::EqualIgnoringCase(text.substr(begin, 3), "/C:"))) {
    begin += platform::CharacterLength(text.substr(begin));
  }
  const std::string_view rest = text.substr(std::min(begin + 3, text.size()));
  const std::size_t end = std::min(rest.find_first_of(" \t"), rest.size());  // no double-byte character holds one
  const std::string arguments = std::string(text.substr(0, begin)).append(rest.substr(end));
  return {std::string(rest.substr(0, end)), std::string(platform::Trimmed(arguments))};
}

extern "C" {

EXPORTED int StartCmd(platform::WindowId owner, const char* text) { return Start(owner, text, nullptr); }
EXPORTED int StartCmdEx(platform::WindowId owner, const char* text, PX_DB* drawing) {
  return Start(owner, text, drawing);
}

// Around StartCmdEx. The product is that of a program without our main window.
EXPORTED int StartProduct(const char* /*product*/) { return 0; }
EXPORTED int EndProduct() { return 0; }

// 1 lets the main program keep the parameters of the command.
EXPORTED int VtCmdSaveFg() { return 1; }

// What a command remembers, without running it.
EXPORTED void ListRemembered(const char* text, std::vector<RememberedValue>& values) {
  if (const std::unique_ptr<CCmdBase> command = Make(ParseCommandText(text))) values = command->Remembered();
}

}  // extern "C"
