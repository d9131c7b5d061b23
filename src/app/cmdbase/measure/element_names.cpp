/*
 * Gives the words for an element's type code, an element's stored name and a page's title, the
 * first from a fixed table and the other two by asking the CAD library for a text field.
 */
#include "app/cmdbase/measure/element_names.h"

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

}  // namespace

const char* KindName(std::uint16_t type) {
  // A code the table lacks ends the search at its end and gives 不明.
  const auto* const kind = std::ranges::find(kKinds, type, &Name::code);
  return kind != std::end(kKinds) ? kind->text : "不明"_sj;
}

std::string OwnName(PX_NODE* element) {
  // Starts empty, so a call that writes nothing gives an empty name.
  char name[256] = "";
  KoGET_EXTRDATA(element, 38, name);
  return std::string(platform::FieldText(name));
}

std::string PageCaption(int page) {
  PX_DBHEAD head{};
  KoGET_DB_PAGEHEAD(page, &head);
  return std::string(platform::FieldText(head.texts[kTextDrawingName]));
}
