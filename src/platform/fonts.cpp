#include "platform/fonts.h"

#include <QFontDatabase>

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
};

std::string_view WithoutAt(std::string_view face) { return face.starts_with('@') ? face.substr(1) : face; }

const char* FamilyOf(std::string_view face) {
  for (const Face& known : kFaces) {
    if (EqualIgnoringCase(known.name, face)) return known.family;
  }
  return nullptr;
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

QFont FontOf(std::string_view face, double pixelHeight) {
  const std::string_view name = IsFace(face) ? WithoutAt(face) : kFaces[0].name;
  const char* family = FamilyOf(name);
  QFont font(family != nullptr ? QString::fromLatin1(family) : ToQt(name));
  font.setPixelSize(std::max(1, static_cast<int>(std::lround(pixelHeight))));
  return font;
}

}  // namespace platform
