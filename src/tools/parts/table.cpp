#include "tools/parts/table.h"

#include <cstdio>
#include <fstream>
#include <stdexcept>

namespace parts_table {

std::string_view Trim(std::string_view text) {
  constexpr const char* kBlanks = " \t\r";
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

std::vector<std::string_view> Split(std::string_view text, char at) {
  std::vector<std::string_view> pieces;
  for (std::size_t end = 0; end != std::string_view::npos; text.remove_prefix(end + 1)) {
    end = text.find(at);
    pieces.push_back(Trim(text.substr(0, end)));
    if (end == std::string_view::npos) break;
  }
  return pieces;
}

void WriteFile(const std::filesystem::path& file, const std::string& text) {
  std::filesystem::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << text;
  if (std::filesystem::file_size(file) != text.size()) throw std::runtime_error("can't write " + file.string());
}

int Read(const char* table, const std::function<void(std::string_view line)>& read,
         const std::function<void()>& write) {
  std::ifstream file(table);
  int number = 0;
  try {
    for (std::string text; std::getline(file, text);) {
      ++number;
      const std::string_view line = Trim(text);
      if (!line.empty() && line[0] != '#') read(line);
    }
    if (number == 0) throw std::runtime_error("it can't be read");
    write();
    return 0;
  } catch (const std::exception& wrong) {
    std::fprintf(stderr, "%s:%d: %s\n", table, number, wrong.what());
    return 1;
  }
}

}  // namespace parts_table
