#include "lib/parts/half_width.h"

#include "platform/text.h"

namespace {

// What Unicode pairs in another way, or not at all.
constexpr char16_t kSigns[][2] = {{u'　', u' '},  {u'゛', u'ﾞ'},  {u'゜', u'ﾟ'},     {u'´', u'\''},
                                  {u'｀', u'\''}, {u'￣', u'~'},  {u'―', u'-'},      {u'‘', u'\''},
                                  {u'’', u'\''},  {u'“', u'"'},   {u'”', u'"'},      {u'－', u'-'},
                                  {u'°', u'ﾟ'},   {u'￥', u'\\'}, {u'\u3099', u'ﾞ'}, {u'\u309A', u'ﾟ'}};
constexpr std::u16string_view kStayWide = u"～＼＂＇";

using Pairs = std::map<char16_t, char16_t>;

const Pairs& NarrowForms() {
  static const Pairs forms = [] {
    constexpr char16_t kFirstWide = u'！';
    constexpr char16_t kLastWide = u'～';
    Pairs pairs;
    for (char16_t wide = kFirstWide; wide <= kLastWide; ++wide) {
      if (kStayWide.find(wide) == kStayWide.npos) pairs[wide] = static_cast<char16_t>(wide - kFirstWide + u'!');
    }
    for (char16_t narrow = u'｡'; narrow <= u'ﾝ'; ++narrow) {
      pairs[QString(QChar(narrow)).normalized(QString::NormalizationForm_KC)[0].unicode()] = narrow;
    }
    for (const auto& [wide, narrow] : kSigns) pairs[wide] = narrow;
    return pairs;
  }();
  return forms;
}

}  // namespace

std::string HalfWidth(std::string_view text) {
  const Pairs& forms = NarrowForms();
  QString narrow;
  for (const QChar character : platform::ToQt(text)) {
    // A sound mark stands apart, but only where the letter before it becomes narrow, too.
    const QString parts = QString(character).normalized(QString::NormalizationForm_D);
    const bool hasForm =
        forms.contains(character.unicode()) || (parts.size() > 1 && forms.contains(parts[0].unicode()));
    if (!hasForm) {
      narrow += character;
    } else if (forms.contains(character.unicode())) {
      narrow += QChar(forms.at(character.unicode()));
    } else {
      for (const QChar part : parts) narrow += QChar(forms.at(part.unicode()));
    }
  }
  return platform::FromQt(narrow);
}
