#include "program.h"

#include <QApplication>
#include <QMouseEvent>
#include <QTimer>

#include <chrono>

#include "lib/records/sheet.h"
#include "lib/shared/plugin_frame.h"
#include "main/program/start.h"
#include "main/server/server.h"
#include "main/system/system.h"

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

double RunCommand(CCadwinView& view, const char* command, const std::vector<std::function<void()>>& steps,
                  bool changes) {
  SwitchToCadWnd(&view);
  BreakUndoStep();  // what stands already stays
  const int before = PXioGetElmNum(GetCurrentCadDb());
  auto next = steps.begin();
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (QWidget* const message = QApplication::activeModalWidget()) message->close();
    if (IsWaitingForInput()) next != steps.end() ? (*next++)() : PostEvent(PEV_ESC);
  });
  const auto start = std::chrono::steady_clock::now();
  PostCommand(GetCadSystem().commands.FindCmdByText(command));
  user.start(1);
  do {
    QCoreApplication::processEvents();
  } while (next != steps.end() || IsPluginCmdRunning());
  const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
  if (!changes) return taken.count();
  UndoLastStep();
  if (PXioGetElmNum(GetCurrentCadDb()) != before) {
    std::fprintf(stderr, "a command of the bench did not do its work\n");
    std::abort();
  }
  return taken.count();
}

void Click(CCadwinView& view, DPOINT point) {
  const QPointF place = ToPixel(&view, point);
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QCoreApplication::postEvent(
        &view, new QMouseEvent(type, place, view.mapToGlobal(place), Qt::LeftButton,
                               type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier));
  }
}

Program::Program() {
  qputenv("XDG_DATA_HOME", folder_.path().toLocal8Bit());
  StartSystem("");
  frame_ = MakeMainFrame("");
  frame_->resize(1600, 1000);
  frame_->show();
  ServeOwner(GetMainFrameWnd());  // rows work as commands do
  while (GetCurrentCadWnd() == nullptr) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  empty = GetCurrentCadWnd();
  full = OpenNewCadWnd();
  AppendLines(*full, 100'000);
}

namespace {
std::unique_ptr<Program> program;
}  // namespace

Program& TheProgram() {
  if (program == nullptr) program = std::make_unique<Program>();
  return *program;
}

void EndProgram() { program.reset(); }
