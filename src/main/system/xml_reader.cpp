#include "main/system/xml_reader.h"

#include <QRegularExpression>

#include "platform/text.h"

void AddDocument(QXmlStreamReader& reader, std::string_view bytes) {
  static const QRegularExpression codePage(
      QStringLiteral("^<\\?xml[^>]*encoding\\s*=\\s*[\"'](shift_jis|windows-31j|x-sjis|cp932)"),
      QRegularExpression::CaseInsensitiveOption);
  const std::string_view start = bytes.substr(0, 200);
  if (codePage.match(QString::fromLatin1(start.data(), static_cast<qsizetype>(start.size()))).hasMatch()) {
    reader.addData(platform::ToQt(bytes));
  } else {
    reader.addData(QByteArray(bytes.data(), static_cast<qsizetype>(bytes.size())));
  }
}
