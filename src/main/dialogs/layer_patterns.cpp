/*
 * Stores named layer patterns in one ini file and reads them back. One section lists the names
 * under the keys 0, 1, 2 and so on, and each pattern has a section of its own, with two keys for a
 * layer. Listing the patterns first brings a file without a version into the present form, and
 * reading a single pattern counts on that having happened. Saving writes the pattern before its
 * name is listed, while deleting takes the name off the list before the section is emptied. Export
 * and import copy the file as a whole.
 */
#include "main/dialogs/layer_patterns.h"

#include "lib/drawdb/drawdb.h"
#include "main/system/system.h"
#include "main/window/window.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "platform/ui/message_box.h"

using platform::IniFile;

namespace {

constexpr const char* kNames = "PLISTNAME";  // the section that lists the patterns; each has one of its own
constexpr const char* kVersion = "VER";
constexpr std::size_t kLongestGroup = 10;  // bytes
constexpr std::size_t kLongestName = 255;

std::string FileName() {
  const std::string name = GetSysIniString("CONFIG", "LAYER");
  return name.empty() ? "layer.ini" : name;
}

IniFile FileToRead() { return IniFile(GetUserSettingsFile(FileName(), kBaseData)); }
IniFile FileToWrite() { return IniFile(MakeUserSettingsFile(FileName(), kBaseData)); }

using Values = std::map<std::string, std::string>;

Values ReadValues(const IniFile& file, std::string_view section) {
  const IniFile::Section values = file.Read(section);
  return {values.begin(), values.end()};
}

std::string Cut(std::string_view text, std::size_t most) {
  return std::string(text.substr(0, platform::WholeLength(text, most)));
}

std::string GroupKey(const std::string& key) { return key + "Grp"; }

// "0004", a flag each for shown and detected, and the name. Once the group stood before that, ten bytes and a dash.
LayerPattern ReadPattern(const IniFile& file, std::string_view name, bool isOld) {
  constexpr std::size_t kName = 6;
  constexpr std::size_t kDash = kName + kLongestGroup;
  const Values values = ReadValues(file, name);
  LayerPage page;
  for (int i = 0; i < kLayers; ++i) {
    const std::string key = std::to_string(i);
    const auto value = values.find(key);
    // Ends at the first missing or short value. WritePattern's empty last entry is such a value,
    // and the check also makes the reads of places 4 and 5 valid.
    if (value == values.end() || value->second.size() <= kName) break;
    std::string_view text = value->second;
    const auto groupValue = values.find(GroupKey(key));
    std::string_view group = groupValue == values.end() ? std::string_view() : groupValue->second;
    LayerEntry layer{.number = std::atoi(std::string(text.substr(0, 4)).c_str()),
                     .display = text[4] == '1',
                     .detect = text[5] == '1'};
    // In an old entry the group takes places 6 to 15 and the dash is at 16. Taking 11 bytes off
    // the front moves the name from place 17 to place 6, where the line below expects it. The
    // number and flags are destroyed by that, so they have to be read before.
    if (isOld && text.size() > kDash && text[kDash] == '-') {
      group = platform::Trimmed(text.substr(kName, kLongestGroup));
      text.remove_prefix(kDash + 1 - kName);
    }
    layer.name = Cut(text.substr(kName), kLongestName);
    if (layer.name.empty()) break;
    // A number out of range skips this layer, and reading goes on with the next key.
    if (layer.number >= 0 && layer.number < kLayers) PutLayer(page, Cut(group, kLongestGroup), layer);
  }
  return page.groups;
}

// Keys count the entries and do not follow the layer numbers: layers 4 and 9 become "0" with
// "0Grp" and "1" with "1Grp".
bool WritePattern(IniFile& file, std::string_view name, const LayerPattern& layers) {
  IniFile::Section values;
  int count = 0;
  const auto add = [&](const std::string& layer, const std::string& group) {
    const std::string key = std::to_string(count++);
    values.emplace_back(key, layer);
    values.emplace_back(GroupKey(key), group);
  };
  for (const LayerGroup& group : layers) {
    for (const LayerEntry& layer : group.layers) {
      add(platform::Format("%04d%d%d%s", layer.number, layer.display, layer.detect, layer.name.c_str()), group.name);
    }
  }
  // Marks the end for ReadPattern, whatever higher keys the section may still hold.
  add("", "");
  return file.Write(name, values);
}

// Stops at the first gap or empty name, so the keys have to run on from 0 without holes.
std::vector<std::string> ReadNames(const IniFile& file) {
  const Values values = ReadValues(file, kNames);
  std::vector<std::string> names;
  while (names.size() < kMostLayerPatterns) {
    const auto name = values.find(std::to_string(names.size()));
    if (name == values.end() || name->second.empty()) break;
    names.push_back(name->second);
  }
  return names;
}

bool WriteNames(IniFile& file, const std::vector<std::string>& names) {
  IniFile::Section values;
  for (const std::string& name : names) values.emplace_back(std::to_string(values.size()), name);
  return file.Write(kNames, values) && file.Set(kVersion, kVersion, "3.0");
}

// Files that the user brought along from earlier days.
void ConvertOldFile() {
  // A file that has a version is already in the present form. WriteNames sets the version as the
  // last step, after the patterns were rewritten.
  if (!FileToRead().Exists() || !FileToRead().Get(kVersion, kVersion).empty()) return;
  IniFile file = FileToWrite();
  const std::vector<std::string> names = ReadNames(file);
  for (const std::string& name : names) WritePattern(file, name, ReadPattern(file, name, true));
  WriteNames(file, names);
}

auto FindName(const std::vector<std::string>& names, std::string_view name) {
  return std::ranges::find_if(names, [=](const std::string& one) { return platform::EqualIgnoringCase(one, name); });
}

bool CopyWhole(const std::filesystem::path& from, const std::filesystem::path& to) {
  const auto text = platform::ReadFile(from);
  platform::FileWriter writer(to);
  return text && writer.Write(text->data(), text->size()) && writer.Commit();
}

}  // namespace

std::vector<std::string> ListLayerPatterns() {
  ConvertOldFile();
  return ReadNames(FileToRead());
}

// Takes the file to be in the present form, so ListLayerPatterns has to come first. Otherwise an
// old entry's group and dash would be read as part of the layer's name.
LayerPattern ReadLayerPattern(std::string_view name) { return ReadPattern(FileToRead(), name, false); }

bool LoadLayerPattern(std::string_view name, PX_DB& drawing) {
  const std::vector<std::string> names = ListLayerPatterns();
  if (FindName(names, name) == names.end()) {
    platform::Ask(GetMainFrameWnd(), platform::Format(GetMessageText(7103), std::string(name).c_str()), "Loading",
                  platform::Icon::Warning);
    return false;
  }
  PX_LAYER_TABLE& table = drawing.info->layers;
  for (const LayerGroup& group : ReadLayerPattern(name)) {
    for (const LayerEntry& layer : group.layers) {
      PXioSetLayerName(0, layer.number, layer.name.c_str(), &drawing);
      platform::CopyText(table.shortTexts[layer.number], group.name);
      // Flags are only taken away here. A layer that the pattern shows keeps the state it has in
      // the drawing.
      if (!layer.display) table.display.Set(layer.number, false);
      if (!layer.detect) table.detect.Set(layer.number, false);
    }
  }
  drawing.pages.current = 0;
  table.current = 0;
  return true;
}

const char* RefusedPatternName(const std::string& name) {
  if (name.empty()) return "ﾊﾟﾀｰﾝ名を入力してください。"_sj;
  // Both words are sections of the file itself, and a pattern with such a name would write into
  // them. A closing bracket would end the section's heading too early.
  const bool isTaken = platform::EqualIgnoringCase(name, kNames) || platform::EqualIgnoringCase(name, kVersion);
  const bool endsEarly = platform::ToQt(name).contains(u']');
  if (isTaken || endsEarly || platform::Trimmed(name) != name) return "このﾊﾟﾀｰﾝ名は使用できません。"_sj;
  const std::vector<std::string> names = ListLayerPatterns();
  // When the list is full, a known name still passes, because saving it adds no entry.
  if (names.size() < kMostLayerPatterns || FindName(names, name) != names.end()) return nullptr;
  return "ﾊﾟﾀｰﾝは300件まで登録できます。"_sj;
}

bool SaveLayerPattern(const std::string& name, const LayerPattern& layers) {
  std::vector<std::string> names = ListLayerPatterns();
  IniFile file = FileToWrite();
  // Comes before the list of names, so a failure here does not leave a name listed that has no
  // pattern.
  if (!WritePattern(file, name, layers)) return false;
  if (FindName(names, name) != names.end()) return true;
  names.push_back(name);
  return WriteNames(file, names);
}

bool DeleteLayerPattern(std::string_view name) {
  std::vector<std::string> names = ListLayerPatterns();
  const auto found = FindName(names, name);
  if (found == names.end()) return false;
  names.erase(found);
  IniFile file = FileToWrite();
  return WriteNames(file, names) && file.Write(name, {});
}

bool ExportLayerPatterns(const std::filesystem::path& file) {
  // Converts first, so that the exported file has the present form.
  ConvertOldFile();
  return CopyWhole(GetUserSettingsFile(FileName(), kBaseData), file);
}

bool ImportLayerPatterns(const std::filesystem::path& file) {
  // A file that lists no names is refused before the user's own is touched. An old one is copied
  // as it is and converted the next time the patterns are listed.
  return !ReadNames(IniFile(file)).empty() && CopyWhole(file, MakeUserSettingsFile(FileName(), kBaseData));
}
