// The frame of every plug-in: StartCmd, which the main program calls, finds the command by its name and runs it.
//
// A plug-in defines PluginCommands(), the table of its commands; nothing else.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "lib/cadapi/cadapi.h"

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

  // Build the parameter panel, in one of two styles: NxApi_AppPanel::GetAppPanelType() tells which.
  virtual void MakePanelBox() {}
  virtual void MakeAppPanel() {}

 protected:
  NxApi_AppPanel panel_;  // deletes its box with the command
};

// A command of the plug-in: the name by which it is started, byte for byte, and what makes it.
struct CCadAppObj {
  const char* name;
  std::unique_ptr<CCmdBase> (*make)();
};

std::span<const CCadAppObj> PluginCommands();  // defined by each plug-in

const std::string& CmdArgText();   // what stood behind the command's name
platform::WindowId OwnerWindow();  // of message boxes

// The rubber-band procedure to name in KO_EVENT_BLOCK: it leads to the running command.
int RubberBandCallback(DPOINT cursor, int flag);

// A command text is "/C:" and the name, then a blank and the arguments; text before it belongs to the arguments.
struct CommandText {
  std::string name;
  std::string arguments;
};
CommandText ParseCommandText(std::string_view text);
