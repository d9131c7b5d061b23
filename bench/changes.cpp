// One click may cost the same in a large drawing as in a small one.
#include "bench.h"
#include "lib/shared/change.h"
#include "lib/shared/elements.h"
#include "main/server/server.h"
#include "program.h"

namespace {

template <int groups>
CCadwinView& Groups() {
  static CCadwinView& view = [&]() -> CCadwinView& {
    CCadwinView& made = (TheProgram(), *OpenNewCadWnd());
    PX_DB* const db = made.document.Db();
    PX_ELEMENT head{};
    head.type = PX_TYPE_GROUP;
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.colour = 7;
    for (int i = 0; i < groups; ++i) {
      PX_NODE* const group = PXioAppendElement(&head, db);
      for (const double y : {0.0, 1.0, 2.0}) {
        line.line = {{i % 100 * 20.0, i / 100 * 5 + y}, {i % 100 * 20 + 10.0, i / 100 * 5 + y}};
        PXioAppendMemberElement(group, &line, db);
      }
    }
    return made;
  }();
  return view;
}

template <int groups>
void ChangeMembers() {
  SwitchToCadWnd(&Groups<groups>());
  PX_NODE* group = PXioReadElement(nullptr, groups / 2, nullptr, GetCurrentCadDb());
  for (int i = 0; i < 200; ++i, group = PXioReadElement(group, 1, nullptr, GetCurrentCadDb())) {
    Change change;
    ElementTree tree = ReadTree(group);
    tree.members[1].element.line.end.x += 1;
    change.Put(group, tree);
    bench::Use(change.Commit());
    BreakUndoStep();
  }
}

const bench::Row kRow{"change a member in 10 times the elements", 1.5, ChangeMembers<20'000>, ChangeMembers<2'000>};

}  // namespace
