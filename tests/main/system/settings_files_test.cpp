#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "main/program/start.h"
#include "main/server/server.h"
#include "main/system/settings_xml.h"
#include "main/system/system.h"
#include "main/window/window.h"
#include "main/window/window_table.h"
#include "message_boxes.h"
#include "platform/files.h"
#include "user_folder.h"

namespace {

// Gives every member a value that none had before.
int changes = 0;
std::string NewText() { return std::to_string(++changes) + " <ソ表&\"'> \r\n 表 "_sj; }

}  // namespace

static void Change(std::string& value) { value = NewText(); }
template <class T>
requires std::is_arithmetic_v<T>
static void Change(T& value) { value = static_cast<T>(value + ++changes + static_cast<T>(0.1)); }
template <class T, std::size_t N>
static void Change(std::array<T, N>& values) {
  for (T& value : values) Change(value);
}
template <class T>
static void Change(std::vector<T>& values) {
  values.resize(values.size() + 2);
  for (T& value : values) Change(value);
}
// clang-format off
#define SETTINGS(name) static void Change(name& settings) {
#define MEMBER(type, name, ...) Change(settings.name);
#define UNSAVED(type, name, value)
#define END_SETTINGS }
// clang-format on
#include "main/system/settings_members.inc"

namespace {

void Write(const std::filesystem::path& path, const std::string& text) {
  platform::FileWriter writer(path);
  ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
}

class SettingsFiles : public UserFolderTest {
 protected:
  SettingsFiles() {
    std::filesystem::create_directories(own);
    Forget();
  }
  ~SettingsFiles() override { Forget(); }

  void Forget() {
    system.systemSettings = {};
    system.localSettings = {};
  }

  CCadSystem& system = GetCadSystem();
  const std::filesystem::path own = folder / "QV/NorvoCad";
  MessageBoxes boxes;
};

}  // namespace

TEST_F(SettingsFiles, BringEveryMemberBack) {
  Change(system.systemSettings);
  Change(system.localSettings);
  ASSERT_EQ(system.SaveConfigData(), 0);
  ASSERT_EQ(system.SaveLocalSettings(), 0);
  const ConfigDataXml systemSettings = system.systemSettings;
  const LocalSettingsXml localSettings = system.localSettings;
  Forget();
  EXPECT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.LoadLocalSettings(), 0);
  EXPECT_TRUE(system.systemSettings == systemSettings);
  EXPECT_TRUE(system.localSettings == localSettings);
  EXPECT_TRUE(boxes.said.empty());
}

// Another copy of the program has the same files.
TEST_F(SettingsFiles, GetOnlyWhatWasChangedHere) {
  ASSERT_EQ(system.LoadLocalSettings(), 0);
  LocalSettingsXml others = system.localSettings;
  others.Setup.iUndoCount = 7;
  others.Setup.szDefPaperStr2 = "others";
  Write(own / "LocalSettings.xml", SettingsXml<LocalSettingsXml>::Write(others));
  Write(own / "LocalSettings.ini", "[System]\r\niCursorShape=2\r\n");
  system.setup.szDefPaperStr2 = "own";
  ASSERT_EQ(system.SaveLocalSettings(), 0);
  ASSERT_EQ(system.LoadLocalSettings(), 0);
  EXPECT_EQ(system.setup.iUndoCount, 7);
  EXPECT_EQ(system.setup.iCursorShape, 2);
  EXPECT_EQ(system.setup.szDefPaperStr2, "own");
}

TEST_F(SettingsFiles, OfTheOtherKindAreNotTaken) {
  system.config.TT = "title";
  ASSERT_EQ(system.SaveConfigData(), 0);
  system.config.TT = "other";
  ASSERT_EQ(system.SaveConfigData(), 0);
  Write(own / "ConfigData.xml", SettingsXml<LocalSettingsXml>::Write({}));
  ASSERT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.config.TT, "title");
}

TEST_F(SettingsFiles, AreWrittenInTheFormOfTheInstalledOnes) {
  const std::optional<std::string> configData = platform::ReadFile(GetExeDir() / "ConfigData.xml");
  const std::optional<std::string> localSettings = platform::ReadFile(GetExeDir() / "LocalSettings.xml");
  ASSERT_TRUE(configData && localSettings);
  ConfigDataXml read;
  EXPECT_EQ(SettingsXml<ConfigDataXml>::Read(*configData, read), "");
  EXPECT_EQ(SettingsXml<ConfigDataXml>::Write(read), *configData);
  EXPECT_EQ(SettingsXml<LocalSettingsXml>::Write({}), *localSettings);
}

TEST_F(SettingsFiles, LoseNoMoreThanWhatIsWrongInThem) {
  Write(own / "LocalSettings.xml",
        "<!DOCTYPE boost_serialization [<!ENTITY e SYSTEM \"" + (folder / "secret").string() +
            "\">]><boost_serialization "
            "signature=\"serialization::archive\"><Window><MOUSE>1</MOUSE><TbarDisp><count>9</count><item>a</item></"
            "TbarDisp>"
            "</Window><Setup><iDigit>x</iDigit><unknown><iDigit>8</iDigit></unknown><szLPatRd>&e;</szLPatRd>"
            "<bZero>0</bZero><dDefPaperScale>1e-2</dDefPaperScale><dDelPaperCx>inf</dDelPaperCx>"
            "<iCmdPanelCurrPage><count>7</count><item>1</item><item>2</item><item>3</item><item>4</item><item>5</item>"
            "<item>6</item></iCmdPanelCurrPage></Setup></boost_serialization>");
  Write(folder / "secret", "secret");
  LocalSettingsXml expected;
  expected.Window.MOUSE = 1;
  expected.Window.TbarDisp = {"a"};
  expected.Setup.bZero = 0;
  expected.Setup.dDefPaperScale = 0.01;
  expected.Setup.iCmdPanelCurrPage = {1, 2, 3, 4, 5};
  EXPECT_EQ(system.LoadLocalSettings(), 0);
  EXPECT_TRUE(system.localSettings == expected);
}

TEST_F(SettingsFiles, ABrokenOneGivesWayToTheOneBefore) {
  system.config.USERNAME = "first";
  ASSERT_EQ(system.SaveConfigData(), 0);
  system.config.USERNAME = "second";
  ASSERT_EQ(system.SaveConfigData(), 0);
  const std::string whole = *platform::ReadFile(own / "ConfigData.xml");
  const std::string half = whole.substr(0, whole.size() / 2);

  Write(own / "ConfigData.xml", half);
  EXPECT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.config.USERNAME, "first");
  EXPECT_EQ(platform::ReadFile(own / "ConfigData.broken"), half);
  Forget();
  EXPECT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.config.USERNAME, "first");
  EXPECT_TRUE(boxes.said.empty());

  Write(own / "ConfigData.xml", "<boost_serialization signature=\"other\"/>");
  Write(own / "ConfigData.bak", "");
  EXPECT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.config.USERNAME, ConfigData().USERNAME);
  EXPECT_EQ(system.config.TT, "brioCAD設備Z"_sj);  // as installed
  ASSERT_EQ(boxes.said.size(), 1U);                // the user's own settings are lost
  EXPECT_TRUE(boxes.said[0].find("の読込みに失敗しました。("_sj) != std::string::npos);
}

TEST_F(SettingsFiles, StayWholeOnAFullDisk) {
  ASSERT_EQ(system.SaveConfigData(), 0);
  const std::optional<std::string> before = platform::ReadFile(own / "ConfigData.xml");
  system.config.USERNAME = "new";

  rlimit limit{};
  getrlimit(RLIMIT_FSIZE, &limit);
  const rlimit small{.rlim_cur = 100, .rlim_max = limit.rlim_max};
  const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  const int result = system.SaveConfigData();
  setrlimit(RLIMIT_FSIZE, &limit);
  std::signal(SIGXFSZ, oldHandler);

  EXPECT_EQ(result, -1);
  EXPECT_EQ(platform::ReadFile(own / "ConfigData.xml"), before);
  ASSERT_EQ(boxes.said.size(), 1U);
  EXPECT_TRUE(boxes.said[0].find("の書き出しに失敗しました。("_sj) != std::string::npos);
  EXPECT_EQ(system.SaveConfigData(), 0);
}

TEST_F(SettingsFiles, ComeBackWhenTheirFolderIsGone) {
  std::filesystem::remove_all(folder);
  EXPECT_EQ(system.LoadLocalSettings(), 0);
  std::filesystem::remove_all(folder);
  system.setup.iUndoCount = 33;
  EXPECT_EQ(system.SaveLocalSettings(), 0);
  Forget();
  EXPECT_EQ(system.LoadLocalSettings(), 0);
  EXPECT_EQ(system.setup.iUndoCount, 33);
}

TEST_F(SettingsFiles, FollowTheInstalledOneAndKeepWhatTheUserChanged) {
  ConfigDataXml earlier;  // the program that was installed before
  earlier.SYSTEM.TT = "earlier";
  earlier.SYSTEM.File.BACKUPDIR = "earlier";
  Write(own / "ConfigData.installed", SettingsXml<ConfigDataXml>::Write(earlier));
  ConfigDataXml users = earlier;
  users.SYSTEM.USERNAME = "user";
  Write(own / "ConfigData.xml", SettingsXml<ConfigDataXml>::Write(users));

  const auto expectMerged = [&] {
    EXPECT_EQ(system.LoadConfigData(), 0);
    EXPECT_EQ(system.config.USERNAME, "user");
    EXPECT_EQ(system.config.TT, "brioCAD設備Z"_sj);
  };
  expectMerged();
  expectMerged();
  system.config.TT = "my own";
  ASSERT_EQ(system.SaveConfigData(), 0);
  EXPECT_EQ(system.LoadConfigData(), 0);
  EXPECT_EQ(system.config.TT, "my own");
}

TEST_F(SettingsFiles, TakeEffectWhenTheProgramStarts) {
  system.LoadConfigData();
  system.config.SystemColor.COLOR_SYS_BK.Color = "#102030";
  system.setup.bBkColor = 2;
  system.setup.LMsFg = KO_SNAP_END_OR_CROSSING | KO_SNAP_MIDDLE;
  system.setup.iRubberCol = 16;
  system.setup.iDigit_dEps = 6;
  system.setup.iEpsMode = 0;
  system.setup.iUndoCount = 0;
  system.SaveConfigData();
  system.SaveLocalSettings();
  std::ofstream(own / "LocalSettings.ini") << "[System]\niEpsMode=0\niHighlightColor=5\n";
  Forget();
  ASSERT_EQ(StartSystem(""), 0);
  EXPECT_EQ(GetDrawBkColor(), 0x102030U);
  EXPECT_EQ(SnapModes(), KO_SNAP_MIDDLE | KO_SNAP_END | KO_SNAP_CROSSING);
  EXPECT_EQ(system.setup.iRubberCol, 3);
  EXPECT_DOUBLE_EQ(system.setup.dEps, 1e-7);
  EXPECT_EQ(NxSetHighlightColor(2), 5);
  EXPECT_EQ(PXioUndoFgGet(MakeDatabase().get()), 0);
  EXPECT_EQ(system.config.SCALE.size(), 16U);
  EXPECT_TRUE(std::filesystem::is_directory(own / "TEMP"));
}

TEST_F(SettingsFiles, TolerancesAreSetAnewOnceAndThenKept) {
  system.LoadLocalSettings();
  system.ApplyLocalSettings();
  EXPECT_DOUBLE_EQ(system.setup.dEps, 1e-6);
  EXPECT_DOUBLE_EQ(system.setup.dEpsAngle, 1e-4);
  system.SaveLocalSettings();
  system.setup.iDigit_dEps = 8;
  system.setup.iDigit_dEpsAngle = 12;
  system.SaveLocalSettings();
  Forget();
  system.LoadLocalSettings();
  system.ApplyLocalSettings();
  EXPECT_DOUBLE_EQ(system.setup.dEps, 1e-9);
  EXPECT_DOUBLE_EQ(system.setup.dEpsAngle, 1e-4);
}

TEST(Colours, AreReadFromTheirTexts) {
  const std::pair<const char*, std::uint32_t> cases[] = {{"#F46358", 0xF46358}, {"", 0},  {"red", 0},
                                                         {"#12", 0x12},         {"#", 0}, {"#FFFFFF00", 0xFFFFFF}};
  for (const auto& [text, colour] : cases) EXPECT_EQ(ParseColorText(text), colour) << text;
}
