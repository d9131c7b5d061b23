/*
 * Splits a line into fields at the commas outside quotes. One pass copies whole characters into a
 * buffer, and each dividing comma, like the end of the line, hands the buffer to a last step that
 * trims it and strips the quotes around it.
 */
#include "main/system/csv.h"

#include "platform/text.h"

namespace {

std::string Finished(std::string_view field) {
  field = platform::Trimmed(field);
  while (field.starts_with('"')) field.remove_prefix(1);
  while (field.ends_with('"')) field.remove_suffix(1);
  return std::string(field);
}

}  // namespace

CCsvParser::CCsvParser(std::string_view line) {
  std::string field;
  bool quoted = false;
  std::size_t backslashes = 0;  // right before; a double-byte character may end in that byte and is none
  for (std::size_t i = 0, length = 0; i < line.size(); i += length) {
    length = platform::CharacterLength(line.substr(i));
    const char c = line[i];
    if (c == ',' && !quoted) {
      fields.push_back(Finished(field));
      field.clear();
    } else if (c != '"') {
      field += line.substr(i, length);
    } else if (!quoted && i + 1 < line.size() && line.find('"', i + 1) == line.npos) {
      field += c;  // it has no partner
    } else if (backslashes > 0) {
      // The backslashes give way to the quote they guard, which then neither opens nor closes:
      // "a\"b",c gives a"b and c.
      field.resize(field.size() - backslashes);
      field += c;
    } else {
      quoted = !quoted;
      field += c;
    }
    backslashes = length == 1 && c == '\\' ? backslashes + 1 : 0;
  }
  fields.push_back(Finished(field));
}
