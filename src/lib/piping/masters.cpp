#include "lib/piping/masters.h"

#include "platform/files.h"
#include "platform/text.h"

namespace {

constexpr char kSuffixes[] = {'J', 'H', 'O', 'U', 'G', 'K'};

using Fields = std::vector<std::string>;

std::string Cut(std::string_view text, std::size_t most) {
  return std::string(text.substr(0, platform::WholeLength(text, most)));
}

// The lines of a list, without remarks and empty ones.
std::vector<std::string> LinesOf(const std::filesystem::path& file) {
  const std::string text = platform::ReadFile(file).value_or("");
  std::vector<std::string> lines;
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find('\n', start), text.size());
    std::string line = text.substr(start, end - start);
    while (!line.empty() && line.back() == '\r') line.pop_back();
    if (!line.empty() && line[0] != '#' && line[0] != '$') lines.push_back(std::move(line));
    start = end + 1;
  }
  return lines;
}

Fields FieldsIn(const std::string& line) {
  Fields fields;
  for (std::size_t start = 0; start <= line.size();) {
    const std::size_t end = std::min(line.find(',', start), line.size());
    fields.push_back(line.substr(start, end - start));
    start = end + 1;
  }
  fields.resize(std::max<std::size_t>(fields.size(), 5));
  return fields;
}

int NumberAtStart(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 10)); }

// Lines of one name that follow each other are one kind.
std::vector<PipeKind> ReadKinds(const std::filesystem::path& file) {
  std::vector<PipeKind> kinds;
  for (const std::string& line : LinesOf(file)) {
    const Fields fields = FieldsIn(line);
    const std::string name = Cut(fields[0], 30);
    if (kinds.empty() || kinds.back().name != name) kinds.push_back({name, {}});
    const bool hasNumber = std::ranges::count(line, ',') >= 2;
    const int nominal =
        hasNumber ? NumberAtStart(fields[2]) : std::max(NumberAtStart(fields[1]), fields[1].empty() ? 0 : 1);
    kinds.back().sizes.push_back({nominal, Cut(fields[1], 20)});
  }
  if (kinds.empty()) kinds.push_back({"", {{}}});  // so that there is always something to choose
  return kinds;
}

std::vector<PipeStyle> ReadStyles(const std::filesystem::path& file) {
  std::vector<PipeStyle> styles;
  for (const std::string& line : LinesOf(file)) {
    const Fields fields = FieldsIn(line);
    styles.push_back({Cut(fields[0], 12), Cut(fields[3], 32), Cut(fields[2], 63)});
  }
  return styles;
}

template <class Tables, class Read>
auto RowsOf(Tables& tables, const std::filesystem::path& file, Read read) {
  std::error_code failure;
  const auto changed = std::filesystem::last_write_time(file, failure);
  auto [table, isNew] = tables.try_emplace(file.string());
  if (isNew || table->second.changed != changed) table->second = {changed, read(file)};
  return std::span(std::as_const(table->second.rows));
}

}  // namespace

std::span<const PipeKind> PipingMasters::KindsIn(const char* file, piping::System system) const {
  const std::string name = folder_.Get("Pdraw.ini", "DEFAULT", "DIR") + file + '_' + kSuffixes[system] + ".csv";
  return RowsOf(kinds_, folder_.Find(name), ReadKinds);
}

std::span<const PipeStyle> PipingMasters::Styles(piping::System system) const {
  const bool isDrainage = (1 << system & piping::kDrainage) != 0;
  const std::string name = folder_.Get(isDrainage ? "Pdraw.ini" : "Pdraw2.ini", "DEFAULT", "MSTFILE");
  return RowsOf(styles_, folder_.Find(name), ReadStyles);
}

std::vector<std::string> PipingMasters::List(const char* file, std::size_t mostBytes) const {
  std::vector<std::string> lines = LinesOf(folder_.Find(file));
  for (std::string& line : lines) line = Cut(line, mostBytes);
  return lines;
}
