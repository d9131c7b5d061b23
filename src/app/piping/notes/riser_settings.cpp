/*
 * Pairs the riser note settings with the names they are stored under, and lets the user edit the
 * drawing style in a window. Edit() works on a copy of the style: the rows, the button for default
 * values and the example all use that copy, and the real style takes over its members after the
 * window is closed with 1. The comma-separated lists and the least and most values beside the
 * style become the choices and limits of the number rows. ShapesOf() makes the pictures for the
 * two galleries, and DrawExample() draws a sample whose figures match the numbered rows.
 */
#include "app/piping/notes/riser_settings.h"

#include "lib/cadapi/cadapi.h"
#include "lib/shared/figures.h"
#include "lib/shared/fonts.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"

using namespace rows;

// Those with a place in the panel of the command are its own.
std::vector<Parameter> RiserSettings::Parameters() {
  // The lists and the least and most values stand here beside the style, so the choices and limits
  // that Edit() offers come from the settings too, although the window has no row to change them.
  return {{"文字フォント"_sj, style.font},
          {"文字高"_sj, style.height},
          {"文字間隔"_sj, style.pitch},
          {"文字縦横比"_sj, style.widthRatio},
          {"文字色"_sj, style.textColour},
          {"表示線色"_sj, style.colour},
          {"太線色"_sj, style.thickColour},
          {"引出線色"_sj, style.leaderColour},
          {"引出し線端"_sj, style.tipShape},
          {"矢印位置"_sj, style.arrowPlace},
          {"矢印幅"_sj, style.arrowWidth},
          {"太線幅"_sj, style.thickWidth},
          {"矢印形"_sj, style.arrowShape},
          {"表示線角度"_sj, style.angle},
          {"文字と引出線間距離"_sj, style.toText},
          {"太線長さ"_sj, style.thick},
          {"表示線間隔"_sj, style.spacing},
          {"文字列間隔"_sj, style.betweenTexts},
          {"文字高リスト"_sj, heights},
          {"文字間隔リスト"_sj, pitches},
          {"文字縦横比リスト"_sj, ratios},
          {"表示線角度リスト"_sj, angles},
          {"文字高最小値"_sj, height.least},
          {"文字高最大値"_sj, height.most},
          {"文字間隔最小値"_sj, pitch.least},
          {"文字間隔最大値"_sj, pitch.most},
          {"文字縦横比最小値"_sj, ratio.least},
          {"文字縦横比最大値"_sj, ratio.most},
          {"表示角度最小値"_sj, angle.least},
          {"表示角度最大値"_sj, angle.most},
          {"文字と引出線間距離最小値"_sj, toText.least},
          {"文字と引出線間距離最大値"_sj, toText.most},
          {"太線長さ最小値"_sj, thick.least},
          {"太線長さ最大値"_sj, thick.most},
          {"表示線間隔最小値"_sj, spacing.least},
          {"表示線間隔最大値"_sj, spacing.most},
          {"文字列間隔最小値"_sj, betweenTexts.least},
          {"文字列間隔最大値"_sj, betweenTexts.most},
          {"矢印長1"_sj, style.arrow[0]},
          {"矢印長2"_sj, style.arrow[1]},
          {"矢印角度1"_sj, style.arrowAngles[0]},
          {"矢印角度2"_sj, style.arrowAngles[1]},
          {"先端長1"_sj, style.tips[0]},
          {"先端長2"_sj, style.tips[1]},
          {"先端長3"_sj, style.tips[2]},
          {"先端角度1"_sj, style.tipAngles[0]},
          {"先端角度2"_sj, style.tipAngles[1]},
          {"先端間隔"_sj, style.tipGap},
          {"先端丸半径"_sj, style.tipRadius},
          {"1/100倍率"_sj, smallScaleFactor}};
}

namespace {

constexpr int kShapes = 6;  // of arrows, and of the leader's ends
constexpr QSize kShapeSize(64, 40);

// Cuts a comma-separated list into its entries and drops the empty ones, so "30,,45," gives "30"
// and "45", and an empty list gives no entries.
std::vector<std::string> Split(std::string_view list) {
  std::vector<std::string> entries;
  while (!list.empty()) {
    // Without a further comma find() gives npos, and substr() then takes the whole rest.
    const std::string_view entry = list.substr(0, list.find(','));
    if (!entry.empty()) entries.emplace_back(entry);
    // Removes the entry with its comma. The last entry has no comma, so the count is held to what
    // is left: for "45" it is 2, not 3, as removing more than the view holds is undefined.
    list.remove_prefix(std::min(list.size(), entry.size() + 1));
  }
  return entries;
}

// As it comes to lie in the drawing, on a level line.
template <class Make>
std::vector<Thumbnail> ShapesOf(const RiserLineStyle& usual, int RiserLineStyle::*shape, Make make) {
  // The thumbnail at place i shows shape number i, and that number is also its name. The caller
  // says with the member pointer which shape varies, and with make how it is drawn.
  std::vector<Thumbnail> thumbnails;
  for (int i = 0; i < kShapes; ++i) {
    // Captures by value, so the picture has its own copy of the style and can be drawn after this
    // function has returned.
    thumbnails.push_back({std::to_string(i), [=](PX_DB& picture) {
                            RiserLineStyle style = usual;
                            style.*shape = i;
                            style.unit = 1;
                            Draw(picture, MakeLine({0, 0, 0}, {12, 0, 0}));
                            for (const PX_ELEMENT& line : make(style)) Draw(picture, line);
                          }});
  }
  return thumbnails;
}

// Two risers with their texts, and on them the numbers that the lengths have in the window.
void DrawExample(PX_DB& picture, RiserLineStyle style) {
  // The style comes in by value, because the example overrides its unit and what it tells; the
  // edited style must not take these over.
  constexpr double kRadius = 1.5, kNumber = 3;
  style.unit = style.tellsKinds = 1;
  style.tellsInsulation = 0;
  const auto draw = [&](const ElementTree& tree) { Draw(picture, tree.Record()); };
  const auto number = [&](const char* which, DPOINT at) {
    PX_ELEMENT text{};
    text.type = PX_TYPE_TEXT;
    text.text = {.colour = 2, .alignment = 5, .height = kNumber, .widthRatio = 1, .position = at};
    text.characters = which;
    Draw(picture, text);
  };
  const RiserLine riser{.radius = kRadius, .kind = "SGP", .size = "50A"};
  const double reach = style.thick + 2 * kNumber;
  // Where no line can be made for these values, the plain riser stands in, so the example still
  // has something to draw.
  const RiserLine first = EndingAt(riser, style, {reach, reach, 0}).value_or(riser);
  // The second riser is the first one moved sideways by the spacing, centre and end alike, which
  // makes the distance marked 3 equal to the value in the window.
  RiserLine second = first;
  for (DPOINT* const point : {&second.centre, &second.end}) point->x += style.spacing;
  for (const RiserLine& line : {first, second}) {
    Draw(picture, MakeCircle(line.centre, kRadius));
    std::ranges::for_each(VisibleParts(line, style), draw);
    draw(KnownLine(line, style).members.front());
  }
  const geometry::Line thick = ThickPart(second, style);
  const DPOINT middle = thick.At(thick.length / 2);
  const auto leaderTo = [&](double x) { return LeaderAcross({first, second}, style, {x, middle.y, 0}); };
  // A trial leader, aimed just past the middle of the thick part, tells how far it reaches. The
  // real leader then goes 6 further, twice the height of the figures, so that they have room.
  const double end = leaderTo(middle.x + kNumber).front().element.line.end.x + 2 * kNumber;  // clear of the lines
  for (const ElementTree& part : leaderTo(end)) {
    draw(part);
    if (part.text == ".") number("4", {part.element.text.position.x, middle.y + style.toText + 2 * kNumber, 0});
  }
  number("1", {end + kNumber, middle.y + style.toText / 2, 0});
  // A quarter along the thick part, since the leader crosses it at the middle and would run
  // through the figure.
  number("2", {thick.At(thick.length / 4).x + kNumber, thick.At(thick.length / 4).y, 0});
  number("3", {(first.end.x + second.end.x) / 2, first.end.y + kNumber, 0});
}

}  // namespace

bool RiserSettings::Edit() {
  // The window works on this copy, so cancelling needs no undoing.
  RiserLineStyle edited = style;
  constexpr QSize kExample(220, 150);
  const auto within = [](Range range) { return Limits{.least = range.least, .most = range.most}; };
  // These pictures take the style as it is when the window opens. Unlike the example, which reads
  // the edited copy whenever it is drawn, they do not follow later changes.
  const auto arrows = ShapesOf(style, &RiserLineStyle::arrowShape,
                               [](const RiserLineStyle& one) { return Arrow(one, {}, std::numbers::pi); });
  const auto tips = ShapesOf(style, &RiserLineStyle::tipShape,
                             [](const RiserLineStyle& one) { return LeaderTip(one, {}, std::numbers::pi); });
  Dialog window(
      "設定"_sj,
      {Beside({Box(nullptr,
                   {Box("文字"_sj, {Choose(1017, "フォント"_sj, edited.font, BuildFontNameList()),
                                    Combo(1018, "文字高"_sj, edited.height, Split(heights), within(height)),
                                    Combo(1019, "文字間隔"_sj, edited.pitch, Split(pitches), within(pitch)),
                                    Combo(1020, "文字縦横比"_sj, edited.widthRatio, Split(ratios), within(ratio)),
                                    Colour(1021, "文字色"_sj, edited.textColour)}),
                    Box("表示線"_sj,
                        {Colour(1022, "表示線色"_sj, edited.colour), Colour(1023, "引出線色"_sj, edited.leaderColour),
                         List(1025, "矢印位置"_sj, edited.arrowPlace,
                              {"単独"_sj, "太線 上"_sj, "太線 下"_sj, "上下指示"_sj}),
                         Combo(1028, "表示線角度"_sj, edited.angle, Split(angles), within(angle))})}),
               Box("標準型"_sj, {Number(1010, "1. 文字と引出線間距離"_sj, edited.toText, within(toText)),
                                 Number(1011, "2. 太線長さ"_sj, edited.thick, within(thick)),
                                 Number(1012, "3. 表示線間隔"_sj, edited.spacing, within(spacing)),
                                 Number(1013, "4. 文字列間隔"_sj, edited.betweenTexts, within(betweenTexts)),
                                 Preview(1048, kExample, [&](PX_DB& picture) { DrawExample(picture, edited); })})}),
       Beside({Box("引出し線端"_sj, {Gallery(1024, edited.tipShape, tips, kShapeSize)}),
               Box("矢印形"_sj, {Gallery(1027, edited.arrowShape, arrows, kShapeSize)})}),
       Beside({Button(1026, "既定値"_sj), OkCancel("保存"_sj)})});
  window.On(1026, [&] {
    if (!Confirms("すべての設定が既定値に戻ります。よろしいですか。"_sj, "注意"_sj, platform::Buttons::OkCancel,
                  platform::Icon::Warning)) {
      return;
    }
    // Takes the defaults written in RiserLineStyle, not the values the window opened with. The
    // rows refer to the copy, so they must be refreshed to show them. The saved style is still
    // untouched, and cancelling the window afterwards keeps it.
    edited = {};
    window.Refresh();
  });
  // With any other result the saved style stays as it was, and the caller learns that there is
  // nothing new.
  if (window.Run() != 1) return false;
  // What it has no row for stays as the settings file has it.
  const auto keep = [&](auto... members) { ((style.*members = edited.*members), ...); };
  using Style = RiserLineStyle;
  // Copies member by member instead of assigning the whole style, as the button for default values
  // resets members without a row as well. A new row in the window needs its member added here, or
  // its value is lost on saving.
  keep(&Style::font, &Style::height, &Style::pitch, &Style::widthRatio, &Style::textColour, &Style::colour,
       &Style::leaderColour, &Style::tipShape, &Style::arrowPlace, &Style::arrowShape, &Style::angle, &Style::toText,
       &Style::thick, &Style::spacing, &Style::betweenTexts, &Style::arrowWidth);
  return true;
}
