#include "main/view/cad_view.h"

#include <QApplication>
#include <QMouseEvent>

#include "bench.h"
#include "lib/records/sheet.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/view_commands.h"
#include "program.h"

namespace {

constexpr int kMoves = 100;

template <class Follow>
void MoveCursor(CCadwinView* view, Follow follow) {
  SwitchToCadWnd(view);
  for (int i = 0; i < kMoves; ++i) {
    const QPointF place(100 + 3 * i, 80 + 2 * i);
    QMouseEvent move(QEvent::MouseMove, place, view->mapToGlobal(place), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view, &move);
    DPOINT cursor{};
    GetCursorWorldPoint(cursor);
    UpdateTempDraw(view, 1);
    follow(cursor);
    QCoreApplication::processEvents();  // paints
  }
}

// A rubber band from the middle to the cursor, as a command shows it.
void StretchRubberBand(CCadwinView* view) {
  MoveCursor(view, [&](DPOINT cursor) {
    PX_ELEMENT band{};
    band.type = PX_TYPE_LINE;
    band.line.end = cursor;
    AppendRubberElement(band);
    UpdateTempDraw(view, 0);
  });
}

void DragMarked(int count) {
  CCadwinView* const view = TheProgram().full;
  PX_MARK* const mark = PXioCreateMark(view->document.Db());
  PX_ELEMENT element;
  PX_NODE* node = nullptr;
  for (int i = 0; i < count; ++i) {
    node = PXioReadElement(node, node != nullptr, &element, view->document.Db());
    PXioSetMark(node, mark);
  }
  MoveCursor(view,
             [&](DPOINT cursor) { ShowDragged({.view = view->Id(), .mark = mark, .target = cursor, .scale = 1}); });
  ForgetDragged();
  PXioDestroyMark(mark);
}

// A drawing of a million lines, in the same program; drawn anew, or only as far as a change needs it.
CCadwinView& Large() {
  static CCadwinView* const view = [] {
    TheProgram();
    CCadwinView* const large = OpenNewCadWnd();
    AppendLines(*large, 1'000'000);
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

void TurnWheel() {
  CCadwinView& view = Large();
  view.mouse = view.Centre();
  static int step = 0;
  (++step % 2 == 0 ? ZoomOutActiveView : ZoomInActiveView)(false, 0.7);
  QCoreApplication::processEvents();
}

void UndoLine() {
  CCadwinView& view = Large();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  const DRECT sheet = SheetOf(*view.document.Db()->info);
  line.line = {{sheet.left, sheet.bottom, 0}, {sheet.right, sheet.top, 0}};
  view.AddToPicture(PXioAppendElement(&line, view.document.Db()), -1);
  PXioMakUndoPass(view.document.Db());
  UndoLastStep();
  QCoreApplication::processEvents();
}

const bench::Row kPanning{"one step of panning over 1,000,000 lines beside drawing them", 0.1, Pan, DrawAnew};
const bench::Row kZooming{"one step of the wheel over 1,000,000 lines beside drawing them", 0.2, TurnWheel, DrawAnew};
const bench::Row kUndoing{"undoing a line across 1,000,000 beside drawing them", 0.5, UndoLine, DrawAnew};
const bench::Row kRow{"a hundred moves of the cursor over 100,000 lines", 1.5,
                      [] { StretchRubberBand(TheProgram().full); }, [] { StretchRubberBand(TheProgram().empty); }};
const bench::Row kDragging{"a hundred moves of the cursor with 10,000 elements hanging on it beside one", 4,
                           [] { DragMarked(10'000); }, [] { DragMarked(1); }};

}  // namespace
