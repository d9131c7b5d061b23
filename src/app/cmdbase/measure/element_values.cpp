/*
 * Gives an element's values as numbered, captioned texts and takes typed ones back. ValuesOf reads
 * the element and builds the list, counting members for groups and drawing most other values from
 * the table kFields. TakeValue searches the same table by type and id, so one entry settles how a
 * value is shown, checked and stored. TakeValue changes only the PX_ELEMENT passed to it, not the
 * drawing, whereas SetGroupName hands a group's name straight to the CAD library.
 */
#include "app/cmdbase/measure/element_values.h"

#include <charconv>
#include <cstring>
#include <numbers>

#include "lib/curves/angles.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/elements.h"
#include "platform/number_text.h"

namespace {

// The same number under which OwnName reads, so the two must change together.
constexpr int kNameData = 38;
constexpr int kFont = 1121;
constexpr int kCharacters = 1125;
using geometry::kDegree;

// ---- fields that hold a number ----

enum class As { kLength, kSize, kDegrees, kFlag, kForm };  // a size is more than 0

// One value of one element type. The id is unique only within its type: 1117 is the radius of a
// circle but the end point's X of a line. Either at gives the place in the record, or reckon
// computes the value and at is an unused 0.
struct Field {
  std::uint16_t type;
  int id;
  const char* caption;
  As as;
  std::size_t at;                                 // in the record
  double (*reckon)(const PX_ELEMENT&) = nullptr;  // or it only follows from others
};

double AngleFrom(DPOINT a, DPOINT b) { return geometry::NormalizeAngle(std::atan2(b.y - a.y, b.x - a.x)); }
double HalfAxis(const PX_ELEMENT& e) { return geometry::Distance(e.ellipse.centre, e.ellipse.majorEnd); }
// The record keeps the short axis as a share of the long one: 10 with a ratio of 0.5 gives 5.
double OtherHalfAxis(const PX_ELEMENT& e) { return HalfAxis(e) * e.ellipse.ratio; }
double Tilt(const PX_ELEMENT& e) { return AngleFrom(e.ellipse.centre, e.ellipse.majorEnd); }

// Offsets are taken in PX_ELEMENT_RECORD, but Get and Put add them to the address of a PX_ELEMENT,
// so the record must sit at its beginning.
#define AT(member) offsetof(PX_ELEMENT_RECORD, member)
// The kind given must fit the width of the member: a flag is read as one byte, a form as two, and
// the rest as a double. ValuesOf walks the table from top to bottom, so the order within a type is
// the order shown.
constexpr Field kFields[] = {
    {PX_TYPE_LINE, 1113, "始端倍率"_sj, As::kLength, AT(startMarkSize)},
    {PX_TYPE_LINE, 1114, "終端倍率"_sj, As::kLength, AT(endMarkSize)},
    {PX_TYPE_LINE, 1115, "始点-X"_sj, As::kLength, AT(line.start.x)},
    {PX_TYPE_LINE, 1116, "始点-Y"_sj, As::kLength, AT(line.start.y)},
    {PX_TYPE_LINE, 1117, "終点-X"_sj, As::kLength, AT(line.end.x)},
    {PX_TYPE_LINE, 1118, "終点-Y"_sj, As::kLength, AT(line.end.y)},
    {PX_TYPE_LINE, 1119, "線傾き角度"_sj, As::kDegrees, 0, [](auto& e) { return AngleFrom(e.line.start, e.line.end); }},
    {PX_TYPE_LINE, 1120, "線分長"_sj, As::kLength, 0,
     [](auto& e) { return geometry::Distance(e.line.start, e.line.end); }},

    {PX_TYPE_CIRCLE, 1115, "中心-X"_sj, As::kLength, AT(circle.centre.x)},
    {PX_TYPE_CIRCLE, 1116, "中心-Y"_sj, As::kLength, AT(circle.centre.y)},
    {PX_TYPE_CIRCLE, 1117, "半径"_sj, As::kSize, AT(circle.radius)},

    {PX_TYPE_ARC, 1113, "始端倍率"_sj, As::kLength, AT(startMarkSize)},
    {PX_TYPE_ARC, 1114, "終端倍率"_sj, As::kLength, AT(endMarkSize)},
    {PX_TYPE_ARC, 1115, "中心-X"_sj, As::kLength, AT(arc.centre.x)},
    {PX_TYPE_ARC, 1116, "中心-Y"_sj, As::kLength, AT(arc.centre.y)},
    {PX_TYPE_ARC, 1117, "半径"_sj, As::kSize, AT(arc.radius)},
    {PX_TYPE_ARC, 1118, "始角"_sj, As::kDegrees, AT(arc.startAngle)},
    {PX_TYPE_ARC, 1119, "終角"_sj, As::kDegrees, AT(arc.endAngle)},
    {PX_TYPE_ARC, 1120, "向きフラグ"_sj, As::kFlag, AT(arc.lineTypeFromEnd)},

    {PX_TYPE_ELLIPSE, 1115, "中心-X"_sj, As::kLength, AT(ellipse.centre.x)},
    {PX_TYPE_ELLIPSE, 1116, "中心-Y"_sj, As::kLength, AT(ellipse.centre.y)},
    {PX_TYPE_ELLIPSE, 1117, "長軸"_sj, As::kLength, 0, HalfAxis},
    {PX_TYPE_ELLIPSE, 1118, "短軸"_sj, As::kLength, 0, OtherHalfAxis},
    {PX_TYPE_ELLIPSE, 1119, "傾き"_sj, As::kDegrees, 0, Tilt},

    {PX_TYPE_ELLIPTIC_ARC, 1113, "始端倍率"_sj, As::kLength, AT(startMarkSize)},
    {PX_TYPE_ELLIPTIC_ARC, 1114, "終端倍率"_sj, As::kLength, AT(endMarkSize)},
    {PX_TYPE_ELLIPTIC_ARC, 1115, "中心-X"_sj, As::kLength, AT(ellipse.centre.x)},
    {PX_TYPE_ELLIPTIC_ARC, 1116, "中心-Y"_sj, As::kLength, AT(ellipse.centre.y)},
    {PX_TYPE_ELLIPTIC_ARC, 1117, "長軸"_sj, As::kLength, 0, HalfAxis},
    {PX_TYPE_ELLIPTIC_ARC, 1118, "短軸"_sj, As::kLength, 0, OtherHalfAxis},
    {PX_TYPE_ELLIPTIC_ARC, 1119, "傾き"_sj, As::kDegrees, 0, Tilt},
    {PX_TYPE_ELLIPTIC_ARC, 1120, "始角"_sj, As::kDegrees, 0,
     [](auto& e) { return geometry::NormalizeAngle(e.ellipse.startAngle - Tilt(e)); }},
    {PX_TYPE_ELLIPTIC_ARC, 1121, "終角"_sj, As::kDegrees, 0,
     [](auto& e) { return geometry::NormalizeAngle(e.ellipse.endAngle - Tilt(e)); }},
    {PX_TYPE_ELLIPTIC_ARC, 1122, "中心角"_sj, As::kDegrees, 0,
     [](auto& e) { return geometry::NormalizeAngle(e.ellipse.endAngle - e.ellipse.startAngle); }},
    {PX_TYPE_ELLIPTIC_ARC, 1123, "向きフラグ"_sj, As::kFlag, AT(ellipse.lineTypeFromEnd)},

    {PX_TYPE_POINT, 1115, "X座標"_sj, As::kLength, AT(point.position.x)},
    {PX_TYPE_POINT, 1116, "Y座標"_sj, As::kLength, AT(point.position.y)},
    {PX_TYPE_POINT, 1117, "回転角"_sj, As::kDegrees, AT(point.angle)},
    {PX_TYPE_POINT, 1118, "尺度"_sj, As::kLength, AT(point.size)},

    {PX_TYPE_TEXT, 1113, "基点－x"_sj, As::kLength, AT(text.position.x)},
    {PX_TYPE_TEXT, 1114, "基点－y"_sj, As::kLength, AT(text.position.y)},
    {PX_TYPE_TEXT, 1115, "文字高さ"_sj, As::kSize, AT(text.height)},
    {PX_TYPE_TEXT, 1116, "文字間隔"_sj, As::kLength, AT(text.pitch)},
    {PX_TYPE_TEXT, 1117, "文字縦横比"_sj, As::kSize, AT(text.widthRatio)},
    {PX_TYPE_TEXT, 1119, "スラント角度"_sj, As::kDegrees, AT(text.slant)},
    {PX_TYPE_TEXT, 1120, "文字列傾角"_sj, As::kDegrees, AT(text.angle)},

    {PX_TYPE_GROUP2, 1120, "種別"_sj, As::kForm, AT(line.start)},

    {PX_TYPE_SYMBOL, 1115, "倍率－x"_sj, As::kLength, 0, [](auto& e) { return e.symbol.scale; }},
    {PX_TYPE_SYMBOL, 1116, "倍率－y"_sj, As::kLength, 0, [](auto& e) { return e.symbol.scale2; }},
    {PX_TYPE_SYMBOL, 1117, "傾き"_sj, As::kDegrees, 0, [](auto& e) { return e.symbol.angle; }},
    {PX_TYPE_SYMBOL, 1118, "配置点－x"_sj, As::kLength, 0, [](auto& e) { return e.symbol.position.x; }},
    {PX_TYPE_SYMBOL, 1119, "配置点－y"_sj, As::kLength, 0, [](auto& e) { return e.symbol.position.y; }},
};
#undef AT

template <class Value>
Value Get(const PX_ELEMENT& element, std::size_t at) {
  Value value;
  std::memcpy(&value, reinterpret_cast<const char*>(&element) + at, sizeof value);
  return value;
}

template <class Value>
bool Put(PX_ELEMENT& element, std::size_t at, Value value) {
  std::memcpy(reinterpret_cast<char*>(&element) + at, &value, sizeof value);
  return true;
}

std::string TextOf(double value) {
  char text[64];
  KoMakeStrByDouble(text, value);
  return text;
}

// Keeps the number in front of the name: 3 gives "3 半径寸法", and an unknown 9 gives just "9".
// WholeNumberIn reads back only that first word, so the text can be handed back as shown.
std::string FormText(int form) {
  constexpr const char* kForms[] = {"直線寸法"_sj, "角度寸法"_sj,   "半径寸法"_sj,
                                    "直径寸法"_sj, "引き出し線"_sj, "バルーン"_sj};
  const bool isKnown = form >= 1 && form <= static_cast<int>(std::size(kForms));
  return std::to_string(form) + (isKnown ? std::string(" ") + kForms[form - 1] : "");
}

std::string TextOf(const PX_ELEMENT& element, const Field& field) {
  switch (field.as) {
    case As::kFlag: return std::to_string(Get<std::uint8_t>(element, field.at));
    case As::kForm: return FormText(Get<std::uint16_t>(element, field.at));
    default: break;
  }
  const double value = field.reckon != nullptr ? field.reckon(element) : Get<double>(element, field.at);
  // kDegree is one degree in radians, so a stored pi/2 shows as 90; TakeValue multiplies by the
  // same constant on the way back.
  return TextOf(field.as == As::kDegrees ? value / kDegree : value);
}

// ---- texts ----

const char* AlignmentName(int alignment) {
  constexpr const char* kNames[] = {"左上"_sj, "左中"_sj, "左下"_sj, "中上"_sj, "中中"_sj, "中下"_sj,
                                    "右上"_sj, "右中"_sj, "右下"_sj, "先"_sj,   "末"_sj};
  return alignment >= 1 && alignment <= static_cast<int>(std::size(kNames)) ? kNames[alignment - 1] : "";
}

void AddText(const PX_ELEMENT& element, std::vector<ElementValue>& values) {
  const std::string characters = element.characters != nullptr ? element.characters : "";
  values.push_back({1118, "文字数"_sj, std::to_string(static_cast<int>(platform::ToQt(characters).size()))});
  values.push_back({kFont, "フォント名"_sj, std::string(platform::FieldText(element.text.font)), true});
  values.push_back({1122, "基点モード"_sj, AlignmentName(element.text.alignment)});
  values.push_back({kCharacters, "文字内容"_sj, characters, true});
}

// ---- groups ----

struct Counted {
  const char* caption;
  std::uint16_t types[2];
};
constexpr Counted kCounted[] = {
    {"線分"_sj, {PX_TYPE_LINE}},
    {"円弧"_sj, {PX_TYPE_ARC}},
    {"点"_sj, {PX_TYPE_POINT}},
    {"円"_sj, {PX_TYPE_CIRCLE}},
    {"文字"_sj, {PX_TYPE_TEXT}},
    {"楕円"_sj, {PX_TYPE_ELLIPSE}},
    {"楕円弧"_sj, {PX_TYPE_ELLIPTIC_ARC}},
    {"グループ"_sj, {PX_TYPE_GROUP, PX_TYPE_GROUP2}},
    {"寸法"_sj, {}},  // they count as groups
    {"部品"_sj, {PX_TYPE_SYMBOL, PX_TYPE_DRAW_GROUP}},
};
// Takes the first five entries of kCounted, lines to texts, so reordering that table changes what
// a dimension shows.
constexpr std::size_t kCountedInDimensions = 5;

std::vector<ElementValue> Count(const std::vector<PX_NODE*>& elements, std::size_t kinds = std::size(kCounted)) {
  std::map<std::uint16_t, int> found;
  for (PX_NODE* const element : elements) ++found[Read(element).type];
  std::vector<ElementValue> values;
  for (const Counted& each : std::span(kCounted).first(kinds)) {
    // The id follows from the place in kCounted, so inserting an entry shifts the ids after it.
    const int field = kFirstCount + static_cast<int>(values.size());
    const int count = found[each.types[0]] + (each.types[1] != 0 ? found[each.types[1]] : 0);
    values.push_back({field, each.caption, std::to_string(count)});
  }
  return values;
}

// Contour lines carry their height and name in that of their group: "$$CONTOUR$$12.5$$name".
void AddContour(const std::string& group, std::vector<ElementValue>& values) {
  constexpr std::string_view kMark = "$$CONTOUR$$";
  // A name that is the bare mark, or lacks it, adds nothing. For the name above, rest is
  // "12.5$$name": end is 4, the first character past the dollar signs is at 6, and the values are
  // "12.5" and "name". With no dollar sign after the height, both positions fall on the end and
  // the name is empty.
  if (group.size() <= kMark.size() || !platform::EqualIgnoringCase(group.substr(0, kMark.size()), kMark)) return;
  const std::string rest = group.substr(kMark.size());
  const std::size_t end = std::min(rest.find('$'), rest.size());
  const std::size_t name = std::min(rest.find_first_not_of('$', end), rest.size());
  values.push_back({1125, "等高線高さ"_sj, rest.substr(0, end)});
  values.push_back({1126, "等高線名称"_sj, rest.substr(name)});
}

}  // namespace

std::string GroupName(PX_NODE* group) {
  const std::string own = OwnName(group);
  char note[256] = "";
  // Only a figure group without a name of its own falls back on this text; other types stay
  // unnamed.
  if (own.empty() && Read(group).type == PX_TYPE_FIGURE_GROUP) KoGET_FTAGSTR(group, note);
  return own.empty() ? note : own;
}

void SetGroupName(PX_NODE* group, const std::string& name) {
  PXioSetExtrData(group, kNameData, name.empty() ? nullptr : name.c_str());
}

std::vector<PX_NODE*> MembersIn(PX_NODE* group) {
  const PX_DB* const drawing = KoGET_NOWDB();
  std::vector<PX_NODE*> members;
  // Each call gets the previous member and returns the next, with null both starting and ending
  // the walk, so an empty group gives an empty list.
  for (PX_NODE* member = nullptr; (member = PXioReadNextMember2(group, member, nullptr, drawing)) != nullptr;) {
    members.push_back(member);
  }
  return members;
}

std::vector<ElementValue> ValuesOf(PX_NODE* node) {
  const PX_ELEMENT element = Read(node);
  std::vector<ElementValue> values;
  if (element.type == PX_TYPE_GROUP || element.type == PX_TYPE_FIGURE_GROUP) {
    // Count replaces the whole list, so it has to run before anything is added.
    values = Count(MembersIn(node));
    values.push_back({kFirstValue, "グループ名"_sj, GroupName(node), element.type == PX_TYPE_GROUP});
    if (element.type == PX_TYPE_GROUP) AddContour(GroupName(node), values);
  }
  if (element.type == PX_TYPE_GROUP2) values = Count(MembersIn(node), kCountedInDimensions);
  if (element.type == PX_TYPE_DRAW_GROUP) values.push_back({kFirstValue, "作図部品名"_sj, GroupName(node)});
  if (element.type == PX_TYPE_TEXT) AddText(element, values);
  // A drawing part has no entries of its own in kFields and is read through those of a symbol, so
  // it shows the same scales, tilt and position.
  const std::uint16_t type = element.type == PX_TYPE_DRAW_GROUP ? std::uint16_t{PX_TYPE_SYMBOL} : element.type;
  for (const Field& field : kFields) {
    if (field.type != type) continue;
    // The flag marks values that have a place in the record. Reckoned ones must stay unmarked:
    // their at is 0, so TakeValue would write over the beginning of the record.
    values.push_back({field.id, field.caption, TextOf(element, field), field.reckon == nullptr});
  }
  return values;
}

std::vector<ElementValue> CountOnPage(const std::vector<PX_NODE*>& elements) {
  std::vector<ElementValue> values = Count(elements);
  int others = static_cast<int>(elements.size());
  // The last count becomes whatever the other nine leave over. For 10 elements with 6 lines, 2
  // symbols and 2 images, Count gives 2 parts, and this makes it 10 - 6 = 4.
  for (const ElementValue& value : std::span(values).first(values.size() - 1)) others -= std::stoi(value.text);
  values.back().caption = "部品その他"_sj;
  values.back().text = std::to_string(others);
  return values;
}

// ---- what the user typed ----

std::optional<int> WholeNumberIn(const std::string& typed) {
  // Leading blanks are skipped and the text is cut at the next one, so "  3 半径寸法" leaves "3".
  // Blank input leaves nothing, which from_chars reports as an error.
  const std::string plain =
      platform::PlainNumber(platform::Trimmed(typed.substr(0, typed.find(' ', typed.find_first_not_of(' ')))));
  int value = 0;
  const auto [end, error] = std::from_chars(plain.data(), plain.data() + plain.size(), value);
  return error == std::errc() && end == plain.data() + plain.size() ? std::optional(value) : std::nullopt;
}

std::optional<double> NumberIn(const std::string& typed) {
  bool isNumber = false;
  const double value = platform::ToQt(platform::PlainNumber(typed)).toDouble(&isNumber);
  double most = 0;
  KoGetMaxVal(&most);
  // NaN is refused as well, since no comparison with it holds.
  return isNumber && std::fabs(value) <= most ? std::optional(value) : std::nullopt;
}

// Returns false when the typed text is not accepted. Apart from a text's font and contents, the id
// must be one that kFields lists for this type with a place in the record, because the search
// result is used without a check.
bool TakeValue(PX_ELEMENT& element, int id, const std::string& typed) {
  if (element.type == PX_TYPE_TEXT && id == kFont) return platform::CopyText(element.text.font, typed);
  if (element.type == PX_TYPE_TEXT && id == kCharacters) {
    // Only the pointer is kept, so typed must stay alive and unchanged for as long as the
    // element's characters are used.
    element.characters = typed.c_str();
    return !typed.empty();
  }
  const auto* const field =
      std::ranges::find_if(kFields, [&](const Field& each) { return each.type == element.type && each.id == id; });
  if (field->as == As::kFlag || field->as == As::kForm) {
    const std::optional<int> whole = WholeNumberIn(typed);
    // A flag may be 0 or 1 and a form 0 to 32767. Each is stored below at its own width, one byte
    // or two, so that neighbouring fields stay intact.
    const int most = field->as == As::kFlag ? 1 : INT16_MAX;
    if (!whole || *whole < 0 || *whole > most) return false;
    return field->as == As::kFlag ? Put(element, field->at, static_cast<std::uint8_t>(*whole))
                                  : Put(element, field->at, static_cast<std::uint16_t>(*whole));
  }
  const std::optional<double> value = NumberIn(typed);
  // A size such as a radius must be above 0, while a length such as a coordinate may be 0 or
  // negative.
  if (!value || (field->as == As::kSize && *value <= 0)) return false;
  // Taken before the store, since the shift below needs the old centre. For types other than
  // ellipses it goes unused.
  const DPOINT centre = element.ellipse.centre;
  Put(element, field->at, field->as == As::kDegrees ? *value * kDegree : *value);
  if (element.type == PX_TYPE_ELLIPSE || element.type == PX_TYPE_ELLIPTIC_ARC) {  // its axis goes along
    // majorEnd is a point, not an offset from the centre, so it moves by the same step: a centre X
    // going from 10 to 15 takes an end at 30 to 35. Without this, moving the centre would change
    // the length and tilt of the axis. If another field was changed, the step is 0.
    element.ellipse.majorEnd.x += element.ellipse.centre.x - centre.x;
    element.ellipse.majorEnd.y += element.ellipse.centre.y - centre.y;
  }
  return true;
}
