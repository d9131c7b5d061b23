/*
 * Reads, changes and saves an XML document through paths of element names. The constructor parses
 * the file or leaves an error text, and an empty error text marks the document as loaded. Reading
 * and writing by index share one lookup that gathers the matching elements in document order,
 * while adding a value walks down the first matches. Changes stay in memory until the document is
 * saved.
 */
#include "main/system/def_file.h"

#include <cerrno>

#include "main/system/xml_reader.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"

namespace {

std::string PathOf(std::string_view section, std::string_view key) {
  return std::string(section).append("/").append(key);
}

// Without a text child the loop ends at a null node, and so the result is a null text. SetText and
// SetValue tell that from a text that is there.
QDomText TextOf(const QDomElement& element) {
  QDomNode node = element.firstChild();
  while (!node.isNull() && !node.isText()) node = node.nextSibling();
  return node.toText();
}

// The element is a handle to the shared node, so the copy changes the document itself. An empty
// text makes no new node.
void SetText(QDomElement element, const QString& text) {
  if (QDomText old = TextOf(element); !old.isNull()) {
    old.setData(text);
  } else if (!text.isEmpty()) {
    element.appendChild(element.ownerDocument().createTextNode(text));
  }
}

QDomElement Append(QDomElement parent, const QString& name) {
  return parent.appendChild(parent.ownerDocument().createElement(name)).toElement();
}

// The first child with the name, made when there is none.
QDomElement ChildOf(const QDomElement& parent, const QString& name, bool create) {
  const QDomElement child = parent.firstChildElement(name);
  return child.isNull() && create ? Append(parent, name) : child;
}

// Prunes from the deepest level up and tells whether anything is left. A non-empty text ends the
// loop at once, so siblings behind it are not pruned.
bool HasContent(QDomNode node) {
  for (QDomNode child = node.firstChild(); !child.isNull();) {
    // Taken before the removal, which cuts the child off from its siblings.
    const QDomNode next = child.nextSibling();
    if (child.isText() && !child.nodeValue().isEmpty()) return true;
    if (!HasContent(child)) node.removeChild(child);
    child = next;
  }
  return node.hasChildNodes();
}

// What the code page lacks is written by its number, so that nothing is lost.
std::string Encoded(const QString& text) {
  std::string bytes;
  // Goes by whole code points, so a character outside the 16-bit range becomes one number: U+1F600
  // is written as &#128512;.
  for (const char32_t character : text.toStdU32String()) {
    const std::string encoded = platform::FromQt(QString::fromUcs4(&character, 1));
    bytes +=
        encoded == "?" && character != U'?' ? platform::Format("&#%u;", static_cast<unsigned>(character)) : encoded;
  }
  return bytes;
}

}  // namespace

CDefFile::CDefFile(const std::filesystem::path& path) {
  QXmlStreamReader reader;  // loads nothing that the document refers to
  // Names the file when it cannot be read; a failed parse puts the parser's message here instead.
  QString reason = QString::fromStdString(path.string());
  if (const std::optional<std::string> bytes = platform::ReadFile(path)) {
    AddDocument(reader, *bytes);
    if (document_.setContent(&reader, false, &reason)) {
      // The declaration: what is saved has its own.
      if (document_.firstChild().isProcessingInstruction()) document_.removeChild(document_.firstChild());
      return;
    }
    document_.clear();
  }
  error_ = "設定ファイル処理でエラーが発生しました。\n"_sj + platform::FromQt(reason);
}

// Each name replaces the set by the matching children of the whole set, so repeated sections all
// contribute. A name without a match leaves the set empty to the end.
std::vector<QDomElement> CDefFile::Select(std::string_view path) const {
  std::vector<QDomElement> found{document_.documentElement()};
  for (const QString& name : platform::ToQt(path).split(u'/')) {
    std::vector<QDomElement> children;
    for (const QDomElement& element : found) {
      for (QDomElement child = element.firstChildElement(name); !child.isNull(); child = child.nextSiblingElement(name))
        children.push_back(child);
    }
    found = std::move(children);
  }
  return found;
}

std::string CDefFile::GetValue(std::string_view section, std::string_view key, std::string_view defaultText) const {
  const std::vector<QDomElement> found = Select(PathOf(section, key));
  const std::string text = found.empty() ? std::string() : platform::FromQt(TextOf(found.front()).data());
  return text.empty() ? std::string(defaultText) : text;
}

std::vector<std::string> CDefFile::GetValueList(std::string_view section, std::string_view key) const {
  std::vector<std::string> texts;
  // Empty elements keep their place, so a position here is the index that SetValueAt takes.
  for (const QDomElement& element : Select(PathOf(section, key))) {
    texts.push_back(platform::FromQt(TextOf(element).data()));
  }
  return texts;
}

std::vector<std::string> CDefFile::GetChildNames(std::string_view section) const {
  std::vector<std::string> names;
  const std::vector<QDomElement> found = Select(section);
  if (found.empty()) return names;
  for (QDomElement child = found.front().firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
    names.push_back(platform::FromQt(child.tagName()));
  }
  return names;
}

bool CDefFile::SetValue(std::string_view section, std::string_view key, std::string_view text, bool create) {
  const QStringList names = platform::ToQt(PathOf(section, key)).split(u'/');
  QDomElement parent;
  QDomElement element = document_.documentElement();
  for (const QString& name : names) {
    parent = element;
    element = ChildOf(parent, name, create);
    if (element.isNull()) return false;
  }
  // A new element has no text yet and is filled; one with a text gets a sibling under the same
  // parent.
  if (create && !TextOf(element).isNull()) element = Append(parent, names.back());
  SetText(element, platform::ToQt(text));
  return true;
}

bool CDefFile::SetValueAt(std::string_view section, std::string_view key, std::string_view text, int index) {
  if (index < 0) return SetValue(section, key, text, true);
  const std::vector<QDomElement> found = Select(PathOf(section, key));
  if (static_cast<std::size_t>(index) >= found.size()) return false;
  SetText(found[static_cast<std::size_t>(index)], platform::ToQt(text));
  return true;
}

void CDefFile::SetValueList(std::string_view section, std::string_view key, const std::vector<std::string>& texts) {
  // Collected before the first change, so the handles stay right while elements come and go. With
  // three old elements and one text, the first is rewritten and the other two are removed.
  const std::vector<QDomElement> old = Select(PathOf(section, key));
  for (std::size_t i = 0; i < std::max(old.size(), texts.size()); ++i) {
    if (i >= old.size()) {
      SetValue(section, key, texts[i], true);
    } else if (i < texts.size()) {
      SetText(old[i], platform::ToQt(texts[i]));
    } else {
      old[i].parentNode().removeChild(old[i]);
    }
  }
}

void CDefFile::RemoveEmptyElements() { HasContent(document_.documentElement()); }

bool CDefFile::SaveIndented(const std::filesystem::path& path) const {
  // The constructor dropped the declaration that was read, so it is written anew here, with the
  // encoding that the bytes have.
  const std::string bytes = "<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\n" + Encoded(document_.toString(2));
  platform::FileWriter writer(path);
  // The order counts: a document that failed to load is not written, and Commit follows only a
  // successful Write.
  if (IsLoaded() && writer.Write(bytes.data(), bytes.size()) && writer.Commit()) return true;
  const int reason = errno;
  platform::Ask(0,
                platform::Format("設定ファイルの書き込みに失敗しました。\nError: %08X: %s\n"_sj,
                                 static_cast<unsigned>(reason), std::strerror(reason)),
                "エラー"_sj, platform::Icon::Error);
  return false;
}
