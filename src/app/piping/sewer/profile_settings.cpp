/*
 * Supplies the standard look of the profile sheet, lists nearly all its fields as named
 * parameters, and lets the user change part of it in a dialog. Three constant tables hold the
 * names and usual values; their entries pair by index with the enums of ProfileLook, so tables and
 * enums must change together. UsualProfileLook reads these tables, ParametersOf takes its names
 * from them, and the dialog uses both the names and the usual look. The dialog works on a copy and
 * writes the caller's look only when it is accepted.
 */
#include "app/piping/sewer/profile_settings.h"

#include <set>

#include "lib/shared/fonts.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

struct TextRow {
  const char* name;
  double height;
};
// In the order of ProfileLook::TextOf. Heights are shares of the sheet range's height: 0.015 in a
// range 400 high gives letters 6 high.
constexpr std::array<TextRow, ProfileLook::TEXTS> kTexts = {{{"深さメモリ文字"_sj, 0.015},
                                                             {"縦断注記文字"_sj, 0.015},
                                                             {"縮尺文字"_sj, 0.015},
                                                             {"見出し文字"_sj, 0.02},
                                                             {"管種・管径文字"_sj, 0.015},
                                                             {"勾配文字"_sj, 0.015},
                                                             {"数値項目文字"_sj, 0.015},
                                                             {"測点番号文字"_sj, 0.015}}};

struct LineRow {
  const char* name;
  ProfileLook::Line usual;
};
// In the order of ProfileLook::LineOf, each with colour, width and type. Manhole boxes and pipes
// have -1 throughout, so AddLine takes all three from the drawn manhole or pipe.
constexpr std::array<LineRow, ProfileLook::LINES> kLines = {{{"桝中心線"_sj, {7, 0, 6}},
                                                             {"桝線"_sj, {-1, -1, -1}},
                                                             {"ＧＬ線"_sj, {7, 1, 0}},
                                                             {"管線"_sj, {-1, -1, -1}},
                                                             {"表線"_sj, {7, 0, 0}}}};

struct ItemRow {  // of the table, in the usual order
  const char* name;
  Measure usual;
};
constexpr std::array<ItemRow, ProfileLook::ROWS> kItems = {{{"管種・管径"_sj, {2, 0}},
                                                            {"勾配"_sj, {0, 3}},
                                                            {"土被り"_sj, {0, 3}},
                                                            {"管底高"_sj, {0, 3}},
                                                            {"地盤高"_sj, {0, 3}},
                                                            {"追加距離"_sj, {0, 3}},
                                                            {"区間距離"_sj, {0, 3}},
                                                            {"掘削深さ"_sj, {0, 3}},
                                                            {"測点番号"_sj, {0, 0}}}};

constexpr const char* kUsualFont = "ＭＳ ゴシック"_sj;

// Joins the two parts and keeps the result in a static set, so the pointer outlives the call.
// Nodes of a std::set don't move when others are added, and asking again for the same name returns
// the string that is already there.
const char* Key(const char* name, const char* what) {
  static std::set<std::string> keys;
  return keys.insert(std::string(name) + what).first->c_str();
}

}  // namespace

// Fields not set here keep the initial values that ProfileLook itself gives them.
ProfileLook UsualProfileLook() {
  ProfileLook look;
  for (std::size_t i = 0; i < kTexts.size(); ++i) look.texts[i] = {kUsualFont, kTexts[i].height, 0, 0.8, 7};
  for (std::size_t i = 0; i < kLines.size(); ++i) look.lines[i] = kLines[i].usual;
  for (std::size_t i = 0; i < kItems.size(); ++i) {
    // Places count from 1 because 0 means that a row isn't drawn; the usual look thus draws all
    // nine rows, numbered 1 to 9.
    look.rows[i] = {kItems[i].name, static_cast<int>(i) + 1, kItems[i].usual};
  }
  return look;
}

// A name is the table's name followed by the field's, as 見出し文字 and 高さ give 見出し文字高さ. Renaming a
// table entry therefore renames its parameters too.
std::vector<Parameter> ParametersOf(ProfileLook& look) {
  std::vector<Parameter> all;
  for (std::size_t i = 0; i < kTexts.size(); ++i) {
    const auto key = [&](const char* what) { return Key(kTexts[i].name, what); };
    ProfileLook::Text& text = look.texts[i];
    all.emplace_back(key("フォント"_sj), text.font);
    all.emplace_back(key("高さ"_sj), text.height);
    all.emplace_back(key("間隔"_sj), text.pitch);
    all.emplace_back(key("比率"_sj), text.ratio);
    all.emplace_back(key("色"_sj), text.colour);
  }
  for (std::size_t i = 0; i < kLines.size(); ++i) {
    const auto key = [&](const char* what) { return Key(kLines[i].name, what); };
    all.emplace_back(key("色"_sj), look.lines[i].colour);
    all.emplace_back(key("幅"_sj), look.lines[i].lineWidth);
    all.emplace_back(key("種"_sj), look.lines[i].lineType);
  }
  for (std::size_t i = 0; i < kItems.size(); ++i) {
    const auto key = [&](const char* what) { return Key(kItems[i].name, what); };
    ProfileLook::Row& row = look.rows[i];
    all.emplace_back(key("名称"_sj), row.title);
    all.emplace_back(key("作画フラグ"_sj), row.place);
    all.emplace_back(key("少数桁"_sj), row.measure.decimals);
    all.emplace_back(key("単位"_sj), row.measure.unit);
  }
  // These names are literals, which last as long as the program, so they don't go through Key.
  all.emplace_back("作画方向"_sj, look.fromOutlet);
  all.emplace_back("桝四角形幅"_sj, look.boxWidth);
  all.emplace_back("天端高さ"_sj, look.datum);
  all.emplace_back("天端高さ単位"_sj, look.datumMeasure.unit);
  all.emplace_back("天端高さ少数桁"_sj, look.datumMeasure.decimals);
  all.emplace_back("縦断面図作画位置割合"_sj, look.referencePlace);
  all.emplace_back("項目作画高さ割合"_sj, look.rowHeight);
  all.emplace_back("注記線傾き"_sj, look.noteAngle);
  all.emplace_back("掘削加算深さ"_sj, look.trench);
  return all;
}

// ---- the window ----

namespace {

// The rows that are drawn, from the top.
std::vector<std::size_t> OrderOf(const ProfileLook& look) {
  std::vector<std::size_t> order;
  for (std::size_t i = 0; i < look.rows.size(); ++i) {
    if (look.rows[i].place > 0) order.push_back(i);
  }
  // Only the order of the places counts, not gaps between them: places 2, 0 and 5 give the rows 0
  // and 2. Rows with equal places stay in the order of the table.
  std::ranges::stable_sort(order, {}, [&](std::size_t i) { return look.rows[i].place; });
  return order;
}

}  // namespace

bool EditProfileLook(ProfileLook& look) {
  constexpr std::size_t kLongestTitle = 49;
  // Index i in both lists belongs to row i of kItems: the box that shows the row and the field
  // with its title.
  constexpr int kBoxes[] = {1090, 1094, 1097, 1100, 1103, 1106, 1109, 1112, 1115};
  constexpr int kTitles[] = {1092, 1096, 1099, 1102, 1105, 1108, 1111, 1114, 1117};
  ProfileLook edited = look;
  // The window offers one font for the whole sheet. It starts with that of the titles, and
  // accepting gives it to every text.
  std::string font = look.texts[ProfileLook::TITLES].font;
  std::vector<std::size_t> order = OrderOf(look);
  std::array<int, ProfileLook::ROWS> shown{};
  for (const std::size_t i : order) shown[i] = 1;
  int chosen = 0;

  std::vector<Row> items;
  for (std::size_t i = 0; i < kItems.size(); ++i) {
    items.push_back(Beside(
        {Check(kBoxes[i], kItems[i].name, shown[i]),
         Enabled([&shown, i] { return shown[i] != 0; }, Text(kTitles[i], "", edited.rows[i].title, kLongestTitle))}));
  }
  const auto titles = [&] {
    std::vector<std::string> texts;
    for (const std::size_t i : order) texts.emplace_back(kItems[i].name);
    return texts;
  };
  // The positions are places within `order`, not numbers of rows.
  const auto swap = [&](int a, int b) {
    std::swap(order[static_cast<std::size_t>(a)], order[static_cast<std::size_t>(b)]);
  };
  // Resets what the window shows: font, rows, direction and order. Text heights, lines and scales
  // keep their values, and so does the datum where its field is absent.
  const auto takeUsual = [&] {
    const ProfileLook usual = UsualProfileLook();
    font = kUsualFont;
    edited.rows = usual.rows;
    edited.fromOutlet = 0;
    if (kPiping.isMechanical) edited.datum = usual.datum;
    order = OrderOf(usual);
    shown.fill(1);
  };
  std::vector<Row> directions{Radio(1119, "起点桝 -> 公共桝"_sj, edited.fromOutlet, 0),
                              Radio(1118, "公共桝 -> 起点桝"_sj, edited.fromOutlet, 1)};
  if (kPiping.isMechanical) {
    directions.push_back(Beside({Number(1124, "地盤高さ基準値"_sj, edited.datum), Note("mm")}));
  }
  Dialog window(
      "縦断面図初期値設定"_sj,
      {Choose(1093, "文字フォント"_sj, font, BuildFontNameList()),
       Beside({Box("項目"_sj, items),
               Box(nullptr,
                   {Box("作画方向"_sj, directions),
                    Box("表示順番"_sj, {List(1120, "", chosen, titles, ProfileLook::ROWS),
                                        UpDown(
                                            1121, chosen, [&] { return static_cast<int>(order.size()); }, swap)})})}),
       Beside({Button(1123, "既定値"_sj, takeUsual), OkCancel("保存"_sj)})});
  // Unticking removes a row and leaves the others in order; ticking adds it at the bottom. From 0,
  // 1, 2, unticking 1 gives 0, 2, and ticking it again gives 0, 2, 1. One handler serves every box
  // since it compares all rows with `order`.
  for (const int box : kBoxes) {
    window.On(box, [&] {
      std::erase_if(order, [&](std::size_t i) { return shown[i] == 0; });
      for (std::size_t i = 0; i < shown.size(); ++i) {
        if (shown[i] != 0 && std::ranges::find(order, i) == order.end()) order.push_back(i);
      }
    });
  }
  if (window.Run() != 1) return false;
  for (ProfileLook::Text& text : edited.texts) text.font = font;
  // Places are cleared first, so that rows missing from `order` end with 0 and aren't drawn. The
  // others are then numbered from 1 without gaps.
  for (ProfileLook::Row& row : edited.rows) row.place = 0;
  for (std::size_t i = 0; i < order.size(); ++i) edited.rows[order[i]].place = static_cast<int>(i) + 1;
  look = edited;
  return true;
}
