// "環境設定": what the user sets for all drawings, on ten pages. A page that is left keeps its changes; Cancel takes
// back those of the open one.
#include <QTabBar>
#include <QTabWidget>

#include "lib/drawdb/drawdb.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/settings_rows.h"
#include "main/panels/panels.h"
#include "main/system/system.h"
#include "main/window/window.h"
#include "platform/number_text.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// Rows change the settings where they stand. What these hold in another form the page keeps itself, and hands over when
// it is left.
class SettingsPage {
 public:
  // Tab holds the pages through this base and deletes them through it.
  virtual ~SettingsPage() = default;
  // Called once, by MakeTabs. Rows may be bound to members of the page, so the page has to live as
  // long as its form.
  virtual std::vector<Row> Rows() = 0;
  // Hands over what the page holds in another form. It can run several times for one page, as the
  // user may come back to a tab and leave it again.
  virtual void Leave() {}

 protected:
  LocalSettingsSetup& setup = GetCadSystem().setup;
};

// The value of a button is its position in the list: in SystemA 1204 sets 0, 1205 sets 1 and 1206
// sets 2. Reordering the captions would change the meaning of stored settings.
std::vector<Row> Radios(int& value, std::initializer_list<std::pair<int, const char*>> captions) {
  std::vector<Row> radios;
  for (const auto& [id, caption] : captions) {
    radios.push_back(Radio(id, caption, value, static_cast<int>(radios.size())));
  }
  return radios;
}

std::vector<Row> Joined(std::vector<Row> rows, std::vector<Row> more) {
  rows.insert(rows.end(), more.begin(), more.end());
  return rows;
}

class SystemA final : public SettingsPage {
  std::vector<Row> Rows() override {
    const std::vector<std::uint32_t> grounds = {0x000000, 0xFFFFFF,
                                                ParseColorText(GetCadSystem().config.SystemColor.COLOR_SYS_BK.Color)};
    return {Check(1100, "コマンドメニューのヘルプを表示する"_sj, setup.bToolHlp),
            Check(1101, "起動時にメニュー等の画面位置を初期化する"_sj, resetsPlaces_),
            Check(1102, "数値入力画面を表示する"_sj, setup.bDspNumDlgFg),
            Box("色の表示"_sj, Radios(setup.bColorMode, {{1204, "忠実に表示する"_sj},
                                                         {1205, "背景色と同じ場合、色を微調整する"_sj},
                                                         {1206, "背景色と同じ場合、色を反転させる"_sj}})),
            Colour(1401, "背景色"_sj, setup.bBkColor, 0, grounds),
            Colour(1402, "ラバーバンドの色"_sj, setup.iRubberCol, 1, RubberColours)};
  }

  // The setting has the opposite sense of the check box: ticked stores 0. The member below turns
  // it round in the same way when the page is made.
  void Leave() override { setup.bWindowSz = resetsPlaces_ == 0; }

  // As they come out over the ground: inverted on a white one.
  static std::vector<std::uint32_t> RubberColours() {
    std::vector<PX_COLOUR> colours(kColours);
    PxioStyleGet(colours.data(), nullptr, nullptr);
    // One byte of the ground serves for the three channels. On white it is 0xFF and turns 0x00
    // into 0xFF; on black it is 0 and leaves the colours as they are.
    const int red = GetDrawBkColor() >> 16 & 0xFF;
    std::vector<std::uint32_t> shown;
    for (std::size_t i = 1; i <= 15; ++i) {
      const auto channel = [=](int value) { return static_cast<std::uint32_t>((value ^ red) & 0xFF); };
      shown.push_back(channel(colours[i].red) << 16 | channel(colours[i].green) << 8 | channel(colours[i].blue));
    }
    return shown;
  }

  int resetsPlaces_ = setup.bWindowSz == 0;
};

class SystemB final : public SettingsPage {
  std::vector<Row> Rows() override {
    // One number holds the four sections as bits: the first and the third alone give 1 + 4 = 5.
    int& sections = GetCadSystem().window.ToolPanelDispMode;
    return {
        Beside({Text(1300, "図面フォルダ"_sj, setup.SysZumenDir, 256), Button(1100, "参照"_sj, [this] { Browse(); })}),
        Check(1103, "システム起動時にスタートメニューを開く"_sj, opensStartMenu_),
        Box("基本操作パネルの表示"_sj,
            {Check(1104, "①用紙スケール／座標値"_sj, sections, 1), Check(1105, "②属性設定／レイヤ"_sj, sections, 2),
             Check(1106, "③検出設定"_sj, sections, 4), Check(1107, "④その他設定"_sj, sections, 8)})};
  }

  void Leave() override { setup.iStartOpenDlgFg = opensStartMenu_ == 0; }

  void Browse() {
    const auto folders =
        platform::AskForFiles("フォルダを選択してください。"_sj, "", platform::FileWish::Folder, {}, setup.SysZumenDir);
    // An empty answer means that no folder was chosen, and the old one stays.
    if (!folders.empty()) setup.SysZumenDir = folders[0];
  }

  int opensStartMenu_ = setup.iStartOpenDlgFg == 0;
};

class Recovery final : public SettingsPage {
  std::vector<Row> Rows() override {
    return {Beside({Check(1100, "UNDOを行う"_sj, undoes_), Whole(1300, "回数"_sj, steps_)}),
            Beside({Check(1101, "コマンド数で自動保存する"_sj, backup_.bCountBakup),
                    Whole(1301, "間隔 (コマンド)"_sj, backup_.nBackupCountSpan, {.least = 0})}),
            Beside({Check(1102, "時間で自動保存する"_sj, backup_.bTimeBackup),
                    Whole(1302, "間隔 (分)"_sj, minutes_, {.least = 0, .most = 1e6})})};
  }

  void Leave() override {
    // Seconds are stored but minutes are shown. 90 seconds appear as 1 minute and stay 90 unless
    // the user enters another number; 2 would then store 120. The upper limit of a million minutes
    // keeps the product within an int.
    if (minutes_ != backup_.nBackupTimeSpanSec / 60) backup_.nBackupTimeSpanSec = minutes_ * 60;
    // A count of 0 is how undo is switched off, so the check box needs no setting of its own.
    const int steps = undoes_ != 0 ? steps_ : 0;
    // Stores the new count and compares it with the old one in a single step. Only a change goes
    // on to the open windows.
    if (steps == std::exchange(setup.iUndoCount, steps)) return;
    for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) {
      PXioUndoFgSet(CadWndInfo(view)->Db(), steps != 0);
    }
  }

  CadFileBackupSettings& backup_ = GetCadSystem().localSettings.CadFileBackup;
  int undoes_ = setup.iUndoCount != 0;
  int steps_ = undoes_ != 0 ? setup.iUndoCount : LocalSettingsSetup().iUndoCount;  // offered when it comes on again
  int minutes_ = backup_.nBackupTimeSpanSec / 60;
};

class GridPage final : public SettingsPage {
  std::vector<Row> Rows() override { return GridRows(); }
};

class Detection final : public SettingsPage {
  std::vector<Row> Rows() override {
    // The first row stands for 1 and the second for 0, so these can't be built with Radios.
    return {Box("要素の検出"_sj, {Radio(1200, "データベースの登録順"_sj, setup.bElmHit, 1),
                                  Radio(1201, "一番最後に登録した要素から"_sj, setup.bElmHit, 0)}),
            Check(1100, "ビープ音を出す"_sj, setup.bBeepFind),
            Box("検出点の表示"_sj, Radios(names_, {{1204, "しない"_sj},
                                                   {1205, "指示した時に表示する"_sj},
                                                   {1206, "カーソルを当てた時に表示する"_sj}}))};
  }

  void Leave() override {
    // A stored 5, say, is shown as 1. It is written back only if the user picks another row, so
    // that opening and leaving the page doesn't turn it into 1.
    if (names_ != NamesNow()) setup.iSnapShowMode = names_;
  }

  // Other numbers than those of the rows name a point after the click, too.
  static int NamesNow() {
    const int mode = GetCadSystem().setup.iSnapShowMode;
    return mode == 0 || mode == 2 ? mode : 1;
  }

  int names_ = NamesNow();
};

class Margins final : public SettingsPage {
  std::vector<Row> Rows() override {
    return Joined(
        {Box("図面の原点"_sj,
             {Beside({Radio(1204, "左下"_sj, originAtCorner_, 1), Radio(1205, "中央"_sj, originAtCorner_, 0)})})},
        MarginRows(input_, 1));
  }

  void Leave() override {
    // Comes first because the colours are handed over even when the margins are refused. A refusal
    // still stores the origin for the program, but leaves the open drawing alone. before_ then
    // keeps its old value, so the next time the page is left with good margins the drawing
    // follows.
    const bool isTaken = input_.Take(setup.paper_margin);
    if (originAtCorner_ == before_) return;
    setup.bPaperOrg = originAtCorner_;
    if (!isTaken || GetCurrentCadDb() == nullptr) return;
    before_ = originAtCorner_;
    GetCurrentCadDb()->info->originAtCorner = originAtCorner_;
    MarkDocumentModified();
    ZoomActiveWndToSheet();
  }

  static int OriginNow() {
    // The open drawing goes before the setting. Comparing with 0 leaves just the two values that
    // the radio buttons know.
    const PX_DB* const drawing = GetCurrentCadDb();
    return (drawing != nullptr ? drawing->info->originAtCorner : GetCadSystem().setup.bPaperOrg) != 0;
  }

  MarginInput input_{setup.paper_margin};
  // before_ is initialised from this member and must stay declared after it.
  int originAtCorner_ = OriginNow();
  int before_ = originAtCorner_;
};

class Numbers final : public SettingsPage {
  std::vector<Row> Rows() override {
    return {List(1400, "小数点以下の桁数"_sj, setup.iDigit, {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"}),
            Check(1100, "ゼロサプレス"_sj, setup.bZero),
            List(1401, "数値誤差"_sj, length_, Tolerances(kLengthEpsDigits)),
            List(1403, "角度誤差"_sj, angle_, Tolerances(kAngleEpsDigits)), Button(1003, "初期化"_sj, [this] {
              if (platform::Ask(0, "数値誤差を初期化します。"_sj, "確認"_sj, platform::Icon::None,
                                platform::Buttons::OkCancel) != platform::Answer::Ok) {
                return;
              }
              // Changes only the two choices on the page; the settings follow in Leave.
              length_ = kLengthEpsDigits.usual - kLengthEpsDigits.fewest;
              angle_ = kAngleEpsDigits.usual - kAngleEpsDigits.fewest;
            })};
  }

  void Leave() override {
    // The lists count from 0 while the settings hold digits, so the fewest digits are added here
    // and taken off below. With a fewest of 3, choice 2 would store 5.
    setup.iDigit_dEps = length_ + kLengthEpsDigits.fewest;
    setup.iDigit_dEpsAngle = angle_ + kAngleEpsDigits.fewest;
    // Both digits have to be stored before they are applied.
    GetCadSystem().ApplyTolerances();
  }

  static std::vector<std::string> Tolerances(const EpsDigits& digits) {
    std::vector<std::string> texts;
    for (int n = digits.fewest; n <= digits.most; ++n) {
      // The text shows one place more than the digits say: 3 digits read as 0.0001.
      texts.push_back(platform::FormatDoubleText(std::pow(10.0, -(n + 1)), 15, true));
    }
    return texts;
  }

  int length_ = setup.iDigit_dEps - kLengthEpsDigits.fewest;
  int angle_ = setup.iDigit_dEpsAngle - kAngleEpsDigits.fewest;
};

class CursorPage final : public SettingsPage {
  std::vector<Row> Rows() override {
    return Joined(CursorRows("クロスカーソル"_sj), {Check(1100, "検出枠の表示"_sj, setup.bCurSorAreaDsp)});
  }
  void Leave() override {
    const int now = GetCadSystem().config.CURSOR02TYPE;
    // The row writes straight into the configuration, so a change shows only against the value
    // remembered here. Remembering the new one at once keeps a second leaving from saving again.
    if (std::exchange(hand_, now) != now) GetCadSystem().SaveConfigData();
    // Sent each time the page is left, changed or not.
    platform::Send(GetMainFrameWnd(), {KOMSG_FRAME_LAYOUT});
  }

  int hand_ = GetCadSystem().config.CURSOR02TYPE;
};

class Extensions final : public SettingsPage {
  std::vector<Row> Rows() override {
    return {Check(1100, "点検出モードに従わない"_sj, setup.bCurModeChk),
            Check(1103, "残値カーソルを表示する"_sj, setup.bLastPosViewFg)};
  }
};

class Display final : public SettingsPage {
  std::vector<Row> Rows() override {
    constexpr const char* kSameSize = "常に同じサイズで表示"_sj;
    constexpr const char* kAsPaper = "用紙スケールに合わせて表示"_sj;
    return {Box("端点"_sj, {Radio(1200, kSameSize, setup.bTermDrawFg, 1), Radio(1201, kAsPaper, setup.bTermDrawFg, 0)}),
            Box("点"_sj, {Radio(1204, kSameSize, setup.bPointSize, 1), Radio(1205, kAsPaper, setup.bPointSize, 0)}),
            Box("線幅"_sj, {Radio(1207, "線幅を表現しない"_sj, setup.bLineWidthSize, 1),
                            Radio(1208, "適度な幅になるよう自動調整"_sj, setup.bLineWidthSize, 2),
                            Radio(1203, kAsPaper, setup.bLineWidthSize, 0)})};
  }
};

// Members are destroyed from last to first. The form therefore goes before the page to which its
// rows are bound, and their order here must stay.
struct Tab {
  const char* caption;
  std::unique_ptr<SettingsPage> page;
  std::unique_ptr<Form> form;
};

std::vector<Tab> MakeTabs() {
  std::vector<Tab> tabs;
  const auto add = [&](const char* caption, std::unique_ptr<SettingsPage> page) {
    // Moving the pointer afterwards leaves the page itself where it is, so the bindings of its
    // rows hold.
    auto form = std::make_unique<Form>(page->Rows());
    tabs.push_back({caption, std::move(page), std::move(form)});
  };
  add("システム環境Ａ"_sj, std::make_unique<SystemA>());
  add("システム環境Ｂ"_sj, std::make_unique<SystemB>());
  add("回復"_sj, std::make_unique<Recovery>());
  add("グリッド"_sj, std::make_unique<GridPage>());
  add("検出"_sj, std::make_unique<Detection>());
  add("マージン / 用紙枠"_sj, std::make_unique<Margins>());
  add("数値表現/誤差"_sj, std::make_unique<Numbers>());
  add("カーソル"_sj, std::make_unique<CursorPage>());
  add("拡張設定"_sj, std::make_unique<Extensions>());
  add("表示"_sj, std::make_unique<Display>());
  return tabs;
}

}  // namespace

void SetUpProgram() {
  std::vector<Tab> tabs = MakeTabs();
  QTabWidget sheet;
  for (const Tab& tab : tabs) sheet.addTab(tab.form.get(), platform::ToQt(tab.caption));
  const int width = sheet.tabBar()->sizeHint().width();  // all tabs are seen
  sheet.setMinimumWidth(width);
  for (const Tab& tab : tabs) tab.form->setMaximumWidth(width * 3 / 5);  // and fields are not as wide
  // Points into the vector, which must not grow or shrink from here on.
  Tab* open = &tabs.front();
  // Taken anew whenever a tab opens, so it puts back only what was changed since then.
  std::function<void()> putBack = open->form->Keep();
  const auto leave = [&] {
    open->form->Refresh();  // what was refused is gone
    open->page->Leave();
  };
  // Connected after the tabs are added, because adding the first one already reports a change.
  // When the signal comes, open is still the tab being left, and index is the new one.
  QObject::connect(&sheet, &QTabWidget::currentChanged, [&](int index) {
    leave();
    open = &tabs[static_cast<std::size_t>(index)];
    putBack = open->form->Keep();
  });
  Dialog window("環境設定"_sj, {Own(100, sheet), OkCancel()});
  // OK has to leave the open page too, since no change of tab does it. On Cancel its Leave isn't
  // called, and what the page held itself is dropped.
  window.Run() == 1 ? leave() : putBack();
  // Taking the forms out below changes the current tab. Still connected, that would call Leave
  // even after Cancel.
  sheet.disconnect();
  // The tab widget became the parent of the forms and would delete them, though the tabs own them.
  // It is destroyed before the tabs, so the forms must be free of it by then.
  for (const Tab& tab : tabs) tab.form->setParent(nullptr);
  // Needed after Cancel as well, because pages left earlier keep their changes.
  RepaintWindows();
  RefreshToolPanel();
}
