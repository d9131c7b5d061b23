#include "app/cmdelec/takeoff/panel_counts.h"

#include <algorithm>
#include <cmath>

#include "app/cmdelec/masters.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"

namespace {

constexpr const char* kSection = "パネル設定"_sj;
constexpr std::size_t kRules = 50;

std::string KeyOf(const char* what, std::size_t place) { return what + std::to_string(place + 1); }

}  // namespace

std::optional<std::vector<PanelShare>> SharesOf(std::string_view text) {
  std::vector<PanelShare> shares;
  while (!text.empty()) {
    const std::size_t comma = text.find(',');
    if (comma == text.npos || comma == 0 || comma + 1 == text.size()) return std::nullopt;
    const char digit = text[comma + 1];
    if (digit < '1' || digit > '5') return std::nullopt;
    shares.push_back({std::string(text.substr(0, comma)), digit - '0'});
    text.remove_prefix(comma + 2);
    if (!text.empty() && text[0] != ',') return std::nullopt;
    text.remove_prefix(std::min<std::size_t>(text.size(), 1));
  }
  return shares;
}

std::vector<PanelRule> ReadPanelRules() {
  const SettingsFile settings = ElectricalSettings();
  std::vector<PanelRule> rules(kRules);
  for (std::size_t i = 0; i < kRules; ++i) {
    rules[i] = {settings.Get(kSection, KeyOf("NAME", i).c_str()), settings.Get(kSection, KeyOf("DATA", i).c_str())};
  }
  return rules;
}

CountedPanels CountPanels(std::span<const TakeoffRow> rows, std::span<const PanelRule> rules, const std::string& code) {
  CountedPanels counted{{}, {rows.begin(), rows.end()}};
  for (const PanelRule& rule : rules) {
    double panels = 0;
    for (const PanelShare& share : SharesOf(rule.text).value_or(std::vector<PanelShare>())) {
      const auto isTaken = [&](const TakeoffRow& row) {
        return row.code.starts_with("40") && row.name.starts_with(share.beginning);
      };
      double total = 0;
      for (const TakeoffRow& row : counted.others) total += isTaken(row) ? row.amount : 0;
      panels += std::ceil(total / share.inOne);
      std::erase_if(counted.others, isTaken);
    }
    if (panels == 0) continue;
    counted.panels.push_back(
        {.code = code, .name = rule.name, .size = {}, .unit = TakeoffRow::SHEETS, .amount = panels});
  }
  for (std::vector<TakeoffRow>* const group : {&counted.panels, &counted.others}) {
    std::ranges::stable_sort(*group, {}, &TakeoffRow::name);
  }
  return counted;
}

// ---- the window for the rules: five of them on a page ----

void EditPanelRules() {
  constexpr std::size_t kOnPage = 5;
  constexpr int kName = 1004;
  constexpr int kText = 1009;
  std::vector<PanelRule> rules = ReadPanelRules();
  std::vector<PanelRule> shown(rules.begin(), rules.begin() + kOnPage);
  std::size_t first = 0;

  std::vector<rows::Row> table{
      rows::Beside({rows::Note("No."), rows::Note("集計結果名"_sj), rows::Note("集計対象部材名称"_sj)})};
  for (std::size_t i = 0; i < kOnPage; ++i) {
    const int id = static_cast<int>(i);
    table.push_back(
        rows::Beside({rows::Note([&, i] { return std::to_string(first + i + 1); }),
                      rows::Text(kName + id, "", shown[i].name, 30), rows::Text(kText + id, "", shown[i].text, 50)}));
  }
  table.push_back(rows::Beside({rows::Button(1001, "前頁"_sj), rows::Button(1002, "次頁"_sj)}));
  table.push_back(rows::OkCancel());
  Dialog window(kSection, std::move(table));

  const auto refuse = [&](const char* why, int field) {
    Warn(why, "");
    window.Focus(field);
    return false;
  };
  const auto takePage = [&] {
    for (std::size_t i = 0; i < kOnPage; ++i) {
      const auto& [name, text] = shown[i];
      const int id = static_cast<int>(i);
      if (text.empty() && !name.empty()) return refuse("条件が入力されていません"_sj, kText + id);
      if (name.empty() && !text.empty()) return refuse("名称が入力されていません"_sj, kName + id);
      if (!SharesOf(text)) return refuse("ﾊﾟﾗﾒｰﾀに問題があります"_sj, kText + id);
      rules[first + i] = shown[i];
    }
    return true;
  };
  const auto turnTo = [&](std::size_t page) {
    if (page >= kRules || !takePage()) return;
    first = page;
    std::copy_n(rules.begin() + static_cast<std::ptrdiff_t>(first), kOnPage, shown.begin());
    window.Refresh();
  };
  window.On(1001, [&] { turnTo(first - kOnPage); });
  window.On(1002, [&] { turnTo(first + kOnPage); });
  window.Accepts([&] {
    const int field = window.Focused();
    if (field < kName || field >= kText + static_cast<int>(kOnPage)) return takePage();
    const int row = (field - kName) % static_cast<int>(kOnPage);  // Enter goes on to the next field
    window.Focus(field < kText ? kText + row : kName + (row + 1) % static_cast<int>(kOnPage));
    return false;
  });
  if (window.Run() != 1) return;
  const SettingsFile settings = ElectricalSettings();
  for (std::size_t i = 0; i < kRules; ++i) {
    settings.Set(kSection, KeyOf("NAME", i).c_str(), rules[i].name);
    settings.Set(kSection, KeyOf("DATA", i).c_str(), rules[i].text);
  }
}
