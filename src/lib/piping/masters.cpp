#include "lib/piping/masters.h"

#include <set>

#include "lib/parts/part_group.h"
#include "platform/files.h"
#include "platform/ini.h"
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
  fields.resize(std::max<std::size_t>(fields.size(), 6));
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
    styles.push_back({Cut(fields[0], 12), Cut(fields[3], 32), Cut(fields[2].substr(0, fields[2].rfind('.')), 63)});
  }
  return styles;
}

// ---- fittings ----

constexpr std::size_t kCodeLength = 12;
constexpr int kStraight = 180;

constexpr std::array<const char*, FittingPattern::CASES> kCaseKeys = {
    "曲がり"_sj,       "分岐"_sj,         "曲がり上下"_sj, "分岐上取"_sj,   "分岐下取"_sj, "立上下"_sj, "異径"_sj,
    "曲がり斜め上"_sj, "曲がり斜め下"_sj, "分岐斜め上"_sj, "分岐斜め下"_sj, "斜め上"_sj,   "斜め下"_sj};

struct NamedFitting {  // a fitting of one angle and one pair of sizes
  std::string code, name;
  FittingSize size;
};

std::string PaddedCode(const std::string& text) {
  std::string code = Cut(text, kCodeLength);
  code.resize(kCodeLength, '\0');
  return code;
}

std::vector<NamedFitting> ReadNamedFittings(const std::filesystem::path& file) {
  std::vector<NamedFitting> fittings;
  for (const std::string& line : LinesOf(file)) {
    const Fields fields = FieldsIn(line);
    fittings.push_back({PaddedCode(fields[0]),
                        Cut(fields[1], 32),
                        {{NumberAtStart(fields[2]), NumberAtStart(fields[3])}, Cut(fields[4], 20)}});
  }
  return fittings;
}

std::string CodeOfAngle(std::string code, int degrees) { return code.replace(5, 3, platform::Format("%03d", degrees)); }

// The user's list, and behind it what a newer program brings; by the codes that they have for the angle 0.
std::map<std::string, std::vector<NamedFitting>> NamedFittings(const platform::DataFolder& folder,
                                                               const std::string& list) {
  std::vector<NamedFitting> all = ReadNamedFittings(folder.Find(list));
  if (folder.Find(list) != folder.Installed(list)) {
    std::set<std::string> codes;
    for (const NamedFitting& fitting : all) codes.insert(fitting.code);
    for (NamedFitting& fitting : ReadNamedFittings(folder.Installed(list))) {
      if (!codes.contains(fitting.code)) all.push_back(std::move(fitting));
    }
  }
  std::map<std::string, std::vector<NamedFitting>> named;
  for (NamedFitting& fitting : all) named[CodeOfAngle(fitting.code, 0)].push_back(std::move(fitting));
  return named;
}

std::vector<FittingRow> ReadFittings(const platform::DataFolder& folder) {
  const PartGroup group(folder, "pconnect.ini", "");
  auto named = NamedFittings(folder, group.Get("DIR") + "Tgtname.csv");
  std::vector<FittingRow> rows;
  for (const MasterPart& part : group.Parts()) {
    FittingRow& row = rows.emplace_back(
        FittingRow{part.code, Cut(part.name, 32), Cut(part.file.substr(0, part.file.find('\\')), 63)});
    row.classes = {Cut(part.classes[0], 50), Cut(part.classes[1], 50)};
    std::map<int, FittingAngle> angles;
    for (const NamedFitting& fitting : named[CodeOfAngle(row.code, 0)]) {
      const int degrees = NumberAtStart(fitting.code.substr(5, 3));
      if (degrees < 0 || degrees > kStraight) continue;
      FittingAngle& angle = angles[degrees];
      if (angle.sizes.empty()) angle = {degrees, fitting.code, fitting.name};
      angle.sizes.push_back(fitting.size);
    }
    for (int degrees = 0; row.IsFree() && degrees <= kStraight; ++degrees) {
      const std::vector<FittingSize> sizes = angles[0].sizes;  // of all angles
      angles[degrees] = {degrees, CodeOfAngle(row.code, degrees), angles[degrees].name, sizes};
    }
    for (auto& [degrees, angle] : angles) row.angles.push_back(std::move(angle));
    if (row.angles.empty()) row.angles.push_back({0, "", "", {{}}});
  }
  return rows;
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

const char* PipingMasters::StyleList(piping::System system, bool isDoubleLine) {
  const bool isDrainage = (1 << system & piping::kDrainage) != 0;
  if (isDoubleLine) return isDrainage ? "Pdraw_W.ini" : "Pdraw2_W.ini";
  return isDrainage ? "Pdraw.ini" : "Pdraw2.ini";
}

std::span<const PipeStyle> PipingMasters::Styles(piping::System system) const {
  return RowsOf(styles_, folder_.Find(folder_.Get(StyleList(system, false), "DEFAULT", "MSTFILE")), ReadStyles);
}

std::span<const FittingRow> PipingMasters::Fittings() const {
  const std::string master = folder_.Get("pconnect.ini", "DEFAULT", "MSTFILE");
  return RowsOf(fittings_, folder_.Find(master), [&](const std::filesystem::path&) { return ReadFittings(folder_); });
}

std::vector<std::string> PipingMasters::FittingClasses(std::size_t which) const {
  std::vector<std::string> classes;
  for (const FittingRow& row : Fittings()) {
    const std::string& name = row.classes[which];
    if (!name.empty() && std::ranges::find(classes, name) == classes.end()) classes.push_back(name);
  }
  return classes;
}

const FittingRow* PipingMasters::FindFitting(std::string_view code) const {
  const auto isSame = [code](const FittingRow& row) {
    return code.size() >= kCodeLength && row.code.substr(0, 3) == code.substr(0, 3) &&
           row.code.substr(8) == code.substr(8, 4);
  };
  const auto rows = Fittings();
  const auto found = std::ranges::find_if(rows, isSame);
  return found != rows.end() ? &*found : nullptr;
}

namespace {

// What comes with the program is a table, what the user has drawn a drawing.
std::filesystem::path FindShape(const platform::DataFolder& folder, const std::string& name) {
  const std::filesystem::path table = folder.Find(name + ".pat");
  std::error_code error;
  return std::filesystem::exists(table, error) ? table : folder.Find(name + ".okcf");
}

}  // namespace

std::filesystem::path PipingMasters::ShapeOf(const FittingRow& row, int degrees, const FittingSize* size, int slope,
                                             int form) const {
  constexpr int kLevel = 5;  // what slopes no more looks as if it didn't
  std::string name = folder_.Get("pconnect.ini", "DEFAULT", "DIR") + row.folder + '\\';
  if (size != nullptr) name += kFormFolders[static_cast<std::size_t>(form)];
  name += platform::Format("%.3s0%04d%.4s", row.code.c_str(), degrees, row.code.c_str() + 8);
  if (size != nullptr) name += platform::Format("_%03d%03d", size->sizes[0], size->sizes[1]);
  if (slope > kLevel) {
    const std::filesystem::path sloping = FindShape(folder_, name + platform::Format("_%03d", slope));
    std::error_code error;
    if (std::filesystem::exists(sloping, error)) return sloping;
  }
  return FindShape(folder_, name);
}

const PipeStyle* PipingMasters::FindStyle(std::string_view code) const {
  std::string key(code.substr(0, kCodeLength));
  if (key.size() < kCodeLength) return nullptr;
  const auto system = static_cast<piping::System>(std::clamp(key[3] - '1', 0, piping::kSystems - 1));
  key[3] = '0';
  const auto styles = Styles(system);
  const auto found = std::ranges::find(styles, key, &PipeStyle::code);
  return found != styles.end() ? &*found : nullptr;
}

std::filesystem::path PipingMasters::ShapeOf(const PipeStyle& style, int size, int form) const {
  std::string name = folder_.Get("Pdraw2.ini", "DEFAULT", "DIR");
  if (size > 0) name += kFormFolders[static_cast<std::size_t>(form)];
  name += style.shape;
  if (size > 0) name += platform::Format("_%03d", size);
  return FindShape(folder_, name);
}

// ---- which fitting a kind takes ----

namespace {

using Section = platform::IniFile::Section;

constexpr char kNamedPatterns[] = "PDraw/TGTPTN.ini";
constexpr const char* kNameKey = "パターン名"_sj;
constexpr const char* kMaterialKey = "継手材質"_sj;

std::string PatternFileOf(piping::System system) {
  return platform::Format("PDraw/TGTTRANS_%c.ini", kSuffixes[system]);
}

FittingPattern ReadPattern(const Section& values) {
  const auto get = [&](std::string_view key, std::size_t most) {
    const auto found = std::ranges::find(values, key, &Section::value_type::first);
    return found != values.end() ? Cut(found->second, most) : std::string();
  };
  FittingPattern pattern{get(kNameKey, 30), get(kMaterialKey, 30)};
  for (std::size_t i = 0; i < kCaseKeys.size(); ++i) pattern.codes[i] = get(kCaseKeys[i], kCodeLength);
  return pattern;
}

Section ValuesOf(const FittingPattern& pattern) {
  Section values{{kMaterialKey, pattern.material}};
  for (std::size_t i = 0; i < kCaseKeys.size(); ++i) values.emplace_back(kCaseKeys[i], pattern.codes[i]);
  return values;
}

// A section's name ends at a bracket, which may also be the second byte of a character.
bool IsSectionName(std::string_view name) {
  for (std::size_t i = 0; i < name.size(); i += platform::CharacterLength(name.substr(i))) {
    if (name[i] == ']' || name[i] == '\r' || name[i] == '\n') return false;
  }
  return !name.empty();
}

}  // namespace

FittingPattern PipingMasters::PatternOf(piping::System system, const std::string& kind) const {
  const std::string file = PatternFileOf(system);
  Section values = platform::IniFile(folder_.Find(file)).Read(kind);
  if (values.empty()) values = platform::IniFile(folder_.Installed(file)).Read(kind);
  FittingPattern own = ReadPattern(values);
  if (own.name.empty()) return own;
  Section named = platform::IniFile(folder_.Find(kNamedPatterns)).Read(own.name);
  // The user's file may be older than this name, or he has deleted it; then what the kind holds itself counts.
  const bool isBare = own.material.empty() && std::ranges::all_of(own.codes, &std::string::empty);
  if (named.empty() && isBare) named = platform::IniFile(folder_.Installed(kNamedPatterns)).Read(own.name);
  if (named.empty()) return own;
  FittingPattern pattern = ReadPattern(named);
  pattern.name = own.name;
  return pattern;
}

bool PipingMasters::SetPattern(piping::System system, const std::string& kind, const FittingPattern& pattern) const {
  Section values = ValuesOf(pattern);
  values.insert(values.begin(), {kNameKey, pattern.name});
  return IsSectionName(kind) && platform::IniFile(folder_.OwnCopy(PatternFileOf(system))).Write(kind, values);
}

bool PipingMasters::IsPatternName(std::string_view name) { return IsSectionName(name); }

std::vector<FittingPattern> PipingMasters::Patterns() const {
  const std::filesystem::path file = folder_.Find(kNamedPatterns);
  std::vector<FittingPattern> patterns;
  for (const std::string& line : LinesOf(file)) {
    const std::size_t end = line.rfind(']');
    if (line[0] != '[' || end == line.npos) continue;
    const std::string name = line.substr(1, end - 1);
    patterns.push_back(ReadPattern(platform::IniFile(file).Read(name)));
    patterns.back().name = Cut(name, 30);
  }
  return patterns;
}

bool PipingMasters::StorePatterns(std::span<const FittingPattern> patterns) const {
  std::string text;
  for (const FittingPattern& pattern : patterns) {
    if (!IsSectionName(pattern.name)) return false;
    text += '[' + pattern.name + "]\r\n";
    for (const auto& [key, value] : ValuesOf(pattern)) text += key + '=' + value + "\r\n";
    text += "\r\n";
  }
  platform::FileWriter writer(folder_.Own(kNamedPatterns));
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

std::vector<std::string> PipingMasters::FittingMaterials() const {
  return List((folder_.Get("pconnect.ini", "DEFAULT", "DIR") + "Tgtsyu.csv").c_str(), 30);
}

std::string PipingMasters::MaterialOf(const FittingRow& row) const {
  for (const FittingPattern& pattern : Patterns()) {
    const bool isOfFamily = std::ranges::any_of(pattern.codes, [&](const std::string& code) {
      const FittingRow* const made = FindFitting(code);
      return made != nullptr && !made->IsFree() && made->classes[0] == row.classes[0];
    });
    if (isOfFamily && !pattern.material.empty()) return pattern.material;
  }
  return {};
}

std::vector<std::string> PipingMasters::List(const char* file, std::size_t mostBytes) const {
  std::vector<std::string> lines = LinesOf(folder_.Find(file));
  for (std::string& line : lines) line = Cut(line, mostBytes);
  return lines;
}
