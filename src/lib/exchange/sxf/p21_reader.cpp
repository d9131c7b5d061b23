// P21 files: each feature is an annotation of the sheet or of a figure, built of curves, styles and symbols.
#include <set>

#include "lib/curves/angles.h"
#include "lib/exchange/sxf/p21_names.h"
#include "lib/exchange/sxf/step_file.h"
#include "lib/exchange/sxf/sxf_file.h"

namespace {

class P21Reader {
 public:
  P21Reader(std::string_view text, Report& report) : file_(text), report_(report) {}

  std::optional<Model> Read() {
    const std::vector<int> sheets = file_.All("DRAWING_SHEET_REVISION");
    if (sheets.empty()) return std::nullopt;
    if (!file_.IsWhole()) report_.Add(0, "用紙"_sj, "ファイルが途中で切れています。"_sj);
    ReadTables();
    ReadOutlines();
    const std::vector<int> figures = file_.All("DRAUGHTING_SUBFIGURE_REPRESENTATION");
    for (const int figure : figures) NameFigure(figure);
    for (std::size_t i = 0; i < figures.size(); ++i) {
      if (!ReadItems(file_[figures[i]].First()[1], model_.figures[i].items)) return std::nullopt;
    }
    for (const int sheet : sheets) {
      const StepInstance instance = file_[sheet];
      if (!ReadItems(instance.First()[1], model_.sheet.items)) return std::nullopt;
      if (sheet == sheets.front()) ReadSheet(instance);
    }
    ReadTitleBlock();
    return std::move(model_);
  }

 private:
  // ---- tables: codes go by the numbers of instances ----

  void ReadTables() {
    const auto inOrder = [&](std::initializer_list<const char*> keywords) {
      std::vector<int> all;
      for (const char* const keyword : keywords) {
        const std::vector<int> some = file_.All(keyword);
        all.insert(all.end(), some.begin(), some.end());
      }
      std::ranges::sort(all);
      return all;
    };
    const auto knownName = [](std::string_view name) {
      return name.starts_with(kOwnPrefix) ? name.substr(kOwnPrefix.size()) : name;
    };
    for (const int number : inOrder({"DRAUGHTING_PRE_DEFINED_COLOUR", "COLOUR_RGB"})) {
      const StepInstance colour = file_[number];
      const StepRecord& record = colour.First();
      int& code = codes_[number] = CodeIn(kColourNames, knownName(record[0].text));
      if (code != 0) continue;
      const auto part = [&](std::size_t i) {
        return static_cast<int>(std::lround(std::clamp(record[i].Number(), 0.0, 1.0) * 255));
      };
      model_.colours.push_back({part(1), part(2), part(3)});
      code = kFirstOwnColour - 1 + static_cast<int>(model_.colours.size());
    }
    for (const int number :
         inOrder({"DRAUGHTING_PRE_DEFINED_CURVE_FONT", "PRE_DEFINED_CURVE_FONT", "CURVE_STYLE_FONT"})) {
      const StepInstance font = file_[number];
      const StepRecord& record = font.First();
      const auto known = std::ranges::find(SxfLineTypes(), knownName(record[0].text), &SxfLineType::name);
      int& code = codes_[number] =
          known != SxfLineTypes().end() ? static_cast<int>(known - SxfLineTypes().begin()) + 1 : 0;
      if (code != 0) continue;
      Model::LineType own{record[0].text, {}};
      for (const StepValue& pattern : record[1].items) {
        const StepInstance lengths = file_[pattern.Instance()];
        own.dashes.push_back(lengths.First()[0].Number());
        own.dashes.push_back(lengths.First()[1].Number());
      }
      model_.lineTypes.push_back(std::move(own));
      code = kFirstOwnLineType - 1 + static_cast<int>(model_.lineTypes.size());
    }
    for (const int number : file_.All("EXTERNALLY_DEFINED_TEXT_FONT")) {
      const std::string name = file_[number].First()[0][0].text;
      const auto known = std::ranges::find(model_.fonts, name);
      codes_[number] = static_cast<int>(known - model_.fonts.begin()) + 1;
      if (known == model_.fonts.end()) model_.fonts.push_back(name);
    }
    for (const int number : file_.All("INVISIBILITY")) {
      const StepInstance list = file_[number];
      for (const StepValue& item : list.First()[0].items) hidden_.insert(item.Instance());
    }
    for (const int number : file_.All("PRESENTATION_LAYER_ASSIGNMENT")) {
      const StepInstance layer = file_[number];
      if (layer.First()[0].text == kNoLayer) continue;
      model_.layers.push_back({.name = layer.First()[0].text, .isShown = !hidden_.contains(number)});
      for (const StepValue& item : layer.First()[2].items)
        layers_[item.Instance()] = static_cast<int>(model_.layers.size());
    }
  }

  int CodeOf(const StepValue& instance) const {
    const auto found = codes_.find(instance.Instance());
    return found != codes_.end() ? found->second : 0;
  }

  int CodeOfLineWidth(const StepValue& instance) {
    const double width = file_[instance.Instance()].First()[0].Number();
    if (const int code = CodeOfWidth(width); code != 0 || !(width > 0)) return std::max(code, 1);
    std::vector<double>& own = model_.lineWidths;
    const auto known = std::ranges::find(own, width);
    const int code = kFirstOwnLineWidth + static_cast<int>(known - own.begin());
    if (known == own.end()) own.push_back(width);
    return code;
  }

  // ---- pieces ----

  struct Styled {  // an annotation: what shows it how
    StepInstance styles, item;
    std::string name;
  };
  Styled StyledOf(const StepInstance& annotation) const {
    const StepRecord* const styled = annotation.Find("STYLED_ITEM");
    const StepRecord* const named = annotation.Find("REPRESENTATION_ITEM");
    const StepRecord& simple = annotation.First();
    const StepValue& styles = styled != nullptr ? (*styled)[0] : simple[1];
    const StepValue& item = styled != nullptr ? (*styled)[1] : simple[2];
    const StepInstance assignment = file_[styles[0].Instance()];
    return {file_[assignment.First()[0][0].Instance()], file_[item.Instance()],
            named != nullptr ? (*named)[0].text : simple[0].text};
  }

  feature::Style StyleOf(const StepInstance& curveStyle, int annotation) {
    const StepRecord& record = curveStyle.First();
    return {LayerOf(annotation), CodeOf(record[3]), CodeOf(record[1]), CodeOfLineWidth(record[2])};
  }

  int LayerOf(int annotation) const {
    const auto found = layers_.find(annotation);
    return found != layers_.end() ? found->second : 0;
  }

  DPOINT PointOf(const StepValue& instance) const {
    const StepInstance point = file_[instance.Instance()];
    return {point.First()[1][0].Number(), point.First()[1][1].Number(), 0};
  }
  std::vector<DPOINT> PointsOf(const StepValue& list) const {
    std::vector<DPOINT> points;
    for (const StepValue& point : list.items) points.push_back(PointOf(point));
    return points;
  }

  static double InDegrees(double radians) {  // files round to 14 digits
    constexpr double kDigits = 1e10;
    const double degrees = std::round(radians * 180 / std::numbers::pi * kDigits) / kDigits;
    return degrees - 360 * std::floor(degrees / 360);
  }
  double DirectionOf(const StepValue& instance) const {  // radians; 0 where there is none
    const StepInstance direction = file_[instance.Instance()];
    return std::atan2(direction.First()[1][1].Number(), direction.First()[1][0].Number());
  }
  struct Placement {
    DPOINT at;
    double direction;
  };
  Placement PlacementOf(const StepValue& instance) const {
    const StepInstance placement = file_[instance.Instance()];
    return {PointOf(placement.First()[1]), DirectionOf(placement.First()[2])};
  }

  // ---- curves ----

  std::optional<Feature> CurveOf(const StepInstance& curve, const feature::Style& style) const {
    const StepRecord& record = curve.First();
    const std::string_view kind = record.keyword;
    if (kind == "POLYLINE") return feature::Polyline{style, PointsOf(record[1])};
    if (kind == "CIRCLE") return feature::Circle{style, PlacementOf(record[1]).at, record[2].Number()};
    if (kind == "ELLIPSE") {
      const auto [at, direction] = PlacementOf(record[1]);
      return feature::Ellipse{style, at, record[2].Number(), record[3].Number(), InDegrees(direction)};
    }
    if (kind == "BEZIER_CURVE") return Closed(feature::Spline{style, 1, PointsOf(record[2])});
    if (kind == "COMPOSITE_CURVE") return SplineOf(record, style);
    return kind == "TRIMMED_CURVE" ? TrimmedOf(record, style) : std::nullopt;
  }

  static feature::Spline Closed(feature::Spline spline) {
    const std::vector<DPOINT>& points = spline.points;
    spline.isOpen = points.empty() || geometry::Distance(points.front(), points.back()) > 1e-6;
    return spline;
  }

  // Some write each piece of a spline as a curve of its own.
  std::optional<Feature> SplineOf(const StepRecord& composite, const feature::Style& style) const {
    feature::Spline spline{style, 1, {}};
    for (const StepValue& segment : composite[1].items) {
      const StepInstance piece = file_[file_[segment.Instance()].First()[2].Instance()];
      if (piece.First().keyword != "BEZIER_CURVE") return std::nullopt;
      const std::vector<DPOINT> points = PointsOf(piece.First()[2]);
      if (points.empty()) return std::nullopt;
      spline.points.insert(spline.points.end(), points.begin() + !spline.points.empty(), points.end());
    }
    return Closed(std::move(spline));
  }

  std::optional<Feature> TrimmedOf(const StepRecord& trimmed, const feature::Style& style) const {
    const StepInstance basis = file_[trimmed[1].Instance()];
    const std::string_view kind = basis.First().keyword;
    const auto trim = [&](std::size_t i, StepValue::Kind wanted) -> const StepValue* {
      const auto found = std::ranges::find(trimmed[i].items, wanted, &StepValue::kind);
      return found != trimmed[i].items.end() ? &*found : nullptr;
    };
    const StepValue* const points[] = {trim(2, StepValue::kInstance), trim(3, StepValue::kInstance)};
    if (kind == "LINE") {
      if (points[0] == nullptr || points[1] == nullptr) return std::nullopt;
      return feature::Line{style, PointOf(*points[0]), PointOf(*points[1])};
    }
    if (kind != "CIRCLE" && kind != "ELLIPSE") return std::nullopt;
    const auto [at, direction] = PlacementOf(basis.First()[1]);
    const double radiusX = basis.First()[2].Number();
    const double radiusY = kind == "CIRCLE" ? radiusX : basis.First()[3].Number();
    double ends[2];
    for (std::size_t i = 0; i < 2; ++i) {
      const StepValue* const parameter = trim(i + 2, StepValue::kRecord);
      if (parameter != nullptr) {
        ends[i] = parameter->Number();
      } else if (points[i] != nullptr && radiusX > 0 && radiusY > 0) {
        const geometry::Vector to = geometry::Turned(geometry::From(at, PointOf(*points[i])), -direction);
        ends[i] = std::atan2(to.y / radiusY, to.x / radiusX);
      } else {
        return std::nullopt;
      }
    }
    const bool isClockwise = trimmed[4].text == "F";
    const bool isWhole = std::fabs(std::fabs(ends[1] - ends[0]) - geometry::kFullTurn) < 1e-9;
    if (kind == "CIRCLE") {
      if (isWhole) return feature::Circle{style, at, radiusX};
      return feature::Arc{
          style, at, radiusX, isClockwise, InDegrees(ends[0] + direction), InDegrees(ends[1] + direction)};
    }
    if (isWhole) return feature::Ellipse{style, at, radiusX, radiusY, InDegrees(direction)};
    return feature::EllipseArc{
        style, at, radiusX, radiusY, isClockwise, InDegrees(direction), InDegrees(ends[0]), InDegrees(ends[1])};
  }

  // ---- texts ----

  feature::Text TextOf(const StepInstance& annotation) const {
    const Styled styled = StyledOf(annotation);
    const StepRecord& literal = styled.item.First();
    const auto [at, direction] = PlacementOf(literal[2]);
    const StepInstance extent = file_[literal[6].Instance()];
    feature::Text text;
    text.style.layer = LayerOf(annotation.number);
    feature::Letters& letters = text.letters;
    letters.font = CodeOf(literal[5]);
    letters.text = literal[1].text;
    letters.width = extent.First()[1].Number();
    letters.height = extent.First()[2].Number();
    letters.angle = InDegrees(direction);
    letters.direction = literal[4].text == "DOWN" ? 2 : 1;
    const std::string place = literal[0].text.find("line ") != std::string::npos ? literal[0].text : literal[3].text;
    std::size_t row = 0, column = 0;
    for (std::size_t i = 0; i < 3; ++i) {
      if (place.find(kRowNames[i]) != std::string::npos) row = i;
      if (place.ends_with(kColumnNames[i])) column = i;
    }
    letters.basePoint = static_cast<int>(row * 3 + column) + 1;
    const geometry::Vector up = geometry::Left(geometry::Direction(direction));
    letters.at = geometry::Moved(at, up * (-kRowShifts[row] * letters.height));
    for (const StepRecord& record : styled.styles.records) {
      if (record.keyword == "TEXT_STYLE") {
        text.style.colour = CodeOf(file_[record[1].Instance()].First()[0]);
      } else if (record.keyword == "TEXT_STYLE_WITH_SPACING") {
        letters.pitch = record[0].Number();
      } else if (record.keyword == "TEXT_STYLE_WITH_BOX_CHARACTERISTICS") {
        for (const StepValue& box : record[0].items) {
          if (box.record == "BOX_SLANT_ANGLE") letters.slant = InDegrees(box.Number());
        }
      }
    }
    return text;
  }

  // ---- symbols and figures ----

  struct Target {
    Placement placement;
    double scaleX, scaleY;
  };
  Target TargetOf(const StepValue& instance) const {
    const StepInstance target = file_[instance.Instance()];
    return {PlacementOf(target.First()[1]), target.First()[2].Number(), target.First()[3].Number()};
  }

  int ColourOfSymbol(const StepInstance& symbolStyle) const {
    return CodeOf(file_[symbolStyle.First()[1].Instance()].First()[0]);
  }

  std::optional<Feature> SymbolOf(const StepInstance& annotation) const {
    const Styled styled = StyledOf(annotation);
    const int layer = LayerOf(annotation.number);
    if (const StepRecord* const mapped = styled.item.Find("MAPPED_ITEM")) {
      const auto found = figures_.find(file_[(*mapped)[0].Instance()].First()[1].Instance());
      if (found == figures_.end()) return std::nullopt;
      const auto [placement, x, y] = TargetOf((*mapped)[1]);
      const std::string& name = model_.figures[static_cast<std::size_t>(found->second)].name;
      return feature::Placement{layer, name, placement.at, InDegrees(placement.direction), x, y, found->second};
    }
    const StepRecord& symbol = styled.item.First();
    if (symbol.keyword != "DEFINED_SYMBOL") return std::nullopt;
    const StepInstance definition = file_[symbol[1].Instance()];
    const auto [placement, scale, unused] = TargetOf(symbol[2]);
    const int colour = ColourOfSymbol(styled.styles);
    const double angle = InDegrees(placement.direction);
    if (definition.First().keyword == "PRE_DEFINED_POINT_MARKER_SYMBOL") {
      const int marker = CodeIn(kMarkerNames, definition.First()[0].text);
      return feature::PointMarker{{layer, colour, 0, 0}, placement.at, std::max(marker, 1), angle, scale};
    }
    return feature::Symbol{layer, colour != 0, std::max(colour, 1), definition.First()[0][0].text, placement.at,
                           angle, scale};
  }

  // ---- areas ----

  void ReadOutlines() {
    std::set<int> curves;
    for (const int area : file_.All("ANNOTATION_FILL_AREA")) {
      const StepInstance instance = file_[area];
      for (const StepValue& curve : instance.First()[1].items) curves.insert(curve.Instance());
    }
    for (const int number : file_.All("ANNOTATION_CURVE_OCCURRENCE")) {
      const Styled styled = StyledOf(file_[number]);
      if (!curves.contains(styled.item.number) || outlines_.contains(styled.item.number)) continue;
      const feature::Style style = StyleOf(styled.styles, 0);
      Outline outline{style.colour, style.lineType, style.lineWidth, !hidden_.contains(number), {}};
      for (const StepValue& segment : styled.item.First()[1].items) {
        const StepInstance piece = file_[file_[segment.Instance()].First()[2].Instance()];
        if (std::optional<Feature> curve = CurveOf(piece, {}))
          outline.items.push_back({piece.number, std::move(*curve)});
      }
      model_.outlines.push_back(std::move(outline));
      outlines_[styled.item.number] = static_cast<int>(model_.outlines.size());
    }
  }

  std::optional<Feature> AreaOf(const StepInstance& annotation) {
    const Styled styled = StyledOf(annotation);
    const int layer = LayerOf(annotation.number);
    feature::Border border;
    for (const StepValue& curve : styled.item.First()[1].items) {
      const auto outline = outlines_.find(curve.Instance());
      if (outline == outlines_.end()) continue;
      border.outer == 0 ? border.outer = outline->second : (border.holes.push_back(outline->second), 0);
    }
    const StepValue& patterns = styled.styles.First()[1];
    const StepInstance first = file_[patterns[0].Instance()];
    const StepRecord& pattern = first.First();
    if (pattern.keyword == "FILL_AREA_STYLE_COLOUR") return feature::ColourFill{layer, CodeOf(pattern[1]), border, {}};
    if (pattern.keyword == "EXTERNALLY_DEFINED_HATCH_STYLE")
      return feature::NamedHatch{layer, pattern[0][0].text, border};
    if (pattern.keyword == "FILL_AREA_STYLE_TILES") return TilesOf(annotation, pattern, border);
    if (pattern.keyword != "FILL_AREA_STYLE_HATCHING") return std::nullopt;
    feature::Hatching hatching{layer, {}, border};
    for (const StepValue& each : patterns.items) {
      const StepInstance instance = file_[each.Instance()];
      const StepRecord& lines = instance.First();
      const feature::Style style = StyleOf(file_[lines[1].Instance()], 0);
      const StepInstance step = file_[file_[lines[2].Instance()].First()[1].Instance()];
      hatching.lines.insert(hatching.lines.begin(),  // the last one stands first
                            {style.colour, style.lineType, style.lineWidth, PointOf(lines[3]), step.First()[2].Number(),
                             InDegrees(lines[5].Number())});
    }
    return hatching;
  }

  feature::Tiles TilesOf(const StepInstance& annotation, const StepRecord& pattern,
                         const feature::Border& border) const {
    const StepInstance steps = file_[pattern[1].Instance()];
    const StepInstance tile = file_[pattern[2][0].Instance()];
    const Styled symbol = StyledOf(file_[tile.First()[1].Instance()]);
    const auto [placement, scaleX, scaleY] = TargetOf(symbol.item.First()[2]);
    feature::Tiles tiles{.layer = LayerOf(annotation.number),
                         .name = file_[symbol.item.First()[1].Instance()].First()[0][0].text,
                         .colour = ColourOfSymbol(symbol.styles),
                         .at = PointOf((*annotation.Find("ANNOTATION_FILL_AREA_OCCURRENCE"))[0]),
                         .scaleX = scaleX,
                         .scaleY = scaleY,
                         .angle = InDegrees(placement.direction),
                         .border = border};
    for (std::size_t i = 0; i < 2; ++i) {
      const StepInstance vector = file_[steps.First()[i + 1].Instance()];
      tiles.steps[i] = {vector.First()[2].Number(), InDegrees(DirectionOf(vector.First()[1]))};
    }
    return tiles;
  }

  // ---- dimensions and labels ----

  struct Callout {
    std::optional<Feature> curve, circle;
    feature::ExtensionLine extensions[2];
    feature::Arrow arrows[2];
    geometry::Vector arrowDirections[2]{};
    std::optional<feature::Text> text;
  };

  Callout PartsOf(const StepValue& parts) {
    Callout callout;
    for (const StepValue& each : parts.items) {
      const StepInstance part = file_[each.Instance()];
      const Styled styled = StyledOf(part);
      const std::size_t place = styled.name.ends_with("_2") ? 1 : 0;
      if (part.Is("ANNOTATION_TEXT_OCCURRENCE")) {
        callout.text = TextOf(part);
      } else if (part.Is("TERMINATOR_SYMBOL")) {
        const StepRecord& symbol = styled.item.First();
        const auto [placement, scale, unused] = TargetOf(symbol[2]);
        callout.arrows[place] = {CodeIn(kArrowNames, file_[symbol[1].Instance()].First()[0].text), 1, placement.at,
                                 scale};
        callout.arrowDirections[place] = geometry::Direction(placement.direction);
      } else if (part.Is("PROJECTION_CURVE")) {
        const std::optional<Feature> curve = CurveOf(styled.item, {});
        const auto* const line = curve ? std::get_if<feature::Line>(&*curve) : nullptr;
        if (line == nullptr) continue;
        const StepInstance basis = file_[styled.item.First()[1].Instance()];
        callout.extensions[place] = {1, PointOf(basis.First()[1]), line->start, line->end, {}};
      } else if (part.Is("DIMENSION_CURVE") || part.Is("LEADER_CURVE")) {
        callout.curve = CurveOf(styled.item, StyleOf(styled.styles, part.number));
      } else {
        callout.circle = CurveOf(styled.item, {});
      }
    }
    return callout;
  }

  template <class T>
  static T WithText(T annotation, const Callout& parts) {
    annotation.hasText = parts.text.has_value();
    if (parts.text) annotation.letters = parts.text->letters;
    return annotation;
  }

  // An arrow on the line points outward, one from outside inward.
  static feature::Arrow Sided(const Callout& parts, std::size_t i, geometry::Vector outward) {
    feature::Arrow arrow = parts.arrows[i];
    if (arrow.side != 0 && geometry::Dot(parts.arrowDirections[i], outward) < 0) arrow.side = 2;
    return arrow;
  }

  std::optional<Feature> CalloutOf(const StepInstance& instance) {
    const Callout parts = PartsOf((*instance.Find("DRAUGHTING_CALLOUT"))[0]);
    if (!parts.curve) return std::nullopt;
    if (const auto* const leader = std::get_if<feature::Polyline>(&*parts.curve)) {
      feature::Balloon label;
      label.style = leader->style;
      label.points = leader->points;
      label.arrow = parts.arrows[0].shape;
      label.arrowSize = parts.arrows[0].size;
      label = WithText(std::move(label), parts);
      const auto* const circle = parts.circle ? std::get_if<feature::Circle>(&*parts.circle) : nullptr;
      if (circle == nullptr) return static_cast<const feature::Label&>(label);
      label.centre = circle->centre;
      label.radius = circle->radius;
      return label;
    }
    if (const auto* const arc = std::get_if<feature::Arc>(&*parts.curve)) {
      using geometry::kDegree;
      feature::AngularDimension dimension{arc->style, arc->centre, arc->radius, arc->start, arc->end};
      std::ranges::copy(parts.extensions, dimension.extensions);
      const geometry::Vector start = geometry::Left(geometry::Direction(arc->start * kDegree)) * -1;
      dimension.arrows[0] = Sided(parts, 0, start);
      dimension.arrows[1] = Sided(parts, 1, geometry::Left(geometry::Direction(arc->end * kDegree)));
      return WithText(std::move(dimension), parts);
    }
    const auto* const line = std::get_if<feature::Line>(&*parts.curve);
    if (line == nullptr) return std::nullopt;
    const geometry::Vector along = geometry::From(line->start, line->end);
    if (instance.Is("RADIUS_DIMENSION")) {
      const std::size_t i = parts.arrows[0].side == 0 && parts.arrows[1].side != 0;
      const DPOINT at = parts.arrows[i].at;
      const bool isAtStart = geometry::Distance(at, line->start) < geometry::Distance(at, line->end);
      return WithText(
          feature::RadiusDimension{line->style, line->start, line->end, Sided(parts, i, along * (isAtStart ? -1 : 1))},
          parts);
    }
    const feature::Arrow arrows[] = {Sided(parts, 0, along * -1), Sided(parts, 1, along)};
    if (instance.Is("DIAMETER_DIMENSION")) {
      return WithText(feature::DiameterDimension{line->style, line->start, line->end, {arrows[0], arrows[1]}}, parts);
    }
    return WithText(
        feature::LinearDimension{
            line->style, line->start, line->end, {parts.extensions[0], parts.extensions[1]}, {arrows[0], arrows[1]}},
        parts);
  }

  // ---- what holds them ----

  std::optional<Feature> FeatureOf(const StepInstance& annotation) {
    if (annotation.Is("DRAUGHTING_CALLOUT")) return CalloutOf(annotation);
    if (annotation.Is("ANNOTATION_FILL_AREA_OCCURRENCE")) return AreaOf(annotation);
    if (annotation.Is("ANNOTATION_TEXT_OCCURRENCE")) return TextOf(annotation);
    if (annotation.Is("ANNOTATION_SYMBOL_OCCURRENCE")) return SymbolOf(annotation);
    if (!annotation.Is("ANNOTATION_CURVE_OCCURRENCE")) return std::nullopt;
    const Styled styled = StyledOf(annotation);
    return CurveOf(styled.item, StyleOf(styled.styles, annotation.number));
  }

  bool ReadItems(const StepValue& list, Items& items) {  // false: the user has stopped it
    for (const StepValue& each : list.items) {
      const StepInstance annotation = file_[each.Instance()];
      const std::string_view keyword = annotation.First().keyword;
      if (keyword == "AXIS2_PLACEMENT_2D" || keyword == "PLANAR_BOX") continue;  // of the figure, of the sheet
      if (annotation.Is("STRUCTURED_DIMENSION_CALLOUT")) continue;               // the dimension's text once more
      if (std::optional<Feature> feature = FeatureOf(annotation)) {
        items.push_back({annotation.number, std::move(*feature)});
      } else {
        report_.Add(each.Instance(), std::string(keyword).c_str(), "この要素には対応していません。"_sj);
      }
      if (!report_.Count("要素読み込み中"_sj, "")) return false;
    }
    return true;
  }

  void NameFigure(int number) {
    Figure figure{.name = file_[number].First()[0].text};
    for (std::size_t i = 0; i < std::size(kFigurePrefixes); ++i) {
      const std::string_view prefix = kFigurePrefixes[i];
      if (!figure.name.starts_with(prefix)) continue;
      figure.name.erase(0, prefix.size());
      figure.kind = static_cast<int>(i) + 1;
      break;
    }
    figures_[number] = static_cast<int>(model_.figures.size());
    model_.figures.push_back(std::move(figure));
  }

  void ReadSheet(const StepInstance& instance) {
    Sheet& sheet = model_.sheet;
    const std::string& name = instance.First()[0].text;  // "A3_horizontal"
    const bool isKnown = name.size() > 2 && name[0] == 'A' && name[1] >= '0' && name[1] <= '4' && name[2] == '_';
    sheet.paper = isKnown ? name[1] - '0' : 9;
    sheet.lies = name.find("vertical") == std::string::npos;
    for (const int size : file_.All("PRESENTATION_SIZE")) {
      const StepInstance box = file_[file_[size].First()[1].Instance()];
      if (isKnown) continue;
      sheet.width = static_cast<int>(std::lround(std::clamp(box.First()[1].Number(), 0.0, 1e6)));
      sheet.height = static_cast<int>(std::lround(std::clamp(box.First()[2].Number(), 0.0, 1e6)));
    }
    for (const int title : file_.All("DRAUGHTING_TITLE")) sheet.name = file_[title].First()[2].text;
  }

  void ReadTitleBlock() {
    const auto textOf = [&](const char* keyword, std::size_t i) {
      const std::vector<int> all = file_.All(keyword);
      return all.empty() ? std::string() : file_[all.front()].First()[i].text;
    };
    if (file_.All("CONTRACT").empty()) return;
    feature::TitleBlock block{.project = textOf("CONTRACT", 1),
                              .construction = textOf("CONTRACT", 0),
                              .contractType = textOf("CONTRACT_TYPE", 0),
                              .title = textOf("DRAUGHTING_TITLE", 2),
                              .number = textOf("DRAWING_DEFINITION", 0),
                              .type = textOf("DRAWING_DEFINITION", 1),
                              .scale = textOf("DRAUGHTING_DRAWING_REVISION", 2)};
    for (const int date : file_.All("CALENDAR_DATE")) {
      const StepInstance instance = file_[date];
      const auto part = [&](std::size_t i) {
        return static_cast<int>(std::clamp(instance.First()[i].Number(), 0.0, 9999.0));
      };
      block.year = part(0), block.day = part(1), block.month = part(2);
    }
    for (const int number : file_.All("DRAUGHTING_ORGANIZATION_ASSIGNMENT")) {
      const StepInstance assignment = file_[number];
      const std::string name = file_[assignment.First()[0].Instance()].First()[1].text;
      const bool isOwner = file_[assignment.First()[1].Instance()].First()[0].text == "owner";
      (isOwner ? block.owner : block.contractor) = name;
    }
    model_.sheet.items.push_back({0, std::move(block)});
  }

  StepFile file_;
  Report& report_;
  Model model_;
  std::unordered_map<int, int> codes_;   // of colours, line types and fonts, by instance
  std::unordered_map<int, int> layers_;  // of annotations
  std::unordered_map<int, int> figures_, outlines_;
  std::set<int> hidden_;
};

}  // namespace

std::optional<Model> ReadP21(std::string_view text, Report& report) { return P21Reader(text, report).Read(); }
