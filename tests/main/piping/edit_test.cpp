// Piping that commands change in a drawing.
#include <fstream>
#include <set>

#include "../server/running_program.h"
#include "app/piping/pipes/choose.h"
#include "lib/parts/part_group.h"
#include "lib/piping/fittings.h"
#include "lib/piping/labels.h"
#include "lib/piping/pipe_parts.h"
#include "lib/piping/sewer.h"
#include "lib/piping/symbols.h"
#include "lib/shared/figures.h"
#include "lib/shared/geometry.h"
#include "lib/shared/long_work.h"
#include "lib/shared/plugin_frame.h"
#include "tools/element_text/element_text.h"

using namespace geometry;

const PipingProfile kPiping{.version = "02", .connectionTolerance = 5};

namespace {

class PipingEdits : public RunningProgram {
 protected:
  // Runs act inside a command, as the piping functions would be used, with the calculation
  // tolerances set first. The lambda refers to the parameter act, which works because Run has
  // finished the command before Work returns. The steps are what the user does meanwhile.
  void Work(std::function<void()> act, std::vector<Step> steps = {}) {
    command = [&](const std::string&) {
      const double tolerances[] = {1e-6, 1e-4};
      KoCAL_INIT(tolerances);
      ServeOwner(GetMainFrameWnd());
      act();
    };
    Run(std::move(steps));
  }
  // The whole drawing as text, so that comparing two strings shows whether anything in it has
  // changed.
  static std::string Now() { return element_text::TextOf(*GetCurrentCadDb()); }
};

Pipe PipeFrom(DPOINT start, DPOINT end, double startLevel = 0, double endLevel = 0) {
  Pipe pipe;
  // The field's own size decides how many digits are copied, so the code must be at least that
  // long.
  std::memcpy(pipe.data.head.code, "101100000000", sizeof pipe.data.head.code);
  platform::CopyText(pipe.data.kind, "SGP-VB");
  platform::CopyText(pipe.data.size, "100A");
  pipe.data.nominalSize = 100;
  pipe.data.levels[0] = startLevel;
  pipe.data.levels[1] = endLevel;
  // Each end has the point where the pipe's axis ends and the point where it connects. They are
  // equal here; a fitting or symbol later moves the connection away.
  pipe.ends[0] = {start, start};
  pipe.ends[1] = {end, end};
  return pipe;
}

std::vector<PX_NODE*> Put(std::initializer_list<Pipe> pipes) {
  PipingEdit edit;
  std::vector<PX_NODE*> nodes;
  for (const Pipe& pipe : pipes) nodes.push_back(edit.Put(pipe));
  EXPECT_TRUE(edit.Commit());
  // Closes the undo step, so one call of Put is taken back by one UndoLastStep. The tests that
  // undo count on that.
  BreakUndoStep();
  return nodes;
}

}  // namespace

TEST_F(PipingEdits, DivideAPipeAndLinkWhatMeetsThere) {
  Work([&] {
    PX_NODE* const pipe = Put({PipeFrom({0, 0}, {6000, 0}, 0, 240)})[0];
    {
      PipingEdit edit;
      // The new end gets its level by the length: 240 * 2000 / 6000 = 80. The branch is put at the
      // same level, so that it meets the two halves there.
      EXPECT_EQ(edit.Split(pipe, {2000, 0}).size(), 2U);
      edit.Put(PipeFrom({2000, 0}, {2000, 3000}, 80, 80));
      EXPECT_TRUE(edit.Commit());
    }
    const Network network;
    const Pipe first = network.PipeOf(pipe);  // it kept its handle
    EXPECT_NEAR(first.data.levels[1], 80, 1e-9);
    EXPECT_EQ(network.LinksOf(first, 0).size(), 0U);
    // The end at the cut is linked with the other half and the branch, while the start of the pipe
    // stays free.
    EXPECT_EQ(network.LinksOf(first, 1).size(), 2U);
    EXPECT_EQ(network.Ending({2000, 0}, piping::kAllSystems).size(), 3U);
    // The second argument is a mask with one bit for each system. These pipes belong to another
    // system than gas, so none is found.
    EXPECT_EQ(network.Ending({2000, 0}, 1 << piping::kGas).size(), 0U);
    double length = 0;
    // The run follows both halves through the cut and leaves out the branch at a right angle, so
    // the lengths add up to the 6000 of the undivided pipe.
    const Network::Run run = network.StraightRun(pipe);
    for (const Network::Run::Leg& leg : run.legs) length += network.LengthOf(network.PipeOf(leg.pipe));
    EXPECT_EQ(run.legs.size(), 2U);
    EXPECT_NEAR(length, 6000, 1e-6);
  });
}

TEST_F(PipingEdits, LeaveNothingBehindWhenAnyStepIsRefused) {
  Work([&] {
    PX_NODE* const pipe = Put({PipeFrom({0, 0}, {6000, 0})})[0];
    const std::string before = Now();
    {
      PipingEdit edit;
      edit.Split(pipe, {2000, 0});
      edit.Put(PipeFrom({2000, 0}, {2000, 3000}));
      // Marks the whole edit as failed. Commit then answers false and takes back the split and the
      // new pipe as well, and the marks that the edit used must be gone too.
      edit.Check(false);
      EXPECT_FALSE(edit.Commit());
    }
    EXPECT_EQ(Now(), before);
    EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
  });
}

TEST_F(PipingEdits, FindWhatIsCutBesideAWidePipe) {
  Work([&] {
    GetCurrentCadDb()->info->scale = 0.1;
    Pipe wide = PipeFrom({-5000, 0}, {5000, 0}, 2000, 2000);
    wide.data.form = piping::kDoubleLine;
    wide.data.nominalSize = 1000;
    Pipe lower = PipeFrom({0, -5000}, {0, 5000});
    // The lower pipe already has its gap, with ends 510 from the axis and so just outside the 1000
    // wide pipe. Recut has to recognise it and leave one gap, not add a second.
    lower.gaps.push_back({.ends = {{0, 510}, {0, -510}}});
    const std::vector<PX_NODE*> pipes = Put({wide, lower});
    PipingEdit edit;
    edit.Recut(pipes[0]);
    ASSERT_EQ(edit.PipeOf(pipes[1]).gaps.size(), 1U);
    for (double& level : wide.data.levels) level = -2000;  // now the other one lies above
    // With the node set, Put replaces the stored pipe and doesn't add another. Its level falls
    // from 2000 to -2000, below the other pipe at 0, so the gap has to move from that one to this.
    wide.node = pipes[0];
    edit.Put(wide);
    edit.Recut(pipes[0]);
    EXPECT_EQ(edit.PipeOf(pipes[1]).gaps.size(), 0U);
    EXPECT_EQ(edit.PipeOf(pipes[0]).gaps.size(), 1U);
    EXPECT_TRUE(edit.Commit());
  });
}

TEST_F(PipingEdits, FindAShapeForEachFitting) {
  const PipingMasters masters;
  ASSERT_GT(masters.Fittings().size(), 9U);
  int shapes = 0;
  for (const FittingRow& row : masters.Fittings()) {
    for (const FittingAngle& angle : row.angles) {
      // A free fitting has no master shape to look for, so its row is left out.
      if (row.IsFree()) break;
      // A null size stands for the single line, whose shape doesn't depend on a size; the sizes of
      // the double line follow.
      std::vector<const FittingSize*> sizes{nullptr};  // the single line
      for (const FittingSize& size : angle.sizes) sizes.push_back(&size);
      for (const FittingSize* const size : sizes) {
        const PartDrawing shape = PartDrawing::Read(masters.ShapeOf(row, angle.degrees, size));
        ASSERT_TRUE(shape) << row.code << ' ' << angle.degrees;
        // A shape needs markers of both colours 1 and 2 to count as usable. Several markers may
        // share a colour, hence the set.
        std::set<int> colours;
        for (const PartMarker& marker : shape.Markers()) colours.insert(marker.colour);
        ASSERT_TRUE(colours.contains(1) && colours.contains(2)) << row.code;
        ++shapes;
      }
      for (const int form : {piping::kFrontView, piping::kBackView, piping::kLeftView, piping::kRightView}) {
        const auto view = Open(masters, {.row = &row, .degrees = angle.degrees, .size = &angle.sizes[0]}, form);
        ASSERT_TRUE(view && !view->drawing.Placed({}, {}).empty()) << row.code << ' ' << angle.degrees;
      }
    }
  }
  // Keeps the test from passing when the loops find few shapes or none.
  EXPECT_GT(shapes, 300);
}

// In each direction, from both pipes, and placed again.
TEST_F(PipingEdits, PutAnElbowIntoACorner) {
  const PipingMasters masters;
  for (const int form : {piping::kSingleLine, piping::kDoubleLine}) {
    for (int quarter = 0; quarter < 4; ++quarter) {
      for (const double side : {1.0, -1.0}) {
        Work([&] {
          // The first pipe comes in along this direction and ends at the origin; the second leaves
          // from there to the left, or to the right when side is -1. With four quarters that
          // covers the corners in both senses of turning.
          const Vector way = Direction(quarter * std::numbers::pi / 2);
          Pipe one = PipeFrom(Moved({}, way * 3000), {});
          Pipe other = PipeFrom({}, Moved({}, Left(way) * (2000 * side)));
          one.data.form = other.data.form = static_cast<std::int16_t>(form);
          const std::vector<PX_NODE*> pipes = Put({one, other});
          PX_NODE* joint = nullptr;
          // The second round fits the same corner again with the pipes in the other order. It has
          // to renew the elbow under the same node and not shorten the pipes once more.
          for (const bool isTurned : {false, true}) {
            PipingEdit edit;
            const std::vector<PX_NODE*> both{pipes[isTurned ? 1 : 0], pipes[isTurned ? 0 : 1]};
            const Fitted fitted = FitTogether(edit, masters, both, {});
            EXPECT_EQ(fitted.result, Fit::DONE);
            EXPECT_TRUE(edit.Commit());
            if (joint != nullptr) {
              EXPECT_EQ(fitted.joint, joint);
            }
            joint = fitted.joint;
          }
          const Network network;
          const Junction& elbow = network.JunctionOf(joint);
          EXPECT_LT(Distance(elbow.centre, {}), 1e-6);
          EXPECT_EQ(network.LinksOf(elbow).size(), 2U);
          EXPECT_EQ(PXioGetElmNum(GetCurrentCadDb()), 3);
          // What the elbow takes off a pipe, measured from the corner: 50 as a single line, 97 as
          // a double one. So the first pipe is left with 2950 or 2903.
          const double face = form == piping::kSingleLine ? 50 : 97;
          EXPECT_NEAR(LengthOf(network.PipeOf(pipes[0])), 3000 - face, 1e-6);
          EXPECT_EQ(network.StraightRun(pipes[0]).legs.size(), 2U);
        });
        // One step for Put and one for each of the two commits. The drawing must be empty before
        // the next corner is laid at the same place.
        for (int i = 0; i < 3; ++i) UndoLastStep();
        ASSERT_EQ(PXioGetElmNum(GetCurrentCadDb()), 0);
      }
    }
  }
}

// Plays a user who stops the work after a given number of looks: with 2, the first two calls
// answer false and the third, like those after it, true. With 0 the very first look stops it.
class StoppedAfter final : public LongWork {
 public:
  explicit StoppedAfter(int looks) : left_(looks) {}
  bool IsStopped() override { return left_-- <= 0; }

 private:
  int left_;
};

TEST_F(PipingEdits, LeaveTheDrawingAsItWasWhereverTheUserStopsThem) {
  Work([&] {
    const PipingMasters masters;
    std::vector<Pipe> pipes{PipeFrom({0, 0}, {4000, 0}), PipeFrom({2000, 0}, {2000, 3000}),
                            PipeFrom({4000, 0}, {4000, 2000}), PipeFrom({-500, 1000}, {5000, 1000}, 300, 300)};
    for (Pipe& pipe : pipes) pipe.data.form = piping::kDoubleLine;
    const std::vector<PX_NODE*> nodes = Put({pipes[0], pipes[1], pipes[2], pipes[3]});
    const std::string before = Now();
    int looks = 0;
    // Each try lets the work get one look further, until one gets through to the end and commits.
    // That stops it at one look after another, and the check at the top of the loop proves that
    // the try before left the drawing unchanged.
    for (bool stands = false; !stands; ++looks) {
      ASSERT_EQ(Now(), before) << looks;
      StoppedAfter work(looks);
      PipingEdit edit(&work);
      std::vector<PX_NODE*> branch = edit.Split(nodes[0], {2000, 0});
      branch.push_back(nodes[1]);
      const Fitted tee = FitTogether(edit, masters, branch, {2000, 0});
      // After a full split, branch holds the two halves and then the side pipe, so the last but
      // one is the half that ends at {4000, 0}, where the third pipe begins.
      JoinOutlines(edit, std::array{branch[branch.size() - 2], nodes[2]}, {4000, 0});
      for (PX_NODE* const pipe : {nodes[1], nodes[2]}) edit.Recut(pipe);
      // A try that was stopped early has no joint to renew.
      if (tee.joint != nullptr) {
        auto data = RecordOf<piping::JointData>(edit.JunctionOf(tee.joint).data);
        data.form = piping::kSingleLine;
        Renew(edit, masters, tee.joint, data);
      }
      edit.MoveEnd(nodes[1], {2000, 3000}, {2000, 2500}, {2000, 2500});
      stands = edit.Commit();
    }
    // Makes sure that the work really asked often enough for the loop to mean something.
    EXPECT_GT(looks, 10);
    EXPECT_NE(Now(), before);
  });
}

// Of the make that the kind's branches have, or free where nobody makes it.
TEST_F(PipingEdits, JoinFourPipes) {
  const PipingMasters masters;
  // A skew crossing, turned by 0.5 radians, and a kind without a made cross both end in the free
  // fitting. The second case has a smaller run than side and still gets the made one.
  const struct {
    const char* kind;
    int run, side;
    double turn;
    const char* fitting;
  } kCases[] = {{"SGP-VB", 100, 100, 0, "ねじ込みクロス"_sj},
                {"SGP-VB", 50, 100, 0, "ねじ込みクロス"_sj},
                {"SGP-VB", 100, 100, 0.5, "自由分岐"_sj},
                {"CUP-M", 100, 100, 0, "自由分岐"_sj}};
  for (const auto& [kind, run, side, turn, fitting] : kCases) {
    for (const int form : {piping::kSingleLine, piping::kDoubleLine}) {
      Work([&] {
        std::vector<PX_NODE*> pipes;
        for (int i = 0; i < 4; ++i) {
          // Even pipes form the run at 0 and 180 degrees, odd ones the sides at 90 and 270. The
          // turn is added to both sides alike, so they stay in one line with each other.
          const double way = i * std::numbers::pi / 2 + (i % 2 != 0 ? turn : 0);
          Pipe pipe = PipeFrom({}, Moved({}, Direction(way) * 3000));
          platform::CopyText(pipe.data.kind, kind);
          pipe.data.nominalSize = static_cast<std::int16_t>(i % 2 == 0 ? run : side);
          pipe.data.form = static_cast<std::int16_t>(form);
          pipes.push_back(Put({pipe})[0]);
        }
        PipingEdit edit;
        const Fitted fitted = FitTogether(edit, masters, pipes, {});
        ASSERT_EQ(fitted.result, Fit::DONE);
        EXPECT_EQ(platform::FieldText(RecordOf<piping::JointData>(edit.JunctionOf(fitted.joint).data).name), fitting);
        EXPECT_EQ(edit.LinksOf(edit.JunctionOf(fitted.joint)).size(), 4U);
        EXPECT_TRUE(edit.Commit());
      });
      // Each of the four pipes was put in an undo step of its own, and the fitting makes the
      // fifth.
      for (int i = 0; i < 5; ++i) UndoLastStep();
      ASSERT_EQ(PXioGetElmNum(GetCurrentCadDb()), 0);
    }
  }
}

TEST_F(PipingEdits, RenewAFittingInAnotherForm) {
  Work([&] {
    const PipingMasters masters;
    const std::vector<PX_NODE*> pipes = Put({PipeFrom({3000, 0}, {}), PipeFrom({}, {0, 2000})});
    PipingEdit edit;
    PX_NODE* const elbow = FitTogether(edit, masters, pipes, {}).joint;
    auto data = RecordOf<piping::JointData>(edit.JunctionOf(elbow).data);
    data.form = piping::kDoubleLine;
    // The elbow keeps its node while its shape changes, and the pipes are cut to the new faces:
    // 3000 - 97 and 2000 - 97.
    const Fitted renewed = Renew(edit, masters, elbow, data);
    EXPECT_EQ(renewed.result, Fit::DONE);
    EXPECT_EQ(renewed.joint, elbow);
    for (const int i : {0, 1}) EXPECT_NEAR(LengthOf(edit.PipeOf(pipes[i])), (i == 0 ? 3000 : 2000) - 97, 1e-6);
    // A renewal that finds no size must leave the fitting as it was, so the form is still the
    // double line afterwards.
    data.sizes[0] = data.sizes[1] = 77;  // nobody makes that
    data.form = piping::kSingleLine;
    EXPECT_EQ(Renew(edit, masters, elbow, data).result, Fit::NO_SIZE);
    EXPECT_EQ(RecordOf<piping::JointData>(edit.JunctionOf(elbow).data).form, piping::kDoubleLine);
    EXPECT_TRUE(edit.Commit());
  });
}

// A user's fitting comes to lie on a pipe that runs through, or takes the place of the corner of two.
TEST_F(PipingEdits, PutAFittingWherePipesRunThrough) {
  Work([&] {
    const PipingMasters masters;
    // Builds by hand the meeting that FitTogether would otherwise find from the pipes: an arm of
    // size 100 in each given direction at {2000, 0}. The angle between the arms then picks the
    // shape.
    const auto insert = [&](PipingEdit& edit, std::vector<PX_NODE*> pipes, std::vector<double> ways) {
      Meeting meeting{.at = {2000, 0}, .line = {.layer = 1}};
      for (const double way : ways) meeting.arms.push_back({.way = way, .size = 100});
      FittingChoice choice{.row = masters.FindFitting("200000008000"), .degrees = meeting.Angle(), .name = "X"};
      const std::optional<FittingShape> shape = Open(masters, choice, meeting.form);
      const std::optional<ElementTree> fitting = Placed(*shape, choice, meeting, edit.Settings());
      return Insert(edit, *fitting, pipes);
    };
    const std::vector<PX_NODE*> pipes = Put({PipeFrom({0, 0}, {6000, 0}), PipeFrom({2000, -1000}, {2000, 3000})});
    {
      PipingEdit edit;
      PX_NODE* const socket = insert(edit, {pipes[0]}, {0, std::numbers::pi});
      EXPECT_EQ(edit.LinksOf(edit.JunctionOf(socket)).size(), 2U);
      EXPECT_EQ(PXioGetElmNum(GetCurrentCadDb()), 4);  // both halves, the other pipe and the socket
      // Refuses the edit, which joins the pipe again, so that the second part of the test starts
      // from the two undivided pipes.
      edit.Check(false);
      EXPECT_FALSE(edit.Commit());
    }
    PipingEdit edit;
    // The arms point left and up. So the first pipe is kept to the left of the corner and the
    // second above it; the fitting takes 130 off the first, which leaves 1870.
    insert(edit, pipes, {std::numbers::pi, std::numbers::pi / 2});
    EXPECT_TRUE(edit.Commit());
    EXPECT_EQ(PXioGetElmNum(GetCurrentCadDb()), 3);  // what lay beyond the corner has gone
    EXPECT_NEAR(LengthOf(edit.PipeOf(pipes[0])), 2000 - 130, 1e-6);
  });
}

TEST_F(PipingEdits, AskWhichOfTwoPipesIsMeant) {
  std::vector<PX_NODE*> pipes;
  std::vector<PX_NODE*> chosen;
  Work(
      [&] {
        pipes = Put({PipeFrom({0, 0}, {6000, 0}), PipeFrom({0, 2000}, {6000, 2000})});
        // Each call waits for one of the steps below. The first click is nearer to the pipe at y =
        // 0, the second to the one at y = 2000, and Escape gives no choice, which is noted as
        // null.
        for (int i = 0; i < 3; ++i) chosen.push_back(ChooseOfTwo(pipes[0], pipes[1], "?").value_or(nullptr));
      },
      {[&] {
         Click({100, 300});
       },
       [&] {
         Click({100, 1800});
       },
       [&] { PostEvent(PEV_ESC); }});
  EXPECT_EQ(chosen, (std::vector<PX_NODE*>{pipes[0], pipes[1], nullptr}));
}

TEST_F(PipingEdits, StorePatternsInTheUsersFiles) {
  const PipingMasters masters;
  std::vector<FittingPattern> patterns = masters.Patterns();
  ASSERT_GT(patterns.size(), 1U);
  const std::string gone = patterns[0].name;
  patterns.erase(patterns.begin());
  patterns.push_back({"ゾ"_sj, "M"});  // its second byte is a bracket
  patterns.back().codes[FittingPattern::BRANCH] = "200000008010";
  ASSERT_TRUE(masters.StorePatterns(patterns));
  EXPECT_EQ(masters.Patterns().size(), patterns.size());
  // Only the name is given, so the material and codes are those of the stored pattern with that
  // name.
  ASSERT_TRUE(masters.SetPattern(piping::kGas, "K", {"ゾ"_sj}));
  EXPECT_EQ(masters.PatternOf(piping::kGas, "K").codes[FittingPattern::BRANCH], "200000008010");
  EXPECT_EQ(masters.PatternOf(piping::kGas, "K").material, "M");
  // No stored pattern has this name any more.
  ASSERT_TRUE(masters.SetPattern(piping::kGas, "K", {gone, "own"}));  // then what it holds itself counts
  EXPECT_EQ(masters.PatternOf(piping::kGas, "K").material, "own");
  // A real bracket in a name is refused, unlike the byte inside a two-byte character above.
  patterns.push_back({"a]b"});
  EXPECT_FALSE(masters.StorePatterns(patterns));
}

TEST_F(PipingEdits, TellWhatPipesAre) {
  Work([&] {
    PX_NODE* const pipe = Put({PipeFrom({0, 0}, {6000, 0}, 0, 240)})[0];
    LabelSettings settings = LabelSettings::Stored();
    // These items make up the first text: kind and size, the length in metres and the levels of
    // both ends. The note becomes the second text.
    settings.items = kKindAndSize | kLength | kLevels;
    settings.note = "A";
    PipeLabel label;
    {
      PipingEdit edit;
      std::ranges::copy(TextsOf(edit, pipe, settings), label.texts);
      EXPECT_EQ(label.texts[0], "SGP-VB 100A 6.0 FL+0～FL+240"_sj);
      PlaceLabel(edit, pipe, {3000, 500}, settings, label);
      PutLabel(edit, pipe, label, settings.items);
      EXPECT_TRUE(edit.Commit());
    }
    PipingEdit edit;
    // Cutting at 2000 leaves 4000 on the far side, where the label stands at x = 3000. So it goes
    // to the second piece, and renewing it gives a length of 4.0 and a start level of 240 * 2000 /
    // 6000 = 80.
    PX_NODE* const longer = edit.Split(pipe, {2000, 0})[1];  // the label stays where it stood
    RenewLabel(edit, longer);
    EXPECT_TRUE(edit.Commit());
    EXPECT_FALSE(Network().PipeOf(pipe).label);
    // Has to be a copy, since the temporary Network is gone at the end of the statement.
    const Pipe second = Network().PipeOf(longer);
    ASSERT_TRUE(second.label);
    EXPECT_EQ(second.label->texts[0], "SGP-VB 100A 4.0 FL+80～FL+240"_sj);
    EXPECT_EQ(second.label->texts[1], "A");
    EXPECT_NEAR(second.label->places[0].x, 3000, 1e-6);
    // The pipe lies on y = 0, so the first text stands above it and the second below.
    EXPECT_GT(second.label->places[0].y, 0);
    EXPECT_LT(second.label->places[1].y, 0);
  });
}

TEST_F(PipingEdits, EndPipesOnTheEdgeOfASymbol) {
  Work([&] {
    PX_NODE* const pipe = Put({PipeFrom({0, 0}, {6000, 0})})[0];
    ElementTree symbol;
    piping::SymbolData data{};
    std::memcpy(data.head.code, "400100000001", sizeof data.head.code);
    symbol.data = DataOf(data);
    symbol.members = {{.element = MakePoint({2000, 0})}, {.element = MakeCircle({2000, 0}, 100)}};
    // The tag tells which member is the centre, the place where the symbol meets the pipe. The
    // circle around it is the edge at which the pipe has to stop.
    symbol.members[0].tag = piping::kCentreTag;
    symbol.members[1].element.colour = 7;
    for (int round = 0; round < 2; ++round) {  // the second takes the place of the first
      PipingEdit edit;
      PutSymbol(edit, symbol);
      EXPECT_TRUE(edit.Commit());
      // The two halves of the pipe and one symbol, also after the second round.
      EXPECT_EQ(PXioGetElmNum(GetCurrentCadDb()), 3);
    }
    const Network network;
    const Pipe& first = network.PipeOf(pipe);
    // The axis still reaches the centre, so the pipe stays joined there, but it is drawn only to
    // the circle: 2000 - 100 = 1900.
    EXPECT_NEAR(first.ends[1].point.x, 2000, 1e-6);
    EXPECT_NEAR(first.ends[1].connection.x, 1900, 1e-6);
    const std::vector<Link> links = network.LinksOf(first, 1);
    EXPECT_EQ(links.size(), 2U);  // the symbol, and the other half
    // A straight run ends at a symbol, and its end names that symbol's node.
    EXPECT_EQ(network.StraightRun(pipe).ends[1], network.At({2000, 0}, {.kinds = piping::kSymbols})[0]);
  });
}

namespace {

// A ring with a port on its left, and the side for pipes below.
void SaveRing(const platform::DataFolder& folder, const std::string& file, double radius) {
  // The circle is drawn only to be taken into the part, and is deleted from the drawing again
  // below.
  const Mark ring(KoMARK_MAKE());
  PX_NODE* const circle = KoAPD_CIRC({}, radius);
  KoSET_MARKINDEX(ring.get(), circle);
  const PartDrawing part = PartDrawing::Taken(ring, {});
  // The colour of a marker gives its role: 1 is the centre, 4 a port, and 6 the direction point.
  part.Add({{0, 0}, 1, 0, 0});
  part.Add({{-radius, 0}, 4, 0, 0});
  part.Add({{0, -radius}, 6, 0, 0});
  EXPECT_TRUE(part.Save(folder.Own(file)));
  KoDEL_ELEMENT(circle, 1);
}

}  // namespace

TEST_F(PipingEdits, RenewSymbolsInAnotherFormAndSize) {
  Work([&] {
    const platform::DataFolder folder = PipingFolder();
    // Points the codes beginning with 4001 to the folder where the two rings are saved. Their
    // radii of 100 and 200 let the end of the pipe tell which shape was used.
    folder.Set("Psymbl.ini", "上水水栓"_sj, "コード"_sj, "4001");
    folder.Set("Psymbl.ini", "上水水栓"_sj, "DIR", "Rings");
    SaveRing(folder, "Rings/400100000001.okcf", 100);
    SaveRing(folder, "Rings/複線/400100000001_100A.okcf"_sj, 200);
    piping::SymbolData data{};
    std::memcpy(data.head.code, "400100000001", sizeof data.head.code);
    platform::CopyText(data.size, "100A");
    PX_NODE* const pipe = Put({PipeFrom({0, 0}, {6000, 0})})[0];
    PipingEdit edit;
    const PartLook look{.layer = 3, .colour = 5};
    PX_NODE* const ring = PutSymbol(edit, SymbolAt(ShapeOf(data, 1).drawing, data, look, {2000, 0}));
    const auto end = [&] { return edit.PipeOf(pipe).ends[1].connection.x; };
    EXPECT_NEAR(end(), 1900, 1e-6);
    // Turning the direction point from below to the left carries the port from {-100, 0} to {0,
    // 100} around the centre.
    EXPECT_NEAR(edit.JunctionOf(ring).ports[0].y, 100, 1e-6);  // its direction point looks to the left

    data.form = piping::kDoubleLine;
    EXPECT_EQ(RenewSymbol(edit, ring, data), ring);
    EXPECT_NEAR(end(), 1800, 1e-6);
    // In the double-line form the symbol goes from layer 3 to layer 4, but keeps its colour.
    EXPECT_EQ(edit.JunctionOf(ring).line.layer, 4);
    EXPECT_EQ(edit.JunctionOf(ring).line.colour, 5);
    platform::CopyText(data.size, "50A");  // without a shape of its own
    RenewSymbol(edit, ring, data);
    // The larger ring remains, as the end at 2000 - 200 shows.
    EXPECT_NEAR(end(), 1800, 1e-6);
    // There is no shape for this view, so the renewal changes nothing and the stored form is still
    // the double line.
    data.form = piping::kFrontView;
    RenewSymbol(edit, ring, data);
    EXPECT_EQ(RecordOf<piping::SymbolData>(edit.JunctionOf(ring).data).form, piping::kDoubleLine);
    EXPECT_TRUE(edit.Commit());
  });
}

TEST_F(PipingEdits, DrawRisersAsTheirStyleShowsThem) {
  Work([&] {
    const platform::DataFolder folder = PipingFolder();
    // The row names the drawing "Ring" for the style. It must be written before PipingMasters is
    // made, and the temporary stream closes the file at the end of the statement.
    std::ofstream(folder.Own("PDraw\\PDraw2.mst")) << "102000000000,VTF,Ring,R\n";
    SaveRing(folder, "PDraw/Ring.okcf", 1);
    // A riser starts and ends at the same point in the plan; only its levels differ.
    Pipe riser = PipeFrom({500, 0}, {500, 0}, 0, 3000);
    std::memcpy(riser.data.head.code, "102100000000", sizeof riser.data.head.code);
    const PipingMasters masters;
    PipingEdit edit;
    const std::optional<ElementTree> drawn = DrawnPart(masters, riser, 0, edit.Settings(), 0.02);
    ASSERT_TRUE(drawn);
    PX_NODE* const ring = edit.Add(*drawn);
    EXPECT_EQ(Identify(ring).kind, piping::kRiser);
    EXPECT_NEAR(edit.PipeOf(ring).ends[1].point.x, 500, 1e-9);
    EXPECT_EQ(edit.At({550, 0}, {.kinds = piping::kRiser}, 1).size(), 1U);  // a millimetre at 1/50
    // The style has a shape for the single line only, so the double line gives nothing.
    riser.data.form = piping::kDoubleLine;
    EXPECT_FALSE(DrawnPart(masters, riser, 0, edit.Settings(), 0.02));
    EXPECT_TRUE(edit.Commit());
  });
}

TEST_F(PipingEdits, LetDrainsFallBetweenManholes) {
  Work([&] {
    PipingEdit edit;
    Pipe drains[] = {PipeFrom({0, 0}, {4000, 0}), PipeFrom({10000, 0}, {4000, 0})};  // the second drawn uphill
    std::vector<PX_NODE*> pipes, manholes;
    for (Pipe& drain : drains) {
      // This digit makes the pipe a drain, which the sewer runs are collected from.
      drain.data.head.code[3] = '3';
      pipes.push_back(edit.Put(drain));
    }
    const auto put = [&](const char* code, double x) {
      ElementTree symbol{
          .members = {{.element = MakePoint({x, 0}), .tag = piping::kCentreTag}, {.element = MakeCircle({x, 0}, 30)}}};
      piping::SymbolData data{};
      std::memcpy(data.head.code, code, sizeof data.head.code);
      symbol.data = DataOf(data);
      return PutSymbol(edit, symbol);
    };
    for (const double x : {0.0, 10000.0}) manholes.push_back(put("400400000001", x));
    put("400300000001", 4000);  // a trap: the run goes on
    Manhole manhole = *ManholeOf(edit, manholes[1]);
    manhole.number = 7;
    manhole.ground = 50;
    manhole.depth = 1200;
    EXPECT_EQ(Put(edit, manhole), manholes[1]);
    EXPECT_EQ(ManholeOf(edit, manholes[1])->depth, 1200);
    // The level of the manhole's bottom is the ground less the depth: 50 - 1200 = -1150. The
    // ground then goes back to 0, so that the depths below can be read as levels.
    EXPECT_EQ(RecordOf<piping::SymbolData>(edit.JunctionOf(manholes[1]).data).level, -1150);
    manhole.ground = 0;
    Put(edit, manhole);

    // The trap divides the line into two pipes but not into two runs, so the length is 4000 + 6000
    // from manhole to manhole.
    ASSERT_EQ(AllRuns(edit).size(), 1U);
    SewerRun run = *RunOf(edit, pipes[0]);
    EXPECT_EQ(run.pipes, pipes);
    EXPECT_FALSE(run.isKnown);
    EXPECT_NEAR(run.length, 10000, 1e-6);
    EXPECT_EQ(run.manholes[0], manholes[0]);
    // The bottoms are depths below the ground at either manhole. In between they follow the
    // length: at the trap 900 + 200 * 4000 / 10000 = 980.
    run.bottoms[0] = 900;
    run.bottoms[1] = 1100;
    Put(edit, run);
    // The levels of a pipe lie 55 above its bottom: -900 + 55 = -845 here, and -980 + 55 = -925 at
    // the trap.
    EXPECT_NEAR(edit.PipeOf(pipes[0]).data.levels[0], -845, 1e-6);
    EXPECT_NEAR(edit.PipeOf(pipes[0]).data.levels[1], -925, 1e-6);
    EXPECT_NEAR(edit.PipeOf(pipes[1]).data.levels[1], -1045, 1e-6);  // now it lies as the water flows
    // From either manhole the same run is found in the same direction, with its second manhole at
    // the deep end.
    for (PX_NODE* const end : manholes) {
      const std::vector<SewerRun> there = RunsAt(edit, end);
      ASSERT_EQ(there.size(), 1U);
      EXPECT_TRUE(there[0].isKnown);
      EXPECT_EQ(there[0].manholes[1], manholes[1]);
      EXPECT_NEAR(there[0].bottoms[1], 1100, 1e-6);
    }
    LabelSettings settings = LabelSettings::Stored();
    settings.items = kLevels | kGradient;
    const std::array<std::string, 2> texts = TextsOf(edit, pipes[0], settings);
    // The label shows the bottoms of this pipe, -980 at the trap and -900 at the manhole, with the
    // deeper one first. The gradient is the fall over the whole run: 200 / 10000 = 2/100.
    EXPECT_EQ(texts[0], "FL-980～FL-900"_sj);
    EXPECT_EQ(texts[1], "2/100");
    EXPECT_TRUE(edit.Commit());
  });
}

TEST_F(PipingEdits, JoinTheSidesOfDoubleLines) {
  Work([&] {
    Pipe pipes[] = {PipeFrom({0, 0}, {3000, 0}), PipeFrom({3000, 0}, {3000, 2000}), PipeFrom({3000, 0}, {5000, 0})};
    for (Pipe& pipe : pipes) pipe.data.form = piping::kDoubleLine;
    // Half the outer width of the pipes. The first one has to end that far before the corner, at
    // 3000 - 57.15 = 2942.85.
    const double half = 114.3 / 2;
    std::vector<PX_NODE*> nodes = Put({pipes[0], pipes[1]});
    {
      PipingEdit edit;
      EXPECT_EQ(JoinOutlines(edit, nodes, {3000, 0}).result, Fit::DONE);
      EXPECT_TRUE(edit.Commit());
      EXPECT_NEAR(edit.PipeOf(nodes[0]).ends[1].point.x, 3000 - half, 1e-6);  // up to the inner corner
    }
    PipingEdit edit;
    nodes.push_back(edit.Put(pipes[2]));
    EXPECT_EQ(JoinOutlines(edit, nodes, {3000, 0}).result, Fit::DONE);
    EXPECT_TRUE(edit.Commit());
    // Three pipes and one joint; a fifth element would mean that the old joint was left behind.
    EXPECT_EQ(PXioGetElmNum(GetCurrentCadDb()), 4);  // a new joint in place of the first
  });
}

// In a pipe, or at the end of one, as each is made for.
TEST_F(PipingEdits, EndPipesAtThePortsOfEachSymbol) {
  int tried = 0;
  Work([&] {
    for (const std::string& name : PartGroup::Names(PipingFolder(), "Psymbl.ini")) {
      const PartGroup group(PipingFolder(), "Psymbl.ini", name);
      EXPECT_TRUE(group.HasMaster()) << name;
      if (group.Get("TYPE") == "DEFAULT") continue;  // pipes don't know these
      for (const MasterPart& part : group.Parts()) {
        piping::SymbolData data{.scale = 1};
        std::ranges::copy(part.code, data.head.code);
        const SymbolShape shape = ShapeOf(data, 1.0 / 50);
        ASSERT_TRUE(shape.drawing) << part.code;
        const std::vector<PartMarker> markers = shape.drawing.Markers();
        // A symbol without a port has no point for a pipe to end at.
        if (std::ranges::find(markers, 4, &PartMarker::colour) == markers.end()) continue;
        const bool isInside = LiesInPipe(shape.drawing);
        // Turns the symbol back by its own direction, so that it lies along the level pipe.
        if (isInside) data.angle = -OwnTurnOf(shape.drawing);
        // Gives each symbol a pipe of its own, 3000 above the last, so that neighbours don't link
        // with each other.
        const double y = ++tried * 3000;
        Pipe pipe = PipeFrom({0, y}, {4000, y});
        const char digit = part.code[3];
        // The pipe must belong to a system that the symbol's code fits, or the two wouldn't be
        // joined. A symbol digit of 4, for example, gets a pipe with digit 2, and 7 one with digit
        // 5.
        pipe.data.head.code[3] = digit <= '2' ? '1' : digit <= '5' ? '2' : digit <= '7' ? '5' : '6';
        PipingEdit edit;
        edit.Put(pipe);
        PX_NODE* const symbol = PutSymbol(edit, SymbolAt(shape.drawing, data, {}, {isInside ? 2000.0 : 4000.0, y}));
        EXPECT_TRUE(edit.Commit());
        const Junction junction = edit.JunctionOf(symbol);
        const std::vector<PX_NODE*> pipes = edit.Ending(junction.centre, piping::kAllSystems);
        // A symbol inside the pipe divides it and leaves two ends at its centre; one at the end of
        // the pipe leaves a single end.
        EXPECT_EQ(pipes.size(), isInside ? 2U : 1U) << part.code;
        for (PX_NODE* const one : pipes) {
          const Pipe& ending = edit.PipeOf(one);
          // Takes the end that lies at the symbol, since the two halves meet it with different
          // ends. Its connection must then fall on one of the ports.
          const PipeEnd& end = ending.ends[Distance(ending.ends[1].point, junction.centre) < 1 ? 1 : 0];
          EXPECT_TRUE(
              std::ranges::any_of(junction.ports, [&](DPOINT port) { return Distance(port, end.connection) < 0.01; }))
              << part.code << ' ' << platform::ToQt(part.name).toStdString() << ' ' << end.connection.x;
        }
      }
    }
  });
  // Symbols are skipped in several places above, so this makes sure that enough were really tried.
  EXPECT_GT(tried, 200);
}
