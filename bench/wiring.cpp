// Wires: what one click changes must not depend on how many others there are.
#include <cstring>

#include "bench.h"
#include "lib/records/electrical.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "program.h"

namespace {

PX_NODE* AddGroup(PX_DB* db, const char* code, std::initializer_list<PX_ELEMENT> members) {
  PX_ELEMENT group{};
  group.type = PX_TYPE_GROUP;
  PX_NODE* const node = PXioAppendElement(&group, db);
  for (const PX_ELEMENT& member : members) PXioAppendMemberElement(node, &member, db);
  electrical::RunData data;
  std::memcpy(data.head.code, code, sizeof data.head.code);
  PXioSet256UserData(node, &data);
  return node;
}

void AddWire(PX_DB* db, DPOINT from, DPOINT to) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 4;
  line.line = {from, to};
  AddGroup(db, "100100000000", {line});
}

// A number is placed on one of so many wires, and opens it.
template <int wires>
double OpenWire() {
  static CCadwinView& view = [&]() -> CCadwinView& {
    CCadwinView& made = (TheProgram(), *OpenNewCadWnd());
    const int inRow = static_cast<int>(std::sqrt(wires));
    for (int i = 0; i < wires; ++i) {
      const double x = i % inRow * 3000;
      const double y = i / inRow * 3000;
      AddWire(made.document.Db(), {x, y}, {x + 2800, y});
    }
    return made;
  }();
  return RunCommand(view, "KairoBangou", {[] { WorkPart(90, "on"); }, [] { PostPoint({1400, 0}); }});
}

// A lamp moves, and all wires that end on it follow.
template <int wires>
double MoveLamp() {
  static CCadwinView& view = [&]() -> CCadwinView& {
    CCadwinView& made = (TheProgram(), *OpenNewCadWnd());
    PX_ELEMENT circle{};
    circle.type = PX_TYPE_CIRCLE;
    circle.colour = 4;
    circle.circle.radius = 500;
    AddGroup(made.document.Db(), "400100000001", {circle});
    for (int i = 0; i < wires; ++i) {
      const double angle = 6.28 * i / wires;
      AddWire(made.document.Db(), {500 * std::cos(angle), 500 * std::sin(angle)},
              {5000 * std::cos(angle), 5000 * std::sin(angle)});
    }
    return made;
  }();
  return RunCommand(view, "MoveSymbol",
                    {[] {
                       Click(view, {354, 354});
                     },
                     [] {
                       PostPoint({0, 0});
                     },
                     [] {
                       PostPoint({700, 300});
                     }});
}

const bench::Row kRows[] = {
    {"open a wire among 100,000, beside 10,000", 2, OpenWire<100'000>, OpenWire<10'000>},
    {"move a lamp with 100 wires, beside 10", 15, MoveLamp<100>, MoveLamp<10>},
};

}  // namespace
