#include "app/cmdelec/style_windows.h"

#include "lib/shared/fonts.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

constexpr Limits AboveZero(const char* refusal) {
  return {.least = 1e-8, .refusal = refusal, .title = "文字スタイル"_sj};
}
constexpr Limits kHeight = AboveZero("「高さ」は、0より大きい値を入力してください。"_sj);
constexpr Limits kRatio = AboveZero("「縦横比」は、0より大きい値を入力してください。"_sj);

Row ColourRow(int id, int& colour) { return Colour(id, "色"_sj, colour); }
Row FontRow(std::string& font) { return Choose(1011, "フォント"_sj, font, BuildFontNameList()); }

}  // namespace

bool EditTextStyle(TextStyle& style) {
  Dialog window("文字スタイル"_sj,
                {ColourRow(1006, style.colour), FontRow(style.font), Number(1004, "高さ"_sj, style.height, kHeight),
                 Number(1219, "間隔"_sj, style.pitch), Number(1220, "縦横比"_sj, style.ratio, kRatio), OkCancel()});
  return window.Run() == 1;
}

bool EditNoteStyle(TextStyle& style, NoteOverrides& overrides) {
  Dialog window(
      "傍記文字スタイル設定"_sj,
      {Beside({Check(1209, "色"_sj, overrides.colour), Colour(1006, "", style.colour)}),
       Beside({Check(1210, "フォント"_sj, overrides.font), Choose(1011, "", style.font, BuildFontNameList())}),
       Beside({Check(1211, "高さ"_sj, overrides.height), Number(1004, "", style.height, kHeight)}), OkCancel()});
  return window.Run() == 1;
}

bool EditLineStyle(LineStyle& style, const char* caption) {
  Dialog window(caption, {ColourRow(1005, style.colour), Picker(1025, "線種"_sj, Pick::LineType, style.lineType),
                          Picker(1224, "線幅"_sj, Pick::LineWidth, style.lineWidth), OkCancel("OK", "キャンセル"_sj)});
  return window.Run() == 1;
}
