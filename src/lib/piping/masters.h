// The lists that piping is chosen from: kinds of pipes and their sizes, what is drawn, and plain lists.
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
inline constexpr std::string_view kThroughPoints = "101000000002";

struct PipeStyle {  // what PDraw draws
  std::string code, name, shape;
  bool IsRun() const { return code.starts_with("101"); }
};

// Each file is read when it is first asked for, and again when it has changed.
class PipingMasters {
 public:
  std::span<const PipeKind> Kinds(piping::System system) const { return KindsIn("Kansyu", system); }
  std::span<const PipeKind> Insulations(piping::System system) const { return KindsIn("Kanhon", system); }
  std::span<const PipeStyle> Styles(piping::System system) const;
  std::vector<std::string> List(const char* file, std::size_t mostBytes) const;  // "KOUBAI.CSV" …

 private:
  template <class Row>
  struct Table {
    std::filesystem::file_time_type changed;
    std::vector<Row> rows;
  };
  std::span<const PipeKind> KindsIn(const char* file, piping::System system) const;

  const platform::DataFolder folder_ = PipingFolder();
  mutable std::map<std::string, Table<PipeKind>> kinds_;
  mutable std::map<std::string, Table<PipeStyle>> styles_;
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
