// The lists that piping is chosen from: kinds of pipes and their sizes, what is drawn, fittings, and plain lists.
#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "lib/piping/profile.h"

struct PipeSize {
  int nominal = 0;
  std::string name;
};
struct PipeKind {
  std::string name;
  std::vector<PipeSize> sizes;
};
inline constexpr std::string_view kStraightRun = "101000000000";
inline constexpr std::string_view kBentRun = "101000000001";
inline constexpr std::string_view kThroughPoints = "101000000002";
inline constexpr std::string_view kRoundedRun = "101000000003";

struct PipeStyle {  // what PDraw draws
  std::string code, name, shape;
  bool IsRun() const { return code.starts_with("101"); }
};

struct FittingPattern {  // which fitting a kind of pipe takes where
  enum Case {
    BEND,
    BRANCH,
    BEND_LEVEL,  // to another level
    BRANCH_UPWARDS,
    BRANCH_DOWNWARDS,
    RISER,
    REDUCER,
    BEND_RISING,
    BEND_FALLING,
    BRANCH_RISING,
    BRANCH_FALLING,
    RISING,
    FALLING,
    CASES
  };
  std::string name, material;
  std::array<std::string, CASES> codes;
};

struct FittingSize {
  int sizes[2]{};
  std::string name;
};
struct FittingAngle {
  int degrees = 0;  // between the pipes: that of a 45° elbow is 135
  std::string code, name;
  std::vector<FittingSize> sizes;
};
struct FittingRow {
  std::string code, name, folder;
  std::vector<FittingAngle> angles;
  std::array<std::string, 2> classes;  // that lists are narrowed down by

  bool IsFreeBend() const { return code.substr(8, 3) == "800"; }  // drawn by what it joins, not from a shape
  bool IsFreeBranch() const { return code.substr(8, 3) == "801"; }
  bool IsFree() const { return IsFreeBend() || IsFreeBranch(); }
};

// Each file is read when it is first asked for, and again when it has changed.
class PipingMasters {
 public:
  explicit PipingMasters(platform::DataFolder folder = PipingFolder()) : folder_(std::move(folder)) {}

  std::span<const PipeKind> Kinds(piping::System system) const { return KindsIn("Kansyu", system); }
  std::span<const PipeKind> Insulations(piping::System system) const { return KindsIn("Kanhon", system); }
  std::span<const PipeStyle> Styles(piping::System system) const;
  static const char* StyleList(piping::System system, bool isDoubleLine);  // settings of the group that shows them
  const PipeStyle* FindStyle(std::string_view code) const;                 // of any system; null: there is none
  // 0: in single line; else in double line or from a side.
  std::filesystem::path ShapeOf(const PipeStyle& style, int size, int form = piping::kDoubleLine) const;
  std::span<const FittingRow> Fittings() const;
  std::vector<std::string> FittingClasses(std::size_t which) const;  // each once
  const FittingRow* FindFitting(std::string_view code) const;        // of any system and angle; null: there is none
  // Its drawing in single line, or for these sizes in double line or from a side.
  std::filesystem::path ShapeOf(const FittingRow& row, int degrees, const FittingSize* size, int slope = 0,
                                int form = piping::kDoubleLine) const;

  // Several kinds share the patterns that have a name. Both are stored in the user's own files; false: they are not.
  FittingPattern PatternOf(piping::System system, const std::string& kind) const;
  bool SetPattern(piping::System system, const std::string& kind, const FittingPattern& pattern) const;
  std::vector<FittingPattern> Patterns() const;
  static bool IsPatternName(std::string_view name);
  bool StorePatterns(std::span<const FittingPattern> patterns) const;  // these, and no others

  std::vector<std::string> FittingMaterials() const;
  std::string MaterialOf(const FittingRow& row) const;  // as patterns have it for its family; empty: none has it
  std::vector<std::string> List(const char* file, std::size_t mostBytes) const;  // "KOUBAI.CSV" …

 private:
  template <class Row>
  struct Table {
    std::filesystem::file_time_type changed;
    std::vector<Row> rows;
  };
  std::span<const PipeKind> KindsIn(const char* file, piping::System system) const;

  const platform::DataFolder folder_;
  mutable std::map<std::string, Table<PipeKind>> kinds_;
  mutable std::map<std::string, Table<PipeStyle>> styles_;
  mutable std::map<std::string, Table<FittingRow>> fittings_;
};

// In a list: an entry that is not there counts as the first one.
template <class Rows>
std::size_t IndexOf(const Rows& rows, std::string_view name) {
  std::size_t index = 0;
  for (std::size_t i = 1; i < std::size(rows); ++i) {
    if (rows[i].name == name) index = i;
  }
  return index;
}
