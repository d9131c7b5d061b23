// Words by which P21 files know what SFC files number. The first of each has code 1.
#pragma once

#include <cmath>
#include <iterator>
#include <numbers>
#include <string_view>

inline constexpr const char* kArrowNames[] = {"blanked arrow", "blanked box",  "blanked dot",   "dimension origin",
                                              "filled box",    "filled arrow", "filled dot",    "integral symbol",
                                              "open arrow",    "slash",        "unfilled arrow"};
inline constexpr const char* kMarkerNames[] = {"asterisk", "circle", "dot", "plus", "square", "triangle", "x"};
inline constexpr const char* kRowNames[] = {"baseline", "middleline", "topline"};  // of a text's point, from below
inline constexpr const char* kColumnNames[] = {"left", "centre", "right"};
inline constexpr double kRowShifts[] = {0.5, -0.5, -1};  // from there to the stored point, in heights
inline constexpr const char* kFigurePrefixes[] = {"$$SXF_FM_", "$$SXF_FG_", "$$SXF_G_", "$$SXF_P_"};
inline constexpr std::string_view kOwnPrefix = "$$SXF_";
inline constexpr std::string_view kNoLayer = "$$SXF_dummy_layer_for_subfigure";

template <std::size_t N>
int CodeIn(const char* const (&names)[N], std::string_view name) {  // 0: none
  for (std::size_t i = 0; i < N; ++i) {
    if (name == names[i]) return static_cast<int>(i) + 1;
  }
  return 0;
}
