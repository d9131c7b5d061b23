#include "lib/drawdb/draw/vector_dictionaries.h"

#include "platform/files.h"
#include "platform/modules.h"

namespace {

constexpr std::size_t kMostDictionaries = 100;
constexpr std::size_t kShortName = 4;
constexpr std::size_t kLongName = 31;
constexpr std::size_t kLatinName = 9;  // where a font name holds them
constexpr std::size_t kJapaneseName = 14;
constexpr double kWholeHeight = 100;

std::filesystem::path Folder() { return platform::ProgramFolder() / "cfg"; }

std::vector<std::string> ReadLines(const std::filesystem::path& path) {
  std::vector<std::string> lines;
  const std::string text = platform::ReadFile(path).value_or("");
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find_first_of("\r\n", at), text.size());
    lines.push_back(text.substr(at, end - at));
    at = end + (text.compare(end, 2, "\r\n") == 0 ? 2 : 1);
  }
  return lines;
}

double Number(const std::string& line, std::size_t column, std::size_t width) {
  if (column >= line.size()) return 0;
  const double number = std::strtod(line.substr(column, width).c_str(), nullptr);
  return std::isfinite(number) ? number : 0;
}

int Code(const std::string& line) {  // 0 when there is none
  const double code = Number(line, 0, 10);
  return code >= 0 && code <= 0xFFFF ? static_cast<int>(code) : 0;
}

std::optional<VectorDictionary> ReadDictionary(const std::filesystem::path& path) {
  const std::vector<std::string> lines = ReadLines(path);
  if (lines.size() < 4) return std::nullopt;
  VectorDictionary dictionary{
      .shortName = lines[1], .alias = lines[2], .longName = lines[3], .kind = 0, .characters = {}};
  if (lines[1].size() > kShortName || lines[2].size() > kLongName || lines[3].size() > kLongName) return std::nullopt;
  dictionary.kind = std::atoi(lines[0].c_str());
  for (std::size_t i = 4; i < lines.size(); ++i) {
    const std::string& line = lines[i];
    if (line.empty() || line.front() == ';') continue;
    CharacterMetrics& metrics = dictionary.characters[Code(line)];
    metrics = {Number(line, 10, 20), Number(line, 30, 20), Number(line, 50, 20), Number(line, 90, 20)};
    if (metrics.size == 0) metrics.size = CharacterMetrics().size;
  }
  return dictionary;
}

std::vector<VectorDictionary> ReadDictionaries() {
  std::vector<std::filesystem::path> paths;
  std::error_code missing;
  for (const auto& entry : std::filesystem::directory_iterator(Folder(), missing)) {
    const std::string name = entry.path().filename().string();
    if (name.starts_with("vdic_") && name.ends_with(".dat") && entry.is_regular_file(missing)) {
      paths.push_back(entry.path());
    }
  }
  std::sort(paths.begin(), paths.end());
  std::vector<VectorDictionary> dictionaries;
  for (const std::filesystem::path& path : paths) {
    if (dictionaries.size() == kMostDictionaries) break;
    if (auto dictionary = ReadDictionary(path)) dictionaries.push_back(std::move(*dictionary));
  }
  return dictionaries;
}

std::unordered_map<int, double> ReadRaises() {
  std::unordered_map<int, double> raises;
  for (const std::string& line : ReadLines(Folder() / "vdicoffset.dat")) {
    if (Code(line) > 0) raises[Code(line)] = std::abs(Number(line, 30, 20));
  }
  return raises;
}

bool IsHalfKatakana(int code) { return code >= 0xA1 && code <= 0xDF; }

const VectorDictionary* DictionaryAt(int number) {
  if (number < 0 || number >= std::ssize(VectorDictionaries())) return nullptr;
  return &VectorDictionaries()[static_cast<std::size_t>(number)];
}

const CharacterMetrics* MetricsIn(const VectorDictionary* dictionary, int code) {
  static const CharacterMetrics kUsual;
  if (dictionary == nullptr) return nullptr;
  const auto row = dictionary->characters.find(code);
  return row != dictionary->characters.end() ? &row->second : &kUsual;
}

}  // namespace

const std::vector<VectorDictionary>& VectorDictionaries() {
  static const std::vector<VectorDictionary> dictionaries = ReadDictionaries();
  return dictionaries;
}

std::vector<const VectorDictionary*> DictionariesOf(int kind) {
  std::vector<const VectorDictionary*> list;
  for (const VectorDictionary& dictionary : VectorDictionaries()) {
    if (dictionary.kind == kind) list.push_back(&dictionary);
  }
  return list;
}

int FindDictionary(std::string_view font, int kind) {
  const std::size_t at = kind == kLatinDictionary ? kLatinName : kJapaneseName;
  const std::string_view name = font.size() > at ? font.substr(at, kShortName) : std::string_view();
  const std::vector<VectorDictionary>& all = VectorDictionaries();
  const auto found = std::find_if(all.begin(), all.end(), [&](const VectorDictionary& dictionary) {
    return dictionary.kind == kind && name.starts_with(dictionary.shortName);
  });
  return found != all.end() ? static_cast<int>(found - all.begin()) : -1;
}

double RaiseOf(int code) {
  static const std::unordered_map<int, double> raises = ReadRaises();
  const auto row = raises.find(code);
  return code < 0x100 && row != raises.end() ? row->second : 0;
}

VectorFont::VectorFont(int latin, int japanese) : latin_(DictionaryAt(latin)), japanese_(DictionaryAt(japanese)) {}

const CharacterMetrics* VectorFont::Down(int code) const {
  const bool japanese = code > 0xFF || (IsHalfKatakana(code) && japanese_ != nullptr);
  return MetricsIn(japanese ? japanese_ : latin_, code);
}

const CharacterMetrics* VectorFont::Along(int code) const {
  return code == ' ' && japanese_ != nullptr ? MetricsIn(japanese_, code) : Down(code);
}

double VectorFont::Width(int code, double height, double ratio) const {
  const CharacterMetrics* metrics = Along(code);
  return metrics != nullptr ? ratio * height / metrics->size * metrics->advance : ratio * height;
}

double VectorFont::Gap(int code, int next, double height, double ratio) const {
  const CharacterMetrics* metrics = Along(code);
  return metrics != nullptr && Along(next) != nullptr ? ratio * height / metrics->size * metrics->gap : 0;
}

double VectorFont::Height(int code, double height) const {
  const CharacterMetrics* metrics = Down(code);
  if (metrics == nullptr || metrics->pitch >= kWholeHeight) return height;
  return metrics->pitch * height / metrics->size * 0.7;
}

double VectorFont::GapBelow(int code, double height) const {
  const CharacterMetrics* metrics = Down(code);
  if (metrics == nullptr) return 0;
  const double gap = metrics->pitch >= kWholeHeight ? metrics->pitch - kWholeHeight : metrics->pitch * 0.3;
  return height / metrics->size * gap;
}
