/*
 * Reads the user's menu file line by line: ParseRightMenu tells the kinds of rows apart by how the
 * trimmed line begins, and ParseItem splits a text from its command number.
 */
#include "main/panels/right_menu_file.h"

#include <charconv>

namespace {

// A text, and behind a comma the number of its command.
RightMenuRow ParseItem(RightMenuRowKind kind, std::string_view line) {
  std::size_t end = 0;
  // "Zoom,1203" gives the text Zoom and the command 1203. A control character ends the text too,
  // and then no number is read.
  while (end < line.size() && line[end] != ',' && static_cast<unsigned char>(line[end]) >= ' ') {
    end += platform::CharacterLength(line.substr(end));
  }
  RightMenuRow row{kind, std::string(line.substr(0, end))};
  if (end < line.size() && line[end] == ',') {
    const std::string_view number = platform::Trimmed(line.substr(end + 1));
    // Without a readable number the command stays 0.
    std::from_chars(number.data(), number.data() + number.size(), row.command);
  }
  return row;
}

}  // namespace

std::vector<RightMenuRow> ParseRightMenu(std::string_view file) {
  constexpr std::string_view kHeading = "[POPUP]";
  std::vector<RightMenuRow> rows;
  while (!file.empty()) {
    // Works for a last line without a line break, too.
    const std::size_t end = std::min(file.find('\n'), file.size());
    const std::string_view line = platform::Trimmed(file.substr(0, end));
    file.remove_prefix(std::min(end + 1, file.size()));

    if (line.size() < 3 || line.front() == ';' || line.starts_with("[END]")) continue;
    if (line.starts_with("SEPARATOR")) {
      rows.push_back({RightMenuRowKind::Separator, {}});
    } else if (line.starts_with(kHeading)) {
      rows.push_back(ParseItem(RightMenuRowKind::Heading, line.substr(kHeading.size())));
    } else {
      rows.push_back(ParseItem(RightMenuRowKind::Item, line));
    }
  }
  return rows;
}
