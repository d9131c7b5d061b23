#include "main/window/definition_lines.h"

#include "platform/files.h"

std::optional<std::vector<std::string>> ReadDefinitionLines(const std::filesystem::path& file) {
  const std::optional<std::string> text = platform::ReadFile(file);
  if (!text) return std::nullopt;
  std::vector<std::string> lines;
  std::string_view rest = *text;
  while (!rest.empty()) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    const std::string_view line = platform::Trimmed(rest.substr(0, end));
    if (!line.empty() && !line.starts_with(';') && !line.starts_with("//")) lines.emplace_back(line);
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return lines;
}
