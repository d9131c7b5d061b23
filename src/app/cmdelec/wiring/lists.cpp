#include "app/cmdelec/wiring/lists.h"

#include <algorithm>
#include <array>

#include "app/cmdelec/masters.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"

namespace {

platform::DataFolder ListFolder() {
  const platform::DataFolder masters = ElectricalMasters();
  return masters.Below(masters.Get("d_haisen.ini", "SYSTEM", "DIR", "senkan"));
}

using Fields = std::array<std::string, 2>;

std::vector<Fields> RowsOf(const char* file, std::size_t longest) {
  std::vector<Fields> rows;
  const std::string text = platform::ReadFile(ListFolder().Find(file)).value_or("");
  for (std::string_view rest = text; !rest.empty();) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    std::string_view line = platform::Trimmed(rest.substr(0, end));
    rest.remove_prefix(std::min(end + 1, rest.size()));
    if (line.empty() || line[0] == '#' || line[0] == '$') continue;
    Fields fields;
    for (std::string& field : fields) {
      const std::size_t comma = std::min(line.find(','), line.size());
      field = line.substr(0, comma);
      field.resize(platform::WholeLength(field, longest));
      line.remove_prefix(std::min(comma + 1, line.size()));
    }
    rows.push_back(std::move(fields));
  }
  return rows;
}

std::vector<SizedKind> KindsIn(const char* file) {
  constexpr std::size_t kLongest = 20;
  std::vector<SizedKind> kinds;
  for (const auto& [name, size] : RowsOf(file, kLongest)) {
    if (kinds.empty() || kinds.back().name != name) kinds.push_back({name, {}});
    kinds.back().sizes.push_back(size);
  }
  return kinds;
}

}  // namespace

WireLists WireLists::Read() {
  constexpr std::size_t kLongestEarth = 9;
  WireLists lists{KindsIn("d_haisen.csv"), KindsIn("d_haikan.csv"), {}};
  for (const auto& [name, rest] : RowsOf("d_earth.csv", kLongestEarth)) lists.earths.push_back(name);
  const char* const missing = lists.wires.empty()      ? "配線リストの読み込みに失敗しました。"_sj
                              : lists.conduits.empty() ? "配管リストの読み込みに失敗しました。"_sj
                              : lists.earths.empty()   ? "アース種別リストの読込に失敗しました。"_sj
                                                       : nullptr;
  if (missing != nullptr) Warn(missing, "失敗"_sj);
  return lists;
}

std::vector<std::string> NamesOf(const std::vector<SizedKind>& kinds) {
  std::vector<std::string> names;
  for (const SizedKind& kind : kinds) names.push_back(kind.name);
  return names;
}

std::vector<std::string> SizesOf(const std::vector<SizedKind>& kinds, const std::string& name) {
  if (kinds.empty()) return {};
  const auto found = std::ranges::find(kinds, name, &SizedKind::name);
  return (found != kinds.end() ? *found : kinds.front()).sizes;
}

bool ChooseNote(std::string& note) {
  constexpr std::size_t kLongest = 20;
  const platform::DataFolder folder = ListFolder();
  const auto read = [&](const char* section) {
    std::vector<std::string> words;
    for (int i = 1;; ++i) {
      std::string word = folder.Get("d_tyuuki.ini", section, platform::Format("LIST%02d", i));
      if (word.empty()) return words;
      word.resize(platform::WholeLength(word, kLongest));
      words.push_back(std::move(word));
    }
  };
  const std::vector<std::string> words[] = {read("TYUKI1"), read("TYUKI2")};
  int chosen[] = {0, 0};
  Dialog window(
      "注記選択"_sj,
      {rows::Beside({rows::List(1006, "", chosen[0], words[0], 12), rows::List(1011, "", chosen[1], words[1], 12)}),
       rows::OkCancel()});
  if (window.Run() != 1) return false;
  note.clear();
  for (int i = 0; i < 2; ++i) {
    if (chosen[i] >= 0 && chosen[i] < static_cast<int>(words[i].size())) {
      note += words[i][static_cast<std::size_t>(chosen[i])];
    }
  }
  return true;
}
