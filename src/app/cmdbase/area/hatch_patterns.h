// The files that hold hatch patterns: those of the program, and over them the user's own.
#pragma once

#include <filesystem>

#include "lib/parts/shape_master.h"
#include "lib/shared/region/hatching.h"
#include "platform/data_folder.h"

struct PX_DB;

struct PatternFile {
  enum Kind { LINES = 1, CROSSED_LINES = 2, REGISTERED = 10 };  // others are figures of the program

  std::filesystem::path path;
  std::string name;
  int kind = 0;
  int number = 0;  // they are listed by it
  ShapeMaster shape;

  bool IsFigure() const { return kind != LINES && kind != CROSSED_LINES; }
};

std::optional<PatternFile> ReadPattern(const std::filesystem::path& file);
PatternFile PatternFrom(std::string_view text);
std::vector<PatternFile> ReadPatterns();
platform::DataFolder PatternFolder();

// A pattern in the size and the direction that it is to have.
struct HatchStyle {
  const PatternFile* file;
  double sizes[2];   // of its cell, or the gaps between the lines of each family
  double angles[2];  // of the second family only where there are two
};
HatchStyle OwnStyle(const PatternFile& file);                                           // as the pattern is meant
void DrawPattern(const HatchStyle& style, PX_DB& drawing, PX_ELEMENT attributes = {});  // some of its cells

// What one sees of it at a point; `attributes` has what the pattern leaves open.
std::vector<PX_ELEMENT> SampleAt(DPOINT base, const HatchStyle& style, const PX_ELEMENT& attributes);
// All that fills the region. False when it was stopped.
bool Hatch(const Region& region, DPOINT base, const HatchStyle& style, const PX_ELEMENT& attributes,
           const HatchOutput& output);
