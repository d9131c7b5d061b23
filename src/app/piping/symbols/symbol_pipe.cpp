#include "app/piping/symbols/symbol_pipe.h"

#include "lib/parts/placing_steps.h"
#include "lib/piping/rises.h"

namespace {

constexpr const char* kKindKey = "管種･規格"_sj;
constexpr const char* kSizeKey = "管口径"_sj;
constexpr const char* kLevelKey = "レベル"_sj;

std::size_t SystemOf(const std::string& group) {
  constexpr std::array<const char*, kSymbolSystems.size()> kGroups = {
      "一般"_sj,     "上水水栓"_sj, "上水付属材料"_sj, "下水排水口"_sj, "下水付属材料"_sj,
      "桝"_sj,       "ガス"_sj,     "ガス付属材料"_sj, "空調"_sj,       "空調付属材料"_sj,
      "上水複線"_sj, "下水複線"_sj, "ガス複線"_sj,     "空調複線"_sj};
  constexpr std::size_t kManholes = 5;
  if (group.starts_with(kGroups[kManholes])) return kManholes;
  const auto found = std::ranges::find(kGroups, group);
  return found != kGroups.end() ? static_cast<std::size_t>(found - kGroups.begin()) : 0;
}

}  // namespace

bool SymbolPipe::Open(const std::string& group) {
  const bool isOther = !symbol_.group || symbol_.group->Name() != group;
  symbol_.settings = File();
  if (!symbol_.Open(group)) return false;
  symbol_.style = SystemOf(symbol_.group->Name());
  type_ = symbol_.group->Get("TYPE");
  if (!IsManhole()) Recall(kKindKey, kind);
  Recall(kSizeKey, size);
  std::string lastLevel;
  if (!IsFittedIn(symbol_.code)) Recall(kLevelKey, lastLevel);
  if (isOther) level = std::atoi(lastLevel.c_str());
  TakeSymbol();
  return true;
}

void SymbolPipe::Recall(const char* key, std::string& text) const {
  const std::string last = PipingFolder().Get(PipeFile(), symbol_.code, key);
  if (!last.empty()) text = last;
}

void SymbolPipe::TakeSymbol() {
  if (IsManhole() && std::exchange(taken_, symbol_.code) != symbol_.code) {
    kind = StandardOfItsName();
    Recall(kKindKey, kind);
  }
  Check();
}

// Several symbols may show one kind of manhole, and several standards exist of one: the shortest name is the plainest.
std::string SymbolPipe::StandardOfItsName() const {
  const MasterPart* const part = symbol_.Part();
  if (part == nullptr) return "";
  const QString name = platform::ToQt(part->name.substr(0, part->name.find(" (")));
  std::string plainest;
  for (const std::string& standard : Kinds()) {
    if (!platform::ToQt(standard).contains(name)) continue;
    if (plainest.empty() || standard.size() < plainest.size()) plainest = standard;
  }
  return plainest;
}

void SymbolPipe::OpenForm() {
  const std::string same = symbol_.code;
  symbol_.settings = File();
  symbol_.Open(symbol_.group->Name());
  symbol_.code = same;
}

std::span<const int> SymbolPipe::Methods() const {
  static constexpr int kGeneral[] = {PlacingSteps::FREE, PlacingSteps::ON_WALL, PlacingSteps::FIELDS,
                                     PlacingSteps::MIDDLE};
  static constexpr int kFixtures[] = {PlacingSteps::FREE, PlacingSteps::ON_WALL, PlacingSteps::AT_END};
  static constexpr int kInPipes[] = {PlacingSteps::FREE, PlacingSteps::ON_PIPE, PlacingSteps::AT_END};
  static constexpr int kInDoubleLines[] = {PlacingSteps::FREE, PlacingSteps::ON_WALL, PlacingSteps::AT_END,
                                           PlacingSteps::ON_PIPE};
  if (IsGeneral()) return kGeneral;
  if (type_.ends_with("FK")) return kInDoubleLines;  // valves, too
  return StandsOnWalls() ? std::span<const int>(kFixtures) : kInPipes;
}

int SymbolPipe::Systems() const {
  constexpr std::size_t kLetter = 5;
  switch (type_.size() > kLetter ? type_[kLetter] : ' ') {
    case 'J': return 1 << piping::kWater;
    case 'O':
    case 'M': return piping::kDrainage;
    case 'G': return 1 << piping::kGas;
    case 'K': return 1 << piping::kAir;
    default: return piping::kAllSystems;
  }
}

// ---- the pipe that it belongs to ----

std::span<const PipeKind> SymbolPipe::PipeKinds() const {
  if (IsGeneral() || IsManhole()) return {};
  for (const piping::System system : {piping::kWater, piping::kWaste, piping::kGas, piping::kAir}) {
    if ((Systems() & 1 << system) != 0) return masters_.Kinds(system);
  }
  return {};
}

std::vector<std::string> SymbolPipe::Kinds() const {
  constexpr std::size_t kMostBytes = 30;
  if (IsManhole()) return masters_.List("MASUSYU.CSV", kMostBytes);
  std::vector<std::string> names;
  std::ranges::transform(PipeKinds(), std::back_inserter(names), [](const PipeKind& one) { return one.name; });
  return names;
}

std::vector<std::string> SymbolPipe::Sizes() const {
  std::vector<std::string> names;
  const auto kinds = PipeKinds();
  if (kinds.empty()) return names;
  std::ranges::transform(kinds[IndexOf(kinds, kind)].sizes, std::back_inserter(names),
                         [](const PipeSize& one) { return one.name; });
  return names;
}

// What a list lacks becomes its first entry.
void SymbolPipe::Check() {
  const auto check = [](std::string& text, const std::vector<std::string>& list) {
    if (std::ranges::find(list, text) == list.end()) text = list.empty() ? "" : list[0];
  };
  check(kind, Kinds());
  check(size, Sizes());
}

bool SymbolPipe::Follow(const piping::PipeData& pipe) {
  const std::pair before(kind, size);
  kind = platform::FieldText(pipe.kind);
  size = platform::FieldText(pipe.size);
  const std::pair wanted(kind, size);
  Check();
  if (wanted != std::pair(kind, size)) std::tie(kind, size) = before;  // the lists lack it
  return before != std::pair(kind, size);
}

void SymbolPipe::Keep() const {
  if (symbol_.Part() == nullptr) return;
  const std::string& code = symbol_.code;
  symbol_.group->Set({{"コード"_sj, code}, {"LAYER", std::to_string(symbol_.Style().layer.Value())}});
  const platform::DataFolder folder = PipingFolder();
  for (const auto& [key, text] :
       {std::pair{kKindKey, kind}, std::pair{kSizeKey, size}, std::pair{kLevelKey, std::to_string(level)}}) {
    if (folder.Get(PipeFile(), code, key) != text) folder.Set(PipeFile(), code, key, text);
  }
}

piping::SymbolData SymbolPipe::Data() const {
  piping::SymbolData data{};
  const MasterPart* const part = symbol_.Part();
  if (part == nullptr) return data;
  std::ranges::copy(part->code, data.head.code);
  platform::CopyText(data.name, part->name);
  data.scale = 1;
  if (IsManhole()) {
    platform::CopyText(data.standard, kind);
  } else if (!IsGeneral()) {
    platform::CopyText(data.kind, kind);
    platform::CopyText(data.size, size);
    data.nominalSize = static_cast<std::int16_t>(NumberIn(size));
  }
  data.level = IsManhole() ? -level : level;  // a manhole's is its depth
  return data;
}
