// A command script: one step a line, "#" begins a comment line. A block runs from `given` or `expect` to `end`.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

struct Step {
  int line;
  std::string name;
  std::string rest;                // behind the name, as it stands
  std::vector<std::string> words;  // the same, split at blanks
  std::vector<std::string> block;
};

// Texts are UTF-8. Returns no steps when the file cannot be read. All points are moved by the distance, to the right
// and upwards.
std::vector<Step> ReadScript(const std::filesystem::path& path, double moved);
