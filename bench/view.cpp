#include "main/view/cad_view.h"

#include <QApplication>
#include <QMouseEvent>
#include <QTemporaryDir>

#include "bench.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/window/main_frame.h"

namespace {

constexpr int kMoves = 100;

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
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.colour = 7;
    for (int i = 0; i < 100'000; ++i) {
      line.line = {{i % 400 - 200.0, i / 400 - 125.0, 0}, {i % 400 - 199.5, i / 400 - 124.5, 0}};
      PXioAppendElementEx1(&line, full->document.Db());
    }
    full->InvalidatePicture();
    QCoreApplication::processEvents();
  }

  CCadwinView* empty;
  CCadwinView* full;

 private:
  QTemporaryDir folder_;
  std::unique_ptr<CMainFrame> frame_;
};

// A rubber band from the middle to the cursor, as a command shows it.
void MoveCursor(CCadwinView* Program::*which) {
  static Program program;
  CCadwinView* const view = program.*which;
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

const bench::Row kRow{"a hundred moves of the cursor over 100,000 lines", 1.5, [] { MoveCursor(&Program::full); },
                      [] { MoveCursor(&Program::empty); }};

}  // namespace
