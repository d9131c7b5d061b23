// SXF files: ".sfc", where each feature is a record, and ".p21", where it is a handful of ISO 10303-21 instances.
#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "lib/exchange/model.h"
#include "lib/exchange/report.h"

// None when the file is no drawing; what else is wrong stands in the report.
std::optional<Model> ReadSxf(const std::filesystem::path& file, Report& report);
// False when the file cannot be written; it then stands as it was.
bool WriteSxf(const std::filesystem::path& file, const Model& model, const std::string& program, Report& report);

bool IsSxf(std::string_view name);  // by its extension
bool IsP21(std::string_view name);

// What stands in the files.
std::optional<Model> ReadSfc(std::string_view text, Report& report);
std::optional<Model> ReadP21(std::string_view text, Report& report);
std::string SfcOf(const Model& model, std::string_view header);
std::string P21Of(const Model& model, std::string_view header, Report& report);

// ---- tables that every file knows; code 1 is the first ----

inline constexpr const char* kColourNames[] = {"black",     "red",      "green",     "blue",    "yellow", "magenta",
                                               "cyan",      "white",    "deeppink",  "brown",   "orange", "lightgreen",
                                               "lightblue", "lavender", "lightgray", "darkgray"};
struct SxfLineType {
  const char* name;
  std::vector<double> dashes;  // millimetres on paper, drawn and blank in turn
};
const std::vector<SxfLineType>& SxfLineTypes();
inline constexpr double kKnownWidths[] = {0.13, 0.18, 0.25, 0.35, 0.5, 0.7, 1, 1.4, 2};

inline constexpr int kFirstOwnColour = 17;  // the codes of a file's own entries
inline constexpr int kFirstOwnLineType = 17;
inline constexpr int kFirstOwnLineWidth = 11;
inline constexpr int kOwnColours = 240;  // how many there may be
inline constexpr int kOwnLineTypes = 16;
inline constexpr int kOwnLineWidths = 6;
inline constexpr int kLayersInFile = 256;

int CodeOfWidth(double width);  // of one that every file knows, else 0
