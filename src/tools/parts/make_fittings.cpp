// Writes the master of fittings, the list of their names and sizes, and a drawing for each from a table of dimensions:
// make-fittings TABLE FOLDER. What the table looks like tells its head.
#include <cstdio>
#include <fstream>
#include <iostream>
#include <sstream>
#include <stdexcept>

#include "lib/curves/curves.h"
#include "lib/drawdb/drawdb.h"
#include "lib/piping/joint_outline.h"
#include "lib/shared/figures.h"
#include "platform/files.h"
#include "platform/text.h"

namespace fs = std::filesystem;
using namespace geometry;

namespace {

struct Dimensions {
  double size, elbow, elbow45, tee, socket, width;
};
struct Family {
  int number = 0;
  std::string name;
  std::vector<Dimensions> sizes;
};

std::vector<Family> ReadTable(const char* file) {
  std::ifstream table(file);
  if (!table) throw std::runtime_error("there is no such table");
  std::vector<Family> families;
  for (std::string line; std::getline(table, line);) {
    std::istringstream words(line);
    std::string first;
    if (!(words >> first) || first[0] == '#') continue;
    if (first == "family") {
      Family& family = families.emplace_back();
      std::string name;
      if (words >> family.number >> name) {
        family.name = platform::FromUtf8(name);
        continue;
      }
    } else {
      Dimensions row{std::stod(first)};
      if (!families.empty() && words >> row.elbow >> row.elbow45 >> row.tee >> row.socket >> row.width) {
        families.back().sizes.push_back(row);
        continue;
      }
    }
    throw std::runtime_error("what is this: " + line);
  }
  return families;
}

struct Arm {
  double degrees, length, width;
};

class Fitting {
 public:
  Fitting() {
    if (PXioCreateDB(&drawing_) == 0) throw std::runtime_error("no memory");
  }
  ~Fitting() { PXioDeleteDB(&drawing_); }
  Fitting(const Fitting&) = delete;
  Fitting& operator=(const Fitting&) = delete;

  // The middle has colour 1, the ends 2 and 3, and a branch 4.
  void AddMarkers(const std::vector<Arm>& arms) {
    AddMarker({}, 1);
    for (std::size_t i = 0; i < arms.size(); ++i) {
      AddMarker(Moved({}, Way(arms[i]) * arms[i].length), static_cast<std::uint16_t>(i + 2));
    }
  }

  void DrawSingle(const std::vector<Arm>& arms) {
    constexpr double kStroke = 40;
    for (const Arm& arm : arms) {
      const DPOINT end = Moved({}, Way(arm) * arm.length);
      const Vector across = Left(Way(arm)) * kStroke;
      Add(MakeLine({}, end));
      Add(MakeLine(Moved(end, across), Moved(end, across * -1)));
    }
  }

  // A body with a socket around each end.
  void DrawDouble(const std::vector<Arm>& arms) {
    constexpr double kSocket = 0.45, kBody = 0.85;
    std::vector<JointArm> bodies;
    for (const Arm& arm : arms) {
      const double socket = arm.length * kSocket;
      bodies.push_back({arm.degrees * std::numbers::pi / 180, arm.width * kBody / 2, arm.length - socket});
      const auto at = [&](double along, double aside) { return Moved({}, Way(arm) * along + Left(Way(arm)) * aside); };
      const DPOINT corners[] = {at(arm.length - socket, arm.width / 2), at(arm.length, arm.width / 2),
                                at(arm.length, -arm.width / 2), at(arm.length - socket, -arm.width / 2)};
      for (int i = 0; i < 4; ++i) Add(MakeLine(corners[i], corners[(i + 1) % 4]));
    }
    std::vector<JointArm> arranged = bodies;
    const std::vector<PX_ELEMENT> outline = OutlineOf({}, arranged);
    for (std::size_t i = 0; i + arms.size() < outline.size(); ++i) Add(outline[i]);  // without the lines across
  }

  void Save(const fs::path& file) {
    fs::create_directories(file.parent_path());
    std::int32_t status = 0;
    if (PXioSaveFileOfVTU(platform::NameOf(file).c_str(), &drawing_, &status) == 0) {
      throw std::runtime_error("can't write " + file.string());
    }
  }

 private:
  static Vector Way(const Arm& arm) { return Direction(arm.degrees * std::numbers::pi / 180); }
  void Add(PX_ELEMENT element) {
    if (element.colour == 0) element.colour = 4;
    PXioAppendElement(&element, &drawing_);
  }
  void AddMarker(DPOINT at, std::uint16_t colour) {
    PX_ELEMENT point = MakePoint(at);
    point.colour = colour;
    Add(point);
  }

  PX_DB drawing_;
};

class Master {
 public:
  explicit Master(fs::path folder) : folder_(std::move(folder)) {
    rows_ = "# 継手。コード,種類,フォルダ,名称,種別,形状\n"_sj;
    names_ = "# 継手の名称と口径。コード,名称,口径1,口径2,口径の表示\n"_sj;
    const auto addFree = [this](const char* code, const char* name, const char* shape) {
      rows_ += platform::Format("%s,VTF,FREE\\,%s,%s,%s\n", code, name, "自由"_sj, shape);
      names_ += platform::Format("%s,%s,0,0,\n", code, name);
    };
    addFree("200000008000", "自由曲がり"_sj, "曲がり"_sj);
    addFree("200000008010", "自由分岐"_sj, "分岐"_sj);
  }

  void Add(const Family& family) {
    constexpr double kSingle = 50;
    const std::string base = family.name;
    const std::string elbow = Row(family, 1, base + "エルボ"_sj, "曲がり"_sj);
    Single(family, elbow, 90, {{0, kSingle, 0}, {90, kSingle, 0}});
    Single(family, elbow, 135, {{0, kSingle, 0}, {135, kSingle, 0}});
    for (const Dimensions& size : family.sizes) {
      Name(elbow, 90, base + "90°エルボ"_sj, size, size);
      Double(family, elbow, 90, size, size, {{0, size.elbow, size.width}, {90, size.elbow, size.width}});
      Name(elbow, 135, base + "45°エルボ"_sj, size, size);
      Double(family, elbow, 135, size, size, {{0, size.elbow45, size.width}, {135, size.elbow45, size.width}});
    }
    const std::string tee = Row(family, 2, base + "チーズ"_sj, "分岐"_sj);
    const std::string reducer = Row(family, 3, base + "径違いソケット"_sj, "異径"_sj);
    Single(family, tee, 90, {{0, kSingle, 0}, {180, kSingle, 0}, {90, kSingle, 0}});
    Single(family, reducer, 180, {{0, kSingle / 2, 0}, {180, kSingle / 2, 0}});
    for (const Dimensions& run : family.sizes) {
      for (const Dimensions& branch : family.sizes) {
        if (branch.size > run.size) continue;
        // A smaller branch brings the faces of the run nearer, and has its own depth beyond the run's side.
        const double along = (run.tee + branch.tee) / 2;
        const double aside = run.tee - (run.width - branch.width) / 8;
        Name(tee, 90, base + "チーズ"_sj, run, branch);
        Double(family, tee, 90, run, branch,
               {{0, along, run.width}, {180, along, run.width}, {90, aside, branch.width}});
        if (branch.size == run.size) continue;
        const double half = (run.socket + branch.socket) / 4;
        Name(reducer, 180, base + "径違いソケット"_sj, run, branch);
        Double(family, reducer, 180, run, branch, {{0, half, run.width}, {180, half, branch.width}});
      }
    }
  }

  void Save() const {
    Write("PConnect.mst", rows_);
    Write("Tgtname.csv", names_);
  }

 private:
  std::string Row(const Family& family, int number, const std::string& name, const char* shape) {
    const std::string suffix = platform::Format("%02d%02d", family.number, number);
    rows_ += "20000000" + suffix + ",VTF," + Folder(family) + "\\," + name + "," + family.name + "," + shape + "\n";
    return suffix;
  }
  static std::string Folder(const Family& family) { return platform::Format("F%d", family.number); }
  static std::string Code(const std::string& suffix, int degrees) {
    return platform::Format("2000%04d%s", degrees, suffix.c_str());
  }
  void Name(const std::string& suffix, int degrees, const std::string& name, const Dimensions& one,
            const Dimensions& other) {
    const int sizes[] = {static_cast<int>(one.size), static_cast<int>(other.size)};
    names_ +=
        platform::Format("%s,%s,%d,%d,%d", Code(suffix, degrees).c_str(), name.c_str(), sizes[0], sizes[1], sizes[0]);
    if (sizes[0] != sizes[1]) names_ += platform::Format("x%d", sizes[1]);
    names_ += '\n';
  }
  void Single(const Family& family, const std::string& suffix, int degrees, const std::vector<Arm>& arms) const {
    Fitting fitting;
    fitting.AddMarkers(arms);
    fitting.DrawSingle(arms);
    fitting.Save(folder_ / Folder(family) / (Code(suffix, degrees) + ".okcf"));
  }
  void Double(const Family& family, const std::string& suffix, int degrees, const Dimensions& one,
              const Dimensions& other, const std::vector<Arm>& arms) const {
    Fitting fitting;
    fitting.AddMarkers(arms);
    fitting.DrawDouble(arms);
    const std::string name = Code(suffix, degrees) + platform::Format("_%03d%03d.okcf", static_cast<int>(one.size),
                                                                      static_cast<int>(other.size));
    fitting.Save(folder_ / Folder(family) / platform::PathBelow(folder_, "複線"_sj).filename() / name);
  }
  void Write(const char* name, const std::string& text) const {
    fs::create_directories(folder_);
    std::ofstream(folder_ / name, std::ios::binary) << text;
    if (fs::file_size(folder_ / name) != text.size()) throw std::runtime_error(std::string("can't write ") + name);
  }

  fs::path folder_;
  std::string rows_, names_;
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "make-fittings TABLE FOLDER\n");
    return 2;
  }
  try {
    Master master(arguments[2]);
    for (const Family& family : ReadTable(arguments[1])) master.Add(family);
    master.Save();
    return 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s: %s\n", arguments[1], failure.what());
    return 1;
  }
}
