#include <cmath>
#include <numbers>

#include "lib/curves/angles.h"
#include "lib/exchange/jww/model.h"
#include "lib/exchange/jww/solids.h"

namespace jww {

namespace {

using geometry::kDegree;

double Degrees(double radians) {  // brought into a turn
  double degrees = radians / kDegree;
  if (degrees < 0) degrees += 360;
  return degrees >= 360 ? degrees - 360 : degrees;
}

// ---- texts ----

bool IsLayoutSign(char sign) { return std::string_view("!/_-#*%\\&m").find(sign) != std::string_view::npos; }

// Without the signs that only tell how the text is to be laid out: "^m", "^$3".
std::string Plain(std::string_view text) {
  std::string plain;
  while (!text.empty()) {
    const std::size_t length = platform::CharacterLength(text);
    std::size_t dropped = 0;
    if (text.size() > 2 && text[0] == '^' && IsLayoutSign(text[1])) dropped = 2;
    if (text.size() > 3 && text.starts_with("^$") && text[2] >= '1' && text[2] <= '9') dropped = 3;
    if (dropped == 0) plain += text.substr(0, length);
    text.remove_prefix(dropped != 0 ? dropped : length);
  }
  return plain;
}

class Reader {
 public:
  Reader(const Drawing& file, Report& report) : file_(file), report_(report) {}

  Model Run() {
    ReadSheet();
    ReadLayers();
    if (file_.version >= 420) ReadStyles();
    model_.pictures.insert(file_.pictures.begin(), file_.pictures.end());
    std::map<std::uint32_t, int> places;
    for (const List& list : file_.figures) places.emplace(list.number, static_cast<int>(places.size()));
    numbers_ = std::move(places);
    for (const List& list : file_.figures) model_.figures.push_back(FigureOf(list.name));
    for (std::size_t i = 0; i < file_.figures.size(); ++i) {
      Items items = ItemsOf(file_.figures[i].members);  // pictures in it become figures, too
      model_.figures[i].items = std::move(items);
    }
    model_.sheet.items = ItemsOf(file_.records);
    return std::move(model_);
  }

 private:
  // ---- the sheet and its tables ----

  void ReadSheet() {
    constexpr int kSizes[][2] = {{1189, 841},  {841, 594},   {594, 420},     {420, 297},     {297, 210},
                                 {0, 0},       {0, 0},       {0, 0},         {2378, 1682},   {3567, 2523},
                                 {4756, 3364}, {5945, 4205}, {10000, 10000}, {50000, 50000}, {100000, 100000}};
    Sheet& sheet = model_.sheet;
    for (std::size_t i = 0; i < file_.memo.size(); ++i) {
      if (file_.memo.compare(i, 2, "\r\n") == 0) {
        ++i;
      } else {
        sheet.name += file_.memo[i];
      }
    }
    const bool isKnown = file_.paper < std::size(kSizes) && kSizes[file_.paper][0] > 0;
    const std::uint32_t paper = isKnown ? file_.paper : 3;
    sheet.paper = paper <= 4 ? static_cast<int>(paper) : 9;
    sheet.width = kSizes[paper][0];
    sheet.height = kSizes[paper][1];
    const double scale = 1 / file_.groups[0].scale;
    if (scale > 0 && std::isfinite(scale)) sheet.scale = scale;
  }

  void ReadLayers() {
    for (int i = 0; i < 256; ++i) {
      const Group& group = file_.groups[i / 16];
      const Layer& layer = group.layers[i % 16];
      const bool isShown = group.state != 0 && layer.state != 0;
      model_.layers.push_back({.name = file_.layerNames[i / 16][i % 16],
                               .isShown = isShown,
                               .group = file_.groupNames[i / 16],
                               .isOpen = layer.state != 1});
    }
    const std::uint32_t group = file_.writeGroup % 16;
    model_.currentLayer = static_cast<int>(group * 16 + file_.groups[group].writeLayer % 16 + 1);
    std::string& name = model_.layers[static_cast<std::size_t>(model_.currentLayer - 1)].name;
    if (name.empty()) name = platform::Format("レイヤ %d"_sj, model_.currentLayer);
  }

  void ReadStyles() {
    for (int i = 17; i < 257; ++i) {
      const std::uint32_t colour = file_.colours[i].colour;
      model_.colours.push_back({static_cast<int>(colour & 0xFF), static_cast<int>(colour >> 8 & 0xFF),
                                static_cast<int>(colour >> 16 & 0xFF)});
    }
    for (int i = 17; i < 33; ++i) {
      const LineType& own = file_.lineTypes[i];
      model_.lineTypes.push_back({own.name, {own.pitches, own.pitches + std::min(own.count, 8U)}});
    }
  }

  // ---- records ----

  Items ItemsOf(const std::vector<Record>& records) {
    Items items;
    items.reserve(records.size());
    for (std::size_t i = 0; i < records.size(); ++i) {
      id_ = static_cast<int>(i);
      items_ = &items;
      Visit([this](const auto& record) { Take(record); }, records[i]);
      if (!report_.Count("要素読み込み中"_sj, items.empty() ? "" : NameOf(items.back().feature))) break;
    }
    return items;
  }

  void Add(Feature feature) { items_->push_back({id_, std::move(feature)}); }

  double Length(double length) const { return length / model_.sheet.scale; }
  DPOINT At(DPOINT p) const { return {Length(p.x), Length(p.y), 0}; }

  feature::Style StyleOf(const Head& head) const {
    const bool isPen = head.pen >= 1 && head.pen <= 9;
    const int dots = isPen ? static_cast<int>(std::min(file_.pens[head.pen].width, 16U)) : 1;
    return {head.group % 16 * 16 + head.layer % 16 + 1, head.pen, head.style,
            head.width > 0 ? kExactWidth + head.width : dots};
  }

  void Take(const Sen& line) {
    constexpr double kLongest = 1e7;  // beyond it dashes would be countless
    feature::Line feature{StyleOf(line.head), At(line.start), At(line.end)};
    if (std::hypot(line.end.x - line.start.x, line.end.y - line.start.y) >= kLongest) feature.style.lineType = 1;
    Add(feature);
  }

  void Take(const Enko& arc) {
    const feature::Style style = StyleOf(arc.head);
    const DPOINT centre = At(arc.centre);
    const double radius = Length(arc.radius);
    const bool isRound = std::fabs(arc.flatness - 1) <= 1e-5;
    const int isClockwise = arc.sweep < 0;
    const double tilt = arc.tilt / kDegree;
    if (arc.isWhole != 0 && isRound) return Add(feature::Circle{style, centre, radius});
    if (arc.isWhole != 0) return Add(feature::Ellipse{style, centre, radius, radius * arc.flatness, tilt});
    const double start = arc.start + (isRound ? arc.tilt : 0);
    if (isRound)
      return Add(feature::Arc{style, centre, radius, isClockwise, Degrees(start), Degrees(start + arc.sweep)});
    Add(feature::EllipseArc{style, centre, radius, radius * arc.flatness, isClockwise, tilt, Degrees(start),
                            Degrees(start + arc.sweep)});
  }

  void Take(const Ten& point) {
    Add(feature::PointMarker{StyleOf(point.head), At(point.at), static_cast<int>(point.code), Degrees(point.angle),
                             point.scale});
  }

  feature::Letters LettersOf(const Moji& moji) {
    feature::Letters letters;
    letters.font = FontOf(moji.font);
    letters.text = Plain(moji.text);
    letters.at = At(moji.start);
    letters.pitch = Length(moji.gap);
    letters.letterWidth = Length(moji.width);
    letters.letterHeight = Length(moji.height);
    const bool isUpright = (moji.head.flags & 0x20) != 0;
    letters.angle = Degrees((moji.angle + (isUpright ? 90 : 0)) * kDegree);
    letters.slant = moji.kind == 10000 || moji.kind == 30000 ? 30 : 0;
    letters.direction = isUpright ? 2 : 1;
    letters.basePoint = isUpright ? 7 : 1;
    letters.width = letters.letterWidth;
    letters.height = letters.letterHeight;
    letters.colour = moji.head.pen;
    bool endsNarrow = false;
    const double steps = StepsIn(letters.text, endsNarrow);
    if (isUpright) {
      letters.height += steps * (letters.pitch + letters.letterHeight);
    } else {
      letters.width = letters.letterWidth * (endsNarrow ? 0.5 : 1) + steps * (letters.pitch + letters.letterWidth);
    }
    return letters;
  }

  int FontOf(const std::string& name) {
    const auto known = std::ranges::find(model_.fonts, name);
    const int code = static_cast<int>(known - model_.fonts.begin()) + 1;
    if (known == model_.fonts.end()) model_.fonts.push_back(name);
    return code;
  }

  void Take(const Moji& moji) {
    feature::Style style = StyleOf(moji.head);
    feature::Letters letters = LettersOf(moji);
    if (!TakePicture(letters, style)) Add(feature::Text{style, std::move(letters)});
  }

  // A text that names a picture: "^@BMplan.bmp,width,height,…,…,…,angle".
  bool TakePicture(const feature::Letters& letters, const feature::Style& style) {
    constexpr std::string_view kSign = "^@BM";
    if (letters.text.size() <= kSign.size() || !letters.text.starts_with(kSign)) return false;
    std::vector<std::string> fields(1);
    for (const char letter : std::string_view(letters.text).substr(kSign.size())) {
      if (letter == ',') {
        fields.emplace_back();
      } else {
        fields.back() += letter;
      }
    }
    const auto number = [&](std::size_t field, double otherwise) {
      return field < fields.size() ? std::atof(fields[field].c_str()) : otherwise;
    };
    double width = number(1, 1);
    double height = number(2, width);
    if (!(width > 1e-4) || !(height > 1e-4)) return false;
    width = Length(width), height = Length(height);
    const double turn = number(6, 0) * kDegree;
    const DPOINT at = letters.at;
    const auto corner = [&](double x, double y) {
      return DPOINT{at.x + x * std::cos(turn) - y * std::sin(turn), at.y + x * std::sin(turn) + y * std::cos(turn), 0};
    };
    feature::Polyline frame{{style.layer, 1, 1, 1},
                            {at, corner(0, height), corner(width, height), corner(width, 0), at}};
    Add(feature::Placement{.layer = style.layer, .figure = static_cast<int>(model_.figures.size())});
    model_.figures.push_back({.name = KindOfPicture(fields[0]) + fields[0], .items = {{id_, std::move(frame)}}});
    return true;
  }

  static std::string KindOfPicture(std::string_view name) {
    const std::string_view ending = name.substr(std::min(name.rfind('.'), name.size()));
    constexpr std::pair<const char*, const char*> kKinds[] = {{".bmp", "$$BITMAP$$"},
                                                              {".tif", "$$RASTER$$"},
                                                              {".tiff", "$$RASTER$$"},
                                                              {".jpg", "$$JPEG$$"},
                                                              {".jpeg", "$$JPEG$$"}};
    for (const auto& [known, kind] : kKinds) {
      if (platform::EqualIgnoringCase(ending, known)) return kind;
    }
    return "$$DRAWETC$$";
  }

  void Take(const Sunpou& record) {
    feature::LinearDimension dimension{StyleOf(record.line.head), At(record.line.start), At(record.line.end)};
    if (record.isSxf != 0) {
      const double along = std::atan2(record.line.end.y - record.line.start.y, record.line.end.x - record.line.start.x);
      for (int i = 0; i < 2; ++i) {
        const Sen& line = record.extensions[i];
        if (std::hypot(line.end.x - line.start.x, line.end.y - line.start.y) > 1e-4) {
          dimension.extensions[i] = {1, At(record.bases[i].at), At(line.start), At(line.end), StyleOf(line.head)};
        }
        const Ten& arrow = record.arrows[i];
        if (arrow.code == 0) continue;
        const double off = std::remainder(along + (i == 0 ? 0 : std::numbers::pi) - arrow.angle, 2 * std::numbers::pi);
        dimension.arrows[i] = {static_cast<int>(arrow.code), std::fabs(off) <= 0.1 * kDegree ? 2 : 1, At(arrow.at),
                               arrow.scale};
      }
    }
    dimension.letters = LettersOf(record.text);
    Add(std::move(dimension));
  }

  void Take(const Solid& solid) {
    const feature::Style style = StyleOf(solid.head);
    const SolidShape shape = ShapeOf(solid, model_.sheet.scale);
    feature::Style plain{style.layer, solid.head.pen != 10 ? int{solid.head.pen} : NearestColour(solid.rgb), 1, 1};
    if (shape.isOutline) {  // drawn, not filled
      for (Feature feature : shape.outer) {
        Visit(
            [&](auto& each) {
              if constexpr (requires { each.style; }) each.style = plain;
            },
            feature);
        Add(std::move(feature));
      }
      return;
    }
    if (shape.outer.empty()) return;
    feature::ColourFill fill{style.layer, solid.head.pen, {AddOutline(shape.outer, style), {}}, {}};
    if (!shape.hole.empty()) fill.border.holes.push_back(AddOutline(shape.hole, style));
    if (solid.head.pen == 10) fill.rgb = static_cast<int>(solid.rgb & 0xFFFFFF);
    Add(std::move(fill));
  }

  int AddOutline(const std::vector<Feature>& pieces, const feature::Style& style) {
    Outline outline{style.colour, style.lineType, 1, 0, {}};
    for (const Feature& piece : pieces) outline.items.push_back({id_, piece});
    model_.outlines.push_back(std::move(outline));
    return static_cast<int>(model_.outlines.size());
  }

  int NearestColour(std::uint32_t rgb) const {
    int nearest = 0, least = 1 << 30;
    for (int i = 1; i < (file_.version >= 420 ? 257 : 17); ++i) {
      int distance = 0;
      for (int shift = 0; shift < 24; shift += 8) {
        distance +=
            std::abs(static_cast<int>(file_.colours[i].colour >> shift & 0xFF) - static_cast<int>(rgb >> shift & 0xFF));
      }
      if (distance < least) least = distance, nearest = 100 + i;
    }
    return nearest;
  }

  void Take(const Block& block) {
    const auto figure = numbers_.find(block.number);
    feature::Placement placement{.layer = block.head.style == 'A' ? 0 : StyleOf(block.head).layer,
                                 .at = At(block.at),
                                 .angle = block.angle / kDegree,
                                 .ratioX = block.scaleX,
                                 .ratioY = block.scaleY};
    if (figure != numbers_.end()) {
      placement.figure = figure->second;
      placement.name = model_.figures[static_cast<std::size_t>(figure->second)].name;
    }
    Add(std::move(placement));
  }

  // Views of a drawing bear a sign behind their name.
  Figure FigureOf(const std::string& name) const {
    constexpr std::string_view kSign = "@@SfigorgFlag@@";
    const std::size_t length = kSign.size() + 1;
    const char flag = name.empty() ? '\0' : name.back();
    const bool isMarked = file_.version >= 420 && name.size() > length && flag >= '1' && flag <= '4' &&
                          name.compare(name.size() - length, kSign.size(), kSign) == 0;
    if (!isMarked) return {.name = name};
    return {.name = name.substr(0, name.size() - length), .kind = flag <= '2' ? Figure::kView : Figure::kGroup};
  }

  const Drawing& file_;
  Report& report_;
  Model model_;
  std::map<std::uint32_t, int> numbers_;  // of blocks, with the places of their figures
  Items* items_ = nullptr;
  int id_ = 0;
};

}  // namespace

double StepsIn(std::string_view text, bool& endsNarrow) {
  double steps = 0;
  while (!text.empty()) {
    const std::size_t length = platform::CharacterLength(text);
    endsNarrow = length == 1;
    text.remove_prefix(length);
    if (!text.empty()) steps += endsNarrow ? 0.5 : 1;
  }
  return steps;
}

Model ModelOf(const Drawing& file, Report& report) { return Reader(file, report).Run(); }

}  // namespace jww
