// Walls: what one click costs depends on what it meets, not on all that stands.
#include "app/cmdarch/structure/members.h"
#include "bench.h"
#include "lib/shared/change.h"
#include "lib/shared/figures.h"
#include "main/server/server.h"
#include "program.h"

namespace {

// Each pair of them crosses.
CCadwinView& Walls(int count) {
  CCadwinView& view = (TheProgram(), *OpenNewCadWnd());
  SwitchToCadWnd(&view);
  const int inRow = static_cast<int>(std::sqrt(count / 2));
  Wall wall{};
  wall.data.thickness = 150;
  wall.data.hasOwnLook = 1;
  wall.data.faces = {.layer = 1, .colour = 7};
  Change change;
  for (int i = 0; i < count / 2; ++i) {
    const DPOINT middle{i % inRow * 5000.0, i / inRow * 5000.0};
    wall.axis = MakeLine({middle.x - 2000, middle.y}, {middle.x + 2000, middle.y});
    change.Add(Drawn(wall, 1));
    wall.axis = MakeLine({middle.x, middle.y - 2000}, {middle.x, middle.y + 2000});
    change.Add(Drawn(wall, 1));
  }
  change.Commit();
  return view;
}

template <int walls>
double AddWall() {
  static CCadwinView& view = Walls(walls);
  return RunCommand(view, "壁"_sj, {[] { PostPoint({1000, -1000}); }, [] { PostPoint({1000, 1000}); }});
}

template <int walls>
double JoinWalls() {
  static CCadwinView& view = Walls(walls);
  return RunCommand(view, "包絡"_sj, {[] { PostPoint({-1e6, -1e6}); }, [] { PostPoint({1e6, 1e6}); }});
}

const bench::Row kRows[] = {
    {"one more wall among 100,000, beside 10,000", 2, AddWall<100'000>, AddWall<10'000>},
    {"join 2,000 walls, beside 200", 15, JoinWalls<2'000>, JoinWalls<200>},
};

}  // namespace
