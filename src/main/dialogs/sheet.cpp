/*
 * Turns the header of a drawing into a Sheet that rows can edit, and back again. The constructor
 * reads the texts, scale and paper, SheetRows binds fields to them, and WriteTo stores them with
 * the drawing size worked out from paper and scale. Paper numbers run in blocks of seven, lying
 * and upright by turns for each series, while a Sheet keeps size and direction apart. FollowPaper
 * keeps width and height in step with the chosen paper, and RememberTexts feeds the histories that
 * the rows offer.
 */
#include "main/dialogs/sheet.h"

#include "main/system/papers.h"
#include "main/system/system.h"
#include "platform/number_text.h"

using namespace rows;

namespace {

constexpr int kSize = 1400;
constexpr int kDirection = 502;
constexpr int kSizes = 7;  // in each series, lying or upright
constexpr int kOtherSize = 2 * kSizes;
constexpr std::size_t kLongestText = 256;  // bytes

struct TitleText {
  int id;
  const char* caption;
  std::string Sheet::*text;
  const char* history;
};

constexpr TitleText kTitleTexts[] = {{1300, "図面名"_sj, &Sheet::name, "NZ_STR1"},
                                     {1301, "作者名"_sj, &Sheet::author, "NZ_STR2"},
                                     {1302, "備  考"_sj, &Sheet::remarks, "NZ_STR3"}};

constexpr const char* kScaleHistory = "NZ_STR4";

std::vector<std::string> SizeNames() {
  std::vector<std::string> names;
  for (int size = 0; size < kOtherSize; ++size) {
    // Only lying papers are asked for, skipping the upright block of each series: size 9 gives 9 /
    // 7 * 14 + 2 = 16. The name is cut at its first space, or kept whole if it has none.
    const std::string name = NameOfPaper(size / kSizes * 2 * kSizes + size % kSizes);
    names.push_back(name.substr(0, name.find(' ')));
  }
  names.emplace_back(NameOfPaper(kPapers));
  return names;
}

std::string TextOf(double size) { return platform::FormatDoubleText(size, 6, true); }

}  // namespace

Sheet::Sheet(const PX_DBHEAD& info)
    : name(platform::FieldText(info.texts[kTextDrawingName])),
      author(platform::FieldText(info.texts2[kTextAuthor])),
      remarks(platform::FieldText(info.texts2[kTextRemarks])),
      scale(info.scale),
      size(kOtherSize),
      width(info.paperWidth),
      height(info.paperHeight) {
  // An unknown code leaves the size at kOtherSize, with width and height from the header.
  const int paper = NumberOfPaper(info.paperCode);
  if (paper == kPapers) return;
  // Paper 23 gives size 7 + 2 = 9 and, as 23 / 7 is odd, upright. Paper() goes back the same way:
  // (1 * 2 + 1) * 7 + 2 = 23.
  size = paper / (2 * kSizes) * kSizes + paper % kSizes;
  isUpright = paper / kSizes % 2;
}

int Sheet::Paper() const {
  return size == kOtherSize ? kPapers : (size / kSizes * 2 + isUpright) * kSizes + size % kSizes;
}

void Sheet::WriteTo(PX_DBHEAD& info) const {
  platform::CopyText(info.texts[kTextDrawingName], name);
  platform::CopyText(info.texts2[kTextAuthor], author);
  platform::CopyText(info.texts2[kTextRemarks], remarks);
  info.scale = scale;
  info.paperCode = PaperOf(Paper()).code;
  info.paperWidth = width;
  info.paperHeight = height;
  // A paper 420 wide at a scale of 0.01 covers 42000 in the drawing. The scale must not be 0; the
  // limit on its row sees to that.
  info.drawingWidth = width / scale;
  info.drawingHeight = height / scale;
}

std::vector<std::string> ScalesToChoose() {
  std::vector<std::string> scales = GetCadSystem().config.SCALE;
  // The configured scales come first, followed by those used before that aren't among them.
  for (const std::string& scale : InputHistory(kScaleHistory)) {
    if (std::ranges::find(scales, scale) == scales.end()) scales.push_back(scale);
  }
  return scales;
}

std::vector<Row> SheetRows(Sheet& sheet) {
  const auto positive = [](int refusal) {
    return Limits{.least = 1e-8, .refusal = GetMessageText(refusal), .title = GetMessageText(5150)};
  };
  const If isOther = [&sheet] { return sheet.size == kOtherSize; };
  std::vector<Row> rows;
  for (const TitleText& one : kTitleTexts) {
    rows.push_back(ComboText(one.id, one.caption, sheet.*one.text, kLongestText, InputHistory(one.history)));
  }
  Limits scales = positive(7490);
  scales.isBelowOne = true;
  rows.push_back(Combo(1401, "縮尺 1/○"_sj, sheet.scale, ScalesToChoose(), scales));
  rows.push_back(
      Beside({List(kSize, "用紙種類"_sj, sheet.size, SizeNames()),
              Enabled([=] { return !isOther(); }, List(kDirection, "", sheet.isUpright, {"横"_sj, "縦"_sj}))}));
  rows.push_back(Enabled(isOther, Number(1303, "用紙横ｻｲｽﾞ"_sj, sheet.width, positive(7491))));
  rows.push_back(Enabled(isOther, Number(1304, "用紙縦ｻｲｽﾞ"_sj, sheet.height, positive(7491))));
  // Given as a function and not as a text, since width and scale can change while the window is
  // open.
  rows.push_back(Beside({Note("図面横ｻｲｽﾞ"_sj), Note([&sheet] { return TextOf(sheet.width / sheet.scale); })}));
  rows.push_back(Beside({Note("図面縦ｻｲｽﾞ"_sj), Note([&sheet] { return TextOf(sheet.height / sheet.scale); })}));
  return rows;
}

void FollowPaper(Dialog& window, Sheet& sheet) {
  for (const int choice : {kSize, kDirection}) {
    window.On(choice, [&sheet] {
      // A free size keeps the numbers of the last paper as a start for the user's own.
      if (sheet.size == kOtherSize) return;
      const ::Paper paper = PaperOf(sheet.Paper());
      sheet.width = paper.width;
      sheet.height = paper.height;
    });
  }
}

// Goes through the same table as SheetRows, so each text lands in the history from which its field
// offers it.
void RememberTexts(const Sheet& sheet) {
  for (const TitleText& one : kTitleTexts) AddInputHistory(sheet.*one.text, one.history);
  AddInputHistory(platform::FormatScaleText(sheet.scale), kScaleHistory);
}
