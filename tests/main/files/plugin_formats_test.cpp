// Drawings of other programs, which a plug-in reads and writes.
#include <gmock/gmock.h>

#include <QDateTime>
#include <QFile>

#include <fstream>

#include "../server/running_program.h"
#include "main/files/drawing_files.h"
#include "main/files/files.h"
#include "main/window/window_table.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

extern "C" EXPORTED void LoadTestDrawing(const char*, PX_DB* db) {
  PX_ELEMENT circle{};
  circle.type = PX_TYPE_CIRCLE;
  circle.circle.radius = 5;
  PXioAppendElement(&circle, db);
}

namespace {

class DrawingsOfOtherPrograms : public RunningProgram {
 protected:
  DrawingsOfOtherPrograms() {
    const std::filesystem::path registry = UserFolder() / "formats.def";
    std::ofstream file(registry);
    file << "<?xml version=\"1.0\" encoding=\"UTF-8\"?><CadAppCmd><CmdGroup><Test><dir/><data>";
    for (const int id : {5103, 5104, 5105, 5106, 5107, 5112})
      file << "<item>x," << id << ",testcmd.dll /" << id << "</item>";
    file << "</data></Test></CmdGroup></CadAppCmd>";
    file.close();
    CCadAppCmd& commands = GetCadSystem().commands;  // the first one of an id counts
    std::destroy_at(&commands);
    std::construct_at(&commands);
    commands.ReadRegistry(registry);
    commands.ReadRegistry();
    commands.ReadRegistry(UserFolder() / "commands.def");
  }

  static std::string MakeFile(const char* name) {
    std::ofstream(UserFolder() / name) << name;
    return (UserFolder() / name).string();
  }
};

TEST_F(DrawingsOfOtherPrograms, AreOpenedByTheirOwnCommand) {
  std::vector<std::string> told;
  command = [&](const std::string& text) {
    told.push_back(text);
    KoMAKE_DB();
    KoAPD_LINE({0, 0}, {1, 1});
  };
  std::vector<std::string> wanted;
  const auto open = [&](const char* name, const char* id, bool isChosen = false) {
    const std::string file = MakeFile(name);
    wanted.push_back(std::string(id) + " " + file);
    EXPECT_EQ(OpenDrawingFile(file, isChosen), 1);
  };
  open("a.DXF", "/5103");
  open("b.dxf", "/5105", true);
  open("c.jwc", "/5104");
  open("d.JWK", "/5104");
  open("e.p21", "/5107");
  open("f.jww", "/5112");
  EXPECT_EQ(GetCurrentCadWnd()->document.fileName, "");
  open("g.dwg", "/5105");
  EXPECT_THAT(told, testing::ElementsAreArray(wanted));
  EXPECT_THAT(boxes, IsEmpty());
  EXPECT_EQ(GetCurrentCadWnd()->document.fileName, (UserFolder() / "g.dwg").string());  // saved there, too

  const CCadwinView* const last = GetCurrentCadWnd();
  EXPECT_EQ(OpenDrawingFile(MakeFile("h.pdf")), 0);
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("プラグインが登録されていません"_sj)));
  EXPECT_EQ(GetCurrentCadWnd(), last);
}

TEST_F(DrawingsOfOtherPrograms, AreSavedOnlyWhenTheFileIsWritten) {
  const std::string file = (UserFolder() / "a.dwg").string();
  MarkDocumentModified();
  command = [](const std::string&) {};
  EXPECT_EQ(SaveDrawingFile(GetCurrentCadWnd(), file), 0);
  command = [](const std::string& text) { std::ofstream(text.substr(text.find(' ') + 1)) << "drawing"; };
  EXPECT_EQ(SaveDrawingFile(GetCurrentCadWnd(), file), 1);
  EXPECT_THAT(boxes, IsEmpty());                         // the plug-in says what fails
  EXPECT_EQ(GetCurrentCadWnd()->document.fileName, "");  // a copy for others
}

TEST_F(DrawingsOfOtherPrograms, BecomeOurOwnWhereNobodyWritesTheirKind) {
  CCadwinView* const view = GetCurrentCadWnd();
  SetDocumentFileName(view, (UserFolder() / "a.jwc").string());
  EXPECT_EQ(SaveDrawingFileAs(view, 2), 1);  // the window for names offers one
  EXPECT_EQ(view->document.fileName, (UserFolder() / "a.kcf").string());
}

TEST_F(DrawingsOfOtherPrograms, AreReadInsideARunningCommandWhichGoesOn) {
  const std::string file = MakeFile("a.jww");
  std::vector<std::string> story;
  command = [&](const std::string& text) {
    story.push_back(text.substr(0, text.find(' ')));
    if (!text.empty()) return;
    EXPECT_EQ(KoLOCK_DB(), 1);
    EXPECT_EQ(KoOpenFile(file.c_str()), 1);
    EXPECT_TRUE(IsSelectionPending());
    EXPECT_EQ(RunningCmdId(), kCommand);
  };
  Run({});
  EXPECT_THAT(story, ElementsAre("", "/5112"));
}

TEST_F(DrawingsOfOtherPrograms, ArePlacedAndOfferedAsFarAsPluginsReadThem) {
  const std::shared_ptr<PX_DB> drawing = LoadDrawing(MakeFile("a.jww"));
  ASSERT_NE(drawing, nullptr);
  EXPECT_EQ(PXioGetElmNum(drawing.get()), 1);
  EXPECT_EQ(LoadDrawing(MakeFile("a.jwc")), nullptr);  // lacks the entry
  EXPECT_EQ(boxes.size(), 1U);

  constexpr auto kinds = [](auto read) {
    return read({"図面"_sj, "PDF", "DWG(*.DWG)", "DXF"}, {"*.kcf;*.PDF;*.DWG", "*.PDF", "*.DWG", "*.DXF"});
  };
  EXPECT_EQ(kinds(KindsToRead), "図面 (*.kcf *.DWG);;DWG (*.DWG);;DXF (*.DXF)"_sj);
  EXPECT_EQ(kinds(KindsToWrite), "図面 (*.kcf *.DWG);;DWG (*.DWG)"_sj);
}

TEST_F(DrawingsOfOtherPrograms, WereSavedWhenTheirFileWas) {  // by which pages that show them know their changes
  const std::string name = MakeFile("a.jww");
  QFile file(QString::fromStdString(name));
  ASSERT_TRUE(file.open(QIODevice::ReadWrite));
  ASSERT_TRUE(file.setFileTime(QDateTime({2020, 2, 3}, {4, 5, 6}), QFileDevice::FileModificationTime));
  file.close();
  const PX_DATE saved = LoadDrawing(name)->info->saved;
  EXPECT_THAT((std::vector<int>{saved.year, saved.month, saved.day, saved.weekday, saved.hour, saved.minute}),
              ElementsAre(2020, 2, 3, 1, 4, 5));
}

TEST_F(DrawingsOfOtherPrograms, ComeWithTheScanOfTheSameNameWhereTheUserWantsIt) {
  const std::string scan = MakeFile("a.tif");
  MakeFile("a.dwg");
  const std::filesystem::path settings = MakeUserSettingsFile("dwgin.ini", kSettingsData);
  std::ofstream(settings) << "[TIFF]\r\nLINKLOAD=1\r\n";
  std::vector<std::string> told;
  command = [&](const std::string& text) { told.push_back(text.substr(0, 5)); };
  answers = {platform::Answer::No};
  EXPECT_EQ(OpenDrawingFile(scan), 0);
  EXPECT_THAT(told, IsEmpty());
  answers = {platform::Answer::Yes};
  OpenDrawingFile(scan);
  EXPECT_THAT(told, ElementsAre("/5105"));
  EXPECT_THAT(boxes.back(), HasSubstr("ファイル読み取りエラー"_sj));  // it is no picture
}

}  // namespace
