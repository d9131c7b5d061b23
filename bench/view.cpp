#include "main/view/cad_view.h"

#include <QApplication>
#include <QMouseEvent>

#include "bench.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/view_commands.h"
#include "program.h"

namespace {

constexpr int kMoves = 100;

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
