// Commands that change a whole drawing: ten times as many elements may cost them fifteen times as much.
#include "bench.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "program.h"

namespace {

// Crosses, each of two lines that go on straight and one that cuts the first.
CCadwinView& Crosses(int elements) {
  CCadwinView& view = (TheProgram(), *OpenNewCadWnd());
  PX_DB* const db = view.document.Db();
  const int inRow = static_cast<int>(std::sqrt(elements / 3));
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 7;
  for (int i = 0; i < elements / 3; ++i) {
    const double x = i % inRow * 30;
    const double y = i / inRow * 30;
    for (const PX_LINE& place :
         {PX_LINE{{x, y}, {x + 10, y}}, PX_LINE{{x + 10, y}, {x + 20, y}}, PX_LINE{{x + 5, y - 5}, {x + 5, y + 5}}}) {
      line.line = place;
      PXioAppendElementEx1(&line, db);
    }
  }
  return view;
}

void SelectAll(PX_DB* db) {
  PX_MARK* const all = PXioCreateMark(db);
  for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, db); node != nullptr;
       node = PXioReadElement(node, 1, nullptr, db)) {
    PXioSetMark(node, all);
  }
  SetTempMark(all);
}

// For all elements.
double Run(CCadwinView& view, const char* command, const std::vector<std::function<void()>>& steps) {
  SwitchToCadWnd(&view);
  SelectAll(view.document.Db());
  return RunCommand(view, command, steps);
}

template <int elements>
double Move() {
  static CCadwinView& view = Crosses(elements);
  return Run(view, "移動"_sj, {[] { PostPoint({0, 0}); }, [] { PostPoint({100, 0}); }});
}

template <int elements>
double JoinLines() {
  static CCadwinView& view = Crosses(elements);
  return Run(view, "線分結合"_sj, {[] { WorkPart(3, ""); }});
}

template <int elements>
double CutAtCrossings() {
  static CCadwinView& view = Crosses(elements);
  return Run(view, "切断"_sj, {[] { WorkPart(2, "一括"_sj); }, [] { WorkPart(3, ""); }});
}

const bench::Row kRows[] = {
    {"move 100,000 elements, beside 10,000", 15, Move<100'000>, Move<10'000>},
    {"join the lines of 100,000, beside 10,000", 15, JoinLines<100'000>, JoinLines<10'000>},
    {"cut 100,000 where they cross, beside 10,000", 15, CutAtCrossings<100'000>, CutAtCrossings<10'000>},
};

}  // namespace
