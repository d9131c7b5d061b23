/*
 * Builds rows for grid, cursor and margins that are bound directly to the values they change, so
 * those values must outlive the window. Grid and cursor rows write straight into the system
 * settings. Margins go through MarginInput instead, which splits the frame colour into a colour
 * and a switch; its Take checks the copy and hands it over.
 */
#include "main/dialogs/settings_rows.h"

#include "main/system/system.h"
#include "platform/ui/message_box.h"

using namespace rows;

std::vector<Row> GridRows(double mostX, double mostY) {
  DPointEx& grid = GetCadSystem().setup.grid;
  const auto upTo = [](double most, const char* refusal) {
    return Limits{.least = 1e-8, .most = most, .refusal = refusal, .title = "グリッドの設定"_sj};
  };
  return {Number(1300, "X", grid.x, upTo(mostX, "Ｘの値が不正です。"_sj)),
          Number(1301, "Y", grid.y, upTo(mostY, "Ｙの値が不正です。"_sj))};
}

std::vector<Row> CursorRows(const char* smallCross) {
  CCadSystem& system = GetCadSystem();
  int& shape = system.setup.iCursorShape;
  return {Radio(1200, "クロスヘアーカーソル"_sj, shape, 0), Radio(1201, smallCross, shape, 1),
          Radio(1202, "カーソル"_sj, shape, 2), Check(1101, "手の形"_sj, system.config.CURSOR02TYPE)};
}

// ---- margins ----

MarginInput::MarginInput(const PaperMarginEx& now) : margins(now), showsMargin(now.color > 0) {
  // A colour of 0 or less means that no frame is shown. The copy still holds at least 1, so there
  // is a valid colour when the frame is switched on.
  margins.color = std::max(margins.color, 1);
}

bool AreMarginsPossible(const PaperMarginEx& margins) {
  for (const double margin : {margins.top, margins.bottom, margins.left, margins.right, margins.top2, margins.bottom2,
                              margins.left2, margins.right2}) {
    // Zero is allowed and 100 is not. The first bad value gives the message and ends the check, so
    // there is one message at most.
    if (margin >= 0 && margin < 100 - 1e-8) continue;
    platform::Ask(0, "マージンの値が異常です 0以上100未満の値を入力してください"_sj, "入力チェック"_sj);
    return false;
  }
  return true;
}

bool MarginInput::Take(PaperMarginEx& target) const {
  // Colours are handed over before the check and so survive a refusal.
  target.color = showsMargin != 0 ? margins.color : 0;
  target.papercolor = margins.papercolor;
  if (!AreMarginsPossible(margins)) return false;
  // Copying the margins would bring back the colour of a frame that is switched off, so the one
  // worked out above is put in again.
  const std::int32_t colour = target.color;
  target = margins;
  target.color = colour;
  return true;
}

std::vector<Row> MarginSideRows(PaperMarginEx& margins) {
  const auto sides = [](int id, double& top, double& bottom, double& left, double& right) {
    return std::vector<Row>{Beside({Number(id, "上"_sj, top), Number(id + 1, "下"_sj, bottom)}),
                            Beside({Number(id + 2, "左"_sj, left), Number(id + 3, "右"_sj, right)})};
  };
  return {Box("横図面 (mm)"_sj, sides(1305, margins.top, margins.bottom, margins.left, margins.right)),
          Box("縦図面 (mm)"_sj, sides(1309, margins.top2, margins.bottom2, margins.left2, margins.right2))};
}

std::vector<Row> MarginRows(MarginInput& input, int firstPaperColour) {
  PaperMarginEx& now = input.margins;
  std::vector<Row> rows{
      Colour(1400, "用紙枠の色"_sj, now.papercolor, firstPaperColour),
      Check(1104, "マージン枠の表示"_sj, input.showsMargin),
      Enabled([&input] { return input.showsMargin != 0; }, Colour(1402, "マージン枠の色"_sj, now.color))};
  std::ranges::copy(MarginSideRows(now), std::back_inserter(rows));
  rows.push_back(Button(1001, "一覧より選択"_sj, [&now] { ChooseMargins(now); }));
  return rows;
}
