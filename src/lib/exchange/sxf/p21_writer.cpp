// How features become P21 instances. Tables come first, layers last, and nothing is named before it stands there.
#include <charconv>
#include <set>

#include "lib/curves/angles.h"
#include "lib/exchange/sxf/p21_names.h"
#include "lib/exchange/sxf/step_file.h"
#include "lib/exchange/sxf/sxf_file.h"

namespace {

using geometry::kDegree;

// Prints a fixed count of decimals and then drops the spare zeros, but keeps one digit after the
// point, since a STEP real needs its point. At six decimals 3 becomes "3.000000" and then "3.0",
// while 2.5 ends as "2.5". The buffer has room for the 309 digits of the largest double with its
// sign, point and decimals.
std::string Real(double value, int decimals = 14) {
  char digits[400];
  const auto end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr;
  std::string text(digits, end);
  text.erase(std::max(text.find_last_not_of('0'), text.find('.') + 1) + 1);
  // A tiny negative value rounds to "-0.000000" and is cut to "-0.0", so the sign is dropped here
  // to give plain zero.
  return text == "-0.0" ? "0.0" : text;
}
// Lengths are in millimetres and get six decimals. Directions, scales and angles go through Real
// with its fourteen, because a rounding error in them grows with distance.
std::string Length(double value) { return Real(value, 6); }
std::string Ref(int number) { return "#" + std::to_string(number); }
// An empty span gives "()". A list longer than its opening bracket already has an entry, which is
// what decides about the comma.
std::string Refs(std::span<const int> numbers) {
  std::string list = "(";
  for (const int number : numbers) list += (list.size() > 1 ? "," : "") + Ref(number);
  return list + ")";
}

// Builds one growing text. A method first adds what its instance refers to, then the instance
// itself, and returns that number for its caller to refer to; 0 stands for nothing written. The
// model and the report are held by reference and must outlive the writer.
class P21Writer {
 public:
  P21Writer(const Model& model, std::string_view header, Report& report)
      : model_(model), report_(report), text_(header) {}

  // Good for one call per writer, since text_ is moved out at the end and the caches keep numbers
  // of the text that has gone.
  std::string Write() {
    // These four numbers are kept because later instances refer to them: the units in widths and
    // contexts, the source in fonts, symbols and hatches, the null style in symbols without a
    // colour. They must be set before WriteTables, whose fonts already name source_.
    millimetre_ = Add("(LENGTH_UNIT()NAMED_UNIT(*)SI_UNIT(.MILLI.,.METRE.))");
    radian_ = Add("(NAMED_UNIT(*)PLANE_ANGLE_UNIT()SI_UNIT($,.RADIAN.))");
    source_ = Add("EXTERNAL_SOURCE(IDENTIFIER('scadec'))");
    noStyle_ = Add("PRESENTATION_STYLE_ASSIGNMENT((NULL_STYLE(.NULL.)))");
    WriteTables();
    // Fills and hatches find their borders in outlines_ by number, so the outlines go before the
    // figures and the sheet.
    for (const Outline& outline : model_.outlines) WriteOutline(outline);
    // A figure can place another one, which Write looks up in figures_. The placed figure must
    // therefore be written first, and this loop relies on InOrder for that.
    for (const int place : InOrder(model_)) WriteFigure(place);
    const std::vector<int> items = WriteItems(model_.sheet.items);
    WriteSheet(items);
    // Needs sheet_ from WriteSheet and all the annotations that On has gathered, so it can't move
    // up.
    WriteLayers();
    return std::move(text_) + "ENDSEC;\r\nEND-ISO-10303-21;\r\n";
  }

 private:
  // Numbers run 10, 20, 30 and so on, so a valid one is never 0 and the caches can use 0 for "not
  // written yet". An Add nested in the argument of another runs first, which keeps the inner
  // instance in front of the one that names it.
  int Add(std::string_view body) {
    number_ += 10;
    text_ += Ref(number_);
    text_ += '=';
    text_ += body;
    text_ += ";\r\n";
    return number_;
  }

  // ---- tables ----

  void WriteTables() {
    // Own colours are written in model order, used or not, because Colour finds them by position.
    // Channels run from 0 to 1 in STEP: 255 gives 1.0 and 128 gives 0.50196078431373.
    for (const Model::Colour& colour : model_.colours) {
      ownColours_.push_back(Add("COLOUR_RGB(' '," + Real(colour.red / 255.0) + "," + Real(colour.green / 255.0) + "," +
                                Real(colour.blue / 255.0) + ")"));
    }
    for (const Model::LineType& type : model_.lineTypes) ownLineTypes_.push_back(AddLineType(type.name, type.dashes));
    // Letters counts fonts from 1, so font 1 is the first entry pushed here.
    for (const std::string& font : model_.fonts) {
      fonts_.push_back(Add("EXTERNALLY_DEFINED_TEXT_FONT(IDENTIFIER(" + StepText(font) + ")," + Ref(source_) + ")"));
    }
  }

  // Dashes come in pairs, a drawn length and the gap after it, and each pair makes one pattern.
  // With {6, 1.5, 0.25} only the first pair is written, as a last length without a gap is left
  // out.
  int AddLineType(const std::string& name, const std::vector<double>& dashes) {
    std::vector<int> patterns;
    for (std::size_t i = 0; i + 1 < dashes.size(); i += 2) {
      patterns.push_back(Add("CURVE_STYLE_FONT_PATTERN(" + Real(dashes[i], 6) + "," + Real(dashes[i + 1], 6) + ")"));
    }
    return Add("CURVE_STYLE_FONT(" + StepText(name) + "," + Refs(patterns) + ")");
  }

  // Each is written when it is first used.
  int Colour(int code) {
    constexpr int kNamed = 8;
    constexpr int kOthers[][3] = {{192, 0, 128}, {192, 128, 64}, {255, 128, 0},   {128, 192, 128},
                                  {0, 128, 255}, {128, 64, 255}, {192, 192, 192}, {128, 128, 128}};
    // Own codes start at kFirstOwnColour and follow the order of the model's table, so the first
    // own colour has index 0. They are tested before the fixed ones.
    if (code >= kFirstOwnColour && code < kFirstOwnColour + std::ssize(ownColours_)) {
      return ownColours_[static_cast<std::size_t>(code - kFirstOwnColour)];
    }
    // A code that is neither an own nor a fixed one falls back to colour 1. The cache uses the
    // corrected code, so all such codes share one instance.
    const int known = code >= 1 && code <= std::ssize(kColourNames) ? code : 1;
    // A new map entry starts at 0. The reference stays valid while other entries are added, as
    // std::map doesn't move its nodes.
    int& instance = colours_[known];
    const char* const name = kColourNames[known - 1];
    if (instance != 0) return instance;
    // The first eight names are predefined in STEP and need no values. Later ones are written as
    // RGB under a prefixed name.
    if (known <= kNamed) return instance = Add("DRAUGHTING_PRE_DEFINED_COLOUR('" + std::string(name) + "')");
    // Code 9 takes row 0, which is 192, 0, 128. A name added to kColourNames past the eighth needs
    // its row in kOthers at the same place.
    const auto& [red, green, blue] = kOthers[known - kNamed - 1];
    return instance = Add("COLOUR_RGB('" + std::string(kOwnPrefix) + name + "'," + Real(red / 255.0) + "," +
                          Real(green / 255.0) + "," + Real(blue / 255.0) + ")");
  }

  int LineType(int code) {
    if (code >= kFirstOwnLineType && code < kFirstOwnLineType + std::ssize(ownLineTypes_)) {
      return ownLineTypes_[static_cast<std::size_t>(code - kFirstOwnLineType)];
    }
    // Falls back to line type 1 for an unknown code, just as Colour does.
    const int known = code >= 1 && code <= std::ssize(SxfLineTypes()) ? code : 1;
    int& instance = lineTypes_[known];
    if (instance != 0) return instance;
    const SxfLineType& type = SxfLineTypes()[static_cast<std::size_t>(known - 1)];
    // STEP knows these five curve fonts by name. Any other fixed line type has to be spelled out
    // through its dashes, with the prefix in front of its name.
    const std::set<std::string_view> named{"continuous", "dashed", "dotted", "chain", "chain double dash"};
    return instance = named.contains(type.name)
                          ? Add("DRAUGHTING_PRE_DEFINED_CURVE_FONT('" + std::string(type.name) + "')")
                          : AddLineType(std::string(kOwnPrefix) + type.name, type.dashes);
  }

  int LineWidth(int code) {
    // The code is cached as it was given, so two unknown codes make two instances of the same
    // fallback width.
    int& instance = lineWidths_[code];
    if (instance != 0) return instance;
    const int own = code - kFirstOwnLineWidth;
    // Own widths are tried first, by their distance from kFirstOwnLineWidth, then the fixed ones
    // counted from 1. Anything else takes the first fixed width.
    const double width = own >= 0 && own < std::ssize(model_.lineWidths)
                             ? model_.lineWidths[static_cast<std::size_t>(own)]
                         : code >= 1 && code <= std::ssize(kKnownWidths) ? kKnownWidths[code - 1]
                                                                         : kKnownWidths[0];
    return instance =
               Add("LENGTH_MEASURE_WITH_UNIT(POSITIVE_LENGTH_MEASURE(" + Length(width) + ")," + Ref(millimetre_) + ")");
  }

  // Curves with the same colour, line type and width share one style. The three parts are added
  // before the style that names them.
  int Style(int colour, int lineType, int lineWidth) {  // of a curve
    int& instance = styles_[{colour, lineType, lineWidth}];
    if (instance != 0) return instance;
    const int font = LineType(lineType), width = LineWidth(lineWidth), ink = Colour(colour);
    return instance = Add("CURVE_STYLE(' '," + Ref(font) + "," + Ref(width) + "," + Ref(ink) + ")");
  }
  // What is drawn doesn't refer to a style directly but to an assignment around it. There is one
  // for each style number, shared by curves, text, symbols and fills.
  int Assigned(int style) {
    int& instance = assigned_[style];
    return instance != 0 ? instance : instance = Add("PRESENTATION_STYLE_ASSIGNMENT((" + Ref(style) + "))");
  }
  int StyleOf(const feature::Style& style) { return Assigned(Style(style.colour, style.lineType, style.lineWidth)); }

  // ---- pieces ----

  int Point(DPOINT p) { return Add("CARTESIAN_POINT(' ',(" + Length(p.x) + "," + Length(p.y) + "))"); }
  int Direction(geometry::Vector v) { return Add("DIRECTION(' ',(" + Real(v.x) + "," + Real(v.y) + "))"); }
  int Direction(double degrees) { return Direction(geometry::Direction(degrees * kDegree)); }
  // Without an angle the direction is "$", the unset value of STEP, and the axes stay unturned. An
  // angle of 0 is still written out, as the direction (1.0,0.0).
  int Placement(DPOINT at, std::optional<double> degrees = {}) {
    // Separate statements fix which of the two is numbered first. As operands of a single
    // expression they could be added in either order.
    const int point = Point(at);
    const std::string direction = degrees ? Ref(Direction(*degrees)) : "$";
    return Add("AXIS2_PLACEMENT_2D(' '," + Ref(point) + "," + direction + ")");
  }

  // An annotation is several things at once, which stand in alphabetical order.
  int Annotation(std::vector<std::string> things, const std::string& name, int style, int item) {
    for (const char* const each :
         {"ANNOTATION_OCCURRENCE()", "DRAUGHTING_ANNOTATION_OCCURRENCE()", "GEOMETRIC_REPRESENTATION_ITEM()"}) {
      things.emplace_back(each);
    }
    things.push_back("REPRESENTATION_ITEM(" + name + ")");
    things.push_back("STYLED_ITEM((" + Ref(style) + ")," + Ref(item) + ")");
    return Complex(std::move(things));
  }
  // Part 21 wants the parts of a complex instance sorted by type name, so callers may pass them in
  // any order. Only the text before the bracket is compared: ANNOTATION_SYMBOL goes before
  // ANNOTATION_SYMBOL_OCCURRENCE whatever their arguments are.
  int Complex(std::vector<std::string> things) {
    std::ranges::sort(things, {}, [](const std::string& thing) { return thing.substr(0, thing.find('(')); });
    std::string body = "(";
    for (const std::string& thing : things) body += thing;
    return Add(body + ")");
  }
  // The name also decides about the layer: the unnamed default "' '" puts the curve on the layer
  // of its style, while any other name leaves that out.
  int Curve(const feature::Style& style, int curve, const char* kind = nullptr, const std::string& name = "' '") {
    std::vector<std::string> things{"ANNOTATION_CURVE_OCCURRENCE()"};
    if (kind != nullptr) things.emplace_back(kind);
    const int annotation = Annotation(std::move(things), name, StyleOf(style), curve);
    if (name == "' '") On(style.layer, annotation);  // lines to what is measured go with their dimension
    return annotation;
  }
  // Only notes the number; the layer instances are made in WriteLayers. The annotation is handed
  // back so that a caller can return it in the same statement.
  int On(int layer, int annotation) {
    layers_[layer].push_back(annotation);
    return annotation;
  }

  // ---- curves without a style ----

  int LineBetween(DPOINT from, DPOINT to, const DPOINT* through = nullptr) {
    const int start = Point(from), end = Point(to);
    const int direction = Add("DIRECTION(' ',(" + Length(to.x - from.x) + "," + Length(to.y - from.y) + "))");
    const int vector = Add("VECTOR(' '," + Ref(direction) + ",1.0)");
    const int base = through != nullptr ? Point(*through) : start;
    const int line = Add("LINE(' '," + Ref(base) + "," + Ref(vector) + ")");
    return Add("TRIMMED_CURVE(' '," + Ref(line) + ",(" + Ref(start) + "),(" + Ref(end) + "),.T.,.CARTESIAN.)");
  }
  // Takes degrees and writes radians, the plane angle unit set up in Write: 90 becomes
  // 1.5707963267949. The flag tells whether the piece runs with the curve, so a clockwise arc gets
  // ".F.".
  int Trimmed(int curve, double from, double to, bool isClockwise) {
    return Add("TRIMMED_CURVE(' '," + Ref(curve) + ",(PARAMETER_VALUE(" + Real(from * kDegree) +
               ")),(PARAMETER_VALUE(" + Real(to * kDegree) + "))," + (isClockwise ? ".F." : ".T.") + ",.PARAMETER.)");
  }
  std::string Points(const std::vector<DPOINT>& points) {
    std::vector<int> numbers;
    for (const DPOINT& point : points) numbers.push_back(Point(point));
    return Refs(numbers);
  }

  int CurveOf(const feature::Line& line) { return LineBetween(line.start, line.end); }
  int CurveOf(const feature::Circle& circle) {
    return Add("CIRCLE(' '," + Ref(Placement(circle.centre)) + "," + Length(circle.radius) + ")");
  }
  // The full circle is written first and then trimmed. Its style is left empty because CurveOf
  // reads only the shape.
  int CurveOf(const feature::Arc& arc) {
    return Trimmed(CurveOf(feature::Circle{{}, arc.centre, arc.radius}), arc.start, arc.end, arc.isClockwise != 0);
  }
  int CurveOf(const feature::Ellipse& ellipse) {
    return Add("ELLIPSE(' '," + Ref(Placement(ellipse.centre, ellipse.tilt)) + "," + Length(ellipse.radiusX) + "," +
               Length(ellipse.radiusY) + ")");
  }
  // Same way as for the arc: the tilt goes into the placement of the full ellipse, so the two
  // trimming angles count from the tilted axis.
  int CurveOf(const feature::EllipseArc& arc) {
    return Trimmed(CurveOf(feature::Ellipse{{}, arc.centre, arc.radiusX, arc.radiusY, arc.tilt}), arc.start, arc.end,
                   arc.isClockwise != 0);
  }
  int CurveOf(const feature::Polyline& polyline) { return Add("POLYLINE(' '," + Points(polyline.points) + ")"); }
  // Degree 3, with the points passed on as they stand. The flag after the form says whether the
  // curve is closed, so isOpen goes in reversed.
  int CurveOf(const feature::Spline& spline) {
    return Add("BEZIER_CURVE(' ',3," + Points(spline.points) + ",.UNSPECIFIED.," +
               (spline.isOpen != 0 ? ".F." : ".T.") + ",.U.)");
  }

  // ---- features: the number of each, or 0 ----

  int Write(const auto& curve) requires requires { CurveOf(curve); }
  { return Curve(curve.style, CurveOf(curve)); }

  // The name "' '" marks free text; Dimension and Leader call Letters with a name of their own.
  int Write(const feature::Text& text) { return Letters(text.style, text.letters, "' '"); }

  int Letters(const feature::Style& style, const feature::Letters& letters, const char* name) {
    // Base points count 1 to 9 through a grid of three rows by three columns. Point 5 gives place
    // 4, so row 1 and column 1, the middle. Values outside the range are clamped to the nearest
    // end.
    const int place = std::clamp(letters.basePoint, 1, 9) - 1;
    const std::string row = kRowNames[place / 3], column = kColumnNames[place % 3];
    // Upwards as the text sees it, at a right angle to its baseline. For text turned by 90 degrees
    // this is the direction (-1,0).
    const geometry::Vector up = geometry::Left(geometry::Direction(letters.angle * kDegree));
    const int extent = Add("PLANAR_EXTENT(' '," + Length(letters.width) + "," + Length(letters.height) + ")");
    // The literal is aligned on its baseline only, as its alignment names just the column. The row
    // of the base point is therefore worked into the position, as a share of the height along
    // "up".
    const int placement =
        Placement(geometry::Moved(letters.at, up * (kRowShifts[place / 3] * letters.height)), double{letters.angle});
    const int font = letters.font >= 1 && letters.font <= std::ssize(fonts_)
                         ? fonts_[static_cast<std::size_t>(letters.font - 1)]
                         : source_;
    const int literal =
        Add("TEXT_LITERAL_WITH_EXTENT('" + std::string(kOwnPrefix) + row + " " + column + "'," +
            StepText(letters.text) + "," + Ref(placement) + ",'baseline " + column + "'," +
            (letters.direction == 2 ? ".DOWN." : ".RIGHT.") + "," + Ref(font) + "," + Ref(extent) + ")");
    // The text's own colour goes first; 0 means that it has none and takes the colour of the
    // style.
    const int ink =
        Add("TEXT_STYLE_FOR_DEFINED_FONT(" + Ref(Colour(letters.colour != 0 ? letters.colour : style.colour)) + ")");
    // The character box is 0.8 times as wide as it is high, so letters of height 5 get a box 4
    // wide. Slant and rotation are in radians here, though the letters hold degrees.
    const int look =
        Complex({"TEXT_STYLE(' '," + Ref(ink) + ")",
                 "TEXT_STYLE_WITH_BOX_CHARACTERISTICS((BOX_HEIGHT(" + Length(letters.height) + "),BOX_WIDTH(" +
                     Length(0.8 * letters.height) + "),BOX_SLANT_ANGLE(" + Real(letters.slant * kDegree) +
                     "),BOX_ROTATE_ANGLE(" + Real(letters.angle * kDegree) + ")))",
                 "TEXT_STYLE_WITH_SPACING(LENGTH_MEASURE(" + Length(letters.pitch) + "))"});
    // Text goes on its layer even when it is part of a dimension, unlike the extension lines and
    // arrowheads.
    return On(style.layer, Annotation({"ANNOTATION_TEXT_OCCURRENCE()"}, name, Assigned(look), literal));
  }

  // Goes from the colour over symbol colour and symbol style to the assignment, and caches the
  // last of them by the colour code as given.
  int SymbolStyle(int colour) {
    int& style = symbolStyles_[colour];
    if (style != 0) return style;
    const int ink = Add("SYMBOL_COLOUR(" + Ref(Colour(colour)) + ")");
    return style = Assigned(Add("SYMBOL_STYLE(' '," + Ref(ink) + ")"));
  }
  int Target(int placement, double x, double y) {
    return Add("SYMBOL_TARGET(' '," + Ref(placement) + "," + Real(x) + "," + Real(y) + ")");
  }
  int Defined(int symbol, int target) { return Add("DEFINED_SYMBOL(' '," + Ref(symbol) + "," + Ref(target) + ")"); }

  // A marker number outside the list is clamped, so 0 gives the first name and too large a number
  // the last. The same scale is used both ways.
  int Write(const feature::PointMarker& point) {
    const char* const name =
        kMarkerNames[std::clamp<int>(point.marker, 1, static_cast<int>(std::size(kMarkerNames))) - 1];
    const int marker = Add("PRE_DEFINED_POINT_MARKER_SYMBOL('" + std::string(name) + "')");
    const int target = Target(Placement(point.at, double{point.angle}), point.scale, point.scale);
    return On(point.style.layer, Annotation({"ANNOTATION_SYMBOL_OCCURRENCE()"}, "' '", SymbolStyle(point.style.colour),
                                            Defined(marker, target)));
  }

  int Write(const feature::Symbol& symbol) {
    const int known = Add("EXTERNALLY_DEFINED_SYMBOL(IDENTIFIER(" + StepText(symbol.name) + ")," + Ref(source_) + ")");
    const int target = Target(Placement(symbol.at, double{symbol.angle}), symbol.scale, symbol.scale);
    // A symbol without a colour of its own gets the null style, so no colour is laid over it.
    const int style = symbol.hasColour != 0 ? SymbolStyle(symbol.colour) : noStyle_;
    return On(symbol.layer, Annotation({"ANNOTATION_SYMBOL_OCCURRENCE()"}, "' '", style, Defined(known, target)));
  }

  int Write(const feature::Placement& placement) {
    const auto figure = figures_.find(placement.figure);
    // Only figures already written can be placed. For any other the 0 makes WriteItems leave the
    // placement out.
    if (figure == figures_.end()) return 0;
    // Unlike symbols, a figure may be scaled differently along its two axes.
    const int target = Target(Placement(placement.at, double{placement.angle}), placement.ratioX, placement.ratioY);
    const int mapped =
        Complex({"ANNOTATION_SYMBOL()", "GEOMETRIC_REPRESENTATION_ITEM()",
                 "MAPPED_ITEM(" + Ref(figure->second) + "," + Ref(target) + ")", "REPRESENTATION_ITEM(' ')"});
    return On(placement.layer, Annotation({"ANNOTATION_SUBFIGURE_OCCURRENCE()", "ANNOTATION_SYMBOL_OCCURRENCE()"},
                                          NameOfFigure(placement.figure), noStyle_, mapped));
  }

  int Write(const feature::TitleBlock&) { return 0; }  // it stands with the sheet

  // ---- dimensions and labels ----

  int Terminator(const feature::Arrow& arrow, geometry::Vector outward, const feature::Style& style, int curve,
                 const char* role, const char* name) {
    const char* const shape =
        kArrowNames[std::clamp<int>(arrow.shape, 1, static_cast<int>(std::size(kArrowNames))) - 1];
    const int symbol = Add("PRE_DEFINED_TERMINATOR_SYMBOL('" + std::string(shape) + "')");
    // The caller's vector may have any length, and this brings it to 1. The lower limit keeps the
    // division defined when both points coincide; the direction is then (0.0,0.0).
    const double length = std::max(geometry::Length(outward), 1e-12);
    const int point = Point(arrow.at);
    // Side 2 turns the arrowhead round: an outward vector of (30,40) has length 50 and gives
    // (0.6,0.8), or (-0.6,-0.8) for side 2.
    const int direction = Direction(outward * ((arrow.side == 2 ? -1 : 1) / length));
    const int placement = Add("AXIS2_PLACEMENT_2D(' '," + Ref(point) + "," + Ref(direction) + ")");
    const int target = Target(placement, arrow.size, arrow.size);
    // Names the curve it ends, so that curve must have been added before. It isn't put on a layer
    // here; the callout around it lists it.
    return Annotation({"ANNOTATION_SYMBOL_OCCURRENCE()", role, "TERMINATOR_SYMBOL(" + Ref(curve) + ")"}, name,
                      SymbolStyle(style.colour), Defined(symbol, target));
  }

  // Ties parts that are already written into one callout. The caller gives the types that tell
  // which kind it is.
  int Callout(std::vector<std::string> things, std::span<const int> parts) {
    things.push_back("DRAUGHTING_CALLOUT(" + Refs(parts) + ")");
    for (const char* const each :
         {"DRAUGHTING_ELEMENTS()", "GEOMETRIC_REPRESENTATION_ITEM()", "REPRESENTATION_ITEM(' ')"}) {
      things.emplace_back(each);
    }
    return Complex(std::move(things));
  }

  template <class T>
  int Dimension(const char* kind, const T& dimension, int line, std::span<const feature::Arrow> arrows,
                std::span<const geometry::Vector> outward) {
    // Comes first because the arrowheads name this curve.
    const int curve = Curve(dimension.style, line, "DIMENSION_CURVE()");
    std::vector<int> parts{curve};
    // Not every kind of dimension has extension lines; for those without, this block isn't
    // compiled at all.
    if constexpr (requires { dimension.extensions; }) {
      for (std::size_t i = 0; i < 2; ++i) {
        const feature::ExtensionLine& extension = dimension.extensions[i];
        if (extension.isThere != 1) continue;
        // The base of the extension becomes the base point of its line, so the measured point is
        // kept even if the drawn piece starts away from it.
        parts.push_back(Curve(dimension.style, LineBetween(extension.start, extension.end, &extension.base),
                              "PROJECTION_CURVE()", i == 0 ? "'$$SXF_prj_1'" : "'$$SXF_prj_2'"));
      }
    }
    int text = 0;
    if (dimension.hasText == 1)
      parts.push_back(text = Letters(dimension.style, dimension.letters, "'dimension value'"));
    for (std::size_t i = 0; i < arrows.size(); ++i) {
      // An arrowhead needs both a side and a shape. Since outward is read by the same index, it
      // must hold at least as many entries as arrows.
      if (arrows[i].side == 0 || arrows[i].shape == 0) continue;
      parts.push_back(
          Terminator(arrows[i], outward[i], dimension.style, curve,
                     i == 0 ? "DIMENSION_CURVE_TERMINATOR(.ORIGIN.)" : "DIMENSION_CURVE_TERMINATOR(.TARGET.)",
                     i == 0 ? "'$$SXF_arw_1'" : "'$$SXF_arw_2'"));
    }
    // The text stands in two callouts, alone in this one and with all the other parts in the next.
    // The relationship below joins them. A dimension without text needs only the second.
    const int structured = text != 0 ? Callout({"STRUCTURED_DIMENSION_CALLOUT()"}, std::vector{text}) : 0;
    const int whole = Callout({"DIMENSION_CURVE_DIRECTED_CALLOUT()", kind}, parts);
    if (text == 0) return whole;
    // Only one number can be returned, so the callout of the text goes to WriteItems through this
    // field.
    textOfLast_ = structured;
    Add("DIMENSION_CALLOUT_RELATIONSHIP('primary',' '," + Ref(whole) + "," + Ref(structured) + ")");
    return whole;
  }

  int Write(const feature::LinearDimension& d) {
    const geometry::Vector along = geometry::From(d.start, d.end);
    // Both arrows point away from the middle of the line: backwards at the start, forwards at the
    // end. The array lives until Dimension returns, which is long enough for the span on it.
    return Dimension("LINEAR_DIMENSION()", d, LineBetween(d.start, d.end), d.arrows, std::array{along * -1, along});
  }
  int Write(const feature::DiameterDimension& d) {
    const geometry::Vector along = geometry::From(d.start, d.end);
    return Dimension("DIAMETER_DIMENSION()", d, LineBetween(d.start, d.end), d.arrows, std::array{along * -1, along});
  }
  int Write(const feature::RadiusDimension& d) {
    const geometry::Vector along = geometry::From(d.start, d.end);
    // The single arrow may sit at either end, so the nearer one decides which way is outward. With
    // equal distances it counts as being at the end.
    const bool isAtStart = geometry::Distance(d.arrow.at, d.start) < geometry::Distance(d.arrow.at, d.end);
    return Dimension("RADIUS_DIMENSION()", d, LineBetween(d.start, d.end), std::span(&d.arrow, 1),
                     std::array{along * (isAtStart ? -1 : 1)});
  }
  int Write(const feature::AngularDimension& d) {
    // The dimension curve is an arc, so outward is the tangent at each end. For a start at 0
    // degrees that is (0,-1), back beyond the arc; for an end at 90 degrees it is (-1,0).
    return Dimension("ANGULAR_DIMENSION()", d, CurveOf(feature::Arc{{}, d.centre, d.radius, 0, d.start, d.end}),
                     d.arrows,
                     std::array{geometry::Left(geometry::Direction(d.start * kDegree)) * -1,
                                geometry::Left(geometry::Direction(d.end * kDegree))});
  }

  int Write(const feature::Label& label) { return Leader(label, nullptr); }
  int Write(const feature::Balloon& balloon) { return Leader(balloon, &balloon); }

  int Leader(const feature::Label& label, const feature::Balloon* balloon) {
    // The arrowhead below reads the first two points, and a leader needs them as well, so a
    // shorter list is left out.
    if (label.points.size() < 2) return 0;
    const int curve = Curve(label.style, CurveOf(feature::Polyline{{}, label.points}), "LEADER_CURVE()");
    std::vector<int> parts{curve};
    if (label.hasText == 1) parts.push_back(Letters(label.style, label.letters, "'dimension value'"));
    if (label.arrow != 0) {
      parts.push_back(Terminator({label.arrow, 1, label.points[0], label.arrowSize},
                                 geometry::From(label.points[0], label.points[1]), label.style, curve,
                                 "LEADER_TERMINATOR()", "' '"));
    }
    if (balloon != nullptr) {
      const int circle = CurveOf(feature::Circle{{}, balloon->centre, balloon->radius});
      // Made through Annotation and not through Curve, so the circle belongs to the callout
      // without being put on the layer.
      parts.push_back(Annotation({"ANNOTATION_CURVE_OCCURRENCE()"}, "' '", StyleOf(label.style), circle));
    }
    return Callout({"LEADER_DIRECTED_CALLOUT()"}, parts);
  }

  // ---- areas ----

  void WriteOutline(const Outline& outline) {
    std::vector<int> segments;
    DPOINT inside{};
    for (const Item& item : outline.items) {
      Visit(
          [&](const auto& piece) {
            if constexpr (requires { CurveOf(piece); }) {
              // The pieces keep their order and their own direction; nothing here sorts or turns
              // them to make the ends meet. Items that aren't curves are passed over.
              segments.push_back(Add("COMPOSITE_CURVE_SEGMENT(.CONTINUOUS.,.T.," + Ref(CurveOf(piece)) + ")"));
              if constexpr (requires { piece.centre; }) inside = piece.centre;
              // Pieces made of points offer a spot on the way from the first to the third point.
              // For (0,0), (10,0), (10,10) that is (4,4). The last piece that offers a spot wins,
              // and with none it stays at (0,0).
              if constexpr (requires { piece.points; }) {
                if (piece.points.size() > 2)
                  inside = geometry::Moved(piece.points[0], geometry::From(piece.points[0], piece.points[2]) * 0.4);
              }
            }
          },
          item.feature);
    }
    const int curve = Add("COMPOSITE_CURVE(' '," + Refs(segments) + ",.T.)");
    const int shown = Annotation({"ANNOTATION_CURVE_OCCURRENCE()"}, "' '",
                                 StyleOf({0, outline.colour, outline.lineType, outline.lineWidth}), curve);
    if (outline.isShown == 0) hidden_.push_back(shown);
    // Added for each outline, even one without segments, because borders refer to outlines by
    // their position.
    outlines_.push_back({curve, inside});
  }

  int Area(int layer, const feature::Border& border, const std::vector<int>& patterns, const DPOINT* from = nullptr) {
    std::vector<int> curves;
    DPOINT target{};
    // Outline numbers count from 1, and a number out of range is skipped. The first outline that
    // is found also gives the point the fill is tied to.
    const auto add = [&](int number) {
      if (number < 1 || number > std::ssize(outlines_)) return;
      const auto& [curve, inside] = outlines_[static_cast<std::size_t>(number - 1)];
      if (curves.empty()) target = inside;
      curves.push_back(curve);
    };
    // The outer border must go first, as the list of curves begins with the outside and the holes
    // follow.
    add(border.outer);
    std::ranges::for_each(border.holes, add);
    if (curves.empty()) return 0;
    const int area = Add("ANNOTATION_FILL_AREA(' '," + Refs(curves) + ")");
    const int style = Add("FILL_AREA_STYLE(' '," + Refs(patterns) + ")");
    const int point = Point(from != nullptr ? *from : target);
    return On(layer, Annotation({"ANNOTATION_FILL_AREA_OCCURRENCE(" + Ref(point) + ")"}, "' '", Assigned(style), area));
  }

  int Write(const feature::ColourFill& fill) {
    return Area(fill.layer, fill.border, {Add("FILL_AREA_STYLE_COLOUR(' '," + Ref(Colour(fill.colour)) + ")")});
  }
  int Write(const feature::NamedHatch& hatch) {
    return Area(
        hatch.layer, hatch.border,
        {Add("EXTERNALLY_DEFINED_HATCH_STYLE(IDENTIFIER(" + StepText(hatch.name) + ")," + Ref(source_) + ",' ')")});
  }
  int Write(const feature::Hatching& hatching) {
    std::vector<int> patterns;
    for (const feature::HatchLines& lines : hatching.lines) {
      // The repeat runs at a right angle to the lines, by the spacing: lines at 45 degrees repeat
      // towards 135 degrees.
      const int direction = Direction(lines.angle + 90);
      const int vector = Add("VECTOR(' '," + Ref(direction) + "," + Length(lines.spacing) + ")");
      const int repeat = Add("ONE_DIRECTION_REPEAT_FACTOR(' '," + Ref(vector) + ")");
      const std::string start = Ref(Point(lines.start));
      const int style = Style(lines.colour, lines.lineType, lines.lineWidth);
      // The same point serves twice, as the reference point of the lines and as the start of their
      // dash pattern.
      patterns.insert(patterns.begin(),  // the last one stands first
                      Add("FILL_AREA_STYLE_HATCHING(' '," + Ref(style) + "," + Ref(repeat) + "," + start + "," + start +
                          "," + Real(lines.angle * kDegree) + ")"));
    }
    // The area is tied to the start of the first set of lines; without any lines Area takes the
    // point kept with the outline.
    return Area(hatching.layer, hatching.border, patterns, hatching.lines.empty() ? nullptr : &hatching.lines[0].start);
  }
  int Write(const feature::Tiles& tiles) {
    // The user is told of the loss, and the 0 keeps the tiles out of the item list.
    report_.Add(0, feature::Tiles::kNames[1], "P21ファイルには保存できません。SFCファイルで保存してください。"_sj);
    (void)tiles;
    return 0;
  }

  // ---- what holds them ----

  std::vector<int> WriteItems(const Items& items) {
    std::vector<int> numbers;
    for (const Item& item : items) {
      const int number = Visit([&](const auto& feature) { return Write(feature); }, item.feature);
      // The text callout goes in front of its dimension. Exchanging it for 0 keeps the next item
      // from adding it again.
      if (textOfLast_ != 0) numbers.push_back(std::exchange(textOfLast_, 0));
      if (number != 0) numbers.push_back(number);
    }
    return numbers;
  }

  std::string NameOfFigure(int place) const {
    // The place is an index from 0 and isn't checked here; both callers use places that are known
    // to exist.
    const Figure& figure = model_.figures[static_cast<std::size_t>(place)];
    return StepText(kFigurePrefixes[std::clamp(figure.kind, 1, 4) - 1] + figure.name);
  }

  // Makes a new context on each call, so each figure and the sheet have their own. It ties their
  // numbers to millimetres and radians.
  int Context() {
    return Complex({"GEOMETRIC_REPRESENTATION_CONTEXT(2)",
                    "GLOBAL_UNIT_ASSIGNED_CONTEXT((" + Ref(millimetre_) + "," + Ref(radian_) + "))",
                    "REPRESENTATION_CONTEXT('ID1','2D')"});
  }

  void WriteFigure(int place) {
    std::vector<int> items = WriteItems(model_.figures[static_cast<std::size_t>(place)].items);
    // This origin is listed in the figure and named again by the map: it is the point of the
    // figure that lands on the target of a placement.
    const int origin = Placement({});
    items.push_back(origin);
    const int context = Context();
    const int figure = Add("DRAUGHTING_SUBFIGURE_REPRESENTATION(" + NameOfFigure(place) + "," + Refs(items) + "," +
                           Ref(context) + ")");
    // Noted only after the items are written, so a figure that places itself finds no entry and
    // that placement is left out.
    figures_[place] = Add("SYMBOL_REPRESENTATION_MAP(" + Ref(origin) + "," + Ref(figure) + ")");
  }

  void WriteSheet(std::vector<int> items) {
    // Papers 0 to 4 are A0 to A4, given lying. Paper 3 lying is 420 by 297 and "A3_horizontal";
    // upright the sides are swapped and it is "A3_vertical". Any other paper is "FREE" and keeps
    // the sheet's own size.
    constexpr int kSizes[][2] = {{1189, 841}, {841, 594}, {594, 420}, {420, 297}, {297, 210}};
    const Sheet& sheet = model_.sheet;
    const bool isKnown = sheet.paper >= 0 && sheet.paper < std::ssize(kSizes);
    int width = sheet.width, height = sheet.height;
    if (isKnown) width = kSizes[sheet.paper][0], height = kSizes[sheet.paper][1];
    if (isKnown && sheet.lies == 0) std::swap(width, height);
    const std::string name =
        !isKnown ? "FREE" : "A" + std::to_string(sheet.paper) + (sheet.lies != 0 ? "_horizontal" : "_vertical");
    const int box = Add("PLANAR_BOX(' '," + Length(width) + "," + Length(height) + "," + Ref(Placement({})) + ")");
    items.push_back(box);

    const feature::TitleBlock* block = nullptr;
    for (const Item& item : sheet.items) {
      // The last title block on the sheet wins. The pointer leads into the model, so nothing is
      // copied.
      if (const auto* const found = std::get_if<Far<feature::TitleBlock>>(&item.feature)) block = &**found;
    }
    const feature::TitleBlock none;
    const feature::TitleBlock& title = block != nullptr ? *block : none;
    const int definition = Add("DRAWING_DEFINITION(" + StepText(title.number) + "," + StepText(title.type) + ")");
    const int revision = Add("DRAUGHTING_DRAWING_REVISION('01'," + Ref(definition) + "," + StepText(title.scale) + ")");
    const int context = Context();
    sheet_ = Add("DRAWING_SHEET_REVISION('" + name + "'," + Refs(items) + "," + Ref(context) + ",'01')");
    Add("DRAWING_SHEET_REVISION_USAGE(" + Ref(sheet_) + "," + Ref(revision) + ",'01')");
    Add("PRESENTATION_SIZE(" + Ref(sheet_) + "," + Ref(box) + ")");
    // Without a title block the sheet's name serves as the title.
    Add("DRAUGHTING_TITLE((" + Ref(revision) + "),'JAPANESE'," + StepText(block != nullptr ? title.title : sheet.name) +
        ")");
    if (block != nullptr) WriteTitleBlock(title, revision);
  }

  void WriteTitleBlock(const feature::TitleBlock& title, int revision) {
    // The tail shared by the assignments below: it names the revision and closes both brackets.
    const std::string drawing = ",(" + Ref(revision) + "))";
    const int type = Add("CONTRACT_TYPE(" + StepText(title.contractType) + ")");
    const int contract =
        Add("CONTRACT(" + StepText(title.construction) + "," + StepText(title.project) + "," + Ref(type) + ")");
    Add("DRAUGHTING_CONTRACT_ASSIGNMENT(" + Ref(contract) + drawing);
    const int approval = Add("APPROVAL(" + Ref(Add("APPROVAL_STATUS(' ')")) + ",' ')");
    // STEP takes the day before the month, so the order of these arguments is meant.
    const int date = Add(platform::Format("CALENDAR_DATE(%d,%d,%d)", title.year, title.day, title.month));
    Add("APPROVAL_DATE_TIME(" + Ref(date) + "," + Ref(approval) + ")");
    Add("DRAUGHTING_APPROVAL_ASSIGNMENT(" + Ref(approval) + drawing);
    for (const auto& [role, name] : {std::pair("creator", &title.contractor), std::pair("owner", &title.owner)}) {
      const int part = Add("ORGANIZATION_ROLE('" + std::string(role) + "')");
      const int organisation = Add("ORGANIZATION($," + StepText(*name) + ",' ')");
      Add("DRAUGHTING_ORGANIZATION_ASSIGNMENT(" + Ref(organisation) + "," + Ref(part) + drawing);
    }
  }

  void WriteLayers() {
    // Goes by the layers in use, in order of their codes, so a layer without items isn't written.
    for (const auto& [code, items] : layers_) {
      // Layer codes count from 1. Items with any other code are kept under the name kNoLayer, with
      // one assignment for each such code.
      const bool isLayer = code >= 1 && code <= std::ssize(model_.layers);
      const Model::Layer layer =
          isLayer ? model_.layers[static_cast<std::size_t>(code - 1)] : Model::Layer{std::string(kNoLayer)};
      const int assignment = Add("PRESENTATION_LAYER_ASSIGNMENT(" + StepText(layer.name) + ",' '," + Refs(items) + ")");
      Add("PRESENTATION_LAYER_USAGE(" + Ref(assignment) + "," + Ref(sheet_) + ")");
      if (layer.isShown == 0) hidden_.push_back(assignment);
    }
    // One instance hides everything collected, hidden outlines as well as hidden layers. It is
    // left out when there is nothing to hide.
    if (!hidden_.empty()) Add("INVISIBILITY(" + Refs(hidden_) + ")");
  }

  const Model& model_;
  Report& report_;
  std::string text_;
  // The number given last; Add raises it before use.
  int number_ = 0;
  int millimetre_ = 0, radian_ = 0, source_ = 0, noStyle_ = 0, sheet_ = 0;
  int textOfLast_ = 0;  // of a dimension, which stands in front of it
  std::vector<int> ownColours_, ownLineTypes_, fonts_;
  // Each leads from a code to the instance written for it, except assigned_, whose key is the
  // number of a style. A 0 means not written yet.
  std::map<int, int> colours_, lineTypes_, lineWidths_, assigned_, symbolStyles_;
  std::map<std::tuple<int, int, int>, int> styles_;
  std::vector<std::pair<int, DPOINT>> outlines_;  // each with a point within
  std::map<int, int> figures_;                    // the map of each
  std::map<int, std::vector<int>> layers_;
  std::vector<int> hidden_;
};

}  // namespace

std::string P21Of(const Model& model, std::string_view header, Report& report) {
  return P21Writer(model, header, report).Write();
}
