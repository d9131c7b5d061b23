#include "running_program.h"

#include <QElapsedTimer>

#include "main/server/internal.h"

class Hovering : public RunningProgram {
 protected:
  static QImage Look() { return GetCurrentCadWnd()->grab().toImage(); }
  static PX_NODE* Add(DPOINT start, DPOINT end) { return KoAPD_LINE(start, end); }

  template <class Block>
  static std::intptr_t Send(std::uint32_t message, Block& block) {
    return platform::Send(GetMainFrameWnd(), {message, 0, reinterpret_cast<std::intptr_t>(&block)});
  }
};

namespace {

// How many pixels of what `one` shows over the drawing have none of the other beside them.
int Strays(const QImage& one, const QImage& other, const QImage& drawing) {
  int strays = 0;
  for (int y = 1; y + 1 < drawing.height(); ++y) {
    for (int x = 1; x + 1 < drawing.width(); ++x) {
      if (one.pixel(x, y) == drawing.pixel(x, y)) continue;
      bool isNear = false;
      for (int i = 0; i < 9; ++i) {
        const QPoint beside(x + i % 3 - 1, y + i / 3 - 1);
        isNear = isNear || other.pixel(beside) != drawing.pixel(beside);
      }
      strays += isNear ? 0 : 1;
    }
  }
  return strays;
}

}  // namespace

TEST_F(Hovering, ShowsMarkedElementsWhereTheyWouldLand) {
  CCadwinView* const view = GetCurrentCadWnd();
  PX_DB* const db = GetCurrentCadDb();
  const DRECT area = [&] {
    DRECT visible;
    GetCadWndViewArea(view, visible);
    return visible;
  }();
  const double long_ = 3 * (area.right - area.left);
  const std::pair<DPOINT, DPOINT> lines[] = {{{0, 0}, {900, 300}}, {{-long_, 200}, {long_, 200}}};
  PX_MARK* const mark = PXioCreateMark(db);
  for (const auto& [start, end] : lines) PXioSetMark(Add(start, end), mark);
  const QImage before = Look();

  struct Case {
    QPoint target;  // pixels, from the middle of the window
    double angle, scale;
  };
  const Case cases[] = {{{0, 0}, 0, 1},      {{150, -90}, 0, 1},   {{-260, 140}, 0, 1},  {{900, 210}, 0, 1},
                        {{-900, 210}, 0, 1}, {{40, 60}, 0.7, 1.5}, {{80, 60}, 0.7, 1.5}, {{80, 60}, -2, 0.25}};
  for (const Case& one : cases) {
    const DPOINT source{100, 200, 0};
    const DPOINT target = ToWorld(view, view->Centre() + one.target);
    KO_DRAG_BLOCK drag{view->Id(), mark, source, target, one.angle, one.scale};
    Send(KOMSG_MOVE_WAKU_RUB, drag);
    const QImage dragged = Look();
    UpdateTempDraw(view, 1);
    EXPECT_EQ(Look(), before);

    const auto moved = [&](DPOINT p) {
      const double x = p.x - source.x, y = p.y - source.y;
      const double cosine = one.scale * std::cos(one.angle), sine = one.scale * std::sin(one.angle);
      return DPOINT{target.x + cosine * x - sine * y, target.y + sine * x + cosine * y, 0};
    };
    for (const auto& [start, end] : lines) {
      PX_ELEMENT line{};
      line.type = PX_TYPE_LINE;
      line.line = {moved(start), moved(end)};
      AppendRubberElement(line);
    }
    UpdateTempDraw(view, 0);
    const QImage expected = Look();
    EXPECT_NE(expected, before);
    EXPECT_EQ(Strays(dragged, expected, before), 0) << one.target.x() << "," << one.target.y() << " " << one.angle;
    EXPECT_EQ(Strays(expected, dragged, before), 0) << one.target.x() << "," << one.target.y() << " " << one.angle;
    UpdateTempDraw(view, 1);
  }
  PXioDestroyMark(mark);
}

TEST_F(Hovering, TemporaryElementsGoWithTheirCommand) {
  std::vector<QImage> pictures{Look()};
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 2;
  line.page = 7;
  line.line = {{-5000, 0}, {5000, 3000}};
  command = [&](const std::string&) {
    KO_TEMPDB_BLOCK request{.view = GetCurrentCadWnd()->Id(), .operation = KO_TEMPDB_ADD, .record = &line};
    EXPECT_EQ(Send(KOMSG_TEMP_DB, request), 0) << "there is nothing yet to add to";
    request.operation = KO_TEMPDB_CREATE;
    EXPECT_EQ(Send(KOMSG_TEMP_DB, request), 1);
    request.operation = KO_TEMPDB_ADD;
    request.element = reinterpret_cast<PX_NODE*>(Send(KOMSG_TEMP_DB, request));
    pictures.push_back(Look());
    request.operation = KO_TEMPDB_SHOW;
    request.colour = 4;
    Send(KOMSG_TEMP_DB, request);
    pictures.push_back(Look());

    PX_ELEMENT read;
    request.operation = KO_TEMPDB_READ;
    request.record = &read;
    EXPECT_NE(Send(KOMSG_TEMP_DB, request), 0);
    EXPECT_EQ(read.page, 0);
    EXPECT_EQ(KoGET_NUM(), 0);
  };
  Run({});
  pictures.push_back(Look());
  EXPECT_NE(pictures[0], pictures[1]);
  EXPECT_NE(pictures[1], pictures[2]);
  EXPECT_EQ(pictures[0], pictures[3]);
}

TEST_F(Hovering, BlinkingHighlightsComeAndGo) {
  PX_NODE* const line = Add({-5000, -2000}, {5000, 3000});
  platform::Send(GetMainFrameWnd(), {KOMSG_HILIGHT_COL, 0, 257 + 5});
  EXPECT_EQ(platform::Send(GetMainFrameWnd(), {KOMSG_HILIGHT_COL, 1, 0}), 257 + 5);
  KoDSP_HILIGHT_ON(line);
  std::vector<QImage> seen;  // without repeats
  QElapsedTimer timer;
  timer.start();
  while (seen.size() < 4 && timer.elapsed() < 5000) {
    QCoreApplication::processEvents();
    if (const QImage now = Look(); seen.empty() || now != seen.back()) seen.push_back(now);
  }
  ASSERT_EQ(seen.size(), 4U);
  EXPECT_EQ(seen[0], seen[2]);
  EXPECT_EQ(seen[1], seen[3]);
}

TEST_F(Hovering, AHighlightThatGoesLeavesNoTrace) {
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text = {.colour = 7, .alignment = 1, .height = 600, .widthRatio = 1, .style = PX_TEXT_HALF_WIDTH};
  text.characters = "機械室"_sj;
  PX_NODE* const element = KoAPD_ELEMENT(&text);
  ASSERT_NE(element, nullptr);
  RepaintDrawing(GetCurrentCadWnd());
  const QImage before = Look();
  KoDSP_HILIGHT_ON(element);
  EXPECT_NE(Look(), before);
  KoDSP_HILIGHT_OFF(element);
  EXPECT_EQ(Look(), before);
}
