// The start-up command line: drawings to open, and switches that start a command.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct StartupArgs {
  std::vector<std::string> files;  // also those that do not exist
  std::string switches;            // as written, one behind the other
  std::string switchKey;           // names the command in the section "BOOT" of the program's ini file
};

StartupArgs ReadStartupArgs(std::string_view commandLine);

bool ProcessStartupArgs(std::string_view commandLine);  // whether a drawing was opened
void RunCommandAtEnd(std::string_view commandLine);     // the one that is bound to its switches
