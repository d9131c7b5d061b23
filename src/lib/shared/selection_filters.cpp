#include "lib/shared/selection_filters.h"

#include <array>

#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

struct Kind {
  const char* name;
  std::uint32_t bits;
  const char* ofTexts = name;
};

constexpr Kind kKinds[] = {
    {"線"_sj, PX_KIND_LINE},
    {"点"_sj, PX_KIND_POINT},
    {"円"_sj, PX_KIND_CIRCLE},
    {"円弧"_sj, PX_KIND_ARC},
    {"楕円"_sj, PX_KIND_ELLIPSE},
    {"楕円弧"_sj, PX_KIND_ELLIPTIC_ARC},
    {"文字"_sj, PX_KIND_TEXT},
    {"グループ"_sj, PX_KIND_GROUP | PX_KIND_SYMBOL, "グループ内文字"_sj},
    {"寸法グループ"_sj, PX_KIND_GROUP2, "寸法ｸﾞﾙｰﾌﾟ内文字"_sj},
    {"作図部品"_sj, PX_KIND_DRAW_GROUP},
};

constexpr int kOk = 1;
constexpr int kFirstSample = 200;  // the box of number 0
constexpr int kAll = -1;           // bits of a word
constexpr std::uint32_t kAllColours = 0xFFFFFF;

// For each bit a box with a number and its sample, in columns.
Row Samples(int firstNumber, int& chosen, const std::function<Row(int number)>& sample) {
  constexpr int kLines = 8;
  std::vector<Row> columns;
  for (int first = 0; first < 32; first += kLines) {
    std::vector<Row> lines;
    for (int bit = first; bit < first + kLines; ++bit) {
      const int number = firstNumber + bit;
      lines.push_back(Beside(
          {Check(kFirstSample + number, std::to_string(number), chosen, static_cast<int>(1U << bit)), sample(number)}));
    }
    columns.push_back(Box(nullptr, std::move(lines)));
  }
  return Beside(std::move(columns));
}

}  // namespace

void AskForKinds(PX_SEARCH& search, std::uint32_t offered, bool ofTexts) {
  int kinds = static_cast<int>(search.kinds);
  int all = 0;
  std::vector<Row> rows;
  for (const auto& [name, bits, nameOfTexts] : kKinds) {
    const int bit = static_cast<int>(offered & bits);
    const int id = 101 + static_cast<int>(rows.size());
    all |= bit;
    rows.push_back(Enabled([bit] { return bit != 0; }, Check(id, ofTexts ? nameOfTexts : name, kinds, bit)));
  }
  rows.push_back(Button(100, "全選択"_sj, [&] { kinds = (kinds & all) == all ? kinds & ~all : kinds | all; }));
  rows.push_back(OkCancel("完了"_sj));
  if (Dialog("要素"_sj, std::move(rows)).Run() == kOk) search.kinds = static_cast<std::uint32_t>(kinds);
}

void AskForLineTypes(PX_SEARCH& search) {
  int types = static_cast<int>(search.lineTypes);
  Dialog window("線種"_sj, {Samples(0, types, [](int number) { return Sample(Pick::LineType, number); }),
                            Button(120, "全選択"_sj, [&] { types = types == kAll ? 0 : kAll; }), OkCancel("完了"_sj)});
  if (window.Run() == kOk) search.lineTypes = static_cast<std::uint32_t>(types);
}

void AskForColours(PX_SEARCH& search) {
  std::array<int, std::size(PX_SEARCH{}.colours.words)> chosen;
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    chosen[i] = search.commonColours == kAllColours ? kAll : static_cast<int>(search.colours.words[i]);
  }
  const auto areAll = [&] { return std::ranges::count(chosen, kAll) == std::ssize(chosen); };

  constexpr const char* kPages[] = {"1-32", "33-64", "65-96", "97-128", "129-160", "161-192", "193-224", "225-256"};
  std::vector<Row> rows;
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    rows.push_back(Page(kPages[i], {Samples(static_cast<int>(i) * 32 + 1, chosen[i], ColourSample)}));
  }
  rows.push_back(Button(150, "全選択"_sj, [&] { chosen.fill(areAll() ? 0 : kAll); }));
  rows.push_back(OkCancel("完了"_sj));
  if (Dialog("色彩"_sj, std::move(rows)).Run() != kOk) return;
  search.commonColours = areAll() ? kAllColours : 0;
  for (std::size_t i = 0; i < chosen.size(); ++i) search.colours.words[i] = static_cast<std::uint32_t>(chosen[i]);
}
