// The masters of fittings: what comes with the program, and what users add.
#include <fstream>
#include <sstream>

#include "../server/running_program.h"
#include "lib/piping/fittings.h"
#include "lib/piping/own_fittings.h"
#include "lib/shared/figures.h"
#include "lib/shared/geometry.h"
#include "lib/shared/plugin_frame.h"

using namespace geometry;

namespace {

// Checks the piping masters inside the running program, with the fittings that come with it and
// with ones a user registers. A test hands its body to Work, which installs it as the program's
// command and runs it, so the masters, edits and marks are used where a real command would use
// them. Pipes for the fitting test come from PipeOf; the lists on disk are compared as whole texts
// through Contents. After a change to the user's lists the tests build a new PipingMasters,
// because the check is about what was stored, not about what an older object had read.
class FittingMasters : public RunningProgram {
 protected:
  void Work(std::function<void()> act) {
    // Captures act by reference, and act lives only until Work returns, so the command may run
    // only within Run. An ASSERT that fails in a test body leaves just that body; Run still ends
    // in the usual way.
    command = [&](const std::string&) {
      const double tolerances[] = {1e-6, 1e-4};
      KoCAL_INIT(tolerances);
      ServeOwner(GetMainFrameWnd());
      act();
    };
    Run({});
  }
};

Pipe PipeOf(piping::System system, const PipeKind& kind, const PipeSize& size, DPOINT start, DPOINT end) {
  Pipe pipe;
  // Makes twelve characters as long as system + 1 is one digit: system 0 gives 101100000000. The
  // copy below writes these characters without a closing zero.
  const std::string code = platform::Format("101%d00000000", system + 1);
  std::ranges::copy(code, pipe.data.head.code);
  platform::CopyText(pipe.data.kind, kind.name);
  platform::CopyText(pipe.data.size, size.name);
  pipe.data.nominalSize = static_cast<std::int16_t>(size.nominal);
  pipe.data.form = piping::kDoubleLine;
  pipe.ends[0] = {start, start};
  pipe.ends[1] = {end, end};
  return pipe;
}

// Reads in binary, so line ends are compared as they are stored. A file that cannot be opened
// gives an empty string, not an error.
std::string Contents(const std::filesystem::path& file) {
  std::ostringstream text;
  text << std::ifstream(file, std::ios::binary).rdbuf();
  return text.str();
}

}  // namespace

TEST_F(FittingMasters, HaveAnElbowAndABranchForEveryKindAndSize) {
  Work([&] {
    const PipingMasters masters;
    // Three ends seen from the origin: 0 lies to +x, 1 to -x, 2 to +y. Ways {0, 2} therefore meet
    // at 90 degrees and need an elbow, while {0, 1, 2} are a straight run with a branch.
    const DPOINT around[] = {{9000, 0}, {-9000, 0}, {0, 9000}};
    for (int system = 0; system < piping::kSystems; ++system) {
      for (const PipeKind& kind : masters.Kinds(static_cast<piping::System>(system))) {
        for (const PipeSize& size : kind.sizes) {
          for (const std::vector<int>& ways : {std::vector{0, 2}, {0, 1, 2}}) {
            PipingEdit edit;  // nothing of it stays
            std::vector<PX_NODE*> pipes;
            for (const int way : ways) {
              pipes.push_back(edit.Put(PipeOf(static_cast<piping::System>(system), kind, size, {}, around[way])));
            }
            EXPECT_EQ(FitTogether(edit, masters, pipes, {}).result, Fit::DONE)
                << system << ' ' << kind.name << ' ' << size.nominal << ' ' << ways.size();
          }
        }
      }
    }
  });
}

TEST_F(FittingMasters, TakeAFittingOfTheUserAndGiveItBack) {
  Work([&] {
    const platform::DataFolder folder = PipingFolder();
    const std::string before = Contents(folder.Find("PConnect/Tgtname.csv"));
    const std::string installed = Contents(folder.Installed("PConnect/Tgtname.csv"));
    const std::size_t rows = PipingMasters().Fittings().size();
    OwnFittings fittings;
    OwnFitting fitting{.name = "X",
                       .classes = {"A", "B"},
                       .angles = {90, 135},
                       .sizes = {{{20, 20}, "20"}, {{25, 20}, "25x20"}, {{25, 25}, "25"}}};
    // Save writes the number it gives back into the fitting. The later Save, SetShape and Delete
    // calls rely on it to mean the same fitting.
    ASSERT_TRUE(fittings.Save(fitting));
    EXPECT_EQ(fitting.number, 9000);

    const Mark drawn(KoMARK_MAKE());
    KoSET_MARKINDEX(drawn.get(), KoAPD_CIRC({}, 10));
    const PartDrawing shape = PartDrawing::Taken(drawn, {});
    // Seen from marker 1 at the origin, marker 2 lies on +x and marker 3 on +y, so the arms
    // enclose 90 degrees. That is why the same shape passes for 90 and is refused for 135.
    for (const PartMarker& marker : {PartMarker{{0, 0}, 1, 0, 0}, {{10, 0}, 2, 0, 0}, {{0, 10}, 3, 0, 0}})
      shape.Add(marker);
    EXPECT_EQ(FaultOf(shape, 90, false), "");
    EXPECT_EQ(FaultOf(shape, 135, false), "曲がり角度が135度ではありません。"_sj);
    // No size is named here, so the drawing belongs to the angle as a whole; further down one is
    // stored for a single size.
    ASSERT_TRUE(fittings.SetShape(fitting, 90, nullptr, piping::kSingleLine, shape));

    const PipingMasters masters;
    const FittingRow* const row = masters.FindFitting("200000009000");
    ASSERT_NE(row, nullptr);
    EXPECT_EQ(masters.Fittings().size(), rows + 1);
    ASSERT_EQ(row->angles.size(), 2U);
    EXPECT_EQ(row->angles[1].sizes.size(), 3U);
    EXPECT_TRUE(Open(masters, {.row = row, .degrees = 90}, piping::kSingleLine));
    // Two angles times three sizes make six lines, added behind the old text. The three digits
    // before the closing 9000 hold the angle: 090 gives 200000909000, 135 gives 200001359000. In
    // the code of the fitting itself they are 000.
    EXPECT_EQ(Contents(folder.Find("PConnect/Tgtname.csv")),
              before +
                  "200000909000,X,020,020,20\n200000909000,X,025,020,25x20\n200000909000,X,025,025,25\n"
                  "200001359000,X,020,020,20\n200001359000,X,025,020,25x20\n200001359000,X,025,025,25\n");

    fitting.angles = {135};  // what he drew for the other one goes with it
    ASSERT_TRUE(fittings.Save(fitting));
    EXPECT_FALSE(fittings.ShapeOf(fitting, 90));
    EXPECT_EQ(PipingMasters().FindFitting("200000009000")->angles.size(), 1U);

    // Stored for one size and one view, so that Delete also has a drawing of this narrower sort to
    // remove.
    ASSERT_TRUE(fittings.SetShape(fitting, 135, &fitting.sizes[1], piping::kLeftView, shape));
    ASSERT_TRUE(fittings.Delete(fitting));
    EXPECT_EQ(Contents(folder.Find("PConnect/Tgtname.csv")), before);
    EXPECT_EQ(PipingMasters().Fittings().size(), rows);
    EXPECT_FALSE(fittings.ShapeOf(fitting, 135, &fitting.sizes[1], piping::kLeftView));
    EXPECT_EQ(Contents(folder.Installed("PConnect/Tgtname.csv")), installed);
  });
}

TEST_F(FittingMasters, HoldWhatTwoProgramsRegisterAtATime) {
  Work([&] {
    // Both objects exist before either one saves, so the second cannot have seen the first one's
    // fitting when it was made. If both got the same code, one of the names below would not match.
    OwnFittings here, there;
    OwnFitting first{.name = "X", .classes = {"A", "B"}, .angles = {90}, .sizes = {{{20, 20}, "20"}}};
    OwnFitting second = first;
    second.name = "Y";
    ASSERT_TRUE(here.Save(first) && there.Save(second));
    const PipingMasters masters;
    for (const OwnFitting& fitting : {first, second}) {
      const FittingRow* const row = masters.FindFitting(fitting.Code());
      EXPECT_TRUE(row != nullptr && row->name == fitting.name) << fitting.name;
    }
  });
}

TEST_F(FittingMasters, HoldWhatANewerProgramBringsBesideTheUsersLists) {
  Work([&] {
    const platform::DataFolder folder = PipingFolder();
    const std::size_t rows = PipingMasters().Fittings().size();
    // The user's lists hold nothing but his one fitting, as if the program's own rows had come
    // later. The temporary streams close at the end of their statements, so the text is on disk
    // before the masters are read.
    std::ofstream(folder.Own("PConnect/PConnect.mst")) << "200000009000,VTF,U\\200000009000.okcf,X,A,B\n";
    std::ofstream(folder.Own("PConnect/Tgtname.csv")) << "200000909000,X,020,020,20\n";
    const PipingMasters masters;
    EXPECT_EQ(masters.Fittings().size(), rows + 1);
    // The first code is the user's, the second is not in his lists. Both need a named size, so his
    // Tgtname.csv must add to the installed one and not hide it.
    for (const char* const code : {"200000009000", "200000000101"}) {
      EXPECT_NE(masters.FindFitting(code)->angles.back().sizes.front().name, "") << code;
    }
  });
}
