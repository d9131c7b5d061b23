#include "lib/drawdb/draw/vector_strokes.h"

#include <unordered_map>

#include "platform/files.h"
#include "platform/modules.h"

namespace {

// Each file holds a run of the rows of JIS X 0208, 96 records for a row.
struct StrokeFile {
  const char* name;
  int firstRow;
  int lastCode;
  std::string bytes;
};

constexpr std::size_t kRowRecords = 96;
constexpr int kFirstCell = 0x21;
constexpr std::size_t kWords = 32;  // of a record; the last one leads to the record that goes on
constexpr int kMostRecords = 64;    // of one character: more is a circle
constexpr double kGrid = 24;
constexpr int kEnd = 0xFFFF;
constexpr int kDraw = 10000;  // added to a point that a line leads to, but not to the first line's

std::array<StrokeFile, 3>& Files() {
  static std::array<StrokeFile, 3> files = [] {
    std::array<StrokeFile, 3> read = {{{"vect_s1.edf", 0x20, 0x4F7E, {}},  // its first row is empty
                                       {"vect_s2.edf", 0x50, 0x7520, {}},
                                       {"vect_s3.edf", 0x75, 0x767E, {}}}};
    for (StrokeFile& file : read) {
      file.bytes = platform::ReadFile(platform::ProgramFolder() / "cfg" / file.name).value_or("");
    }
    return read;
  }();
  return files;
}

// The place of a character in JIS X 0208, row and cell; 0 for one byte.
int JisCode(int code) {
  if (code < 0x100) return 0;
  const int lead = code >> 8;
  const int trail = code & 0xFF;
  const int row = (lead - (lead < 0xA0 ? 0x81 : 0xC1)) * 2 + 0x21;
  if (trail >= 0x9F) return (row + 1) << 8 | (trail - 0x7E);
  return row << 8 | (trail - (trail > 0x7E ? 0x20 : 0x1F));
}

std::vector<int> ReadWords(const StrokeFile& file, int code) {
  std::vector<int> words;
  for (int records = 0; code != 0 && records < kMostRecords; ++records) {
    const int row = (code >> 8) - file.firstRow;
    const int cell = (code & 0xFF) - kFirstCell;
    if (row < 0 || cell < 0) break;
    const std::size_t at = (static_cast<std::size_t>(row) * kRowRecords + static_cast<std::size_t>(cell)) * kWords * 2;
    if (at + kWords * 2 > file.bytes.size()) break;
    const auto word = [&](std::size_t i) {
      return static_cast<std::uint8_t>(file.bytes[at + 2 * i]) | static_cast<std::uint8_t>(file.bytes[at + 2 * i + 1])
                                                                     << 8;
    };
    for (std::size_t i = 0; i + 1 < kWords; ++i) {
      if (word(i) == kEnd) return words;
      words.push_back(word(i));
    }
    code = word(kWords - 1);
  }
  return words;
}

std::vector<VectorStroke> ReadStrokes(char16_t character) {
  const int code = JisCode(platform::cp932::kCodes[character]);
  if (code < 0x2122) return {};
  std::vector<VectorStroke> strokes;
  for (const StrokeFile& file : Files()) {
    if (code > file.lastCode) continue;
    for (const int word : ReadWords(file, code)) {
      const bool draws = word >= kDraw;
      if (strokes.empty() || (!draws && strokes.back().size() > 1)) strokes.emplace_back();
      const int point = draws ? word - kDraw : word;
      strokes.back().push_back(QPointF(point / 100, point % 100) / kGrid);
    }
    break;
  }
  std::erase_if(strokes, [](const VectorStroke& stroke) { return stroke.size() < 2; });
  return strokes;
}

}  // namespace

const std::vector<VectorStroke>& StrokesOf(char16_t character) {
  static std::unordered_map<char16_t, std::vector<VectorStroke>> known;
  const auto row = known.find(character);
  return row != known.end() ? row->second : known.emplace(character, ReadStrokes(character)).first->second;
}

bool HasStrokeFile(int number) { return number >= 1 && number <= 3 && !Files()[number - 1].bytes.empty(); }
