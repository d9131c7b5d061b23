#include "lib/exchange/jww/jwc.h"

#include <cmath>
#include <cstring>
#include <numbers>

#include "lib/curves/angles.h"
#include "lib/exchange/jww/four_arcs.h"
#include "lib/exchange/jww/stream.h"

namespace jww {

namespace {

using geometry::kDegree;
constexpr std::size_t kHeadEnd = 400, kBlock = 800, kNames = 2304;

struct Paper {
  int width, height, code;  // the code: of the sheet that it is drawn on,
  int factor;               // so many times smaller
};
constexpr Paper kPapers[] = {
    {1189, 841, 0, 1}, {841, 594, 1, 1},  {594, 420, 2, 1}, {420, 297, 3, 1}, {297, 210, 4, 1}, {}, {}, {},
    {841, 594, 1, 2},  {1189, 841, 0, 2}, {841, 594, 1, 4}};

class Reader {
 public:
  Reader(std::string_view bytes, const JwcSettings& settings) : bytes_(bytes), settings_(settings) {
    if (bytes.starts_with("jw_cad(c)data")) {
      isWide_ = bytes.size() > 22 && bytes[22] == 'f';
    } else if (bytes.starts_with("jw_cad(c)sym")) {
      isSymbol_ = true;
    } else {
      throw Damaged("指定のファイルはJW-CAD図面ではありません。"_sj);
    }
    ReadHead();
  }

  JwcDrawing Run() {
    model_.fonts = {settings_.font};
    if (!isSymbol_) ReadLayers();
    const std::size_t lines = isSymbol_ ? kHeadEnd : kBlock + (isWide_ ? 1621 : 1589);
    const std::size_t circles = lines + 22 * counts_.lines;
    const std::size_t behind = circles + 32 * counts_.circles;
    const std::size_t points = isSymbol_ ? behind : EndOfPoints() - 12 * counts_.points;
    Check(behind), Check(points);
    for (std::size_t i = 0; i < counts_.lines; ++i) TakeLine(lines + 22 * i);
    for (std::size_t i = 0; i < counts_.circles; ++i) TakeCircle(circles + 32 * i);
    TakeTexts(isSymbol_ ? behind + 12 * counts_.points : behind);
    for (std::size_t i = 0; i < counts_.points; ++i) TakePoint(points + 12 * i);
    for (std::size_t i = 1; i <= counts_.temporary; ++i) TakeTemporaryPoint(i);
    return {std::move(model_), isSymbol_};
  }

  const Sheet& sheet() const { return model_.sheet; }
  const Paper& paper() const { return paper_; }

 private:
  // ---- bytes ----

  void Check(std::size_t end) const {
    if (end > bytes_.size()) throw Damaged("図面の読み込みに失敗しました。"_sj);
  }

  template <class Number>
  Number At(std::size_t place) const {
    Number number;
    Check(place + sizeof number);
    std::memcpy(&number, bytes_.data() + place, sizeof number);
    return number;
  }

  std::string TextAt(std::size_t place, std::size_t most) const {  // up to a zero
    const std::string_view text = bytes_.substr(std::min(place, bytes_.size()), most);
    return std::string(text.substr(0, text.find('\0')));
  }

  std::size_t EndOfPoints() const {
    Check(kNames + 12 * counts_.points);
    return bytes_.size() - kNames;
  }

  // ---- the head ----

  void ReadHead() {
    Check(kHeadEnd);
    model_.sheet.name = TextAt(40, 160);
    std::vector<double> fields;
    const std::string text = TextAt(200, 200);
    for (const char* at = text.c_str(); *at != '\0';) {
      char* end = nullptr;
      fields.push_back(std::strtod(at, &end));
      at = end + std::strcspn(end, ",");
      if (*at == ',') ++at;
    }
    fields.resize(32);
    const auto count = [&](std::size_t field) {
      const double value = fields[field - 1];
      if (value > static_cast<double>(bytes_.size())) Check(std::string_view::npos);
      return value > 0 ? static_cast<std::size_t>(value) : 0;
    };
    counts_ = {count(1), count(2), count(isSymbol_ ? 4 : 3), count(isSymbol_ ? 3 : 4), 0};
    if (isSymbol_) {
      scale_ = fields[8] > 0 ? 1 / fields[8] : 1;
      return;
    }
    constexpr std::size_t kMostTemporary = 100;
    if (settings_.hasTemporaryPoints != 0) counts_.temporary = std::min(count(5), kMostTemporary);
    model_.currentLayer = std::clamp(static_cast<int>(std::clamp(fields[10], 0.0, 255.0)), 0, 255) + 1;
    const auto paper = fields[11] >= 0 && fields[11] < std::size(kPapers) ? static_cast<std::size_t>(fields[11]) : 5;
    paper_ = kPapers[paper];
    if (paper_.width == 0) Check(std::string_view::npos);  // all would lie in one point
    const double scale = isWide_ ? At<float>(kBlock + 997) : At<std::int16_t>(kBlock + 997);
    scale_ = scale > 0 ? 1 / scale : 1;
    const double units = fields[30] < 1 ? 518 : fields[30];  // of the file, across the sheet
    factor_ = paper_.width / units / scale_ * paper_.factor;
    offset_ = {-paper_.width * 0.5 / scale_ * paper_.factor, -paper_.height * 0.5 / scale_ * paper_.factor, 0};
    model_.sheet.paper = paper_.code;
    model_.sheet.width = paper_.width;
    model_.sheet.height = paper_.height;
    model_.sheet.scale = scale_ / paper_.factor;
    for (std::size_t kind = 1; kind <= 10; ++kind) {
      const auto size = [&](std::size_t place) { return At<std::int16_t>(kBlock + place + 2 * kind) / 10.0; };
      JwcSettings::Kind& own = settings_.kinds[kind - 1];
      own = {size(931), size(953), size(975), own.colour};
    }
  }

  void ReadLayers() {
    const std::size_t editable = kBlock + (isWide_ ? 1061 : 1029), shown = editable + 272;
    const std::size_t names = bytes_.size() - kNames;
    for (std::size_t layer = 0; layer < 256; ++layer) {
      const std::size_t group = layer / 16;
      const auto state = [&](std::size_t place) {
        return At<std::uint8_t>(place + group) != 0 && (At<std::uint8_t>(place + 16 + layer) & 1) != 0;
      };
      Model::Layer own{.name = TextAt(names + 8 * layer, 8), .isShown = state(shown), .isOpen = state(editable)};
      if (!own.name.empty()) own.group = TextAt(names + 2048 + 16 * group, 16);
      isSkipped_[layer] = settings_.skipsHidden != 0 && !own.isShown;
      model_.layers.push_back(std::move(own));
    }
  }

  // ---- records ----

  double Length(double length) const { return length * factor_; }
  DPOINT PointAt(std::size_t place) const {
    return {Length(At<float>(place)) + offset_.x, Length(At<float>(place + 4)) + offset_.y, 0};
  }

  // Nothing: it isn't drawn.
  std::optional<feature::Style> StyleAt(std::size_t place) const {  // line type, pen, layer
    const int lineType = At<std::uint8_t>(place), pen = At<std::uint8_t>(place + 1),
              layer = At<std::uint8_t>(place + 2);
    const int own = settings_.lineTypes[std::clamp(lineType, 1, 9) - 1];
    if (isSkipped_[layer] || own < 0) return std::nullopt;
    return feature::Style{layer + 1, std::max(settings_.colours[std::clamp(pen, 1, 6) - 1], 0), own, 0};
  }

  void Add(Feature feature) {
    model_.sheet.items.push_back({static_cast<int>(model_.sheet.items.size()), std::move(feature)});
  }

  void TakeLine(std::size_t at) {
    const auto style = StyleAt(at + 16);
    const DPOINT start = PointAt(at), end = PointAt(at + 8);
    if (style && geometry::Distance(start, end) > kNear) Add(feature::Line{*style, start, end});
  }

  void TakeCircle(std::size_t at) {
    const auto style = StyleAt(at + 26);
    const double radius = Length(At<float>(at + 8));
    if (!style || !(radius > kNear)) return;
    const DPOINT centre = PointAt(at);
    const auto degrees = [&](std::size_t place) { return At<std::uint32_t>(at + place) / 65536.0; };
    const double start = degrees(14), end = degrees(18), tilt = degrees(22);
    const double ratio = At<std::uint16_t>(at + 12) / 10000.0;
    const double span = std::fabs(start - end);
    const bool isWhole = span <= kSmallAngle || span >= 360 - kSmallAngle;
    const bool isRound = std::fabs(ratio - 1) < 1e-4;
    const auto turned = [&](double angle) { return geometry::NormalizeAngle((angle + tilt) * kDegree) / kDegree; };
    if (isWhole && isRound) return Add(feature::Circle{*style, centre, radius});
    if (isRound) return Add(feature::Arc{*style, centre, radius, 0, turned(start), turned(end)});
    if (!(ratio * radius > kNear)) return;
    const feature::EllipseArc arc{*style, centre, radius, radius * ratio, 0, tilt, start, isWhole ? start + 360 : end};
    if (settings_.roundsEllipses != 0) {
      for (feature::Arc& each : FourArcs(arc)) Add(each);
    } else if (isWhole) {
      Add(feature::Ellipse{*style, centre, radius, radius * ratio, tilt});
    } else {
      Add(arc);
    }
  }

  void TakeTexts(std::size_t at) {
    constexpr std::size_t kLongest = 255;
    std::size_t text = at + 24 * counts_.texts;
    for (std::size_t i = 0; i < counts_.texts; ++i) {
      Check(text + 1);
      const std::string own = TextAt(text, kLongest);
      text += own.size() + (own.size() < kLongest ? 1 : 0);
      TakeText(at + 24 * i, own);
    }
  }

  void TakeText(std::size_t at, const std::string& text) {
    const int layer = At<std::uint8_t>(at + 21);
    const JwcSettings::Kind& kind = settings_.kinds[std::clamp<int>(At<std::uint8_t>(at + 20), 1, 10) - 1];
    const int mode = ModeOf(text);
    if (text.empty() || isSkipped_[layer] || mode == JwcSettings::kLeftOut) return;
    const double across = mode == JwcSettings::kHalfAsWide ? 0.5 : 1;
    const DPOINT start = PointAt(at), end = PointAt(at + 8);
    const bool isUpright = std::fabs(end.x - start.x) <= kNear;
    const double angle = !isUpright ? std::atan2(end.y - start.y, end.x - start.x)
                                    : (end.y - start.y >= kNear ? 0.5 : 1.5) * std::numbers::pi;
    feature::Letters letters{
        .font = 1, .text = text, .pitch = kind.gap * across / scale_, .angle = angle / kDegree, .basePoint = 7};
    letters.letterHeight = kind.height / scale_;
    letters.letterWidth = kind.width * across / scale_;
    letters.at = geometry::Moved(start, geometry::Left(geometry::Direction(angle)) * letters.letterHeight);
    if (letters.letterHeight > kNear && letters.letterWidth > kNear) {
      Add(feature::Text{{.layer = layer + 1, .colour = kind.colour}, std::move(letters)});
    }
  }

  int ModeOf(std::string_view text) const {
    bool hasWide = false, hasNarrow = false;
    for (; !text.empty(); text.remove_prefix(platform::CharacterLength(text))) {
      (platform::CharacterLength(text) > 1 ? hasWide : hasNarrow) = true;
    }
    return hasWide && hasNarrow ? settings_.mixed : hasNarrow ? settings_.narrow : settings_.wide;
  }

  void AddPoint(DPOINT at, int layer, int colour) {
    if (!isSkipped_[layer]) Add(feature::PointMarker{{.layer = layer + 1, .colour = colour}, at, 0, 0, 0});
  }
  void TakePoint(std::size_t at) {
    const int pen = std::clamp<int>(At<std::uint8_t>(at + 9), 1, 6);
    AddPoint(PointAt(at), At<std::uint8_t>(at + 8), std::max(settings_.colours[pen - 1], 0));
  }
  void TakeTemporaryPoint(std::size_t number) {
    const double x = At<float>(kBlock + 4 + 4 * number), y = At<float>(kBlock + 404 + 4 * number);
    AddPoint({Length(x) + offset_.x, Length(y) + offset_.y, 0}, At<std::uint8_t>(kBlock + 808 + number), 7);
  }

  static constexpr double kNear = 1e-5, kSmallAngle = 1e-9;

  std::string_view bytes_;
  JwcSettings settings_;
  bool isWide_ = false;  // scales are no whole numbers
  bool isSymbol_ = false;
  struct {
    std::size_t lines, circles, texts, points, temporary;
  } counts_{};
  Paper paper_{0, 0, 0, 1};
  double scale_ = 1, factor_ = 1;  // of the first group; drawing units to a unit of the file
  DPOINT offset_{};
  bool isSkipped_[256]{};
  Model model_;
};

}  // namespace

std::optional<JwcDrawing> ReadJwc(std::string_view bytes, const JwcSettings& settings, std::string& why) {
  try {
    return Reader(bytes, settings).Run();
  } catch (const Damaged& damage) {
    why = damage.what();
    return {};
  }
}

bool ReadJwcHead(std::string_view bytes, PX_DBHEAD_RECORD& head) {
  try {
    const Reader reader(bytes, {});
    const Sheet& sheet = reader.sheet();
    const double scale = sheet.scale * reader.paper().factor;
    platform::CopyText(head.texts[kTextDrawingName], sheet.name);
    head.paperWidth = sheet.width;
    head.paperHeight = sheet.height;
    head.drawingWidth = sheet.width / scale;
    head.drawingHeight = sheet.height / scale;
    head.scale = scale;
    head.paperCode = 16;
    return true;
  } catch (const Damaged&) {
    return false;
  }
}

}  // namespace jww
