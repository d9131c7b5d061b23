/*
 * Works the settings sheet page by page and checks what lasts: after OK and a new start, after OK
 * without a change, after cancelling, and after a refused margin. Open queues the user's part for
 * the sheet that SetUpProgram then shows. Work sets a row or presses a button, and Shown reads a
 * row back. Row numbers repeat from page to page, so the right tab has to be in front before a row
 * is used.
 */
#include <gmock/gmock.h>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"

namespace {

class SettingsSheet : public RunningProgram {
 protected:
  // Given to Work in place of a row, it brings the page with that caption to the front.
  static constexpr int kTabs = 100;

  static void Open(const std::function<void(Dialog& sheet)>& user) {
    QTimer::singleShot(0, [&] { user(*Dialog::Front()); });
    SetUpProgram();
  }

  struct Change {
    int row;
    const char* value;
  };
  struct PageChanges {
    const char* tab;
    std::vector<Change> changes;
  };

  // Every row of every page, with another value than the program comes with.
  const std::vector<PageChanges> everything = {
      {"システム環境Ａ"_sj, {{1100, "off"}, {1101, "on"}, {1102, "off"}, {1205, "on"}, {1401, "1"}, {1402, "7"}}},
      {"システム環境Ｂ"_sj,
       {{1300, "/tmp/図面"_sj}, {1103, "off"}, {1104, "off"}, {1105, "off"}, {1106, "off"}, {1107, "off"}}},
      {"回復"_sj, {{1300, "25"}, {1101, "off"}, {1301, "9"}, {1102, "off"}, {1302, "7"}}},
      {"グリッド"_sj, {{1300, "455"}, {1301, "303.3"}}},
      {"検出"_sj, {{1200, "on"}, {1100, "off"}, {1205, "on"}}},
      {"マージン / 用紙枠"_sj,
       {{1204, "on"},
        {1400, "5"},
        {1104, "on"},
        {1402, "6"},
        {1305, "1"},
        {1306, "2"},
        {1307, "3"},
        {1308, "4"},
        {1309, "5"},
        {1310, "6"},
        {1311, "7"},
        {1312, "8"}}},
      {"数値表現/誤差"_sj, {{1400, "2"}, {1100, "off"}, {1401, "0.001"}, {1403, "0.00001"}}},
      {"カーソル"_sj, {{1201, "on"}, {1100, "off"}, {1101, "off"}}},
      {"拡張設定"_sj, {{1100, "off"}, {1103, "on"}}},
      {"表示"_sj, {{1200, "on"}, {1204, "on"}, {1208, "on"}}},
  };
};

}  // namespace

TEST_F(SettingsSheet, KeepsEveryValueForTheNextStart) {
  Open([&](Dialog& sheet) {
    for (const auto& [tab, changes] : everything) {
      ASSERT_TRUE(sheet.Work(kTabs, tab)) << tab;
      for (const auto& [row, value] : changes) {
        // A value that was there already would prove nothing after the restart.
        EXPECT_NE(sheet.Shown(row), value) << tab << row;
        EXPECT_TRUE(sheet.Work(row, value)) << tab << row;
      }
    }
    sheet.Work(1, "");
  });
  CCadSystem& system = GetCadSystem();
  // Saving has to come before the clearing. After that, what the sheet shows can only come from
  // disk or from the defaults, not from memory.
  system.SaveLocalSettings();
  system.localSettings = {};
  system.systemSettings = {};
  system.LoadConfigData();
  system.LoadLocalSettings();
  system.ApplyLocalSettings();
  Open([&](Dialog& sheet) {
    for (const auto& [tab, changes] : everything) {
      sheet.Work(kTabs, tab);
      for (const auto& [row, value] : changes) EXPECT_EQ(sheet.Shown(row), value) << tab << row;
    }
    sheet.Work(2, "");
  });
  EXPECT_DOUBLE_EQ(system.setup.dEps, 0.001);
  EXPECT_TRUE(boxes.empty());
}

TEST_F(SettingsSheet, AnUntouchedOkChangesNothing) {
  const LocalSettingsXml before = GetCadSystem().localSettings;
  ClearDocumentModified();
  Open([&](Dialog& sheet) {
    // Visits the pages without touching a row: filling a page and leaving it must not alter a
    // value.
    for (const PageChanges& page : everything) sheet.Work(kTabs, page.tab);
    sheet.Work(1, "");
  });
  EXPECT_EQ(GetCadSystem().localSettings, before);
  EXPECT_FALSE(CadWndInfo(GetCurrentCadWnd())->modified);
}

TEST_F(SettingsSheet, CancelTakesBackTheOpenPageOnly) {
  Open([&](Dialog& sheet) {
    sheet.Work(kTabs, "回復"_sj);
    sheet.Work(1300, "33");
    // Turning to another tab takes over the page that is left, which is why the 33 outlives the
    // cancel below.
    sheet.Work(kTabs, "グリッド"_sj);
    sheet.Work(1300, "100");
    sheet.Work(1301, "0");  // refused
    sheet.Work(2, "");
  });
  EXPECT_EQ(GetCadSystem().setup.iUndoCount, 33);
  // The 100 was accepted by its row, but it belongs to the page still open, so both grid values
  // fall back to 910.
  EXPECT_EQ(GetCadSystem().setup.grid, (DPointEx{910, 910, 0}));
}

TEST_F(SettingsSheet, OneWrongMarginLeavesAllOfThem) {
  const PaperMarginEx before = GetCadSystem().setup.paper_margin;
  QTimer::singleShot(0, [] {
    Dialog::Front()->Work(1305, "12");
    // Too large for a margin. It also keeps the good 12 from being taken, with one message for the
    // lot.
    Dialog::Front()->Work(1312, "100");
    Dialog::Front()->Work(1400, "0");
    Dialog::Front()->Work(1, "");
  });
  SetUpMargins();
  EXPECT_EQ(boxes.size(), 1);
  PaperMarginEx expected = before;
  // The paper colour is no margin: its new value is taken although the margins are refused.
  expected.papercolor = 0;
  EXPECT_EQ(GetCadSystem().setup.paper_margin, expected);
}
