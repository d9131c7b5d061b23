/*
 * Turns one element into caption and value pairs for display, and a list of elements into counts
 * per kind. RowsOf reads the element once, adds the rows that kinds have in common, then lets
 * AddKind append what belongs to its own kind. For groups, AddKind passes the result of
 * DirectMembers to CountKinds, which reads each member just for its type. Values are finished
 * text: angles, held in radians, go through Degrees, and other measures through Number. The order
 * of the Add calls is the order of the rows.
 */
#include "app/cmdbase/measure/element_rows.h"

#include <numbers>

#include "lib/curves/element_figure.h"
#include "lib/shared/elements.h"
#include "platform/text.h"

namespace {

struct Name {
  int code;
  const char* text;
};

constexpr Name kKinds[] = {
    {PX_TYPE_LINE, "線分"_sj},           {PX_TYPE_POINT, "点"_sj},
    {PX_TYPE_CIRCLE, "円"_sj},           {PX_TYPE_ARC, "円弧"_sj},
    {PX_TYPE_TEXT, "文字列"_sj},         {PX_TYPE_ELLIPSE, "楕円"_sj},
    {PX_TYPE_ELLIPTIC_ARC, "楕円弧"_sj}, {PX_TYPE_GROUP, "グループ"_sj},
    {PX_TYPE_GROUP2, "寸法グループ"_sj}, {PX_TYPE_FIGURE_GROUP, "FGroupヘッダー"_sj},
    {PX_TYPE_SYMBOL, "FGroup配置"_sj},   {PX_TYPE_IMAGE, "ビットマップ"_sj},
    {PX_TYPE_RASTER, "ラスター"_sj},     {PX_TYPE_VIEWPORT, "ビューポート"_sj},
    {PX_TYPE_DRAW_GROUP, "作図部品"_sj},
};

constexpr int kPartGroup = 903;
constexpr Name kSubTypes[] = {
    {100, "塗潰(不透明交互)"_sj}, {101, "塗潰(不透明全域)"_sj}, {102, "塗潰(半透明交互)"_sj},
    {103, "塗潰(半透明全域)"_sj}, {104, "領域指定開始"_sj},     {905, "ﾊｯﾁﾝｸﾞ(ﾕｰｻﾞ定義)"_sj},
    {906, "ﾊｯﾁﾝｸﾞ(ﾊﾟﾀｰﾝ)"_sj},    {907, "ﾊｯﾁﾝｸﾞ(既定義)"_sj},   {900, "折れ線"_sj},
    {9, "スプライン"_sj},         {901, "作図グループ"_sj},     {kPartGroup, "作図部品"_sj},
    {600, "直線寸法"_sj},         {601, "円寸法"_sj},           {602, "角度寸法"_sj},
    {603, "引出し線"_sj},         {604, "バルーン"_sj},         {10, "補助線"_sj},
};

// Indexed by alignment minus 1, so the order is fixed: 1 is 左上, 5 is 中中 and 11 is 末.
constexpr const char* kAlignments[] = {"左上"_sj, "左中"_sj, "左下"_sj, "中上"_sj, "中中"_sj, "中下"_sj,
                                       "右上"_sj, "右中"_sj, "右下"_sj, "先"_sj,   "末"_sj};

std::string Number(double value) {
  char text[512];  // the longest double with its digits
  KoMakeStrByDouble(text, value);
  return text;
}

std::string Degrees(double angle) { return Number(angle * 180 / std::numbers::pi); }

class Rows : public std::vector<ElementRow> {
 public:
  void Add(const char* caption, std::string value) { push_back({caption, std::move(value)}); }
  // A double passed here would convert to int and lose its fraction, 2.5 showing as 2, so doubles
  // must go through Number first.
  void Add(const char* caption, int value) { Add(caption, std::to_string(value)); }
  void Add(const char* captionX, const char* captionY, DPOINT point) {
    Add(captionX, Number(point.x));
    Add(captionY, Number(point.y));
  }
};

// ---- what each kind has of its own ----

void AddCurve(Rows& rows, const PX_ELEMENT& element) {
  const geometry::Ellipse whole = geometry::CurveOf(element).Whole();
  // The centre is read through circle for every curve type, which relies on circle, arc and
  // ellipse keeping it in the same place.
  rows.Add("中心-X"_sj, "中心-Y"_sj, element.circle.centre);
  if (element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ARC) {
    rows.Add("半径"_sj, Number(element.circle.radius));
  } else {
    // The distance from the centre to the axis end is half the full axis: centre (0,0) and end
    // (3,4) show 5.
    rows.Add("長軸"_sj, Number(geometry::Distance(element.ellipse.centre, element.ellipse.majorEnd)));
    rows.Add("短軸"_sj, Number(whole.second));
  }
  const geometry::Vector axis = geometry::From(element.ellipse.centre, element.ellipse.majorEnd);
  // Worked out for circles and arcs too, but used only for ellipses and elliptic arcs.
  const double tilt = geometry::NormalizeAngle(std::atan2(axis.y, axis.x));
  if (element.type == PX_TYPE_ARC) {
    rows.Add("始角"_sj, Degrees(element.arc.startAngle));
    rows.Add("終角"_sj, Degrees(element.arc.endAngle));
  } else if (element.type != PX_TYPE_CIRCLE) {
    rows.Add("傾き"_sj, Degrees(tilt));
  }
  if (element.type != PX_TYPE_ELLIPTIC_ARC) return;
  const double start = element.ellipse.startAngle;
  const double end = element.ellipse.endAngle;
  // The stored angles are measured from the same direction as the tilt, but the user sees them
  // from the long axis: a start of 50 degrees on an ellipse tilted by 20 shows as 30. The central
  // angle below needs no such shift, because the tilt cancels out.
  rows.Add("始角"_sj, Degrees(geometry::NormalizeAngle(start - tilt)));
  rows.Add("終角"_sj, Degrees(geometry::NormalizeAngle(end - tilt)));
  rows.Add("中心角"_sj, Degrees(geometry::NormalizeAngle(end - start)));
}

void AddText(Rows& rows, const PX_ELEMENT& element) {
  const PX_TEXT& text = element.text;
  const std::string_view characters = element.characters != nullptr ? element.characters : "";
  int count = 0;
  // Steps by whole characters, not bytes, so a character of two bytes counts once. The step must
  // be at least 1 for the loop to end.
  for (std::size_t i = 0; i < characters.size(); i += platform::CharacterLength(characters.substr(i))) ++count;
  rows.Add("基点－x"_sj, "基点－y"_sj, text.position);
  rows.Add("文字高さ"_sj, Number(text.height));
  rows.Add("文字間隔"_sj, Number(text.pitch));
  rows.Add("文字縦横比"_sj, Number(text.widthRatio));
  rows.Add("文字数"_sj, count);
  rows.Add("スラント角度"_sj, Degrees(text.slant));
  rows.Add("文字列傾角"_sj, Degrees(text.angle));
  rows.Add("フォント名"_sj, std::string(platform::FieldText(text.font)));
  // Alignment counts from 1; for 0 or anything above 11 the row is left out.
  if (text.alignment >= 1 && text.alignment <= std::size(kAlignments)) {
    rows.Add("基点モード"_sj, kAlignments[text.alignment - 1]);
  }
  rows.Add("文字内容"_sj, std::string(characters));
}

std::vector<PX_NODE*> DirectMembers(PX_NODE* group) {
  std::vector<PX_NODE*> members;
  for (PX_NODE* const member : MembersOf(group)) {
    // An element inside an inner group has that group as its owner, so it is skipped here and the
    // inner group counts as one element.
    if (KoGET_OWNER(member) == group) members.push_back(member);
  }
  return members;
}

void AddKind(Rows& rows, const PX_ELEMENT& element, PX_NODE* node) {
  switch (element.type) {
    case PX_TYPE_LINE: {
      const geometry::Vector way = geometry::From(element.line.start, element.line.end);
      rows.Add("始点-X"_sj, "始点-Y"_sj, element.line.start);
      rows.Add("終点-X"_sj, "終点-Y"_sj, element.line.end);
      rows.Add("線傾き角度"_sj, Degrees(geometry::NormalizeAngle(std::atan2(way.y, way.x))));
      rows.Add("線分長"_sj, Number(geometry::Length(way)));
      break;
    }
    case PX_TYPE_POINT:
      rows.Add("X座標"_sj, "Y座標"_sj, element.point.position);
      rows.Add("点種別"_sj, element.point.marker);
      rows.Add("回転角"_sj, Degrees(element.point.angle));
      rows.Add("尺度"_sj, Number(element.point.size));
      break;
    case PX_TYPE_TEXT: AddText(rows, element); break;
    case PX_TYPE_SYMBOL:
      rows.Add("倍率－x"_sj, Number(element.symbol.scale));
      rows.Add("倍率－y"_sj, Number(element.symbol.scale2));
      rows.Add("傾き"_sj, Degrees(element.symbol.angle));
      rows.Add("配置点－x"_sj, "配置点－y"_sj, element.symbol.position);
      break;
    case PX_TYPE_GROUP:
    case PX_TYPE_GROUP2:
    case PX_TYPE_DRAW_GROUP: {
      rows.Add("グループ名"_sj, OwnName(node));
      const std::vector<ElementRow> counts = CountKinds(DirectMembers(node));
      rows.insert(rows.end(), counts.begin(), counts.end());
      break;
    }
    default:
      if (geometry::IsCurve(element.type)) AddCurve(rows, element);
  }
}

}  // namespace

const char* KindName(std::uint16_t type) {
  const auto* const kind = std::ranges::find(kKinds, type, &Name::code);
  return kind != std::end(kKinds) ? kind->text : "不明"_sj;
}

std::string OwnName(PX_NODE* element) {
  char name[256] = "";
  KoGET_EXTRDATA(element, 38, name);
  return std::string(platform::FieldText(name));
}

std::string PageCaption(int page) {
  PX_DBHEAD head{};
  KoGET_DB_PAGEHEAD(page, &head);
  return std::string(platform::FieldText(head.texts[kTextDrawingName]));
}

// Tallies by place in kCounted, whose order must match the first eight captions. A line goes to 0,
// both group types go to 7, and a type not listed, such as a symbol, goes to 9. No type leads to
// 8, so 寸法 shows 0, and PX_TYPE_GROUP2 is found in the group count. All ten rows appear even for
// an empty list.
std::vector<ElementRow> CountKinds(const std::vector<PX_NODE*>& elements) {
  constexpr const char* kCaptions[] = {"線分"_sj, "円弧"_sj,   "点"_sj,       "円"_sj,   "文字"_sj,
                                       "楕円"_sj, "楕円弧"_sj, "グループ"_sj, "寸法"_sj, "部品その他"_sj};
  constexpr std::uint16_t kCounted[] = {PX_TYPE_LINE, PX_TYPE_ARC,     PX_TYPE_POINT,        PX_TYPE_CIRCLE,
                                        PX_TYPE_TEXT, PX_TYPE_ELLIPSE, PX_TYPE_ELLIPTIC_ARC, PX_TYPE_GROUP};
  constexpr std::size_t kOthers = std::size(kCaptions) - 1;
  int counts[std::size(kCaptions)] = {};
  for (PX_NODE* const element : elements) {
    std::uint16_t type = Read(element).type;
    if (type == PX_TYPE_GROUP2) type = PX_TYPE_GROUP;
    const auto* const counted = std::ranges::find(kCounted, type);
    ++counts[counted != std::end(kCounted) ? static_cast<std::size_t>(counted - kCounted) : kOthers];
  }
  Rows rows;
  for (std::size_t i = 0; i < std::size(kCaptions); ++i) rows.Add(kCaptions[i], counts[i]);
  // Rows has no fields of its own, so returning it as a plain vector loses nothing.
  return rows;
}

std::vector<ElementRow> RowsOf(PX_NODE* node) {
  const PX_ELEMENT element = Read(node);
  const auto* const subType = std::ranges::find(kSubTypes, element.subType, &Name::code);
  // A part is stored as a group with sub-code 903, so its type code alone would name it グループ.
  const bool isPart = element.type == PX_TYPE_GROUP && element.subType == kPartGroup;
  Rows rows;
  rows.Add("要素種別"_sj, isPart ? "作図部品"_sj : KindName(element.type));
  rows.Add("サブコード"_sj, subType != std::end(kSubTypes) ? platform::Format("%3d %s", element.subType, subType->text)
                                                           : std::to_string(element.subType));
  const bool hasLayer = element.type != PX_TYPE_GROUP && element.type != PX_TYPE_FIGURE_GROUP &&
                        element.type != PX_TYPE_IMAGE && element.type != PX_TYPE_RASTER &&
                        element.type != PX_TYPE_VIEWPORT;
  if (hasLayer) {
    char name[257] = "";
    char shortText[257] = "";
    KoGetLayName(element.layer, name, shortText);
    // Layers count from 0 in the element and from 1 for the user, so layer 0 shows as 1.
    rows.Add("レイヤ"_sj, platform::Format("%d %s", element.layer + 1, name));
  }
  rows.Add("ページ"_sj, platform::Format(element.paperSpace == 1 ? "%dP ﾚｲｱｳﾄ %s"_sj : "%dP ﾘｱﾙ %s"_sj, element.page,
                                         PageCaption(element.page).c_str()));
  rows.Add("タグ値"_sj, KoGET_TAGVALUE(node));
  // Depends on the numeric order of the type codes: a new code at or below PX_TYPE_ELLIPTIC_ARC
  // gets this row too.
  if (element.type <= PX_TYPE_ELLIPTIC_ARC) rows.Add("色"_sj, element.colour);
  if (geometry::HasFigure(element.type)) {
    rows.Add("線種"_sj, element.lineType);
    rows.Add("線幅"_sj, element.lineWidth);
    rows.Add("端点"_sj, platform::Format("%d - %d", element.startMark, element.endMark));
  }
  AddKind(rows, element, node);
  return rows;
}
