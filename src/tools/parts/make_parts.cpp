// Writes the masters of parts and their shape files from a table: make-parts TABLE FOLDER. What a table looks like
// tells the head of electrical.txt.
#include <cstdio>
#include <set>
#include <stdexcept>

#include "tools/parts/figure.h"
#include "tools/parts/table.h"

namespace fs = std::filesystem;

namespace {

using parts_table::FigureWriter;
using parts_table::Split;

enum PointColour { kConnection = 1, kBasePoint = 7 };

// Text stays UTF-8 up to here and is converted as a whole, so nothing put into it may have been
// converted before.
void WriteFile(const fs::path& file, const std::string& utf8) {
  parts_table::WriteFile(file, platform::FromUtf8(utf8));
}

// The same figure for one scale of drawings, or one size of the part.
struct Variant {
  std::string folder;
  double size;
  ShapeParameters parameters;
};

// Writes the shape files of a part as it is added and gathers the rows of the master, which
// WriteMaster writes at the end. It also keeps the codes, so numbers must differ within a group.
class Group {
 public:
  // "symbols 4001", "things 4012" or "racks 200 300"; a remark may follow.
  Group(const std::vector<std::string_view>& words, fs::path folder) : folder_(std::move(folder)) {
    if (words[0] == "racks") {
      name_ = "crack";
      code_ = "2000";
      // Each further word is taken as a width, and one that is no number makes stod throw.
      for (std::size_t i = 1; i < words.size(); ++i) variants_.push_back(Rack(std::string(words[i])));
    } else {
      name_ = code_ = std::string(words.at(1));
      if (words[0] == "things") {
        variants_ = {{"", 1, {}}};
      } else {
        // Any first word but "racks" and "things" leads here. The figures for 50 lie in the
        // group's own folder, the others in folders below it.
        variants_ = {{"", 50, {}}, {"100", 100, {}}, {"200", 200, {}}};
      }
    }
  }

  void Add(int number, std::string_view name, const std::vector<std::string_view>& parts, std::string_view basePoints,
           std::string_view connections) {
    constexpr std::size_t kLongestName = 36;
    // Group 4001 and number 12 give 400100000012.
    const std::string code = platform::Format("%s%08d", code_.c_str(), number);
    if (!codes_.insert(code).second) throw std::runtime_error("the number stands twice");
    // The length is counted after conversion, in the form that gets written. A comma would split
    // the name into two fields of the master's row.
    if (name.empty() || platform::FromUtf8(name).size() > kLongestName || name.find(',') != std::string_view::npos) {
      throw std::runtime_error("a name that masters can't hold");
    }
    for (const Variant& variant : variants_) {
      FigureWriter writer(variant.size, variant.parameters);
      for (const std::string_view part : parts) writer.Write(part);
      writer.WritePoints(basePoints, kBasePoint, 0);
      int tag = 0;
      // Points of one mouth share a tag, and the next mouth behind a '/' gets the next one,
      // beginning with 0.
      for (const std::string_view mouth : Split(connections, '/')) writer.WritePoints(mouth, kConnection, tag++);
      WriteFile(folder_ / name_ / variant.folder / (code + ".pat"),
                "CODE," + code + "\nNAME," + std::string(name) + '\n' + writer.Rows());
    }
    // One row for a part however many variants it has: their files have the same name and differ
    // by folder.
    master_ += code + ",PAT," + code + ".pat," + std::string(name) + '\n';
  }

  void WriteMaster() const { WriteFile(folder_ / (name_ + ".mst"), "$VER\t2\n\n" + master_); }

 private:
  static Variant Rack(const std::string& width) {
    constexpr double kNarrow = 300;
    const double w = std::stod(width);
    // A width of exactly 300 still counts as narrow. Width 200 gives H 100, R 200 and L 300; width
    // 400 gives H 200, R 300 and L 500, where L reaches to the middle of the rack.
    const double radius = w > kNarrow ? 300 : 200;  // of bends, inside
    return {width, 1, {{'W', w}, {'H', w / 2}, {'R', radius}, {'L', radius + w / 2}}};
  }

  fs::path folder_;
  std::string name_;
  std::string code_;
  std::vector<Variant> variants_;
  std::set<std::string> codes_;
  std::string master_;
};

class Table {
 public:
  explicit Table(fs::path folder) : folder_(std::move(folder)) {}

  void Read(std::string_view line) {
    const std::vector<std::string_view> fields = Split(line, '|');
    // Without a blank, find returns npos; the minimum then makes the whole field the first word
    // and leaves the rest empty.
    const std::size_t blank = std::min(fields[0].find(' '), fields[0].size());
    const std::string_view first = fields[0].substr(0, blank);
    const std::string_view rest = parts_table::Trim(fields[0].substr(blank));
    if (first == "figure") {
      // Fields only point into the line, so the figure is kept as a copy. A second one of the same
      // name replaces the first for the parts that follow.
      figures_[std::string(rest)] = std::string(fields.at(1));
    } else if (first.find_first_not_of("0123456789") == std::string_view::npos) {
      if (!group_) throw std::runtime_error("stands in no group");
      // Base points and connections may be left out, but the figure in field 1 may not.
      const auto field = [&](std::size_t i) { return i < fields.size() ? fields[i] : std::string_view(); };
      group_->Add(std::stoi(std::string(first)), rest, PartsOf(fields.at(1)), field(2), field(3));
    } else {
      // The group before must write its master first, because emplace destroys it together with
      // its rows.
      Finish();
      group_.emplace(Split(fields[0], ' '), folder_);
    }
  }
  // Called when a new group begins and once more at the end, for the last group has no successor.
  // Without a group it does nothing.
  void Finish() const {
    if (group_) group_->WriteMaster();
  }

 private:
  // Puts the parts of a named figure in place of "@name". This goes one level deep, and the figure
  // must stand above its use. The result points into the line and into figures_, so it must not
  // outlive them.
  std::vector<std::string_view> PartsOf(std::string_view figure) const {
    std::vector<std::string_view> parts;
    for (const std::string_view part : Split(figure, ';')) {
      if (!part.starts_with('@')) {
        parts.push_back(part);
        continue;
      }
      const auto found = figures_.find(part.substr(1));
      if (found == figures_.end()) throw std::runtime_error("no such figure");
      for (const std::string_view one : Split(found->second, ';')) parts.push_back(one);
    }
    return parts;
  }

  fs::path folder_;
  std::map<std::string, std::string, std::less<>> figures_;
  std::optional<Group> group_;
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "make-parts TABLE FOLDER\n");
    return 2;
  }
  Table table(arguments[2]);
  return parts_table::Read(
      arguments[1], [&](std::string_view line) { table.Read(line); }, [&] { table.Finish(); });
}
