/*
 * Builds small drawings inside a running command and checks how elements, groups and components
 * are found in them, and that changes spare locked ones. Tell puts the test body into story and
 * runs it as the command of that name; the timer of RunningProgram meanwhile answers the questions
 * that the body raises, in the order of answers. So answers has to be filled before Tell, and
 * boxes is counted after it.
 */
#include "lib/records/electrical.h"
#include "lib/shared/change.h"
#include "lib/shared/components.h"
#include "lib/shared/elements.h"
#include "lib/shared/figures.h"
#include "lib/shared/notice.h"
#include "lib/shared/pick.h"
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
  // No refuses the branch to (20,5), Yes takes the one to (20,-5), and Cancel ends the second call
  // without a chain.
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

namespace {

// The mark only collects the members and ends with this function; the group made from it stays in
// the drawing.
PX_NODE* Grouped(std::initializer_list<PX_NODE*> members) {
  const Mark mark(KoMARK_MAKE());
  for (PX_NODE* const member : members) KoSET_MARKINDEX(mark.get(), member);
  return KoMAKE_GRP(mark.get());
}

PX_ELEMENT ColourlessPoint(DPOINT place) {
  PX_ELEMENT point{};
  point.type = PX_TYPE_POINT;
  point.point.position = place;
  return point;
}

}  // namespace

TEST_F(InTheDrawing, PicksAskAboutWholeGroupsAndThenTheUser) {
  // Three lines cross at (2000,0), but isGroup rules out the one outside of groups, which leaves
  // two to ask about: No to second, Yes to first. The next pick there is cancelled. At (4000,0)
  // only first is near, so nobody is asked.
  answers = {platform::Answer::No, platform::Answer::Yes, platform::Answer::Cancel};
  Tell([] {
    PX_NODE* const first = Grouped({KoAPD_LINE({0, 0}, {5000, 0}), KoAPD_LINE({0, 100}, {0, 5000})});
    PX_NODE* const second = Grouped({KoAPD_LINE({2000, -3000}, {2000, 3000})});
    PX_NODE* const alone = KoAPD_LINE({1000, -3000}, {3000, 3000});
    constexpr PX_SEARCH kAll = SearchFor(kAllKinds);
    const KO_WANTED isGroup = [&](PX_NODE* element) { return element == first || element == second; };
    EXPECT_EQ(PickAt({2000, 0}, kAll, isGroup), first);  // the last one is offered first
    // A cancelled question gives nullopt, while a place without a wanted element gives nullptr, as
    // below.
    EXPECT_EQ(PickAt({2000, 0}, kAll, isGroup), std::nullopt);
    EXPECT_EQ(PickAt({4000, 0}, kAll, isGroup), first);
    EXPECT_EQ(PickAt({4000, 0}, kAll, isGroup, {.inGroups = true}), KoGET_FIRSTMEMBER(first));
    EXPECT_EQ(PickAt({1000, -3000}, kAll, isGroup), nullptr);
    EXPECT_EQ(PickAt({1000, -3000}, kAll), alone);
  });
  EXPECT_EQ(boxes.size(), 3U);
}

namespace {

PX_NODE* Lamp(DPOINT place) {
  Change change;
  ElementTree lamp{.data = DataOf(electrical::Data())};
  lamp.members.push_back({.element = MakeCircle(place, 100)});
  PX_NODE* const made = change.Add(lamp);
  change.Commit();
  return made;
}

// Reads the whole table of layers and writes it back changed, so that other layers keep their
// state.
void Layer(int number, bool isShown, bool isLocked) {
  PX_LAYERINFO layers;
  KoGET_DB_LAY(&layers);
  layers.display.Set(number, isShown);
  layers.detect.Set(number, isShown);
  layers.lock.Set(number, isLocked);
  KoSET_DB_LAY(&layers);
}

}  // namespace

// Whatever lies around them, commands know lamps and wires: in plain groups, on hidden layers, but not on other pages.
TEST_F(InTheDrawing, ComponentsAreFoundWhereverTheyMayMeet) {
  Tell([] {
    constexpr int kLayer = 5;
    PX_NODE* const alone = Lamp({0, 0});
    PX_NODE* const plain = Grouped({Lamp({1000, 0}), KoAPD_LINE({900, 0}, {1100, 0})});
    PX_NODE* const inner = KoGET_FIRSTMEMBER(plain);
    // Only the circle moves to the hidden layer, not the group around it, and the lamp must still
    // be found.
    PX_ELEMENT ring = Read(KoGET_FIRSTMEMBER(alone));
    ring.layer = kLayer;
    VtCHG_ELEMENT_EXT(ring.node, 0, &ring);
    Layer(kLayer, false, false);
    constexpr DRECT kBoth{-200, 200, 1200, -200};
    // The circles reach from -100 to 100 and from 900 to 1100, so this box holds both lamps and
    // the next one, from 900 on, only the second.
    EXPECT_EQ(FindComponents(kBoth, CurrentPage()), (std::vector{alone, inner}));
    EXPECT_EQ(FindComponents({900, 200, 1200, -200}, PageOf(alone)), std::vector{inner});
    EXPECT_TRUE(FindComponents(kBoth, {.number = 1}).empty());
    EXPECT_TRUE(FindComponents(kBoth, {.isPaper = true}).empty());
    EXPECT_EQ(Opened(plain), std::vector{inner});
    EXPECT_EQ(Opened(alone), std::vector{alone});
    int members = 0;
    // The sum is 1 only for a single member whose owner is right; a wrong owner would add 100.
    for (PX_NODE* const member : MembersOf(inner)) members += KoGET_OWNER(member) == inner ? 1 : 100;
    EXPECT_EQ(members, 1);
    const KO_WANTED isLamp = [](PX_NODE* element) { return element != nullptr && ReadData(element).has_value(); };
    EXPECT_EQ(PickAt({1000, 100}, SearchFor(PX_KIND_GROUP), isLamp), inner);
  });
}

TEST_F(InTheDrawing, ChangesLeaveWhatIsLocked) {
  Tell([] {
    constexpr int kLayer = 5;
    PX_NODE* const lamp = Lamp({0, 0});
    ElementTree tree = ReadTree(lamp);
    tree.members[0].element.layer = kLayer;
    // The change lives in its own scope and is gone before the layer gets locked.
    EXPECT_TRUE([&] {
      Change change;
      return change.Put(lamp, tree) == lamp && change.Commit();
    }());
    Layer(kLayer, true, true);
    ASSERT_TRUE(IsLocked(lamp));
    ForgetNotices();
    // Put and Delete report success for the locked lamp and Commit goes through, yet the circle
    // stays at 0. The first pass leaves a notice; the second, which deletes, leaves none.
    for (const bool deletes : {false, true}) {
      ElementTree moved = ReadTree(lamp);
      geometry::Place(moved, geometry::Moving({}, {500, 0}));
      Change change;
      EXPECT_TRUE(deletes ? change.Delete(lamp) : change.Put(lamp, moved) == lamp);
      PX_NODE* const made = change.Add(moved);  // new ones may lie there, and are finished
      EXPECT_EQ(change.Put(made, ReadTree(made)), made);
      EXPECT_TRUE(change.Commit());
      EXPECT_EQ(Read(KoGET_FIRSTMEMBER(lamp)).circle.centre.x, 0);
      EXPECT_EQ(TakeNotice().empty(), deletes);  // said once
    }
  });
}

TEST_F(InTheDrawing, PointSearchFindsARingByItsMiddle) {
  Tell([] {
    const PX_ELEMENT middle = ColourlessPoint({1000, 1000});
    PX_NODE* const ring = Grouped({KoAPD_CIRC({1000, 1000}, 900), KoAPD_ELEMENT(&middle)});
    constexpr PX_SEARCH kGroups = SearchFor(PX_KIND_GROUP);
    // The circle is 900 away from its middle, and the point there counts only while a PointSearch
    // lives.
    EXPECT_EQ(PickAt({1000, 1000}, kGroups), nullptr);
    {
      const PointSearch byPoints;
      EXPECT_EQ(PickAt({1000, 1000}, kGroups), ring);
    }
    EXPECT_EQ(PickAt({1000, 1000}, kGroups), nullptr);
  });
}
