#include "main/system/def_file.h"

#include <QRegularExpression>
#include <QXmlStreamReader>

#include "platform/files.h"
#include "platform/text.h"

using namespace Qt::StringLiterals;

namespace {

// Qt reads the Unicode encodings by itself, but does not know code page 932.
void AddDocument(QXmlStreamReader& reader, const std::string& bytes) {
  static const QRegularExpression codePage(u"^<\\?xml[^>]*encoding\\s*=\\s*[\"'](shift_jis|windows-31j|x-sjis|cp932)"_s,
                                           QRegularExpression::CaseInsensitiveOption);
  const auto size = static_cast<qsizetype>(bytes.size());
  if (codePage.match(QString::fromLatin1(bytes.data(), std::min<qsizetype>(size, 200))).hasMatch()) {
    reader.addData(platform::ToQt(bytes));
  } else {
    reader.addData(QByteArray(bytes.data(), size));
  }
}

}  // namespace

CDefFile::CDefFile(const std::filesystem::path& path) {
  QXmlStreamReader reader;  // loads nothing that the document refers to
  const std::optional<std::string> bytes = platform::ReadFile(path);
  if (bytes) {
    AddDocument(reader, *bytes);
  } else {
    reader.raiseError(QString::fromStdString(path.string()));
  }

  Element root;
  std::vector<Element*> open{&root};
  while (!reader.atEnd()) {
    switch (reader.readNext()) {
      case QXmlStreamReader::StartElement: {
        std::vector<Element>& siblings = open.back()->children;
        siblings.push_back({platform::FromQt(reader.name().toString()), {}, {}});
        open.push_back(&siblings.back());
        break;
      }
      case QXmlStreamReader::EndElement: open.pop_back(); break;
      case QXmlStreamReader::Characters:
        if (!reader.isWhitespace() && open.back()->children.empty()) {
          open.back()->text += platform::FromQt(reader.text().toString());
        }
        break;
      default: break;
    }
  }
  if (reader.hasError()) {
    error_ = "設定ファイル処理でエラーが発生しました。\n"_sj + platform::FromQt(reader.errorString());
  } else {
    document_ = std::move(root.children.front());
  }
}

void CDefFile::Select(const Element& from, std::string_view path, std::vector<const Element*>& found) {
  const std::size_t slash = path.find('/');
  for (const Element& child : from.children) {
    if (child.name != path.substr(0, slash)) continue;
    if (slash == path.npos) {
      found.push_back(&child);
    } else {
      Select(child, path.substr(slash + 1), found);
    }
  }
}

std::vector<const CDefFile::Element*> CDefFile::Select(std::string_view path) const {
  std::vector<const Element*> found;
  Select(document_, path, found);
  return found;
}

std::string CDefFile::GetValue(std::string_view section, std::string_view key, std::string_view defaultText) const {
  const std::vector<const Element*> found = Select(std::string(section).append("/").append(key));
  return std::string(found.empty() || found.front()->text.empty() ? defaultText : found.front()->text);
}

std::vector<std::string> CDefFile::GetValueList(std::string_view section, std::string_view key) const {
  std::vector<std::string> texts;
  for (const Element* element : Select(std::string(section).append("/").append(key))) texts.push_back(element->text);
  return texts;
}

std::vector<std::string> CDefFile::GetChildNames(std::string_view section) const {
  std::vector<std::string> names;
  const std::vector<const Element*> found = Select(section);
  if (found.empty()) return names;
  for (const Element& child : found.front()->children) names.push_back(child.name);
  return names;
}
