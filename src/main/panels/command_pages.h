// The pages of the command panel, as their file lists them.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

struct CommandEntry {
  std::string caption;
  int command;
  std::string toolTip;
};

struct CommandPage {
  std::string title;
  std::vector<std::vector<CommandEntry>> rows;
};

std::vector<CommandPage> ReadCommandPages(const std::filesystem::path& file);  // empty after a message

// The same as the file has it: an entry is a button's line, a row break, or something else that stays as it is.
struct CommandPageText {
  std::string title;
  std::vector<std::string> entries;
};

constexpr std::string_view kRowBreak = "\\n";

std::vector<CommandPageText> ReadCommandPageTexts(const std::filesystem::path& file);  // empty after a message
bool SaveCommandPageTexts(const std::vector<CommandPageText>& pages);  // as the user's own; false after a message
