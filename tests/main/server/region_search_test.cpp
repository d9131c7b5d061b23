/*
 * Draws small figures in a running program and checks which loop of lines surrounds a point and
 * how a chain is followed past a branch. Tell stores the body of a test in story, and the command
 * that Run starts reaches it through StartCmd and TellStory, so the body runs as a command. An
 * ASSERT in the body leaves only the lambda, and what follows Tell still runs.
 */
#include "lib/shared/elements.h"
#include "lib/shared/picked_chain.h"
#include "lib/shared/plugin_frame.h"
#include "lib/shared/region/region_map.h"
#include "running_program.h"

extern "C" int StartCmd(platform::WindowId owner, const char* text);

namespace {

std::function<void()> story;

struct TellStory : CCmdBase {
  void Execute() override { story(); }
};
const Command<TellStory> kCommand("story");

struct InTheDrawing : RunningProgram {
  void Tell(std::function<void()> told) {
    story = std::move(told);
    command = [this](const std::string&) { StartCmd(frame->Id(), "/C:story"); };
    Run({});
  }
};

}  // namespace

TEST_F(InTheDrawing, RoomsAreFoundAlsoWhereWallsStandInGroups) {
  Tell([] {
    const Mark group(KoMARK_MAKE());
    KoSET_MARKINDEX(group.get(), KoAPD_LINE({0, 0}, {10, 0}));
    KoSET_MARKINDEX(group.get(), KoAPD_LINE({10, 0}, {10, 8}));
    KoMAKE_GRP(group.get());
    KoAPD_LINE({10, 8}, {0, 8});
    KoAPD_LINE({0, 8}, {0, 0});
    KoAPD_POINT({5, 5});
    RegionMap map(ActiveDrawing(), 1e-6);
    EXPECT_EQ(map.LoopAround({5, 4}).size(), 4U);
    EXPECT_TRUE(map.LoopAround({5, 9}).empty());
  });
}

TEST_F(InTheDrawing, ChainsAskWhereTheyBranch) {
  // The first call uses up No and Yes, the second Cancel, which makes three boxes.
  answers = {platform::Answer::No, platform::Answer::Yes, platform::Answer::Cancel};
  Tell([] {
    PX_NODE* const first = KoAPD_LINE({0, 0}, {10, 0});
    KoAPD_LINE({10, 0}, {20, 5});
    PX_NODE* const second = KoAPD_LINE({10, 0}, {20, -5});
    const std::optional<ConnectedChain> chain = PickConnectedChain(first, {9, 0});
    ASSERT_TRUE(chain);
    EXPECT_EQ(chain->elements, (std::vector{first, second}));
    EXPECT_FALSE(PickConnectedChain(first, {9, 0}));
  });
  EXPECT_EQ(boxes.size(), 3U);
}
