// Writes the stroke files of the vector font: make-vector-font BRUSH-STROKES LETTERS SIGNS TARGET
// The first two are folders: an SVG file for each kanji and kana, and the letters.
#include <cstdio>
#include <stdexcept>

#include "platform/files.h"
#include "platform/text.h"
#include "tools/vector_font/strokes.h"

namespace {

constexpr int kRowCells = 96;
constexpr int kRecordWords = 32;
constexpr std::uint16_t kEnd = 0xFFFF;
constexpr int kDraw = 10000;

struct File {
  const char* name;
  int firstRow;  // of the file; the first one begins with a row that no character has
  int from, to;  // rows of characters
};
constexpr File kFiles[] = {
    {"vect_s1.edf", 0x20, 0x21, 0x4F}, {"vect_s2.edf", 0x50, 0x50, 0x74}, {"vect_s3.edf", 0x75, 0x75, 0x76}};

// Row and cell are JIS codes, turned into the two bytes of Shift JIS. Two rows share a lead byte:
// row 0x21, cell 0x21 gives 0x81 0x40, and row 0x22 with the same cell gives 0x81 0x9F. In odd
// rows the trail byte steps over 0x7F, so cell 0x5F becomes 0x7E and cell 0x60 becomes 0x80.
char16_t CharacterAt(int row, int cell) {
  const int lead = (row - 0x21) / 2 + (row < 0x5F ? 0x81 : 0xC1);
  const int trail = row % 2 == 0 ? cell + 0x7E : cell + (cell < 0x60 ? 0x1F : 0x20);
  const char text[] = {static_cast<char>(lead), static_cast<char>(trail)};
  const QString character = platform::ToQt({text, 2});
  // Whatever doesn't turn into exactly one UTF-16 unit counts as 0.
  return character.size() == 1 ? character[0].unicode() : 0;
}

Font ReadFont(const std::filesystem::path& brushStrokes, const std::filesystem::path& letters,
              const std::filesystem::path& signs) {
  Font font;
  for (int row = 0x21; row <= 0x76; ++row) {
    for (int cell = 0x21; cell < 0x7F; ++cell) {
      const char16_t character = CharacterAt(row, cell);
      // Files are named by five hexadecimal digits: U+4E00 is looked for as 04e00.svg. A character
      // without a file is simply left out.
      const std::filesystem::path svg = brushStrokes / platform::Format("%05x.svg", character);
      if (std::filesystem::exists(svg)) font[character] = ReadBrushStrokes(svg, character);
    }
  }
  // The order matters: letters replace glyphs read before, and signs may be made from both.
  // Rounding comes last, so that signs scale the exact points and not rounded ones.
  AddLetters(letters, font);
  AddSigns(signs, font);
  for (auto& [character, glyph] : font) FitToGrid(glyph);
  return font;
}

// A stroke begins with its first point alone; the others say that a line leads to them.
std::vector<std::uint16_t> WordsOf(const Glyph& glyph) {
  std::vector<std::uint16_t> words;
  for (const Stroke& stroke : glyph) {
    for (std::size_t i = 0; i < stroke.size(); ++i) {
      // The points are whole by now and y is at most 24, so it never runs into the hundreds of x:
      // (12, 5) gives 1205. Even 2424 plus kDraw is only 12424, far from kEnd.
      const auto word = static_cast<int>(stroke[i].x() * 100 + stroke[i].y());
      words.push_back(static_cast<std::uint16_t>(i < 2 ? word : word + kDraw));
    }
  }
  words.push_back(kEnd);
  return words;
}

class Records {
 public:
  // Continuation records start in the row after the last one of characters, 0x5021 for
  // vect_s1.edf. Filling up to the record before it gives every character of the file its place,
  // even if no glyph comes.
  explicit Records(const File& file) : file_(file), next_((file.to + 1) << 8 | 0x21) { Reach(next_ - 1); }

  // What one record can't hold follows behind the characters.
  void Add(int code, std::span<const std::uint16_t> words) {
    Reach(code);
    const std::size_t here = std::min<std::size_t>(words.size(), kRecordWords - 1);
    std::copy_n(words.begin(), here, &words_[IndexOf(code)]);
    if (here == words.size()) return;
    const int more = next_;
    // Moves on before the recursive call, which may need a further record itself. After cell 0x7E
    // comes cell 0x21 of the next row: 0x507E is followed by 0x5121.
    next_ = (next_ & 0xFF) < 0x7E ? next_ + 1 : (next_ | 0xFF) + 0x22;
    words_[IndexOf(code) + kRecordWords - 1] = static_cast<std::uint16_t>(more);
    Add(more, words.subspan(here));
  }

  std::string Bytes() const {
    std::string bytes;
    for (const std::uint16_t word : words_) {
      bytes += static_cast<char>(word & 0xFF);
      bytes += static_cast<char>(word >> 8);
    }
    return bytes;
  }

 private:
  std::size_t IndexOf(int code) const {
    // A row takes 96 records though only 94 cells are used. In vect_s1.edf the code 0x2121 is one
    // row in, so its words begin at 96 * 32 = 3072.
    return static_cast<std::size_t>(((code >> 8) - file_.firstRow) * kRowCells + (code & 0xFF) - 0x21) * kRecordWords;
  }
  void Reach(int code) {
    while (words_.size() <= IndexOf(code)) {
      // A new record starts with kEnd and is zero behind it, so a character that is never added
      // reads as one without strokes.
      words_.push_back(kEnd);
      words_.resize(words_.size() + kRecordWords - 1);
    }
  }

  const File& file_;
  int next_;
  std::vector<std::uint16_t> words_;
};

void Write(const Font& font, const std::filesystem::path& folder) {
  for (const File& file : kFiles) {
    Records records(file);
    int characters = 0;
    std::size_t words = 0;
    for (int row = file.from; row <= file.to; ++row) {
      for (int cell = 0x21; cell < 0x7F; ++cell) {
        const auto glyph = font.find(CharacterAt(row, cell));
        if (glyph == font.end()) continue;
        const std::vector<std::uint16_t> strokes = WordsOf(glyph->second);
        records.Add(row << 8 | cell, strokes);
        ++characters;
        words += strokes.size();
      }
    }
    platform::FileWriter writer(folder / file.name);
    const std::string bytes = records.Bytes();
    if (!writer.Write(bytes.data(), bytes.size()) || !writer.Commit()) {
      throw std::runtime_error("cannot write " + (folder / file.name).string());
    }
    std::printf("%s: %d characters, %zu words, %zu bytes\n", file.name, characters, words, bytes.size());
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 5) {
    std::fprintf(stderr, "make-vector-font BRUSH-STROKES LETTERS SIGNS TARGET\n");
    return 2;
  }
  try {
    Write(ReadFont(arguments[1], arguments[2], arguments[3]), arguments[4]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
  return 0;
}
