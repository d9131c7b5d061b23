#include "lib/parts/part_group.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "lib/parts/shape_files.h"
#include "platform/files.h"
#include "platform/modules.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace fs = std::filesystem;

namespace {

constexpr const char* kSettings = "groups.ini";

class PartGroups : public testing::Test {
 protected:
  PartGroups() {
    setenv("XDG_DATA_HOME", users.c_str(), 1);
    Clear();
    Write(programs / kSettings, "[SYSTEM]\nSC1=灯\nSC3=DEFAULT\n[灯]\nMSTFILE=a.mst\nDIR=a\nDEFCODE=4001\n"_sj);
    Write(programs / "a.mst",
          "$VER\t2\n# remark\n400100000001,PAT,1.pat,丸\n400100000002,PAT,2.pat,二\n"
          "40010000003,PAT,3.pat,short\n400100000004,pat,4.pat,lower\n400100000005,VTF,5.okcf,\n"
          "400100000006,STR,WP,\n"_sj);
    Write(programs / "a" / "1.pat", "CIRC,-1,-1,-1,0,0,0,125\nPOINT,7,-1,-1,0,0,-125\n");
    Write(programs / "a" / "100" / "1.pat", "CIRC,-1,-1,-1,0,0,0,250\n");
  }
  ~PartGroups() override {
    Clear();
    unsetenv("XDG_DATA_HOME");
  }

  void Clear() const {
    fs::remove_all(users);
    fs::remove_all(programs);
  }
  static void Write(const fs::path& path, std::string_view text) {
    fs::create_directories(path.parent_path());
    platform::FileWriter writer(path);
    ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
  }
  PartGroup Open() const { return {folder, kSettings, "灯"_sj}; }
  static std::vector<std::string> NamesOf(const PartGroup& group) {
    std::vector<std::string> names;
    for (const MasterPart& part : group.Parts()) names.push_back(platform::ToUtf8(part.name));
    return names;
  }

  const std::string name = "part_group_test_" + std::to_string(getpid());  // tests run side by side
  const fs::path users = fs::path(testing::TempDir()) / name;
  const fs::path programs = platform::ProgramFolder() / name;
  const platform::DataFolder folder = platform::DataFolder(name);
};

}  // namespace

TEST_F(PartGroups, SkipRowsThatAreNone) {
  EXPECT_THAT(PartGroup::Names(folder, kSettings), ElementsAre("灯"_sj, "一般"_sj));
  EXPECT_THAT(NamesOf(Open()), ElementsAre("丸", "二", "WP"));
  EXPECT_FALSE(PartGroup(folder, kSettings, "").HasMaster());
}

TEST_F(PartGroups, KeepTheUsersOrderAndPutNewPartsOfTheProgramBehind) {
  PartGroup group = Open();
  std::vector<MasterPart> parts = group.Parts();
  std::ranges::reverse(parts);
  ASSERT_TRUE(group.Store(parts));
  Write(programs / "a.mst",
        "400100000001,PAT,1.pat,丸\n400100000002,PAT,2.pat,二\n400100000006,STR,WP,\n400100000007,PAT,7.pat,新\n"_sj);
  EXPECT_THAT(NamesOf(Open()), ElementsAre("WP", "二", "丸", "新"));
}

TEST_F(PartGroups, GiveOwnPartsCodesThatNoneEverHad) {
  PartGroup group = Open();
  ASSERT_TRUE(group.Set("USRCODEMAX", "0000012"));
  const PartDrawing drawing = group.Open(group.Parts()[0]);
  const MasterPart* const added = group.Add(drawing, "own");
  ASSERT_NE(added, nullptr);
  EXPECT_EQ(added->code, "400110000013");
  EXPECT_TRUE(added->isOwn);
  EXPECT_EQ(group.Get("USRCODEMAX"), "0000013");
  const fs::path file = group.FileOf(*added);
  EXPECT_TRUE(fs::exists(file));

  std::vector<MasterPart> parts = group.Parts();
  parts.pop_back();
  ASSERT_TRUE(group.Store(parts));
  EXPECT_FALSE(fs::exists(file));  // its drawing goes with it
  const MasterPart* const text = group.Add("WP");
  ASSERT_NE(text, nullptr);
  EXPECT_EQ(text->code, "400110000014");
  for (const char* const name : {"a,b", " "}) EXPECT_FALSE(PartGroup::IsName(name)) << name;  // would break its row
}

// Each of two programs read the list before the other one changed it.
TEST_F(PartGroups, KeepWhatAnotherProgramHasStored) {
  PartGroup one = Open();
  PartGroup other = Open();
  ASSERT_NE(one.Add("A"), nullptr);
  ASSERT_NE(other.Add("B"), nullptr);
  EXPECT_THAT(NamesOf(Open()), ElementsAre("丸", "二", "WP", "A", "B"));

  std::vector<MasterPart> parts = one.Parts();  // still without the second one
  std::ranges::reverse(parts);
  ASSERT_TRUE(one.Store(parts));
  EXPECT_THAT(NamesOf(one), ElementsAre("A", "WP", "二", "丸", "B"));
  parts = other.Parts();
  parts.pop_back();
  ASSERT_TRUE(other.Store(parts));
  EXPECT_THAT(NamesOf(other), ElementsAre("A", "WP", "二", "丸"));
}

TEST_F(PartGroups, OpenPartsInTheSizeThatTheScaleOfTheDrawingNeeds) {
  const PartGroup group = Open();
  const struct {
    double scale, radius;
  } cases[] = {{1, 125}, {1.0 / 50, 125}, {1.0 / 100, 250}, {1.0 / 200, 125}};  // there is none for 1/200
  for (const auto& [scale, radius] : cases) {
    const PartDrawing drawing = group.Open(group.Parts()[0], scale);
    ASSERT_TRUE(drawing);
    EXPECT_EQ(drawing.Extent().top, radius) << scale;
  }
  EXPECT_THAT(group.Open(group.Parts()[0], 1).Markers(), testing::SizeIs(1));
  EXPECT_FALSE(group.Open(group.Parts()[1]));
}

TEST_F(PartGroups, FindShapesByTheirFirstLine) {
  Write(programs / "b.PTN", "key1,回路番号\r\nNAME,丸\r\n"_sj);
  Write(programs / "a.ptn", "KEY1,回路番号\nNAME,none\n"_sj);
  Write(programs / "c.ptn", "\nKEY1,回路番号\n"_sj);
  Write(folder.Own("a.ptn"), "KEY1,回路番号\nNAME,own\n"_sj);
  const std::vector<ShapeFile> shapes = FindShapes(folder, ".PTN", "回路番号"_sj);
  ASSERT_EQ(shapes.size(), 2U);
  EXPECT_EQ(shapes[0].shape.Text("NAME"), "own");
  EXPECT_EQ(shapes[1].shape.Text("NAME"), "丸"_sj);
}
