#include <fstream>

#include "main/program/startup_args.h"
#include "main/system/system.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "user_folder.h"

namespace {

class Settings : public UserFolderTest {
 protected:
  template <class Block>
  std::intptr_t Answer(std::uint32_t message, Block& block) {
    return Answer(message, 0, reinterpret_cast<std::intptr_t>(&block));
  }
  std::intptr_t Answer(std::uint32_t message, std::intptr_t wParam, std::intptr_t lParam = 0) {
    const auto handler = std::ranges::find(SettingsHandlers(), message, &Handler::message);
    return handler == SettingsHandlers().end() ? -1 : handler->answer(wParam, lParam);
  }
  std::string Stored(const char* key) {
    char output[257] = "";
    KO_CONFIG_BLOCK block{.section = "線分"_sj, .key = key, .text = "default", .output = output};
    EXPECT_EQ(Answer(KOMSG_CMDPARA_GET, block), 1);
    return output;
  }

  const std::filesystem::path parameters = folder / "QV/NorvoCad/SETTEI/sonota.ini";
};

}  // namespace

TEST_F(Settings, CommandsFindTheirParametersAgain) {
  const std::filesystem::path installed = GetExeDir() / "SETTEI/sonota.ini";
  const std::optional<std::string> before = platform::ReadFile(installed);
  ASSERT_TRUE(before);

  EXPECT_EQ(Stored("モード"_sj), "default");
  EXPECT_FALSE(std::filesystem::exists(parameters));
  KO_CONFIG_BLOCK block{.section = "線分"_sj, .key = "モード"_sj, .text = "2"};
  EXPECT_EQ(Answer(KOMSG_CMDPARA_SET, block), 1);
  EXPECT_EQ(Stored("モード"_sj), "2");
  EXPECT_TRUE(platform::ReadFile(parameters)->starts_with(*before));
  EXPECT_EQ(platform::ReadFile(installed), before);

  const std::string longText(300, 'x');
  block.text = longText.c_str();
  EXPECT_EQ(Answer(KOMSG_CMDPARA_SET, block), 1);
  EXPECT_EQ(Stored("モード"_sj), longText.substr(0, 256));
}

TEST_F(Settings, ACommandWritesIntoTheUsersOwnFile) {
  KO_CONFIG_BLOCK setting{.section = "CONFIG", .key = "DIM", .text = "SETTEI/sonota.ini"};
  EXPECT_NE(Answer(KOMSG_SET_SYS_INI, setting), 0);
  char path[260] = "";
  KO_CONFIG_BLOCK question{.key = "DIM", .output = path};
  EXPECT_EQ(Answer(KOMSG_GET_CONFIG_PATH, question), 1);
  EXPECT_TRUE(std::string_view(path).starts_with(folder.c_str())) << path;
  EXPECT_EQ(platform::ReadFile(platform::PathOf(path)), platform::ReadFile(GetExeDir() / "SETTEI/sonota.ini"));
}

TEST_F(Settings, ACommandSavesWhenItWantsToAndMay) {
  platform::IniFile ini(MakeUserSettingsFile("sonota.ini", kSettingsData));
  ASSERT_TRUE(ini.Set("PTNSAVE", "5004", "0"));
  SetCmdParaSave(false);
  EXPECT_EQ(Answer(KOMSG_CMDPARA_SAVE, 5001), 0);
  SetCmdParaSave(true);
  EXPECT_EQ(Answer(KOMSG_CMDPARA_SAVE, 5001), 1);
  EXPECT_EQ(Answer(KOMSG_CMDPARA_SAVE, 5004), 0);
  SetCmdParaSave(false);
}

TEST_F(Settings, TheRunningProgramAnswersForItsMemory) {
  char output[4] = "";
  KO_PROFILE_BLOCK block{.section = "SYSTEM",
                         .key = "Menu/AppPanelType",
                         .text = "9",
                         .output = output,
                         .size = sizeof output,
                         .file = "%SYSTEM_MEMORY%ConfigData.xml"};
  EXPECT_EQ(Answer(KOMSG_GET_PROFILE_STRING, block), 1);
  EXPECT_STREQ(output, "1");
  EXPECT_EQ(Answer(KOMSG_WRITE_PROFILE_STRING, block), 0);
  block.key = "Menu/Other";
  block.text = "long default";
  EXPECT_EQ(Answer(KOMSG_GET_PROFILE_STRING, block), 1);
  EXPECT_STREQ(output, "lon");
}

TEST_F(Settings, AProgramSettingIsChangedHereAndInItsFile) {
  CCadSystem& system = GetCadSystem();
  system.LoadConfigData();
  const auto get = [&](const char* key) {
    char output[257] = "";
    KO_CONFIG_BLOCK block{.section = "SYSTEM", .key = key, .output = output};
    EXPECT_EQ(Answer(KOMSG_GET_SYS_INI, block), 1);
    return std::string(output);
  };
  const auto set = [&](const char* key, const char* text) {
    KO_CONFIG_BLOCK block{.section = "SYSTEM", .key = key, .text = text};
    return Answer(KOMSG_SET_SYS_INI, block);
  };
  EXPECT_EQ(set("USERNAME", "設計 <1>"_sj), 1);
  EXPECT_EQ(set("SystemColor/COLOR_PANEL/Color", "#102030"), 1);
  EXPECT_EQ(set("ZUMENDIR", "/plans"), 1);
  EXPECT_EQ(set("PAPERORG", "1"), 1);
  EXPECT_EQ(set("LANGUAGE", "English"), 0);
  EXPECT_EQ(set("NOTHING", "1"), 0);
  system.systemSettings = {};
  system.localSettings = {};
  system.LoadConfigData();
  system.LoadLocalSettings();
  EXPECT_EQ(get("USERNAME"), "設計 <1>"_sj);
  EXPECT_EQ(get("SystemColor/COLOR_PANEL/Color"), "#102030");
  EXPECT_EQ(system.config.File.ZUMENDIR, "/plans");
  EXPECT_EQ(get("PAPERORG"), "1");
  EXPECT_EQ(system.setup.bPaperOrg, 1);
  EXPECT_EQ(get("LANGUAGE"), "0");
  EXPECT_EQ(get("NOTHING"), "");
  system.systemSettings = {};
  system.localSettings = {};
}

TEST_F(Settings, AValueThatTheUserDoesNotHoldIsTheProgramsOwn) {
  platform::IniFile own(GetUserDataFolder() / "LocalSettings.ini");
  ASSERT_TRUE(own.Set("System", "iDrawColor", "7"));
  char output[20] = "";
  KO_PROFILE_BLOCK block{.section = "System",
                         .key = "iHighlightColor",
                         .text = "9",
                         .output = output,
                         .size = sizeof output,
                         .file = "%USER_LOCAL_APPDATA%LocalSettings.ini"};
  EXPECT_EQ(Answer(KOMSG_GET_PROFILE_STRING, block), 1);
  EXPECT_STREQ(output, "2");
  block.key = "iDrawColor";
  EXPECT_EQ(Answer(KOMSG_GET_PROFILE_STRING, block), 1);
  EXPECT_STREQ(output, "7");

  block.file = "missing.ini";
  EXPECT_EQ(Answer(KOMSG_GET_PROFILE_STRING, block), 0);
  EXPECT_EQ(Answer(KOMSG_WRITE_PROFILE_STRING, block), 0);
  EXPECT_FALSE(std::filesystem::exists("missing.ini"));
}

TEST_F(Settings, AnOrderOfAnotherProgramIsRead) {
  const std::filesystem::path data = folder / "QV/NorvoCad";
  EXPECT_EQ(ReadLinkStartMode(), -1);
  const std::pair<const char*, int> cases[] = {{"3\r\n", 1}, {"10", 10}, {"8", -1}, {"", -1}, {"x", -1}, {"1", 99}};
  for (const auto& [order, task] : cases) {
    EXPECT_FALSE(std::filesystem::exists(data / "DENKID/hiroisyuukei.csv"));
    std::ofstream(data / "SETTEI/to_cad.atr") << order;
    EXPECT_EQ(ReadLinkStartMode(), task) << order;
  }
  EXPECT_TRUE(std::filesystem::exists(data / "DENKID/hiroisyuukei.csv"));
}

TEST_F(Settings, RemarksAreNoPartOfAValue) {
  platform::IniFile ini(GetUserDataFolder() / "NorvoCad.ini");
  ASSERT_TRUE(ini.Set("BOOT", "/A", "5001 // 線分"_sj));
  EXPECT_EQ(GetSysIniString("BOOT", "/a"), "5001");
  EXPECT_EQ(GetSysIniString("SYSTEM", "SYSTEMDIR"), GetExeDir().string() + "/");
}

TEST_F(Settings, TheCommandLineNamesFilesAndSwitches) {
  const std::string plain = (folder / "a.kcf").string();
  const std::string blank = (folder / "new plan.kcf").string();
  for (const std::string& name : {plain, blank}) {
    platform::FileWriter writer(name);
    ASSERT_TRUE(writer.Commit());
  }
  using Files = std::vector<std::string>;
  const struct {
    std::string line;
    Files files;
    std::string switches, key;
  } cases[] = {
      {"", {}, "", ""},
      {plain + " " + blank + " /b", {plain, blank}, "/b", "/b"},
      {"\"" + blank + "\" \"" + plain + "\"", {blank, plain}, "", ""},
      {"-a /25", {}, "-a/25", "/a/NUM"},
      {"/no/such.kcf", {"/no/such.kcf"}, "", ""},
  };
  for (const auto& expected : cases) {
    const StartupArgs args = ReadStartupArgs(expected.line);
    EXPECT_EQ(args.files, expected.files) << expected.line;
    EXPECT_EQ(args.switches, expected.switches);
    EXPECT_EQ(args.switchKey, expected.key);
  }
}

TEST(Messages, HaveTheirNumbers) {
  const std::pair<int, const char*> cases[] = {{1000, "システムの環境が異常です"_sj},
                                               {1009, ""},
                                               {6072, "自由 "_sj},
                                               {7619, "このファイルのラスターデータは表示できません。"_sj},
                                               {1002, "?ERROR?"},
                                               {-1, "?ERROR?"},
                                               {8000, "?ERROR?"}};
  for (const auto& [number, text] : cases) EXPECT_STREQ(GetMessageText(number), text) << number;
}
