/*
 * Runs the settings windows through the same checks, driven by a table of windows, rows and
 * values. One test sets every value in the table, acts out a restart and looks for the values
 * again; another presses OK without a change and compares the settings and the drawing with copies
 * made before. Open queues the user's part and calls the function that shows the window. Further
 * tests cover the scales of a page, cancelling, a refused margin, and the option menu files, whose
 * entries must name settings that exist.
 */
#include <gmock/gmock.h>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/server/pages.h"
#include "main/view/grid.h"
#include "platform/ini.h"
#include "platform/modules.h"

namespace {

// Stands in for a row in the table; its value is then the caption of the tab to open.
constexpr int kTabs = 100;

struct Change {
  int row;  // a tab brings its rows to the front
  const char* value;
};

// `open` is a plain function pointer, so a lambda put there cannot capture anything.
struct Window {
  const char* name;
  void (*open)();
  std::vector<Change> changes;  // every row, with another value than the program comes with
};

// The order within a list matters: 1300 is a different row under each of several tabs, so the
// entry for the tab has to stand ahead of its rows.
const Window kWindows[] = {
    {"環境設定"_sj,
     SetUpProgram,
     {{kTabs, "システム環境Ａ"_sj},
      {1100, "off"},
      {1101, "on"},
      {1102, "off"},
      {1205, "on"},
      {1401, "1"},
      {1402, "7"},
      {kTabs, "システム環境Ｂ"_sj},
      {1300, "/tmp/図面"_sj},
      {1103, "off"},
      {1104, "off"},
      {1105, "off"},
      {1106, "off"},
      {1107, "off"},
      {kTabs, "回復"_sj},
      {1300, "25"},
      {1101, "off"},
      {1301, "9"},
      {1102, "off"},
      {1302, "7"},
      {kTabs, "グリッド"_sj},
      {1300, "455"},
      {1301, "303.3"},
      {kTabs, "検出"_sj},
      {1200, "on"},
      {1100, "off"},
      {1206, "on"},
      {kTabs, "マージン / 用紙枠"_sj},
      {1204, "on"},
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
      {1312, "8"},
      {kTabs, "数値表現/誤差"_sj},
      {1400, "2"},
      {1100, "off"},
      {1401, "0.001"},
      {1403, "0.00001"},
      {kTabs, "カーソル"_sj},
      {1201, "on"},
      {1100, "off"},
      {1101, "off"},
      {kTabs, "拡張設定"_sj},
      {1100, "off"},
      {1103, "on"},
      {kTabs, "表示"_sj},
      {1200, "on"},
      {1204, "on"},
      {1208, "on"}}},
    {"グリッド"_sj,
     [] {
       // Both openings, before and after the restart, thus begin with the grid hidden.
       ShowGrid(false);
       SetUpGrid();
     },
     {{1300, "0.333333333"}, {1301, "1000"}, {1401, "1/3"}, {1208, "on"}}},
    {"カーソル形状"_sj, SetUpCursor, {{1202, "on"}, {1101, "off"}}},
    {"座標表示モード"_sj, SetUpCoordinates, {{1201, "on"}}},
    {"マージン"_sj,
     SetUpMargins,
     {{1400, "0"},
      {1104, "on"},
      {1402, "256"},
      {1305, "11"},
      {1306, "12"},
      {1307, "13"},
      {1308, "14"},
      {1309, "15"},
      {1310, "16"},
      {1311, "17"},
      {1312, "99.9"}}},
};

class SettingsWindows : public RunningProgram {
 protected:
  // Hides the grid again, so that the next test does not begin with what this one left shown.
  ~SettingsWindows() override { ShowGrid(false); }

  static void Open(void (*open)(), const std::function<void(Dialog& window)>& user) {
    QTimer::singleShot(0, [&] { user(*Dialog::Front()); });
    open();
  }

  static void PressOk(Dialog& window) {
    window.Work(1, "");
    // Looks for a front window first, because `window` may be gone once the first press has closed
    // it.
    if (Dialog::Front() != nullptr) window.Work(1, "");  // Enter leads on from the first field
  }

  // As when the program ends and is started again.
  static void StartAnew() {
    CCadSystem& system = GetCadSystem();
    // Save first, then clear, then load: cleared earlier, the defaults would be written over the
    // settings, and without the clearing old values in memory could pass for loaded ones.
    system.SaveLocalSettings();
    system.localSettings = {};
    system.systemSettings = {};
    system.LoadConfigData();
    system.LoadLocalSettings();
    system.ApplyLocalSettings();
  }
};

}  // namespace

TEST_F(SettingsWindows, KeepEveryValueForTheNextStart) {
  for (const auto& [name, open, changes] : kWindows) {
    // Begins each window from the defaults. Otherwise a value set through the window before could
    // already be in place, and the check for a different value would fail.
    GetCadSystem().localSettings = {};
    GetCadSystem().systemSettings = {};
    Open(open, [&](Dialog& window) {
      for (const auto& [row, value] : changes) {
        EXPECT_NE(window.Shown(row), value) << name << row;
        EXPECT_TRUE(window.Work(row, value)) << name << row;
      }
      PressOk(window);
    });
    StartAnew();
    Open(open, [&](Dialog& window) {
      for (const auto& [row, value] : changes) {
        // Tabs are only turned here, not compared, as the window need not open on the page that
        // was last in front.
        if (row == kTabs) {
          window.Work(row, value);
        } else {
          EXPECT_EQ(window.Shown(row), value) << name << row;
        }
      }
      window.Work(2, "");
    });
  }
  EXPECT_TRUE(boxes.empty());
}

TEST_F(SettingsWindows, ChangeNoBitWhenNothingIsChanged) {
  CCadSystem& system = GetCadSystem();
  // Neither 1/3 nor 1000/7 has an exact short decimal form, so a window that writes back the text
  // it shows would change the bits.
  system.setup.grid = {1.0 / 3, 1e3 / 7, 0};
  system.setup.paper_margin.left = 1.0 / 7;
  system.localSettings.CadFileBackup.nBackupTimeSpanSec = 100;  // no whole minutes
  const LocalSettingsXml before = system.localSettings;
  const ConfigDataXml systemBefore = system.systemSettings;
  PXioSetLayerName(0, 3, "配管"_sj, GetCurrentCadDb());
  AddPage(1, 0, GetCurrentCadDb());
  // A copy of the record, made after the name and the page were added, so that only what the
  // windows do can differ from it.
  const PX_DBHEAD_RECORD drawing = *GetCurrentCadDb()->info;
  ClearDocumentModified();
  for (const auto& [name, open, changes] : kWindows) {
    Open(open, [&](Dialog& window) {
      for (const auto& [row, value] : changes) {
        // Opens every page in the table but sets none of its rows.
        if (row == kTabs) window.Work(row, value);
      }
      PressOk(window);
    });
    EXPECT_EQ(system.localSettings, before) << name;
    EXPECT_EQ(system.systemSettings, systemBefore) << name;
  }
  // These windows work on the drawing rather than on the settings, so it is the record and the
  // modified flag that tell whether OK wrote something.
  for (void (*const open)() : {ChangeDrawingInfo, EditPages, ManagePages, SetUpLayers, SetUpLines}) Open(open, PressOk);
  EXPECT_EQ(std::memcmp(&drawing, GetCurrentCadDb()->info, sizeof drawing), 0);
  EXPECT_FALSE(CadWndInfo(GetCurrentCadWnd())->modified);
}

TEST_F(SettingsWindows, KeepBothScalesOfAPage) {
  constexpr int kPages = 1131;
  constexpr int kScaleX = 402;
  constexpr int kScaleY = 1049;
  AddPage(1, 0, GetCurrentCadDb());
  // Names the new page, so that it can be chosen by that name in the list.
  platform::CopyText(PXioGetDbInfoPtr(1, GetCurrentCadDb())->texts[kTextDrawingName], "二階"_sj);
  const auto choosePage = [](Dialog& window) { EXPECT_TRUE(window.Work(kPages, "二階"_sj)); };
  Open(EditPages, [&](Dialog& window) {
    choosePage(window);
    window.Work(kScaleX, "1/2");
    // Setting the first scale carries the second along. Only a second scale set afterwards
    // differs, so the order of the two Work calls counts.
    EXPECT_EQ(window.Shown(kScaleY), window.Shown(kScaleX));
    window.Work(kScaleY, "3");
    PressOk(window);
  });
  Open(EditPages, [&](Dialog& window) {
    choosePage(window);
    // Shows that filling the window from a page with two scales does not make them equal again.
    EXPECT_EQ(window.Shown(kScaleX), "1/2");
    EXPECT_EQ(window.Shown(kScaleY), "3");
    PressOk(window);
  });
}

TEST_F(SettingsWindows, CancelTakesBackTheOpenPageOnly) {
  Open(SetUpProgram, [&](Dialog& sheet) {
    sheet.Work(kTabs, "回復"_sj);
    sheet.Work(1300, "33");
    sheet.Work(kTabs, "グリッド"_sj);
    sheet.Work(1300, "100");
    sheet.Work(1301, "0");  // refused
    sheet.Work(2, "");
  });
  // The tab was changed after the 33, which took that page over; cancelling reaches back no
  // further than the grid page.
  EXPECT_EQ(GetCadSystem().setup.iUndoCount, 33);
  EXPECT_EQ(GetCadSystem().setup.grid, (DPointEx{910, 910, 0}));
}

TEST_F(SettingsWindows, OneWrongMarginLeavesAllOfThem) {
  const PaperMarginEx before = GetCadSystem().setup.paper_margin;
  QTimer::singleShot(0, [] {
    Dialog::Front()->Work(1305, "12");
    // The margin table above has 99.9 accepted for this row; 100 is refused, and the 12 with it.
    Dialog::Front()->Work(1312, "100");
    Dialog::Front()->Work(1400, "0");
    Dialog::Front()->Work(1, "");
  });
  SetUpMargins();
  EXPECT_EQ(boxes.size(), 1);
  // What is expected is the old margins with the new colour, so the refusal covers the margins
  // only.
  PaperMarginEx expected = before;
  expected.papercolor = 0;
  EXPECT_EQ(GetCadSystem().setup.paper_margin, expected);
}

TEST_F(SettingsWindows, OfferInitialValuesOnlyOfSettingsThatThereAre) {
  // A default that no setting is likely to hold: getting it back means that the setting was not
  // found.
  constexpr const char* kNone = "\x01";
  int count = 0;
  for (const auto& entry :
       std::filesystem::directory_iterator(platform::ProgramFolder() / "SETTEI/OptionMenu/System")) {
    const platform::IniFile file(entry.path());
    // SEC lists the names of the other sections, each of which describes one group of settings.
    for (const auto& [place, section] : file.Read("SEC")) {
      const auto values = file.Read(section);
      std::map<std::string, std::string> named(values.begin(), values.end());
      for (const auto& [key, caption] : values) {
        // NAME_01 gives _01, which leads to SEC_01, KEY_01 and FILE_01. Each key needs an
        // underscore, even one that is passed over below, since substr throws without it.
        const std::string number = key.substr(key.find('_'));
        if (!key.starts_with("NAME") || named.contains("INIT" + number)) continue;  // or it may be missing yet
        std::string value;
        GetProfileStringRouted(named["SEC" + number], named["KEY" + number], kNone, value, named["FILE" + number]);
        EXPECT_NE(value, kNone) << section << caption;
        ++count;
      }
    }
  }
  // Keeps the test from passing when the files are empty or their keys are no longer recognised.
  EXPECT_GT(count, 20);
}
