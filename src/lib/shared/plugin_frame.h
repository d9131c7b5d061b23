// The frame of every plug-in: StartCmd, which the main program calls, finds the command by its name and runs it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/remembered_values.h"

// A command lives from its start to its end.
class CCmdBase {
 public:
  CCmdBase() = default;
  CCmdBase(const CCmdBase&) = delete;
  CCmdBase& operator=(const CCmdBase&) = delete;
  virtual ~CCmdBase() = default;

  virtual void Execute() = 0;  // runs the whole command

  // The cursor moved: shows what hovers. Returns 0 when there is nothing to show.
  virtual int RubberBandProc(DPOINT /*cursor*/) { return 1; }

  virtual std::vector<RememberedValue> Remembered() { return {}; }
};

// A command of the plug-in, declared where it is written: `const Command<CDrawCircle> kCommand("円"_sj);`. The name is
// that by which it is started, byte for byte; what stands behind it goes to the constructor.
class CommandEntry {
 public:
  CommandEntry(const char* name, std::function<std::unique_ptr<CCmdBase>()> make);
  CommandEntry(const CommandEntry&) = delete;
  CommandEntry& operator=(const CommandEntry&) = delete;

  static std::unique_ptr<CCmdBase> Make(std::string_view name);  // null: there is none of that name

 private:
  const char* name_;
  std::function<std::unique_ptr<CCmdBase>()> make_;
  const CommandEntry* next_;
};

template <class Class>
struct Command : CommandEntry {
  template <class... Arguments>
  explicit Command(const char* name, Arguments... arguments)
      : CommandEntry(name, [=] { return std::make_unique<Class>(arguments...); }) {}
};

const std::string& CmdArgText();   // what stood behind the command's name
platform::WindowId OwnerWindow();  // of message boxes
void StartCommand(int id);         // ends the running one

// Who converts many drawings gives each to a command, and hears whether that succeeded.
PX_DB* GivenDrawing();          // null: the command works on the one in front
void SetCmdResult(int result);  // 0 unless the command says otherwise

// What StartCmd does, for a plug-in's other entries:
void ServeOwner(platform::WindowId owner);  // first: the main window
void RunCommand(CCmdBase& command);

// The rubber-band procedure to name in KO_EVENT_BLOCK: it leads to the running command.
int RubberBandCallback(DPOINT cursor, int flag);

// A command text is "/C:" and the name, then a blank and the arguments; text before it belongs to the arguments.
struct CommandText {
  std::string name;
  std::string arguments;
};
CommandText ParseCommandText(std::string_view text);
