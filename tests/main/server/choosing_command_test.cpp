#include "lib/shared/choosing_command.h"

#include "main/panels/panels.h"
#include "running_program.h"

extern "C" int StartCmd(platform::WindowId owner, const char* text);

namespace {

enum Part { REMOVES = 1, INSIDE, CROSSING, SINGLE, DONE };

constexpr PanelPart kPanel[] = {{PanelPart::RADIO, REMOVES, "追加,削除"_sj, {0, 0, 16, 1}},
                                {PanelPart::CHECK, INSIDE, "枠内"_sj, {0, 1, 8, 1}},
                                {PanelPart::CHECK, CROSSING, "枠上"_sj, {8, 1, 8, 1}},
                                {PanelPart::CHECK, SINGLE, "要素"_sj, {0, 2, 8, 1}},
                                {PanelPart::PUSH, DONE, "完了"_sj, {0, 3, 8, 1}}};

bool IsLong(PX_NODE* element) {
  const PX_ELEMENT record = Read(element);
  return record.type == PX_TYPE_LINE && std::fabs(record.line.end.x - record.line.start.x) > 1000;
}

std::vector<int> counts;  // of what was chosen

struct CountLongLines final : ChoosingCommand {
  CountLongLines() : ChoosingCommand("COUNT", kPanel, {REMOVES, INSIDE, CROSSING, SINGLE, DONE}) {}
  Awaited Wants() const override { return {.kinds = PX_KIND_LINE, .isWanted = IsLong}; }
  void OnDone() override {
    counts.push_back(chosen_.Count());
    DropChosen();
  }
};
const Command<CountLongLines> kCommand("count");

}  // namespace

class ChoosingInAPanel : public RunningProgram {};

TEST_F(ChoosingInAPanel, TakesWhatIsWantedByFramesOrOneByOne) {
  counts.clear();
  command = [this](const std::string&) {
    KoAPD_LINE({0, 0}, {5000, 0});
    KoAPD_LINE({0, 1000}, {5000, 1000});
    KoAPD_LINE({0, 2000}, {500, 2000});
    StartCmd(frame->Id(), "/C:count");
  };
  const auto click = [this](DPOINT point) { return [=, this] { Click(point); }; };
  const auto work = [](int part, const char* value) { return [=] { WorkPart(part, value); }; };
  Run({work(DONE, ""),                                                            // without any nothing happens
       click({-100, -100}),      click({5100, 2100}),       work(DONE, ""),       // both long ones
       click({2000, -100}),      click({3000, 1100}),       work(DONE, ""),       // crossed
       work(CROSSING, "off"),    click({2000, -100}),       click({3000, 1100}),  // not inside
       work(INSIDE, "off"),                                                       // stays on: it is the last
       click({-100, -100}),      click({5100, 2100}),       work(SINGLE, "on"),
       work(REMOVES, "削除"_sj), click({3000, 0}),          work(DONE, ""),
       click({3000, 0}),         work(REMOVES, "追加"_sj),  click({300, 2000}),
       work(DONE, ""),           [] { PostEvent(PEV_ESC); }});
  EXPECT_EQ(counts, (std::vector{2, 2, 1}));
}
