/*
 * Writes the elements of a drawing database as lines and reads such lines back, with one table,
 * kKinds, for both ways: its fields give the order of the words, the place of a value in the
 * record and the value that isn't written. TextOf has AddLines walk each element and its members.
 * ReadElements splits a line into words, ReadLine fills a Line over the usual values, and Append
 * hands it to the database, then sets what needs the new node. A figure must be read before the
 * symbols that name it, as Append looks it up at once.
 */
#include "tools/element_text/element_text.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <numbers>
#include <optional>
#include <stdexcept>

#include "lib/curves/angles.h"
#include "platform/text.h"
#include "tools/element_text/element_data.h"

namespace element_text {

namespace {

using Record = PX_ELEMENT_RECORD;

// How a field lies in the record and looks in the text. kDegrees is a double in radians there and
// degrees here; kByte and kWord are unsigned, kLong is signed. kFace, kCharacters and kFigureGroup
// aren't numbers and must be handled before GetNumber or PutNumber is called.
enum class As : std::uint8_t { kPoint, kReal, kDegrees, kByte, kWord, kLong, kFace, kCharacters, kFigureGroup };

struct Field {
  const char* name;  // of an attribute; the geometry goes by its order
  As as;
  std::size_t at = 0;
  // In the unit of the text, not of the record, because PutNumber converts it like a number that
  // was read.
  double usual = 0;
};
using Fields = std::vector<Field>;

constexpr const char* kUsualFace = "ＭＳ ゴシック"_sj;
constexpr int kTags[] = {8, 210, 212, 213, 214};

// ---- the kinds of elements ----

struct Kind {
  const char* name;
  PX_TYPE type;
  bool isArea;  // a group that is filled
  Fields geometry;
  Fields attributes;
};

Fields operator+(Fields a, const Fields& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}

#define AT(member) offsetof(Record, member)
Field Point(std::size_t at) { return {"", As::kPoint, at}; }
Field Real(std::size_t at) { return {"", As::kReal, at}; }
Field Degrees(std::size_t at) { return {"", As::kDegrees, at}; }

const Fields kPlace = {
    {"layer", As::kWord, AT(layer)}, {"page", As::kLong, AT(page)}, {"space", As::kByte, AT(paperSpace)}};
const Fields kColour = {{"colour", As::kWord, AT(colour), 4}};
const Fields kLook = kColour + Fields{{"type", As::kByte, AT(lineType)}, {"width", As::kByte, AT(lineWidth)}};
const Fields kEnds = {{"startmark", As::kByte, AT(startMark)},
                      {"endmark", As::kByte, AT(endMark)},
                      {"startsize", As::kReal, AT(startMarkSize), 1},
                      {"endsize", As::kReal, AT(endMarkSize), 1}};

// The geometry is matched by position: in `circle 50,50 12.5` the first word goes to the centre,
// the second to the radius. A symbol doesn't use kLook because its usual colour, type and width
// differ (0xFFFF and 255, not 4 and 0). The lists above must stay above, since objects in one
// source file are initialised in the order they stand.
const Kind kKinds[] = {
    {"line", PX_TYPE_LINE, false, {Point(AT(line.start)), Point(AT(line.end))}, kLook + kEnds},
    {"point",
     PX_TYPE_POINT,
     false,
     {Point(AT(point.position))},
     kColour + Fields{{"marker", As::kByte, AT(point.marker)},
                      {"angle", As::kDegrees, AT(point.angle)},
                      {"size", As::kReal, AT(point.size)}}},
    {"circle", PX_TYPE_CIRCLE, false, {Point(AT(circle.centre)), Real(AT(circle.radius))}, kLook},
    {"arc",
     PX_TYPE_ARC,
     false,
     {Point(AT(arc.centre)), Real(AT(arc.radius)), Degrees(AT(arc.startAngle)), Degrees(AT(arc.endAngle))},
     kLook + kEnds + Fields{{"reversed", As::kWord, AT(arc.reversed)}}},
    {"ellipse",
     PX_TYPE_ELLIPSE,
     false,
     {Point(AT(ellipse.centre)), Point(AT(ellipse.majorEnd)), Real(AT(ellipse.ratio))},
     kLook},
    {"earc",
     PX_TYPE_ELLIPTIC_ARC,
     false,
     {Point(AT(ellipse.centre)), Point(AT(ellipse.majorEnd)), Real(AT(ellipse.ratio)), Degrees(AT(ellipse.startAngle)),
      Degrees(AT(ellipse.endAngle))},
     kLook + kEnds + Fields{{"reversed", As::kWord, AT(ellipse.reversed)}}},
    {"text",
     PX_TYPE_TEXT,
     false,
     {Point(AT(text.position)), Real(AT(text.height)), {"", As::kCharacters}},
     kColour + Fields{{"angle", As::kDegrees, AT(text.angle)},
                      {"align", As::kByte, AT(text.alignment), 3},
                      {"ratio", As::kReal, AT(text.widthRatio), 1},
                      {"pitch", As::kReal, AT(text.pitch)},
                      {"slant", As::kReal, AT(text.slant)},
                      {"offsetx", As::kReal, AT(text.offsetX)},
                      {"offsety", As::kReal, AT(text.offsetY)},
                      {"style", As::kByte, AT(text.style)},
                      {"font", As::kFace, AT(text.font)}}},
    {"symbol",
     PX_TYPE_SYMBOL,
     false,
     {Point(AT(symbol.position)), Real(AT(symbol.scale)), Degrees(AT(symbol.angle)), {"", As::kFigureGroup}},
     {{"colour", As::kWord, AT(colour), 0xFFFF},
      {"type", As::kByte, AT(lineType), 255},
      {"width", As::kByte, AT(lineWidth), 255}}},
    {"figure", PX_TYPE_FIGURE_GROUP, false, {{"", As::kFigureGroup}}, {}},
    {"group", PX_TYPE_GROUP, false, {}, {}},
    {"fill", PX_TYPE_GROUP, true, {}, {}},
    {"group2", PX_TYPE_GROUP2, false, {}, {{"form", As::kWord, AT(line.start)}}},
    {"drawgroup", PX_TYPE_DRAW_GROUP, false, {}, {}},
    {"image",
     PX_TYPE_IMAGE,
     false,
     {Point(AT(image.corner)), Point(AT(image.oppositeCorner))},
     {{"columns", As::kLong, AT(image.pixelWidth)},
      {"rows", As::kLong, AT(image.pixelHeight)},
      {"angle", As::kDegrees, AT(image.angle)}}},
    {"raster",  // its size is the one on paper
     PX_TYPE_RASTER,
     false,
     {Point(AT(raster.centre)), Real(AT(raster.width)), Real(AT(raster.height))},
     {{"angle", As::kDegrees, AT(raster.angle)},
      {"scalex", As::kReal, AT(raster.scaleX), 1},
      {"scaley", As::kReal, AT(raster.scaleY), 1}}},
    {"viewport",
     PX_TYPE_VIEWPORT,
     false,
     {Point(AT(viewport.start)), Point(AT(viewport.end))},
     kLook + Fields{{"scale", As::kReal, AT(viewport.scale), 1},
                    {"angle", As::kDegrees, AT(viewport.angle)},
                    {"reference", As::kPoint, AT(viewport.reference)}}},
};

// Every kind has the place and the mode in front of its own attributes. A fill without `mode` gets
// 100 as its subType, and one with 102 shows `mode=102`.
Fields AttributesOf(const Kind& kind) {
  return kPlace + Fields{{"mode", As::kWord, AT(subType), kind.isArea ? 100.0 : 0.0}} + kind.attributes;
}
#undef AT

// A group counts as filled by its subType, 100 to 103, whatever word it was read from: `group
// mode=101` comes back as `fill mode=101`. Null for a type that isn't in the table.
const Kind* KindOf(const PX_ELEMENT& element) {
  const bool isArea = element.type == PX_TYPE_GROUP && element.subType >= 100 && element.subType <= 103;
  const auto* kind = std::find_if(std::begin(kKinds), std::end(kKinds),
                                  [&](const Kind& k) { return k.type == element.type && k.isArea == isArea; });
  return kind != std::end(kKinds) ? kind : nullptr;
}

// ---- the fields of a record ----

template <class Value>
double Get(const PX_ELEMENT& element, std::size_t at) {
  Value value;
  // Copying bytes works at any offset, whatever the member there is declared as. A double holds
  // each of the integer types used here exactly.
  std::memcpy(&value, reinterpret_cast<const char*>(&element) + at, sizeof value);
  return static_cast<double>(value);
}

template <class Value>
void Put(PX_ELEMENT& element, std::size_t at, double number) {
  // The number must survive the way into Value and back: 2.5 for a byte comes back as 2 and
  // throws. NaN throws even for a double, as it never equals itself.
  if (static_cast<double>(static_cast<Value>(number)) != number) throw std::runtime_error("a number is out of range");
  const Value value = static_cast<Value>(number);
  std::memcpy(reinterpret_cast<char*>(&element) + at, &value, sizeof value);
}

using geometry::kDegree;

double GetNumber(const PX_ELEMENT& element, const Field& field) {
  switch (field.as) {
    case As::kByte: return Get<std::uint8_t>(element, field.at);
    case As::kWord: return Get<std::uint16_t>(element, field.at);
    case As::kLong: return Get<std::int32_t>(element, field.at);
    case As::kDegrees: return Get<double>(element, field.at) / kDegree;
    default: return Get<double>(element, field.at);
  }
}

void PutNumber(PX_ELEMENT& element, const Field& field, double value) {
  switch (field.as) {
    case As::kByte: return Put<std::uint8_t>(element, field.at, value);
    case As::kWord: return Put<std::uint16_t>(element, field.at, value);
    case As::kLong: return Put<std::int32_t>(element, field.at, value);
    case As::kDegrees: return Put<double>(element, field.at, value * kDegree);
    default: return Put<double>(element, field.at, value);
  }
}

// ---- figure groups go by their tag text, or by their number ----

std::string NameOf(const PX_NODE* head, const PX_DB& db) {
  char name[256];
  // The tag text when there is one, in quotes. Otherwise the place among the figure groups,
  // counted from 1: the third is `3`. A head that isn't in the list gives `?`.
  if (PXioGetTagString(head, name) != 0 && name[0] != '\0') return Quoted(platform::ToUtf8(name));
  int number = 1;
  PX_NODE* node = PXioReadFgroupElement(nullptr, 0, nullptr, &db);
  for (; node != nullptr && node != head; node = PXioReadFgroupElement(node, 1, nullptr, &db)) ++number;
  return node != nullptr ? std::to_string(number) : "?";
}

PX_NODE* FigureGroupNamed(std::string_view name, const PX_DB& db) {
  PX_NODE* node = PXioReadFgroupElement(nullptr, 0, nullptr, &db);
  // Both sides lose their quotes, so `3` and `"3"` are the same name. The first match wins.
  while (node != nullptr && Unquoted(NameOf(node, db)) != Unquoted(name)) {
    node = PXioReadFgroupElement(node, 1, nullptr, &db);
  }
  if (node == nullptr) throw std::runtime_error("there is no figure " + std::string(name));
  return node;
}

// ---- writing ----

std::string PointText(const PX_ELEMENT& element, std::size_t at) {
  // The level is left out when it is 0, as reading leaves it 0 too: 50,5,0 shows as `50,5`, but
  // 50,5,2 in full.
  const double level = Get<double>(element, at + offsetof(DPOINT, z));
  return NumberText(Get<double>(element, at)) + "," + NumberText(Get<double>(element, at + offsetof(DPOINT, y))) +
         (level != 0 ? "," + NumberText(level) : "");
}

std::string GeometryText(const PX_ELEMENT& element, const PX_NODE* node, const Field& field, const PX_DB& db) {
  switch (field.as) {
    case As::kPoint: return PointText(element, field.at);
    case As::kCharacters: return Quoted(platform::ToUtf8(element.characters != nullptr ? element.characters : ""));
    case As::kFigureGroup:
      // A figure is its own head; a symbol has to be asked for the head that it refers to.
      return NameOf(element.type == PX_TYPE_FIGURE_GROUP ? node : PXioGetFgroupHeaderIdx(node, &db), db);
    default: return NumberText(GetNumber(element, field));
  }
}

std::string AttributeText(const PX_ELEMENT& element, const Field& field) {
  if (field.as == As::kFace) {
    const std::string_view face = platform::FieldText(element.text.font);
    return face == kUsualFace ? "" : std::string(" font=") + Quoted(platform::ToUtf8(face));
  }
  const bool isPoint = field.as == As::kPoint;
  const std::string value = isPoint ? PointText(element, field.at) : NumberText(GetNumber(element, field));
  // The texts are compared, not the numbers, so a difference beyond six decimals counts as none: a
  // startsize of 1.0000001 shows as 1 and is left out, since 1 is usual.
  return value == (isPoint ? "0,0" : NumberText(field.usual)) ? "" : std::string(" ") + field.name + "=" + value;
}

// Adds the line of one element, then its members, each a level deeper. The two blanks for each
// level are what ReadElements divides by to find the depth.
void AddLines(PX_NODE* node, const PX_DB& db, int depth, std::string& text) {
  PX_ELEMENT element{};
  PXioReadElement(node, 0, &element, &db);
  text.append(static_cast<std::size_t>(depth) * 2, ' ');
  if (const Kind* kind = KindOf(element)) {
    text += kind->name;
    for (const Field& field : kind->geometry) text += " " + GeometryText(element, node, field, db);
    for (const Field& field : AttributesOf(*kind)) text += AttributeText(element, field);
  } else {
    text += "unknown type=" + std::to_string(element.type);
  }
  for (const int tag : kTags) {
    if (const int value = PXioGetTag(node, tag); value != 0) text += platform::Format(" tag%d=%d", tag, value);
  }
  char note[256];
  // The tag text of a figure group is its name and already stands in the geometry.
  if (element.type != PX_TYPE_FIGURE_GROUP && PXioGetTagString(node, note) != 0) {
    text += " note=" + Quoted(platform::ToUtf8(note));
  }
  if (Data data; PXioGet256UserData(node, data.data()) != 0) text += " data=" + Quoted(TextOfData(data));
  text += "\n";
  PX_NODE* member = PXioReadNextMember2(node, nullptr, nullptr, &db);
  for (; member != nullptr; member = PXioReadNextMember2(node, member, nullptr, &db)) {
    AddLines(member, db, depth + 1, text);
  }
}

// ---- reading ----

struct Line {
  PX_ELEMENT element{};
  std::string characters;
  std::string figureGroup;
  std::vector<std::pair<int, int>> tags;
  std::string note;
  std::optional<Data> data;
};

void ReadGeometry(std::string_view word, const Field& field, Line& line) {
  if (field.as == As::kPoint) {
    std::size_t at = field.at;
    const std::size_t level = at + offsetof(DPOINT, z);
    // Takes the numbers one by one into x, y and z, which must lie next to each other in DPOINT.
    // After `50,5` at has reached level, which is enough, and z keeps its 0; after `50` it is
    // still one double short of it, which throws.
    for (std::string_view rest = word; !rest.empty() && at <= level; at += sizeof(double)) {
      const std::size_t comma = std::min(rest.find(','), rest.size());
      Put<double>(line.element, at, ReadNumber(rest.substr(0, comma)));
      rest.remove_prefix(std::min(comma + 1, rest.size()));
    }
    if (at < level) throw std::runtime_error("\"" + std::string(word) + "\" is no point");
  } else if (field.as == As::kCharacters) {
    line.characters = platform::FromUtf8(Unquoted(word));
  } else if (field.as == As::kFigureGroup) {
    line.figureGroup = word;
  } else {
    PutNumber(line.element, field, ReadNumber(word));
  }
}

void ReadAttribute(std::string_view name, std::string_view value, const Kind& kind, Line& line) {
  for (const Field& field : AttributesOf(kind)) {
    if (name != field.name) continue;
    if (field.as == As::kPoint) return ReadGeometry(value, field, line);
    if (field.as != As::kFace) return PutNumber(line.element, field, ReadNumber(value));
    platform::CopyText(line.element.text.font, platform::FromUtf8(Unquoted(value)));
    return;
  }
  if (name == "note") {
    line.note = platform::FromUtf8(Unquoted(value));
    return;
  }
  if (name == "data") {
    line.data = DataOfText(Unquoted(value));
    return;
  }
  for (const int tag : kTags) {
    if (name != "tag" + std::to_string(tag)) continue;
    line.tags.emplace_back(tag, static_cast<int>(ReadNumber(value)));
    return;
  }
  throw std::runtime_error(std::string(kind.name) + " has no " + std::string(name));
}

// Expects at least one word. The usual values go in first, then the geometry, then the attributes,
// so that a named attribute replaces the usual value and a repeated field keeps the last.
Line ReadLine(const std::vector<std::string>& words) {
  const auto* kind =
      std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& k) { return k.name == words[0]; });
  if (kind == std::end(kKinds)) throw std::runtime_error("\"" + words[0] + "\" is no element");
  Line line;
  line.element.type = kind->type;
  for (const Field& field : AttributesOf(*kind)) {
    if (field.as == As::kFace) {
      platform::CopyText(line.element.text.font, kUsualFace);
    } else {
      // For a point this sets only x; y and the level are 0 from the start, as the usual point is
      // 0,0.
      PutNumber(line.element, field, field.usual);
    }
  }
  const std::size_t attributes = 1 + kind->geometry.size();
  if (words.size() < attributes) throw std::runtime_error(words[0] + " needs more values");
  for (std::size_t i = 1; i < attributes; ++i) ReadGeometry(words[i], kind->geometry[i - 1], line);
  for (std::size_t i = attributes; i < words.size(); ++i) {
    // Only the first equals sign divides, so a value may have more of them, as in `note="a=b"`.
    const std::size_t equals = words[i].find('=');
    if (equals == std::string::npos) throw std::runtime_error("\"" + words[i] + "\" is too much");
    const std::string_view word = words[i];
    ReadAttribute(word.substr(0, equals), word.substr(equals + 1), *kind, line);
  }
  if (kind->type == PX_TYPE_SYMBOL) line.element.symbol.scale2 = line.element.symbol.scale;
  // Both follow from the angle, in radians here, and so have to wait until the attributes are
  // read.
  if (kind->type == PX_TYPE_RASTER) {
    line.element.raster.sine = std::sin(line.element.raster.angle);
    line.element.raster.cosine = std::cos(line.element.raster.angle);
  }
  return line;
}

PX_NODE* AppendSymbol(const PX_ELEMENT& symbol, PX_NODE* figureGroup, PX_NODE* group, PX_DB& db) {
  // Outside a group one call makes the symbol with its figure; inside, it is appended as a member
  // first and then tied to the figure. Null when the tie fails, which Append turns into an
  // exception.
  if (group == nullptr) return PXioAppendFgroup(figureGroup, &symbol, &db);
  PX_NODE* node = PXioAppendMemberElement(group, &symbol, &db);
  return PXioSetFgroupHeader(node, figureGroup) != 0 ? node : nullptr;
}

PX_NODE* Append(Line& line, PX_NODE* group, PX_DB& db) {
  // Set here and not in ReadLine, because the buffer of a short string moves along when a Line is
  // moved. The pointer holds only as long as the Line does.
  line.element.characters = line.characters.c_str();
  PX_NODE* node = nullptr;
  if (line.element.type == PX_TYPE_SYMBOL) {
    node = AppendSymbol(line.element, FigureGroupNamed(line.figureGroup, db), group, db);
  } else if (line.element.type == PX_TYPE_FIGURE_GROUP && group == nullptr) {
    node = PXioCreateFgroupHead(&line.element, &db);
    // Even a number becomes the tag text: `figure 3` gets the name "3", so a later symbol needn't
    // rely on its place in the list.
    PXioSetTagString(node, platform::FromUtf8(Unquoted(line.figureGroup)).c_str());
  } else {
    node =
        group != nullptr ? PXioAppendMemberElement(group, &line.element, &db) : PXioAppendElement(&line.element, &db);
  }
  if (node == nullptr) throw std::runtime_error("the element can't stand here");
  for (const auto& [tag, value] : line.tags) PXioSetTag(node, tag, value);
  if (!line.note.empty()) PXioSetTagString(node, line.note.c_str());
  if (line.data) PXioSet256UserData(node, line.data->data());
  return node;
}

}  // namespace

std::string TextOf(const PX_DB& db) {
  std::string text;
  // Both walk with the same arguments: null and 0 for the first, the last node and 1 for the next.
  // Figure groups lead so that reading meets a figure before its symbols.
  for (const auto read : {PXioReadFgroupElement, PXioReadElement}) {
    for (PX_NODE* node = read(nullptr, 0, nullptr, &db); node != nullptr; node = read(node, 1, nullptr, &db)) {
      AddLines(node, db, 0, text);
    }
  }
  return text;
}

bool ReadElements(std::string_view text, PX_DB& db, std::string& error) {
  std::vector<PX_NODE*> groups;  // the last element at each depth
  for (int number = 1; !text.empty(); ++number) {
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    const std::vector<std::string> words = WordsOf(line);
    if (words.empty() || words[0].starts_with('#')) continue;
    try {
      const std::size_t depth = line.find_first_not_of(' ') / 2;
      // At most one level deeper than the element before: with a group at depth 0, groups has one
      // entry, so depth 1 is allowed and depth 2 is not.
      if (depth > groups.size()) throw std::runtime_error("it stands too far in");
      // Drops the elements at this depth and below, which leaves the parent at the end. For a
      // circle under a group only the group remains; the circle is then pushed, to be the parent
      // of a line at depth 2.
      groups.resize(depth);
      Line element = ReadLine(words);
      groups.push_back(Append(element, depth > 0 ? groups.back() : nullptr, db));
    } catch (const std::runtime_error& wrong) {
      error = "line " + std::to_string(number) + ": " + wrong.what();
      return false;
    }
  }
  return true;
}

}  // namespace element_text
