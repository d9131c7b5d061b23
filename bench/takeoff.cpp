// Counting material: ten times as many groups take ten times as long.
#include "bench.h"
#include "lib/takeoff/takeoff_command.h"
#include "main/server/server.h"
#include "program.h"

namespace {

class Counting final : public TakeoffCommand {
 public:
  Counting()
      : TakeoffCommand({.section = "TAKEOFF", .folder = platform::DataFolder("bench"), .workFile = "work.csv"}) {}
  void Run() { TakeOff(ElementsToCount()); }

 private:
  void Count(PX_NODE* element, std::span<const TakeoffTarget> /*targets*/, Takeoff& takeoff) override {
    ElementData data{};
    if (KoGET_EXBUF(element, data.data()) == 0) return;
    TakeoffRow row{.code = std::string(data.data(), 12), .name = "part", .size = {}, .amount = 1};
    const std::string look = TakeLook(element, row);
    takeoff.Add(row.code + look, row);
  }
  bool Complete(std::vector<TakeoffRow>& /*rows*/) override { return false; }
};

ElementData CodeOf(int part) {
  ElementData data{};
  platform::Format("%012d", part).copy(data.data(), 12);
  return data;
}

void CountIn(int groups) {
  static std::map<int, CCadwinView*> drawings;
  CCadwinView*& view = drawings[groups];
  if (view == nullptr) {
    TheProgram();
    view = OpenNewCadWnd();
    PX_ELEMENT group{};
    group.type = PX_TYPE_GROUP;
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    for (int i = 0; i < groups; ++i) {
      const ElementData data = CodeOf(i % 100);
      PX_NODE* const node = PXioAppendElement(&group, GetCurrentCadDb());
      PXioAppendMemberElement(node, &line, GetCurrentCadDb());
      PXioSet256UserData(node, data.data());
    }
  }
  SwitchToCadWnd(view);
  Counting().Run();
}

const bench::Row kRow{"take off 100,000 groups", 12, [] { CountIn(100'000); }, [] { CountIn(10'000); }};

}  // namespace
