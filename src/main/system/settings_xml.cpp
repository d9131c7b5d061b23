/*
 * Converts settings objects to the text of their XML files and back, merges them, and reads or
 * sets one value by its path. All of it walks the objects with VisitMembers, which is made from
 * the list in settings_members.inc, so a member added there with MEMBER takes part in each of
 * these. The walks choose their branch by type at compile time: plain values end them, arrays and
 * lists go by item, classes by member. Reading and setting share FromText, so both refuse the same
 * texts.
 */
#include "main/system/settings_xml.h"

#include <charconv>
#include <typeindex>

#include "main/system/xml_reader.h"

namespace {

// ---- what settings are made of ----

template <class T>
constexpr bool kIsValue = std::is_arithmetic_v<T> || std::is_same_v<T, std::string>;
template <class T>
constexpr bool kIsArray = false;
template <class T, std::size_t N>
constexpr bool kIsArray<std::array<T, N>> = true;
template <class T>
constexpr bool kIsList = false;
template <class T>
constexpr bool kIsList<std::vector<T>> = true;

// VisitMembers(settings, visit) calls visit("Version", &ConfigData::Version) and so on, in the order of the file.
// clang-format off
#define SETTINGS(name) template <class Visit> void VisitMembers(const name&, const Visit& visit) { using Owner = name;
// The list that settings.h makes the structs from is expanded again here. `visit` gets pointers to
// members, so one visitor can be applied to several objects, as MergeValue does.
#define MEMBER(type, name, ...) visit(#name, &Owner::name);
// Such members exist in memory but are not written, read, merged or found by a path.
#define UNSAVED(type, name, value)
#define END_SETTINGS }
// clang-format on
#include "main/system/settings_members.inc"

std::string ToText(const std::string& text) { return text; }
// 17 digits bring a double back exactly as it was.
std::string ToText(double number) { return platform::Format("%.17g", number); }
template <std::integral T>
std::string ToText(T number) {
  return std::to_string(number);
}

bool FromText(std::string_view text, std::string& value) {
  value = text;
  return true;
}

template <class T>
bool FromText(std::string_view text, T& value) {
  text = platform::Trimmed(text);
  // from_chars takes no leading plus sign.
  if (text.starts_with('+')) text.remove_prefix(1);
  T number{};
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  // The text must be a number to its end and fit the type: "12mm" is refused, and so is "3.0" for
  // an integer. `value` keeps what it had.
  if (error != std::errc() || stop != end) return false;
  if constexpr (std::is_floating_point_v<T>) {
    // from_chars also takes "inf" and "nan".
    if (!std::isfinite(number)) return false;
  }
  value = number;
  return true;
}

// ---- writing ----

constexpr std::string_view kHead =
    "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\" ?>\r\n"
    "<!DOCTYPE boost_serialization>\r\n"
    "<boost_serialization signature=\"serialization::archive\" version=\"5\">\r\n";
constexpr std::string_view kDocument = "boost_serialization";
constexpr std::u16string_view kSignature = u"serialization::archive";

class Writer {
 public:
  template <class T>
  void Add(const std::string& name, const T& value, std::size_t depth) {
    if (depth > 0) StartLine(depth);
    text.append("<").append(name).append(ClassOf<T>()).append(">");
    if constexpr (kIsValue<T>) {
      AddText(platform::ToUtf8(ToText(value)));
    } else {
      AddContent(value, depth + 1);
      StartLine(depth);
    }
    text.append("</").append(name).append(">");
  }

  std::string text{kHead};

 private:
  void StartLine(std::size_t depth) { text.append("\r\n").append(depth, '\t'); }

  // The first element of a class numbers it and tells its version; the others refer to that without a word.
  template <class T>
  std::string ClassOf() {
    if constexpr (kIsValue<T> || kIsArray<T> || std::is_same_v<T, std::vector<std::int32_t>>) return {};
    // Numbers go by first use, from 0. The outer class is asked about before its content is
    // written, so it gets the lower number.
    if (std::ranges::find(classes_, typeid(T)) != classes_.end()) return {};
    classes_.emplace_back(typeid(T));
    return platform::Format(" class_id=\"%zu\" tracking_level=\"0\" version=\"0\"", classes_.size() - 1);
  }

  template <class T>
  void AddContent(const T& value, std::size_t depth) {
    if constexpr (kIsArray<T> || kIsList<T>) {
      Add("count", static_cast<std::uint32_t>(value.size()), depth);
      if constexpr (kIsList<T>) Add("item_version", 0, depth);
      for (const auto& item : value) Add("item", item, depth);
    } else {
      VisitMembers(value, [&](const char* name, auto member) { Add(name, value.*member, depth); });
    }
  }

  void AddText(std::string_view utf8) {
    for (const char c : utf8) {
      switch (c) {
        case '<': text += "&lt;"; break;
        case '>': text += "&gt;"; break;
        case '&': text += "&amp;"; break;
        case '"': text += "&quot;"; break;
        case '\'': text += "&apos;"; break;
        case '\r': text += "&#13;"; break;  // a bare one is read as a line feed
        default:
          // XML knows no other control characters; one of them would make the whole file unreadable.
          if (static_cast<std::uint8_t>(c) >= ' ' || c == '\t' || c == '\n') text += c;
      }
    }
  }

  std::vector<std::type_index> classes_;
};

// ---- reading ----

template <class T>
void ReadElement(QXmlStreamReader& xml, T& value) {
  if constexpr (kIsValue<T>) {
    // A text that does not fit leaves the member's value as it was, and the reading goes on.
    FromText(platform::FromQt(xml.readElementText(QXmlStreamReader::SkipChildElements)), value);
  } else if constexpr (kIsArray<T> || kIsList<T>) {
    std::size_t index = 0;
    // A list from the file replaces the old one. An array keeps its size: items beyond it are
    // skipped, and entries without an item keep their values.
    if constexpr (kIsList<T>) value.clear();
    while (xml.readNextStartElement()) {
      if constexpr (kIsList<T>) {
        // The list grows by an entry for each item. "count" and "item_version" are not used and
        // get skipped below.
        if (xml.name() == u"item") value.emplace_back();
      }
      if (xml.name() == u"item" && index < value.size()) {
        ReadElement(xml, value[index++]);
      } else {
        xml.skipCurrentElement();
      }
    }
  } else {
    while (xml.readNextStartElement()) {
      bool known = false;
      VisitMembers(value, [&](const char* name, auto member) {
        if (known || xml.name() != QLatin1String(name)) return;
        known = true;
        ReadElement(xml, value.*member);
      });
      if (!known) xml.skipCurrentElement();
    }
  }
}

// ---- merging, and values by name ----

template <class T>
void MergeValue(T& users, const T& before, const T& installed) {
  if constexpr (kIsValue<T> || kIsArray<T> || kIsList<T>) {
    // Arrays and lists count as one value: if {1, 2} became {1, 3}, the user's {7, 2} becomes {1,
    // 3}.
    if (installed != before) users = installed;
  } else {
    VisitMembers(users,
                 [&](const char*, auto member) { MergeValue(users.*member, before.*member, installed.*member); });
  }
}

// Calls `act` with the value at the path. Of a list it is the first entry.
template <class T, class Act>
bool ActOn(T& value, std::string_view path, const Act& act) {
  using Type = std::remove_const_t<T>;
  if constexpr (kIsValue<Type>) {
    // The path must end exactly at a value; one that ends at a class or goes on past a value finds
    // nothing.
    return path.empty() && act(value);
  } else {
    // "Menu/AppPanelType" gives "Menu" and "AppPanelType". Without a slash the name is the whole
    // path, and the limit keeps substr from starting past the end, which would throw.
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view name = path.substr(0, end);
    const std::string_view rest = path.substr(std::min(end + 1, path.size()));
    bool done = false;
    if constexpr (kIsArray<Type> || kIsList<Type>) {
      done = name == "item" && !value.empty() && ActOn(value.front(), rest, act);
    } else {
      VisitMembers(value, [&](const char* known, auto member) {
        if (name == known) done = ActOn(value.*member, rest, act);
      });
    }
    return done;
  }
}

}  // namespace

template <class File>
std::string SettingsXml<File>::Write(const File& settings) {
  Writer writer;
  VisitMembers(settings, [&](const char* name, auto member) {
    writer.Add(name, settings.*member, 0);
    writer.text += "\r\n";
  });
  return writer.text.append("</").append(kDocument).append(">\r\n");
}

template <class File>
std::string SettingsXml<File>::Read(std::string_view text, File& settings) {
  QXmlStreamReader xml;
  AddDocument(xml, text);
  // The raised error keeps the loop below from running, so `settings` is untouched by a foreign
  // document.
  if (xml.readNextStartElement() && (xml.name() != QLatin1String(kDocument.data()) ||
                                     xml.attributes().value(QStringLiteral("signature")) != kSignature)) {
    xml.raiseError(QStringLiteral("<%1>").arg(xml.name()));
  }
  bool isKind = false;  // the other settings file looks the same but for its parts
  QString first;
  while (!xml.hasError() && xml.readNextStartElement()) {
    if (first.isEmpty()) first = xml.name().toString();
    bool known = false;
    VisitMembers(settings, [&](const char* name, auto member) {
      if (known || xml.name() != QLatin1String(name)) return;
      known = isKind = true;
      ReadElement(xml, settings.*member);
    });
    if (!known) xml.skipCurrentElement();
  }
  // There were parts but none was known, so the first one is named as the reason. A document
  // without parts passes and changes nothing.
  if (!xml.hasError() && !isKind && !first.isEmpty()) return platform::FromQt(QStringLiteral("<%1>").arg(first));
  return xml.hasError() ? platform::FromQt(xml.errorString()) : std::string();
}

template <class File>
void SettingsXml<File>::Merge(File& users, const File& before, const File& installed) {
  MergeValue(users, before, installed);
}

template <class File>
std::optional<std::string> SettingsXml<File>::Get(const File& settings, std::string_view path) {
  std::optional<std::string> text;
  ActOn(settings, path, [&](const auto& value) {
    text = ToText(value);
    return true;
  });
  return text;
}

template <class File>
bool SettingsXml<File>::Set(File& settings, std::string_view path, std::string_view text) {
  return ActOn(settings, path, [&](auto& value) { return FromText(text, value); });
}

// The member functions are defined in this file alone, so a further kind of settings file needs
// its line here and in the header.
template struct SettingsXml<ConfigDataXml>;
template struct SettingsXml<LocalSettingsXml>;
