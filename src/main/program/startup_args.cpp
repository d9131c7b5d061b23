#include "main/program/startup_args.h"

#include "main/system/system.h"
#include "main/window/window.h"
#include "platform/files.h"

namespace {

constexpr int kMostSwitches = 10;

bool IsFile(const std::string& name) {
  std::error_code error;
  return std::filesystem::is_regular_file(platform::PathOf(name), error);
}

// "/A" and "-a". What holds a further slash is a path, also of a file that does not exist.
bool IsSwitch(std::string_view word) {
  return (word.starts_with('/') || word.starts_with('-')) && word.find('/', 1) == word.npos;
}

std::vector<std::string> SplitWords(std::string_view line) {
  std::vector<std::string> words;
  std::string word;
  bool quoted = false;
  bool wasQuoted = false;
  const auto finish = [&] {
    if (const std::string_view text = platform::Trimmed(word); !text.empty()) words.emplace_back(text);
    word.clear();
    wasQuoted = false;
  };
  for (const char c : line) {  // no double-byte character holds a blank or a quote
    if (c == '"') {
      quoted = !quoted;
      wasQuoted = true;
    } else if (c != ' ' || quoted) {
      word += c;
    } else if (wasQuoted || word.empty() || IsSwitch(word) || IsFile(word)) {
      finish();
    } else {
      word += c;  // a path with blanks needs no quotes
    }
  }
  finish();
  return words;
}

// "/NUM" for a number, otherwise the switch without its digits.
std::string SwitchKey(std::string_view word) {
  std::string key = "/";
  std::ranges::copy_if(word.substr(1), std::back_inserter(key), [](char c) { return c < '0' || c > '9'; });
  return key == "/" ? "/NUM" : key;
}

}  // namespace

StartupArgs ReadStartupArgs(std::string_view commandLine) {
  StartupArgs args;
  int switches = 0;
  for (const std::string& word : SplitWords(commandLine)) {
    if (IsFile(word) || !IsSwitch(word)) {
      args.files.push_back(word);
      continue;
    }
    args.switches += word;
    if (++switches <= kMostSwitches) args.switchKey += SwitchKey(word);
  }
  return args;
}

bool ProcessStartupArgs(std::string_view commandLine) {
  const platform::WindowId frame = GetMainFrameWnd();
  const StartupArgs args = ReadStartupArgs(commandLine);
  bool opened = false;
  for (const std::string& file : args.files) {
    if (IsFile(file)) {
      opened |= platform::Send(frame, {KOMSG_OPEN_DRAWING, 0, reinterpret_cast<std::intptr_t>(file.c_str())}) != 0;
    } else {
      ShowErrorBox(platform::Format(GetMessageText(5121), file.c_str()));
    }
  }
  if (!args.switchKey.empty()) {
    if (GetCurrentCadWnd() == nullptr) opened |= platform::Send(frame, {KOMSG_NEW_DRAWING}) != 0;  // to work on
    const int command = std::atoi(GetSysIniString("BOOT", args.switchKey).c_str());
    if (command > 0) platform::Post(frame, {WM_COMMAND, command}, args.switches);
  }
  return opened;
}

void RunCommandAtEnd(std::string_view commandLine) {
  const StartupArgs args = ReadStartupArgs(commandLine);
  const int command = args.switchKey.empty() ? 0 : std::atoi(GetSysIniString("DESTROY", args.switchKey).c_str());
  if (command <= 0) return;
  const std::string text = args.switches + (GetCadSystem().hasSaved ? "/Save1" : "/Save0");
  platform::Send(GetMainFrameWnd(), {KOMSG_RUN_SYSCMD, command, reinterpret_cast<std::intptr_t>(text.c_str())});
}
