// The pages of the command panel, as their file lists them.
#pragma once

#include <filesystem>
#include <string>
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
