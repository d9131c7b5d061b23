// What drawings of other programs are made of, in the order of the numbers by which they are known. Codes of layers,
// colours, line types, widths and fonts are the file's own; lengths are those of the sheet or of the figure around;
// angles are degrees, anticlockwise.
//
// Each lists its fields once, in the order of SXF files: readers, writers and tests go by that. What stands behind that
// list only JWW files have.
#pragma once

#include <optional>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

#include "lib/exchange/far.h"
#include "lib/records/geometry_types.h"
#include "platform/text.h"

namespace feature {

// An angle or a factor: files give these more digits than lengths.
struct Fine {
  double value = 0;
  constexpr Fine(double number = 0) : value(number) {}
  constexpr operator double() const { return value; }
};

struct Style {
  int layer = 0;  // 0: none
  int colour = 0;
  int lineType = 0;
  int lineWidth = 0;
  static auto Fields(auto& f) { return std::tie(f.layer, f.colour, f.lineType, f.lineWidth); }
};

struct Letters {
  int font = -1;
  std::string text;
  DPOINT at{};
  double height = 0, width = 0;  // of all the text
  double pitch = 0;
  Fine angle, slant;
  int basePoint = 1;  // 1 to 9
  int direction = 1;  // 1 level, 2 upright
  static auto Fields(auto& f) {
    return std::tie(f.font, f.text, f.at, f.height, f.width, f.pitch, f.angle, f.slant, f.basePoint, f.direction);
  }
  double letterHeight = 0, letterWidth = 0;  // 0: what the whole text leaves to each
  int colour = 0;                            // 0: that of the feature
};

struct Arrow {
  int shape = 0;
  int side = 0;  // 0 none, 1 on the dimension line, 2 outside it
  DPOINT at{};
  Fine size = 1;
  static auto Fields(auto& f) { return std::tie(f.shape, f.side, f.at, f.size); }
};

struct ExtensionLine {
  int isThere = 0;
  DPOINT base{}, start{}, end{};
  static auto Fields(auto& f) { return std::tie(f.isThere, f.base, f.start, f.end); }
  std::optional<Style> style;  // none: that of the dimension
};

struct Border {  // of an area: outlines of the model
  int outer = 0;
  std::vector<int> holes;
  static auto Fields(auto& f) { return std::tie(f.outer, f.holes); }
};

// ---- 1 to 10 ----

struct Line {
  static constexpr const char* kNames[] = {"LINE", "線"_sj, "line_feature"};
  Style style;
  DPOINT start{}, end{};
  static auto Fields(auto& f) { return std::tie(f.style, f.start, f.end); }
};

struct Circle {
  static constexpr const char* kNames[] = {"CIRCLE", "円"_sj, "circle_feature"};
  Style style;
  DPOINT centre{};
  double radius = 1;
  static auto Fields(auto& f) { return std::tie(f.style, f.centre, f.radius); }
};

struct Arc {
  static constexpr const char* kNames[] = {"ARC", "円弧"_sj, "arc_feature"};
  Style style;
  DPOINT centre{};
  double radius = 1;
  int isClockwise = 0;
  Fine start, end;
  static auto Fields(auto& f) { return std::tie(f.style, f.centre, f.radius, f.isClockwise, f.start, f.end); }
};

struct Ellipse {
  static constexpr const char* kNames[] = {"ELLIPSE", "楕円"_sj, "ellipse_feature"};
  Style style;
  DPOINT centre{};
  double radiusX = 1, radiusY = 1;
  Fine tilt;
  static auto Fields(auto& f) { return std::tie(f.style, f.centre, f.radiusX, f.radiusY, f.tilt); }
};

struct EllipseArc {  // its ends are parameters, from the first axis
  static constexpr const char* kNames[] = {"ELLIPSE_ARC", "楕円弧"_sj, "ellipse_arc_feature"};
  Style style;
  DPOINT centre{};
  double radiusX = 1, radiusY = 1;
  int isClockwise = 0;
  Fine tilt, start, end;
  static auto Fields(auto& f) {
    return std::tie(f.style, f.centre, f.radiusX, f.radiusY, f.isClockwise, f.tilt, f.start, f.end);
  }
};

struct Polyline {
  static constexpr const char* kNames[] = {"POLYLINE", "折れ線"_sj, "polyline_feature"};
  Style style;
  std::vector<DPOINT> points;
  static auto Fields(auto& f) { return std::tie(f.style, f.points); }
};

struct Text {
  static constexpr const char* kNames[] = {"TEXT", "文字要素"_sj, "text_string_feature"};
  Style style;
  Letters letters;
  static auto Fields(auto& f) { return std::tie(f.style.layer, f.style.colour, f.letters); }
};

struct PointMarker {
  static constexpr const char* kNames[] = {"POINT_MARKER", "点マーカ"_sj, "point_marker_feature"};
  Style style;
  DPOINT at{};
  int marker = 1;
  Fine angle, scale = 1;
  static auto Fields(auto& f) { return std::tie(f.style.layer, f.style.colour, f.at, f.marker, f.angle, f.scale); }
};

struct Spline {
  static constexpr const char* kNames[] = {"SPLINE", "スプライン"_sj, "spline_feature"};
  Style style;
  int isOpen = 1;
  std::vector<DPOINT> points;  // of cubic Bézier curves, each from the last one's end
  static auto Fields(auto& f) { return std::tie(f.style, f.isOpen, f.points); }
};

struct Symbol {  // a figure by a name that every program knows
  static constexpr const char* kNames[] = {"EXTERNALLY_DEFINED_SYMBOL", "既定義シンボル"_sj,
                                           "externally_defined_symbol_feature"};
  int layer = 0;
  int hasColour = 1, colour = 1;
  std::string name;
  DPOINT at{};
  Fine angle, scale = 1;
  static auto Fields(auto& f) { return std::tie(f.layer, f.hasColour, f.colour, f.name, f.at, f.angle, f.scale); }
};

// ---- 11 to 16: dimensions and labels ----

struct LinearDimension {
  static constexpr const char* kNames[] = {"LINEAR_DIMENSION", "直線寸法"_sj, "linear_dim_feature"};
  Style style;
  DPOINT start{}, end{};
  ExtensionLine extensions[2];
  Arrow arrows[2];
  int hasText = 1;
  Letters letters;
  static auto Fields(auto& f) {
    return std::tie(f.style, f.start, f.end, f.extensions[0], f.extensions[1], f.arrows[0], f.arrows[1], f.hasText,
                    f.letters);
  }
};

struct AngularDimension {
  static constexpr const char* kNames[] = {"ANGULAR_DIMENSION", "角度寸法"_sj, "angular_dim_feature"};
  Style style;
  DPOINT centre{};
  double radius = 1;
  Fine start, end;
  ExtensionLine extensions[2];
  Arrow arrows[2];
  int hasText = 1;
  Letters letters;
  static auto Fields(auto& f) {
    return std::tie(f.style, f.centre, f.radius, f.start, f.end, f.extensions[0], f.extensions[1], f.arrows[0],
                    f.arrows[1], f.hasText, f.letters);
  }
};

struct RadiusDimension {
  static constexpr const char* kNames[] = {"RADIUS_DIMENSION", "半径寸法"_sj, "radius_dim_feature"};
  Style style;
  DPOINT start{}, end{};
  Arrow arrow;
  int hasText = 1;
  Letters letters;
  static auto Fields(auto& f) { return std::tie(f.style, f.start, f.end, f.arrow, f.hasText, f.letters); }
};

struct DiameterDimension {
  static constexpr const char* kNames[] = {"DIAMETER_DIMENSION", "直径寸法"_sj, "diameter_dim_feature"};
  Style style;
  DPOINT start{}, end{};
  Arrow arrows[2];
  int hasText = 1;
  Letters letters;
  static auto Fields(auto& f) {
    return std::tie(f.style, f.start, f.end, f.arrows[0], f.arrows[1], f.hasText, f.letters);
  }
};

struct Label {
  static constexpr const char* kNames[] = {"LABEL", "ラベル"_sj, "label_feature"};
  Style style;
  std::vector<DPOINT> points;  // the first has the arrow
  int arrow = 0;
  Fine arrowSize = 1;
  int hasText = 1;
  Letters letters;
  static auto Fields(auto& f) { return std::tie(f.style, f.points, f.arrow, f.arrowSize, f.hasText, f.letters); }
};

struct Balloon : Label {
  static constexpr const char* kNames[] = {"BALLOON", "バルーン"_sj, "balloon_feature"};
  DPOINT centre{};
  double radius = 1;
  static auto Fields(auto& f) {
    return std::tie(f.style, f.points, f.centre, f.radius, f.arrow, f.arrowSize, f.hasText, f.letters);
  }
};

// ---- 17 to 20: areas ----

struct HatchLines {
  int colour = 1, lineType = 1, lineWidth = 1;
  DPOINT start{};
  double spacing = 0;
  Fine angle;
  static auto Fields(auto& f) { return std::tie(f.colour, f.lineType, f.lineWidth, f.start, f.spacing, f.angle); }
};

struct Hatching {
  static constexpr const char* kNames[] = {"FILL_AREA_STYLE_HATCHING", "ユーザ定義ハッチング"_sj,
                                           "fill_area_style_hatching_feature"};
  int layer = 0;
  std::vector<HatchLines> lines;  // up to 4 kinds
  Border border;
  static auto Fields(auto& f) { return std::tie(f.layer, f.lines, f.border); }
};

struct NamedHatch {
  static constexpr const char* kNames[] = {"EXTERNALLY_DEFINED_HATCH", "ハッチング（外部定義）"_sj,
                                           "externally_defined_hatch_feature"};
  int layer = 0;
  std::string name;
  Border border;
  static auto Fields(auto& f) { return std::tie(f.layer, f.name, f.border); }
};

struct ColourFill {
  static constexpr const char* kNames[] = {"FILL_AREA_STYLE_COLOUR", "ハッチング(塗り）"_sj,
                                           "fill_area_style_colour_feature"};
  int layer = 0, colour = 0;
  Border border;
  static auto Fields(auto& f) { return std::tie(f.layer, f.colour, f.border); }
  std::optional<int> rgb;  // 0xBBGGRR, instead of the colour
};

struct Tiles {
  static constexpr const char* kNames[] = {"FILL_AREA_STYLE_TILES", "ハッチング(パターン）"_sj,
                                           "fill_area_style_tiles_feature"};
  struct Step {  // from one tile to the next
    double length = 0;
    Fine angle;
    static auto Fields(auto& f) { return std::tie(f.length, f.angle); }
  };
  int layer = 0;
  std::string name;  // of the tile
  int colour = 1;
  DPOINT at{};
  Step steps[2];
  Fine scaleX = 1, scaleY = 1, angle;
  Border border;
  static auto Fields(auto& f) {
    return std::tie(f.layer, f.name, f.colour, f.at, f.steps[0], f.steps[1], f.scaleX, f.scaleY, f.angle, f.border);
  }
};

// ---- 21 and 22 ----

struct Placement {  // of a figure
  static constexpr const char* kNames[] = {"SFIG_LOCATE", "複合図形配置"_sj, "sfig_locate_feature"};
  int layer = 0;
  std::string name;  // in SXF files
  DPOINT at{};
  Fine angle, ratioX = 1, ratioY = 1;
  static auto Fields(auto& f) { return std::tie(f.layer, f.name, f.at, f.angle, f.ratioX, f.ratioY); }
  int figure = -1;  // its place in the model: two may have one name
};

struct TitleBlock {
  static constexpr const char* kNames[] = {"ATTRIBUTE", "図面表題欄"_sj, "drawing_attribute_feature"};
  std::string project, construction, contractType, title, number, type, scale;
  int year = 2004, month = 1, day = 1;
  std::string contractor, owner;
  static auto Fields(auto& f) {
    return std::tie(f.project, f.construction, f.contractType, f.title, f.number, f.type, f.scale, f.year, f.month,
                    f.day, f.contractor, f.owner);
  }
};

}  // namespace feature

// Its index is the number less 1.
using Feature =
    std::variant<feature::Line, feature::Circle, feature::Arc, feature::Ellipse, feature::EllipseArc, feature::Polyline,
                 feature::Text, feature::PointMarker, feature::Spline, feature::Symbol, Far<feature::LinearDimension>,
                 Far<feature::AngularDimension>, Far<feature::RadiusDimension>, Far<feature::DiameterDimension>,
                 Far<feature::Label>, Far<feature::Balloon>, feature::Hatching, feature::NamedHatch,
                 feature::ColourFill, feature::Tiles, feature::Placement, Far<feature::TitleBlock>>;

// What messages call it.
inline const char* NameOf(const Feature& feature) {
  return Visit([](const auto& each) { return each.kNames[1]; }, feature);
}
