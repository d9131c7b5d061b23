// Writes shape masters whose numbers stay expressions: make-shapes TABLE FOLDER. The head of architecture.txt tells
// what a table looks like.
#include <cstdio>
#include <stdexcept>

#include "lib/parts/shape_master.h"
#include "platform/format_text.h"
#include "platform/text.h"
#include "tools/parts/table.h"

namespace fs = std::filesystem;

namespace {

using parts_table::Split;
using parts_table::Trim;

using Fields = std::vector<std::string_view>;

// Coordinates are expressions of the letters that WriteOpening sets. Blanks separate points, so an
// expression must not contain one. With C = 150 and D = 30 the frame reaches from -105 to 105, the
// plain ends from -75 to 75.
constexpr std::string_view kEnds = "L -A/2,-C/2 -A/2,C/2; L A/2,-C/2 A/2,C/2";
constexpr std::string_view kFrame =
    "P -A/2,-C/2-D -A/2+25,-C/2-D -A/2+25,C/2+D -A/2,C/2+D; P A/2-25,-C/2-D A/2,-C/2-D A/2,C/2+D A/2-25,C/2+D";

// Replaces the letter wherever it stands, so a figure can't use it for anything else.
std::string Replaced(std::string_view text, char letter, std::string_view by) {
  std::string replaced;
  for (const char c : text) c == letter ? replaced += by : replaced += c;
  return replaced;
}

// Builds the text of one master from its keys, letters and drawn rows, and counts the latter so
// that Save can check them.
class Shape {
 public:
  explicit Shape(std::string_view kind) { Line("KEY1", kind); }

  void Line(std::string_view key, std::string_view value) { text_.append(key).append(",").append(value).append("\n"); }

  void Draw(std::string_view figure) {
    for (const std::string_view part : Split(figure, ';')) {
      // Lets a figure end with a semicolon or be empty.
      if (part.empty()) continue;
      const std::string_view rest = Trim(part.substr(1));
      switch (part[0]) {
        // L and S differ by line type, and P also joins its last point to the first. C and A take
        // their values as they stand, separated by commas.
        case 'L': Chain(rest, false, -1); break;
        case 'S': Chain(rest, false, 1); break;
        case 'P': Chain(rest, true, -1); break;
        case 'C': Row("CIRC", -1, 0, rest); break;
        case 'A': Row("ARC", -1, 0, rest); break;
        default: throw std::runtime_error("no such part: " + std::string(part));
      }
    }
  }
  void Point(int tag, std::string_view place) {
    ++rows_;
    text_ += "POINT,0,-1,-1," + std::to_string(tag) + ',' + std::string(place) + '\n';
  }
  void Frame(std::string_view corner) {  // of what is repeated
    ++rows_;
    text_ += "LINE,-1,-1,-1," + std::to_string(ShapeMaster::kFrame) + ",0,0," + std::string(corner) + '\n';
  }

  void Save(const fs::path& file) const {
    const ShapeMaster shape(text_);
    // Reads the text back and counts what it yields with the letters' own values. If an item is
    // missing there, the tool stops before the file is written.
    if (shape.Items(shape.Parameters()).size() != rows_) throw std::runtime_error("not all of it can be drawn");
    parts_table::WriteFile(file, text_);
  }

 private:
  void Row(const char* kind, int lineType, int tag, std::string_view values) {
    ++rows_;
    text_ += std::string(kind) + ",-1," + std::to_string(lineType) + ",-1," + std::to_string(tag) + ',' +
             std::string(values) + '\n';
  }
  void Chain(std::string_view points, bool isClosed, int lineType) {
    Fields corners = Split(points, ' ');
    // Repeating the first corner closes the chain: a, b, c give the lines a-b, b-c and c-a. A
    // chain of one point that isn't closed draws nothing.
    if (isClosed) corners.push_back(corners[0]);
    for (std::size_t i = 1; i < corners.size(); ++i) {
      Row("LINE", lineType, 0, std::string(corners[i - 1]) + ',' + std::string(corners[i]));
    }
  }

  std::string text_;
  std::size_t rows_ = 0;  // that draw something
};

void WriteOpening(const fs::path& folder, std::string_view kind, int tag, std::string_view name, const Fields& fields) {
  const bool isArc = kind == "arc";
  const Fields sizes = Split(fields.at(2), 'x');
  // Just "opening" gets two files, without a frame and with one; other kinds get the one ending in
  // _0.
  for (int frame = 0; frame < (kind == "opening" ? 2 : 1); ++frame) {
    Shape shape("扉・窓"_sj);
    shape.Line("KEY2", std::to_string(frame));
    shape.Line("KEY3", kind == "bay" ? "1" : "0");
    shape.Line("KEY4", isArc ? "1" : "0");
    shape.Line("KEY5", "0");
    shape.Line("CODE", platform::Format("%012d", tag));
    shape.Line("TAG", std::to_string(tag));
    shape.Line("NAME", platform::FromUtf8(name));
    shape.Line("A", sizes[0]);
    shape.Line("B", sizes.size() > 1 ? sizes[1] : "0");
    // The first character is the letter, and what follows the comma its value.
    for (const char* const value : {"C,150", "D,30", "E,50"}) shape.Line({value, 1}, value + 2);
    if (isArc) {  // as it looks in lists: a sixth of a ring
      for (const char* const value : {"E,60", "F,120", "G,0.5", "H,0.866", "I,-0.5", "J,0.866", "K,0", "L,1", "M,90"}) {
        shape.Line({value, 1}, value + 2);
      }
    } else {
      for (const char* const value : {"Q,90", "O,0", "P,1"}) shape.Line({value, 1}, value + 2);
    }
    shape.Line("POS1", "0,0");
    shape.Line("POS2", "-A/2,0");
    shape.Line("POS3", "A/2,0");
    // W is half the clear width: with A = 800 it is 400 without a frame and 375 with one, as the
    // sides of the frame are 25 wide. The brackets keep "-W" right, which would otherwise become
    // -A/2-25.
    shape.Draw(Replaced(fields.at(1), 'W', frame == 0 ? "A/2" : "(A/2-25)"));
    if (kind == "opening") shape.Draw(frame == 0 ? kEnds : kFrame);
    // For an arc the points are measured from its crown. With A = 900 they lie at 450 and -450,
    // both 120.6 below it.
    shape.Point(59901, isArc ? "A*G-A*K,A*H-A*L" : "-A/2,0");
    shape.Point(59902, isArc ? "A*I-A*K,A*J-A*L" : "A/2,0");
    shape.Save(folder / platform::Format("opening%d_%d.mst", tag, frame));
  }
}

void WriteCeiling(const fs::path& folder, int number, std::string_view name, const Fields& fields) {
  for (int joints = 0; joints < 2; ++joints) {
    // Fields 1 and 2 hold the figure and the repeat of the tiles, fields 3 and 4 those of the
    // joints.
    const std::size_t at = joints == 0 ? 1 : 3;
    const std::string_view repeat = fields.at(at + 1);
    const std::string_view width = repeat.substr(0, repeat.find(','));
    const std::string_view height = repeat.substr(width.size() + 1);
    Shape shape("天井割付"_sj);
    shape.Line("KEY2", std::to_string(number));
    shape.Line("KEY3", std::to_string(joints));
    shape.Line("NAME", platform::FromUtf8(name));
    for (const char* const value : {"A,300", "B,600", "C,20"}) shape.Line({value, 1}, value + 2);
    shape.Line("POS1", "0,0");
    const std::string half = joints == 0 ? ")/2" : "-C)/2";  // the joints lie right of the tile and above it
    // The brackets make the division halve the whole expression. For joints a repeat of "A+C,B+C"
    // gives (A+C-C)/2 and (B+C-C)/2, with the values above 150 and 300: the middle of the tile
    // without its joint.
    shape.Line("POS2", '(' + std::string(width) + half + ",(" + std::string(height) + half);
    shape.Frame(repeat);
    shape.Draw(fields.at(at));
    shape.Save(folder / platform::Format("ceiling%d_%d.mst", number, joints));
  }
}

void WriteDecoration(const fs::path& folder, int number, std::string_view name, const Fields& fields) {
  // A '+' at the end of the name is a mark that goes into KEY3, so it is cut off before the name
  // is written.
  const bool encloses = name.ends_with('+');
  if (encloses) name.remove_suffix(1);
  Shape shape("飾り"_sj);
  shape.Line("KEY2", std::to_string(number));
  shape.Line("KEY3", encloses ? "1" : "0");
  shape.Line("NAME", platform::FromUtf8(name));
  for (const char* const value : {"A,24", "B,40", "C,4", "D,24"}) shape.Line({value, 1}, value + 2);
  shape.Line("POS1", fields.at(2));
  shape.Line("POS2", fields.at(3));
  shape.Draw(fields.at(1));
  shape.Save(folder / "KAZARI" / platform::Format("kazari%d.mst", number));
}

void Write(const fs::path& folder, std::string_view line) {
  const Fields fields = Split(line, '|');
  const std::size_t first = fields[0].find(' ');
  const std::size_t second = fields[0].find(' ', first + 1);
  const std::string_view kind = fields[0].substr(0, first);
  // The piece begins with the blank before the number, which stoi skips. A line without a name has
  // no second blank, and substr throws.
  const int number = std::stoi(std::string(fields[0].substr(first, second - first)));
  const std::string_view name = Trim(fields[0].substr(second));
  if (kind == "ceiling") {
    WriteCeiling(folder, number, name, fields);
  } else if (kind == "decoration") {
    WriteDecoration(folder, number, name, fields);
  } else {
    // Any kind but the two above is taken as an opening, and WriteOpening tells them apart.
    WriteOpening(folder, kind, number, name, fields);
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "make-shapes TABLE FOLDER\n");
    return 2;
  }
  // A line gives complete files by itself, so nothing is left to do at the end.
  return parts_table::Read(
      arguments[1], [&](std::string_view line) { Write(arguments[2], line); }, [] {});
}
