#include "platform/fonts.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QStringList>

#include <unordered_map>

#include "platform/text.h"

namespace platform {

namespace {

struct Face {
  const char* name;  // as drawings and settings name it
  const char* family;
};

constexpr Face kFaces[] = {
    {"ＭＳ ゴシック"_sj, "IPAGothic"}, {"MS Gothic", "IPAGothic"},       {"ＭＳ Ｐゴシック"_sj, "IPAPGothic"},
    {"MS PGothic", "IPAPGothic"},      {"MS UI Gothic", "IPAPGothic"},   {"ＭＳ 明朝"_sj, "IPAMincho"},
    {"MS Mincho", "IPAMincho"},        {"ＭＳ Ｐ明朝"_sj, "IPAPMincho"}, {"MS PMincho", "IPAPMincho"},
    {"MSゴシック"_sj, "IPAGothic"},  // in settings, and so in the labels of pipes
};

std::string_view WithoutAt(std::string_view face) { return face.starts_with('@') ? face.substr(1) : face; }

const char* FamilyOf(std::string_view face) {
  for (const Face& known : kFaces) {
    if (EqualIgnoringCase(known.name, face)) return known.family;
  }
  return nullptr;
}

// Measured, because Japanese faces with two widths do not call themselves so.
bool HasFixedPitch(const QString& family) {
  const QFontMetricsF metrics{QFont(family, 100)};
  return metrics.horizontalAdvance(u'i') == metrics.horizontalAdvance(u'W');
}

}  // namespace

bool IsFace(std::string_view face) {
  static std::map<std::string, bool, std::less<>> known;  // the desktop takes its time to answer
  const std::string_view name = WithoutAt(face);
  if (name.empty() || FamilyOf(name) != nullptr) return !name.empty();
  const auto row = known.find(name);
  if (row != known.end()) return row->second;
  return known[std::string(name)] = QFontDatabase::hasFamily(ToQt(name));
}

std::vector<std::string> JapaneseFaces(bool proportional) {
  std::vector<std::string> faces;
  std::vector<QString> families;
  const auto add = [&](const std::string& name, const QString& family) {
    if (std::find(families.begin(), families.end(), family) != families.end()) return;
    families.push_back(family);
    if (proportional || HasFixedPitch(family)) faces.push_back(name);
  };
  for (const Face& known : kFaces) add(known.name, QString::fromLatin1(known.family));
  for (const QString& family : QFontDatabase::families(QFontDatabase::Japanese)) add(FromQt(family), family);
  return faces;
}

QFont FontOf(std::string_view face, double pixelHeight) {
  const std::string_view name = IsFace(face) ? WithoutAt(face) : kFaces[0].name;
  const char* family = FamilyOf(name);
  QFont font(family != nullptr ? QString::fromLatin1(family) : ToQt(name));
  font.setPixelSize(std::max(1, static_cast<int>(std::lround(pixelHeight))));
  return font;
}

double WidthOf(std::string_view face, char16_t character) {
  constexpr double kHeight = 100;
  struct Widths {
    QFontMetricsF metrics;
    std::unordered_map<char16_t, double> known;
  };
  static std::map<std::string, Widths, std::less<>> faces;
  auto found = faces.find(face);
  if (found == faces.end()) {
    found = faces.emplace(std::string(face), Widths{QFontMetricsF(FontOf(face, kHeight)), {}}).first;
  }
  Widths& widths = found->second;
  const auto width = widths.known.find(character);
  if (width != widths.known.end()) return width->second;
  return widths.known[character] = widths.metrics.horizontalAdvance(QChar(character)) / kHeight;
}

bool HasBold(const QFont& font) {
  static std::map<QString, bool> known;
  const QString family = font.family();
  const auto found = known.find(family);
  if (found != known.end()) return found->second;
  return known[family] = std::ranges::any_of(QFontDatabase::styles(family), [&](const QString& style) {
           return QFontDatabase::weight(family, style) >= QFont::DemiBold;
         });
}

}  // namespace platform
