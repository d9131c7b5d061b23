// Commands that change a whole drawing: ten times as many elements may cost them fifteen times as much.
#include <QCoreApplication>
#include <QTimer>

#include "app/cmdarch/structure/members.h"
#include "bench.h"
#include "lib/shared/change.h"
#include "lib/shared/figures.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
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

// Each pair of them crosses.
CCadwinView& Walls(int count) {
  CCadwinView& view = (TheProgram(), *OpenNewCadWnd());
  SwitchToCadWnd(&view);
  const int inRow = static_cast<int>(std::sqrt(count / 2));
  Change change;
  for (int i = 0; i < count / 2; ++i) {
    const DPOINT middle{i % inRow * 5000.0, i / inRow * 5000.0};
    Wall wall;
    wall.data.thickness = 150;
    wall.data.hasOwnLook = 1;
    wall.axis = MakeLine({middle.x - 2000, middle.y}, {middle.x + 2000, middle.y});
    change.Add(Drawn(wall, 1));
    wall.axis = MakeLine({middle.x, middle.y - 2000}, {middle.x, middle.y + 2000});
    change.Add(Drawn(wall, 1));
  }
  change.Commit();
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

using Steps = std::vector<std::function<void()>>;

// Milliseconds that a command takes for all elements; its user takes the steps, one at each wait, then ends it.
double Run(CCadwinView& view, const char* command, const Steps& steps) {
  SwitchToCadWnd(&view);
  SelectAll(view.document.Db());
  auto next = steps.begin();
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (IsWaitingForInput()) next != steps.end() ? (*next++)() : PostEvent(PEV_ESC);
  });
  const auto start = std::chrono::steady_clock::now();
  PostCommand(GetCadSystem().commands.FindCmdByText(command));
  user.start(1);
  do {
    QCoreApplication::processEvents();
  } while (next != steps.end() || IsPluginCmdRunning());
  const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
  UndoLastStep();
  return taken.count();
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

template <int walls>
double AddWall() {
  static CCadwinView& view = Walls(walls);
  return Run(view, "壁"_sj, {[] { PostPoint({1000, -1000}); }, [] { PostPoint({1000, 1000}); }});
}

template <int walls>
double JoinWalls() {
  static CCadwinView& view = Walls(walls);
  return Run(view, "包絡"_sj, {[] { PostPoint({-1e6, -1e6}); }, [] { PostPoint({1e6, 1e6}); }});
}

const bench::Row kRows[] = {
    {"one more wall among 100,000, beside 10,000", 2, AddWall<100'000>, AddWall<10'000>},
    {"join 2,000 walls, beside 200", 15, JoinWalls<2'000>, JoinWalls<200>},
    {"move 100,000 elements, beside 10,000", 15, Move<100'000>, Move<10'000>},
    {"join the lines of 100,000, beside 10,000", 15, JoinLines<100'000>, JoinLines<10'000>},
    {"cut 100,000 where they cross, beside 10,000", 15, CutAtCrossings<100'000>, CutAtCrossings<10'000>},
};

}  // namespace
