#include "cadscript/script.h"

#include <fstream>
#include <sstream>

std::vector<Step> ReadScript(const std::filesystem::path& path) {
  std::vector<Step> steps;
  std::ifstream file(path);
  std::string line;
  bool inBlock = false;
  for (int number = 1; std::getline(file, line); ++number) {
    const std::size_t begin = line.find_first_not_of(" \t");
    if (begin == std::string::npos || line[begin] == '#') continue;
    if (inBlock) {
      if (line.substr(begin) == "end") {
        inBlock = false;
      } else {
        steps.back().block.push_back(line);
      }
      continue;
    }
    Step step{number, {}, {}, {}, {}};
    std::istringstream words(line);
    words >> step.name;
    std::getline(words >> std::ws, step.rest);
    std::istringstream rest(step.rest);
    for (std::string word; rest >> word;) step.words.push_back(word);
    inBlock = step.name == "expect" || step.name == "given";
    steps.push_back(std::move(step));
  }
  return steps;
}
