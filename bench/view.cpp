#include "main/view/cad_view.h"

#include <QApplication>
#include <QMouseEvent>
#include <QTemporaryDir>

#include "bench.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/view_commands.h"
#include "main/window/main_frame.h"

namespace {

constexpr int kMoves = 100;

// Spread over the sheet.
void AppendLines(CCadwinView& view, int count) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 7;
  const DRECT sheet = SheetOf(*view.document.Db()->info);
  const double step = std::sqrt((sheet.right - sheet.left) * (sheet.top - sheet.bottom) / count);
  const int inRow = static_cast<int>((sheet.right - sheet.left) / step);
  for (int i = 0; i < count; ++i) {
    const DPOINT start{sheet.left + i % inRow * step, sheet.bottom + i / inRow * step, 0};
    line.line = {start, {start.x + 5 * step, start.y + 3 * step, 0}};
    PXioAppendElementEx1(&line, view.document.Db());
  }
  view.OutdatePicture();
  QCoreApplication::processEvents();
}

// The program with two drawings, one of them large.
class Program {
 public:
  Program() {
    qputenv("XDG_DATA_HOME", folder_.path().toLocal8Bit());
    GetCadSystem().Init("");
    frame_ = std::make_unique<CMainFrame>("");
    frame_->resize(1600, 1000);
    frame_->show();
    while (GetCurrentCadWnd() == nullptr) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    empty = GetCurrentCadWnd();
    full = OpenNewCadWnd();
    AppendLines(*full, 100'000);
  }

  CCadwinView* empty;
  CCadwinView* full;

 private:
  QTemporaryDir folder_;
  std::unique_ptr<CMainFrame> frame_;
};

Program& TheProgram() {
  static Program program;
  return program;
}

// A rubber band from the middle to the cursor, as a command shows it.
void MoveCursor(CCadwinView* Program::*which) {
  CCadwinView* const view = TheProgram().*which;
  SwitchToCadWnd(view);
  for (int i = 0; i < kMoves; ++i) {
    const QPointF place(100 + 3 * i, 80 + 2 * i);
    QMouseEvent move(QEvent::MouseMove, place, view->mapToGlobal(place), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view, &move);
    PX_ELEMENT band{};
    band.type = PX_TYPE_LINE;
    GetCursorWorldPoint(band.line.end);
    AppendRubberElement(band);
    UpdateTempDraw(view, 0);
    QCoreApplication::processEvents();  // paints
  }
}

// A drawing of half a million lines, in the same program; drawn anew, or only as far as a change needs it.
CCadwinView& Large() {
  static CCadwinView* const view = [] {
    TheProgram();
    CCadwinView* const large = OpenNewCadWnd();
    AppendLines(*large, 500'000);
    PXioUndoFgSet(large->document.Db(), 1);
    return large;
  }();
  SwitchToCadWnd(view);
  return *view;
}

void DrawAnew() {
  Large().OutdatePicture();
  QCoreApplication::processEvents();
}

void Pan() {
  static int step = 0;
  PanCadWndByPixels(&Large(), ++step % 2 == 0 ? QPointF(9, 4) : QPointF(-9, -4));
  QCoreApplication::processEvents();
}

void UndoLine() {
  CCadwinView& view = Large();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {{10, 10, 0}, {600, 400, 0}};
  view.AddToPicture(PXioAppendElement(&line, view.document.Db()), -1);
  PXioMakUndoPass(view.document.Db());
  UndoLastStep();
  QCoreApplication::processEvents();
}

const bench::Row kPanning{"one step of panning over 500,000 lines beside drawing them", 0.1, Pan, DrawAnew};
const bench::Row kUndoing{"undoing one line over 500,000 beside drawing them", 0.1, UndoLine, DrawAnew};
const bench::Row kRow{"a hundred moves of the cursor over 100,000 lines", 1.5, [] { MoveCursor(&Program::full); },
                      [] { MoveCursor(&Program::empty); }};

}  // namespace
