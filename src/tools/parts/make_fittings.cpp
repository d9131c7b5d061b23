// Writes the master of fittings, the list of their names and sizes, and a drawing for each from a table of dimensions;
// besides these the drawings of risers and pipe ends: make-fittings TABLE FOLDER. What the table looks like tells its
// head.
#include <cstdio>
#include <functional>
#include <map>
#include <sstream>
#include <stdexcept>

#include "lib/curves/angles.h"
#include "lib/parts/shape_master.h"
#include "lib/piping/fitting_body.h"
#include "lib/piping/pipe.h"
#include "lib/shared/figures.h"
#include "platform/files.h"
#include "platform/text.h"
#include "tools/parts/table.h"

namespace fs = std::filesystem;
using namespace geometry;

namespace {

// Used for what doesn't depend on the table: the names of the free bends and branches, and the
// double line figures that WriteParts draws.
constexpr int kSizes[] = {8,   10,  13,  15,  16,  20,  25,  30,  32,  40,  50,  60,  65,  75,  80,   90,   100,  125,
                          150, 175, 200, 225, 250, 300, 350, 400, 450, 500, 600, 700, 800, 900, 1000, 1100, 1200, 1350};

// One row of the table. A column given as "-" has no entry here, so it reads as 0, and the code
// that makes fittings skips a size whose length is not above 0.
struct Dimensions {
  int size = 0;
  std::map<std::string, double, std::less<>> lengths;  // by their columns; what is not made lacks one

  double operator[](std::string_view column) const {
    const auto found = lengths.find(column);
    return found != lengths.end() ? found->second : 0;
  }
};
struct Family {
  int number = 0;
  std::string name, joint;
  std::vector<std::string> columns;
  std::vector<Dimensions> sizes;

  // Asks whether the heading names the column, not whether a size has a length in it. A family
  // whose sizes all show "-" there still gets its row in the list and its single line drawing.
  bool Has(std::string_view column) const { return std::ranges::find(columns, column) != columns.end(); }
};

// In proportion to the nearest size that the table has.
Dimensions LikeNearest(const Family& family, int size) {
  // Of two sizes equally far away the one that stands first wins. The family must already have a
  // row when this runs, so "also" has to follow the sizes it builds on.
  const auto nearest =
      std::ranges::min_element(family.sizes, {}, [&](const Dimensions& row) { return std::abs(row.size - size); });
  Dimensions like{size, nearest->lengths};
  // The width is scaled like the other lengths. For 60 beside a nearest 50 the factor is 1.2, and
  // a length of 40 becomes 48; the cast keeps 60 / 50 from becoming 1 in whole numbers.
  for (auto& [column, length] : like.lengths) length *= static_cast<double>(size) / nearest->size;
  return like;
}

// Takes one line of the table. Its first word decides: "family" opens a family, and "size", "as",
// "also" or a number then change the family opened last, so the order of lines matters.
void ReadLine(std::string_view line, std::vector<Family>& families) {
  std::istringstream words{std::string(line)};
  std::string first;
  words >> first;
  if (first == "family") {
    Family& family = families.emplace_back();
    std::string name;
    // Words end at blanks, so neither the name nor the joint can contain one.
    if (!(words >> family.number >> name >> family.joint)) throw std::runtime_error("a family lacks something");
    family.name = platform::FromUtf8(name);
    return;
  }
  if (families.empty()) throw std::runtime_error("stands in no family");
  Family& family = families.back();
  if (first == "size") {
    // The order of the columns counts: the lengths of a row are matched to it one by one.
    for (std::string column; words >> column;) family.columns.push_back(column);
    return;
  }
  if (first == "as") {
    int number = 0;
    words >> number;
    const auto other = std::ranges::find(families, number, &Family::number);
    if (other == families.end()) throw std::runtime_error("there is no such family");
    // Copies the columns and rows that the other family has by now, in place of those gathered
    // here. Number, name and joint stay this family's own, and rows added to either later don't
    // reach the other.
    family.columns = other->columns;
    family.sizes = other->sizes;
    return;
  }
  if (first == "also") {
    // A size added here can be the nearest for the next one on the same line. That changes nothing
    // in the result, because the lengths stay in proportion: from 50 by way of 60 to 65 gives the
    // same as from 50 to 65.
    for (int size = 0; words >> size;) family.sizes.push_back(LikeNearest(family, size));
    return;
  }
  // Whatever is no keyword must be a size, so a misspelt keyword ends in the exception that stoi
  // throws.
  Dimensions& row = family.sizes.emplace_back(Dimensions{std::stoi(first), {}});
  for (const std::string& column : family.columns) {
    std::string length;
    // A length that is not made needs its "-", since a missing one would shift those behind it
    // into wrong columns. Words beyond the last column are ignored.
    if (!(words >> length)) throw std::runtime_error("too short");
    if (length != "-") row.lengths[column] = std::stod(length);
  }
}

// One way out of a fitting, from the middle at the origin: its direction, how far its end lies,
// and how wide the pipe is there. In single line drawings the width is 0.
struct Arm {
  double degrees, length, width;
};

// Gathers the rows of one drawing as text. Markers and figure are added first, in the order in
// which they shall stand in the file, and Save writes what has been gathered.
class Fitting {
 public:
  // The middle has colour 1, the ends 2 and 3, a branch 5; where two branch off, the first has 4. The tags of the ends
  // tell how wide they are, in tenths of a millimetre.
  void AddMarkers(const std::vector<Arm>& arms) {
    AddMarker({}, 1);
    for (std::size_t i = 0; i < arms.size(); ++i) {
      // With three arms the third, i = 2, gets 5. With four arms i = 2 gets 4 and i = 3 gets 5.
      // The arms must therefore come as both ends of the run first, then the branches.
      const std::size_t colour = i == 2 && arms.size() == 3 ? 5 : i + 2;
      // A width of 60.5 becomes the tag 605. Rounding matters, as a bare cast would cut 604.9999
      // down to 604.
      AddMarker(Moved({}, Way(arms[i]) * arms[i].length), static_cast<int>(colour),
                static_cast<int>(std::lround(arms[i].width * 10)));
    }
  }

  // With the sign of the joints at each end, for 1/50. Signs of neighbouring ends must not touch.
  void DrawSingle(const std::vector<Arm>& arms, std::string_view joint) {
    constexpr double kStroke = 30, kRing = 20, kDot = 15, kPlug = 9, kNut = 40;
    if (joint == "reducer") {  // narrows towards its second end
      // Takes the arms to lie at 0 and 180 degrees and doesn't look at their angles. With arms of
      // 25 the base stands at x = 25, from 20 to -20, and the tip lies at x = -25.
      const DPOINT corners[] = {{arms[0].length, kRing}, {arms[0].length, -kRing}, {-arms[1].length, 0}};
      for (int i = 0; i < 3; ++i) Add(MakeLine(corners[i], corners[(i + 1) % 3]));
      return;
    }
    for (const Arm& arm : arms) {
      const DPOINT end = Moved({}, Way(arm) * arm.length);
      // A point moved across the arm, to its left for a positive distance and to its right for a
      // negative one.
      const auto beside = [&](DPOINT point, double aside) { return Moved(point, Left(Way(arm)) * aside); };
      const auto addBar = [&] { Add(MakeLine(beside(end, kStroke), beside(end, -kStroke))); };
      // A half circle about the end. For an arm at 0 degrees it goes from 90 to 270 degrees, so it
      // bulges towards the middle.
      const auto addRing = [&] {  // open to the pipe
        const double way = arm.degrees * std::numbers::pi / 180;
        Add(MakeArc(end, kRing, NormalizeAngle(way + std::numbers::pi / 2),
                    NormalizeAngle(way - std::numbers::pi / 2)));
      };
      if (joint == "cap") {
        addBar();
        addRing();
      } else if (joint == "plug") {
        addBar();
        // Two sides lead from the bar at the end back to the middle, where a short stroke joins
        // them: with an arm of 25 a box 25 long and 18 wide.
        for (const double side : {kPlug, -kPlug}) Add(MakeLine(beside(end, side), beside({}, side)));
        Add(MakeLine(beside({}, kPlug), beside({}, -kPlug)));
      } else {
        // Other joints have a line from the middle to the end, and the sign on top of it. A joint
        // that none of the tests below knows leaves the bare line.
        Add(MakeLine({}, end));
        if (joint == "ring") addRing();
        if (joint == "dot") AddDisc(end, kDot);
        if (joint == "bar" || joint == "union") addBar();
      }
    }
    // The stroke across the middle reaches 40 to both sides, beyond the bars with their 30. It
    // stands upright, which fits arms at 0 and 180 degrees.
    if (joint == "union") Add(MakeLine({0, kNut}, {0, -kNut}));
  }

  void DrawDouble(const std::vector<Arm>& arms) {
    std::vector<FittingArm> seen;
    // The body takes half the width, measured from the axis of the arm, while the table and the
    // markers have the whole.
    for (const Arm& arm : arms) seen.push_back({{Way(arm).x, Way(arm).y}, arm.length, arm.width / 2, true});
    for (const PX_ELEMENT& line : SeenAlone(BodyOf({}, seen))) Add(line);
  }

  void Draw(const std::vector<PX_ELEMENT>& figure) {
    AddMarker({}, 1);
    for (const PX_ELEMENT& element : figure) Add(element);
  }
  void AddDisc(DPOINT centre, double radius) {
    // The circle is written twice, as an outline with tag 0 and again with the tag for filled
    // ones. This goes through Row, because Add can't pass a tag.
    for (const int tag : {0, ShapeMaster::kFilled}) Row("CIRC", {centre.x, centre.y, radius}, kColour, tag);
  }

  void Save(const fs::path& file) const { parts_table::WriteFile(file, rows_); }

 private:
  static constexpr int kColour = 4;
  static Vector Way(const Arm& arm) { return Direction(arm.degrees * std::numbers::pi / 180); }
  void AddMarker(DPOINT at, int colour, int tag = 0) { Row("POINT", {at.x, at.y}, colour, tag); }
  void Add(const PX_ELEMENT& element) {
    const PX_LINE& line = element.line;
    const PX_ARC& arc = element.arc;
    const PX_CIRCLE& circle = element.circle;
    // What is neither line nor circle is written as an arc, so figures may hold just these three.
    // Angles are radians in memory and degrees in the file.
    switch (element.type) {
      case PX_TYPE_LINE: return Row("LINE", {line.start.x, line.start.y, line.end.x, line.end.y});
      case PX_TYPE_CIRCLE: return Row("CIRC", {circle.centre.x, circle.centre.y, circle.radius});
      default:
        return Row("ARC", {arc.centre.x, arc.centre.y, arc.radius, arc.startAngle / kDegree, arc.endAngle / kDegree});
    }
  }
  void Row(const char* kind, std::initializer_list<double> values, int colour = kColour, int tag = 0) {
    rows_ += platform::Format("%s,%d,-1,-1,%d", kind, colour, tag);
    // Sines and cosines leave remainders where 0 is meant: 50 times the cosine of 90 degrees gives
    // about 3e-15. Such values are written as a plain 0, which also removes a minus sign before
    // it.
    for (const double value : values) rows_ += platform::Format(",%.10g", std::fabs(value) < 1e-9 ? 0 : value);
    rows_ += '\n';
  }

  std::string rows_;
};

// Writes the drawings at once as families are added, but only gathers the two lists, so Save has
// to come after the last Add. A kind of fitting gets one row in the list from Row, whose suffix
// then goes into the codes of its names and drawings.
class Master {
 public:
  explicit Master(fs::path folder) : folder_(std::move(folder)) {
    rows_ = "# 継手。コード,種類,フォルダ,名称,種別,形状\n"_sj;
    names_ = "#部材コード,名称,口経1,口経2,規格\n\n"_sj;
    // These have no drawing here, so their path names a folder and no file. Their codes lie where
    // those of a family numbered 80 would.
    const auto addFree = [this](const char* code, const char* name, const char* shape) {
      rows_ += platform::Format("%s,VTF,FREE\\,%s,%s,%s\n", code, name, "自由"_sj, shape);
      for (const int size : kSizes) names_ += platform::Format("%s,%s,%d,%d,%d\n", code, name, size, size, size);
    };
    addFree("200000008000", "自由曲がり"_sj, "曲がり"_sj);
    addFree("200000008010", "自由分岐"_sj, "分岐"_sj);
  }

  void Add(const Family& family) {
    AddBends(family);
    AddBranches(family);
    AddStraight(family);
    AddEnds(family);
  }

  void Save() const {
    parts_table::WriteFile(folder_ / "PConnect.mst", rows_);
    parts_table::WriteFile(folder_ / "Tgtname.csv", names_);
  }

 private:
  static constexpr double kSingle = 50;  // how far the ends of single lines lie from the middle

  // One angle of a row, in single line and for each size that the table has.
  void AddEqual(const Family& family, const std::string& suffix, const std::string& name, const char* column,
                int degrees, const std::vector<Arm>& single,
                const std::function<std::vector<Arm>(const Dimensions&)>& arms) {
    // Drawn once for the angle, whatever sizes there are, since single lines don't depend on the
    // size.
    Single(family, suffix, degrees, single);
    for (const Dimensions& size : family.sizes) {
      if (size[column] <= 0) continue;
      Name(suffix, degrees, name, size, size);
      Double(family, suffix, degrees, size, size, arms(size));
    }
  }

  void AddBends(const Family& family) {
    struct Bend {
      const char *column, *name;
      int degrees;
    };
    // The degrees give the direction of the second arm, not the turn: a 45° elbow has its arms at
    // 0 and 135. All three angles share one row in the list, and their codes differ by the
    // degrees.
    static constexpr Bend kBends[] = {
        {"elbow", "90°エルボ"_sj, 90}, {"elbow45", "45°エルボ"_sj, 135}, {"elbow22", "22ﾟ1/2エルボ"_sj, 157}};
    const std::string elbow = Row(family, 1, family.name + "エルボ"_sj, "曲がり"_sj);
    const auto add = [&](const std::string& suffix, const Bend& bend) {
      // Codes hold whole degrees, so 157 stands for 157.5 there, and the drawing gets the true
      // angle.
      const double degrees = bend.degrees == 157 ? 157.5 : bend.degrees;
      AddEqual(
          family, suffix, family.name + bend.name, bend.column, bend.degrees, {{0, kSingle, 0}, {degrees, kSingle, 0}},
          [&](const Dimensions& size) {
            return std::vector<Arm>{{0, size[bend.column], size["width"]}, {degrees, size[bend.column], size["width"]}};
          });
    };
    for (const Bend& bend : kBends) {
      if (family.Has(bend.column)) add(elbow, bend);
      // Reducing elbows take the code of the 90° elbow, and with it its single line drawing; they
      // add just names and double line drawings.
      if (bend.degrees == 90 && family.Has("tee") && !family.Has("y90")) AddReducingElbows(family, elbow, bend.name);
    }
    if (family.Has("large")) {
      // It needs a number of its own in the list: with 90 degrees too, its code would otherwise be
      // that of the usual elbow.
      add(Row(family, 4, family.name + "大曲がりエルボ"_sj, "曲がり"_sj), {"large", "90°大曲がりエルボ"_sj, 90});
    }
  }

  // Drains never become narrower, and have none.
  void AddReducingElbows(const Family& family, const std::string& suffix, const char* name) {
    for (const Dimensions& large : family.sizes) {
      for (const Dimensions& small : family.sizes) {
        // From the next smaller size down to half. Doubling the small one avoids a rounded half:
        // 32 is left out beside 65, as 64 < 65, though 65 / 2 in whole numbers would let it in.
        if (small.size >= large.size || small.size * 2 < large.size) continue;
        if (large["elbow"] <= 0 || small["elbow"] <= 0) continue;
        // Both arms get the mean, so elbows of 40 and 30 give 35 each way. The larger end is the
        // one at 0 degrees.
        const double reach = (large["elbow"] + small["elbow"]) / 2;
        Name(suffix, 90, family.name + name, large, small);
        Double(family, suffix, 90, large, small, {{0, reach, large["width"]}, {90, reach, small["width"]}});
      }
    }
  }

  // With branches of the run's size and below. A smaller one brings the faces of the run nearer, and has its own depth
  // beyond the run's side.
  void AddBranches(const Family& family) {
    // The upper column gives the arm at 0 degrees, the lower one that at 180, and aside the
    // branch. A double one has a second branch mirrored below the run.
    struct Branch {
      int number;
      const char *row, *name, *upper, *lower, *aside;  // the columns of its faces
      int degrees;
      bool isDouble;
    };
    // Entries with the same number must stand next to each other, because they share a row in the
    // list, which is written when the number changes.
    static constexpr Branch kBranches[] = {
        {2, "チーズ"_sj, "チーズ"_sj, "tee", "tee", "tee", 90, false},
        {11, "クロス"_sj, "クロス"_sj, "cross", "cross", "cross", 90, true},
        {9, "Y"_sj, "90°Y"_sj, "y90", "y90", "y90", 90, false},
        {9, "Y"_sj, "45°Y"_sj, "y45", "y45lower", "y45", 45, false},
        {10, "大曲がりY"_sj, "90°大曲がりY"_sj, "large", "elbow45", "large", 90, false},
        {12, "両Y"_sj, "90°両Y"_sj, "y90", "y90", "y90", 90, true},
        {12, "両Y"_sj, "45°両Y"_sj, "y45", "y45lower", "y45", 45, true},
    };
    std::string suffix;
    int last = 0;
    for (const Branch& branch : kBranches) {
      if (!family.Has(branch.upper)) continue;
      // The number is remembered only for entries that the family has. Where "y90" is lacking,
      // "y45" therefore opens the shared row itself.
      if (std::exchange(last, branch.number) != branch.number) {
        suffix = Row(family, branch.number, family.name + branch.row, "分岐"_sj);
      }
      const auto arms = [&](double upper, double lower, double aside, double run, double side) {
        std::vector<Arm> all{{0, upper, run}, {180, lower, run}, {static_cast<double>(branch.degrees), aside, side}};
        if (branch.isDouble) all.push_back({-static_cast<double>(branch.degrees), aside, side});
        return all;
      };
      Single(family, suffix, branch.degrees, arms(kSingle, kSingle, kSingle, 0, 0));
      for (const Dimensions& run : family.sizes) {
        for (const Dimensions& side : family.sizes) {
          // Numbers from 10 on, crosses among them, take branches down to half the run: 50 on a
          // run of 100, but not 40. Those below 10 take any smaller size in the table.
          const bool isUsual = branch.number < 10 || side.size * 2 >= run.size;
          if (side.size > run.size || !isUsual || run[branch.upper] <= 0 || side[branch.upper] <= 0) continue;
          Name(suffix, branch.degrees, family.name + branch.name, run, side);
          // With a run of 60 and width 114, and a side of 35 and width 60, the run's arms are 47.5
          // long and the branch is 60 - 54 / 8 = 53.25. For equal sizes the table's own lengths
          // come out.
          Double(family, suffix, branch.degrees, run, side,
                 arms((run[branch.upper] + side[branch.upper]) / 2, (run[branch.lower] + side[branch.lower]) / 2,
                      run[branch.aside] - (run["width"] - side["width"]) / 8, run["width"], side["width"]));
        }
      }
    }
  }

  void AddStraight(const Family& family) {
    const auto ends = [](double half, double one, double other) {
      return std::vector<Arm>{{0, half, one}, {180, half, other}};
    };
    const std::string reducer = Row(family, 3, family.name + "径違いソケット"_sj, "異径"_sj);
    Single(Joined(family, "reducer"), reducer, 180, ends(kSingle / 2, 0, 0));
    for (const Dimensions& large : family.sizes) {
      for (const Dimensions& small : family.sizes) {
        // Unlike elbows, reducers join any two different sizes that both have a socket.
        if (small.size >= large.size || large["socket"] <= 0 || small["socket"] <= 0) continue;
        Name(reducer, 180, family.name + "径違いソケット"_sj, large, small);
        // The column holds the whole length of a socket, so a quarter of the sum is half the mean:
        // 60 and 40 give 25 to each side.
        Double(family, reducer, 180, large, small,
               ends((large["socket"] + small["socket"]) / 4, large["width"], small["width"]));
      }
    }
    struct Joint {
      int number;
      const char *column, *name;
    };
    for (const auto& [number, column, name] : {Joint{5, "socket", "ソケット"_sj}, Joint{6, "union", "ユニオン"_sj}}) {
      if (!family.Has(column)) continue;
      // A union has its own sign whatever the family's joint is, while sockets show that joint.
      AddEqual(Joined(family, number == 6 ? "union" : family.joint), Row(family, number, family.name + name, "直線"_sj),
               family.name + name, column, 180, ends(kSingle / 2, 0, 0), [&, column = column](const Dimensions& size) {
                 return ends(size[column] / 2, size["width"], size["width"]);
               });
    }
  }

  void AddEnds(const Family& family) {
    struct End {
      int number;
      const char *column, *name, *sign;
    };
    // An end has a single arm, so its drawing has markers for the middle and one end. A cleanout
    // is drawn with the sign of a plug.
    for (const auto& [number, column, name, sign] :
         {End{7, "cap", "キャップ"_sj, "cap"}, End{8, "plug", "プラグ"_sj, "plug"},
          End{14, "cleanout", "掃除口"_sj, "plug"}}) {
      if (!family.Has(column)) continue;
      AddEqual(Joined(family, sign), Row(family, number, family.name + name, "管端"_sj), family.name + name, column,
               180, {{0, kSingle / 2, 0}}, [&, column = column](const Dimensions& size) {
                 return std::vector<Arm>{{0, size[column], size["width"]}};
               });
    }
  }

  // Adds a row to the list and returns the four digits by which the names and drawings of this
  // kind belong to it. Family 1 and number 4 give "0104" and the code 200000000104.
  std::string Row(const Family& family, int number, const std::string& name, const char* shape) {
    const std::string suffix = platform::Format("%02d%02d", family.number, number);
    const std::string code = "20000000" + suffix;
    rows_ += code + ",PAT," + Folder(family) + "\\" + code + ".pat," + name + "," + family.name + "," + shape + "\n";
    return suffix;
  }
  // Works on a copy, so the table's family keeps its joint. The number stays too, and with it the
  // folder of the drawings.
  static Family Joined(Family family, std::string_view joint) {  // in another way
    family.joint = joint;
    return family;
  }
  static std::string Folder(const Family& family) { return platform::Format("F%d", family.number); }
  // Puts the angle where the list has four zeros: 90 degrees and "0104" give 200000900104.
  static std::string Code(const std::string& suffix, int degrees) {
    return platform::Format("2000%04d%s", degrees, suffix.c_str());
  }
  void Name(const std::string& suffix, int degrees, const std::string& name, const Dimensions& one,
            const Dimensions& other) {
    // Sizes 100 and 50 end the row with "100,50,100x50", two equal ones with "100,100,100".
    const int sizes[] = {one.size, other.size};
    names_ +=
        platform::Format("%s,%s,%d,%d,%d", Code(suffix, degrees).c_str(), name.c_str(), sizes[0], sizes[1], sizes[0]);
    if (sizes[0] != sizes[1]) names_ += platform::Format("x%d", sizes[1]);
    names_ += '\n';
  }
  void Single(const Family& family, const std::string& suffix, int degrees, const std::vector<Arm>& arms) const {
    Fitting fitting;
    fitting.AddMarkers(arms);
    fitting.DrawSingle(arms, family.joint);
    fitting.Save(folder_ / Folder(family) / (Code(suffix, degrees) + ".pat"));
  }
  void Double(const Family& family, const std::string& suffix, int degrees, const Dimensions& one,
              const Dimensions& other, const std::vector<Arm>& arms) const {
    Fitting fitting;
    fitting.AddMarkers(arms);
    fitting.DrawDouble(arms);
    const std::string name = Code(suffix, degrees) + platform::Format("_%03d%03d.pat", one.size, other.size);
    // Of the path that PathBelow returns just the last part is used, since the family's folder has
    // to stand between.
    fitting.Save(folder_ / Folder(family) / platform::PathBelow(folder_, "複線"_sj).filename() / name);
  }

  fs::path folder_;
  std::string rows_, names_;
};

// ---- risers and ends of pipes ----

struct PartFigure {
  // A disc of 0 means none; WriteParts draws those above 0.
  std::vector<PX_ELEMENT> lines;
  double disc = 0;  // at its middle
};

// As signs on paper, where the pipe comes from the right as a line.
std::map<std::string, PartFigure> PartsFor(double r) {
  constexpr double kHalfTurn = std::numbers::pi, kSlant = std::numbers::sqrt2 / 2;
  const auto bar = [&](double x, double half) { return MakeLine({x * r, half * r}, {x * r, -half * r}); };
  // The names become those of the files. All measures are multiples of r, so that one table serves
  // the plain signs and the true sizes.
  return {
      {"rising", {{MakeCircle({}, r)}, r / 4}},
      {"falling", {{MakeCircle({}, r), MakeLine({}, {r, 0})}}},
      {"riser",
       {{MakeCircle({}, r * 1.5),
         MakeLine({-r * 1.5 * kSlant, -r * 1.5 * kSlant}, {r * 1.5 * kSlant, r * 1.5 * kSlant})}}},
      {"cap", {{bar(0, 0.8), MakeArc({}, r * 0.8, kHalfTurn / 2, kHalfTurn * 1.5)}}},
      {"plug",
       {{bar(0, 0.6), bar(-0.8, 0.3), MakeLine({0, 0.3 * r}, {-0.8 * r, 0.3 * r}),
         MakeLine({0, -0.3 * r}, {-0.8 * r, -0.3 * r})}}},
      {"blind", {{bar(0, 1), bar(-0.5, 1)}}},
      {"open",
       {{MakeArc({0, r * 0.4}, r * 0.4, kHalfTurn / 2, kHalfTurn * 1.5),
         MakeArc({0, -r * 0.4}, r * 0.4, kHalfTurn * 1.5, kHalfTurn / 2)}}},
      {"joint", {{}, r / 2}},
  };
}

// As large as the pipe that comes from the right, and seen from above: one that rises shows its whole end, one that
// falls is hidden by the elbow above it.
std::map<std::string, PartFigure> DoubleLinePartsFor(double r) {
  constexpr double kHalfTurn = std::numbers::pi;
  const auto box = [&](double from, double to, double half) {
    return MakeFrame({from * r, half * r}, {to * r, -half * r});
  };
  const auto both = [](std::vector<PX_ELEMENT> one, const std::vector<PX_ELEMENT>& other) {
    one.insert(one.end(), other.begin(), other.end());
    return one;
  };
  const double slant = r * std::numbers::sqrt2 / 2;
  // The chord from the upper corner of the cap's box to the tip of its dome. Its numbers must
  // match the box below, which ends at -0.35 and is 1.12 high.
  const Line top({-0.35 * r, 1.12 * r}, {-0.75 * r, 0});  // of the cap, which is round there
  // Radius = chord² / (2 × height), with a height of 0.75 - 0.35 = 0.4. For r = 1 that is 1.4144 /
  // 0.8 = 1.768, and the arc opens about 39.3 degrees to each side, so that it meets the box's
  // corners.
  const double dome = top.length * top.length / (2 * 0.4 * r), opening = std::asin(1.12 * r / dome);
  // Starts from the signs and replaces lines only, so "rising" and "joint" stay as they are there,
  // discs included.
  std::map<std::string, PartFigure> parts = PartsFor(r);
  parts["falling"].lines = {MakeArc({}, r, kHalfTurn / 2, kHalfTurn * 1.5), MakeLine({0, r}, {r, r}),
                            MakeLine({0, -r}, {r, -r})};
  parts["riser"].lines = {MakeCircle({}, r), MakeLine({-slant, -slant}, {slant, slant})};
  parts["cap"].lines =
      both(box(0, -0.35, 1.12), {MakeArc({dome - 0.75 * r, 0}, dome, kHalfTurn - opening, kHalfTurn + opening)});
  parts["plug"].lines = both(box(0, -0.3, 1), box(-0.3, -0.65, 0.45));
  parts["blind"].lines = both(box(0, -0.3, 1.75), box(-0.3, -0.6, 1.75));
  parts["open"].lines = {MakeArc({0, r / 2}, r / 2, kHalfTurn / 2, kHalfTurn * 1.5),
                         MakeArc({0, -r / 2}, r / 2, kHalfTurn * 1.5, kHalfTurn / 2)};
  return parts;
}

void WriteParts(const fs::path& folder) {
  const auto write = [](const auto& parts, const fs::path& to, const std::string& behind) {
    for (const auto& [name, figure] : parts) {
      Fitting part;
      part.Draw(figure.lines);
      if (figure.disc > 0) part.AddDisc({}, figure.disc);
      part.Save(to / (name + behind + ".pat"));
    }
  };
  write(PartsFor(1), folder, "");
  // Here r is half the outer diameter, and the size goes into the file name, as in cap_050.pat.
  // The signs above have r = 1 and no size.
  for (const int size : kSizes) {
    write(DoubleLinePartsFor(OuterDiameter(size) / 2), folder / platform::PathBelow(folder, "複線"_sj).filename(),
          platform::Format("_%03d", size));
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "make-fittings TABLE FOLDER\n");
    return 2;
  }
  std::vector<Family> families;
  // Needs the families complete, as the lists are saved at the end of one pass over them. The
  // drawings of risers and pipe ends don't depend on the table.
  const auto write = [&] {
    const fs::path folder = arguments[2];
    WriteParts(folder / "PDraw");
    Master master(folder / "PConnect");
    for (const Family& family : families) master.Add(family);
    master.Save();
  };
  return parts_table::Read(
      arguments[1], [&](std::string_view line) { ReadLine(line, families); }, write);
}
