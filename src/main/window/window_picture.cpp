#include "main/window/window_picture.h"

#include <QApplication>
#include <QMessageBox>
#include <QMouseEvent>
#include <QTimer>

#include <cstdio>

#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/cad_frame.h"
#include "main/window/main_frame.h"

namespace {

constexpr int kTick = 20;       // milliseconds between two looks at the program
constexpr int kPatience = 500;  // ticks

void SendMouse(QEvent::Type type, QPointF position, Qt::MouseButton button) {
  CCadwinView* const view = GetCurrentCadWnd();
  QMouseEvent event(type, position, view->mapToGlobal(position), button, button, Qt::NoModifier);
  QApplication::sendEvent(view, &event);
}

// A place in the drawing window, in parts of its size.
void MoveTo(double x, double y) {
  const CCadwinView* const view = GetCurrentCadWnd();
  SendMouse(QEvent::MouseMove, QPointF(view->width() * x, view->height() * y), Qt::NoButton);
}

void Click(double x, double y) {
  MoveTo(x, y);
  const QPointF position = GetCurrentCadWnd()->mouse;
  SendMouse(QEvent::MouseButtonPress, position, Qt::LeftButton);
  SendMouse(QEvent::MouseButtonRelease, position, Qt::LeftButton);
}

bool HasDrawing() { return GetCurrentCadWnd() != nullptr; }

// Each step is taken as soon as the program is ready for it.
struct Step {
  bool (*ready)();
  void (*act)();
};

constexpr Step kSteps[] = {
    {HasDrawing, [] { FrameOf(GetCurrentCadWnd())->showMaximized(); }},  // whose title names no folder
    {HasDrawing, [] { PostCommand(GetCadSystem().commands.FindCmdByText("線分"_sj)); }},
    {IsWaitingForInput, [] { Click(0.75, 0.62); }},
    {IsWaitingForInput, [] { Click(0.85, 0.62); }},
    {IsWaitingForInput, [] { MoveTo(0.85, 0.7); }},
    {IsWaitingForInput, [] {}},
};

class Photographer final : public QObject {
 public:
  explicit Photographer(std::string file) : QObject(qApp), file_(std::move(file)) { startTimer(kTick); }

 protected:
  void timerEvent(QTimerEvent* /*event*/) override {
    if (step_ < std::size(kSteps)) {
      const bool ready = kSteps[step_].ready();
      if (!ready && ++waited_ < kPatience) return;
      if (ready) {
        kSteps[step_++].act();
        return;
      }
      std::fprintf(stderr, "The line command did not answer; the picture shows the program without it.\n");
      step_ = std::size(kSteps);
    }
    if (!file_.empty()) TakePicture();
    if (IsCmdBusy()) {
      platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
      return;
    }
    ClearDocumentModified();  // the line was drawn for the picture only
    RequestClose();
    deleteLater();
  }

 private:
  void TakePicture() {
    const QString name = QString::fromLocal8Bit(file_.c_str());
    const bool saved = MainFrameWidget()->grab().save(name);
    std::printf(saved ? "The window's picture is in %s\n" : "The picture could not be written to %s\n", file_.c_str());
    std::fflush(stdout);
    file_.clear();
  }

  std::string file_;
  std::size_t step_ = 0;
  int waited_ = 0;
};

}  // namespace

void AnswerForNobody() {
  auto* const timer = new QTimer(qApp);
  QObject::connect(timer, &QTimer::timeout, [] {
    QWidget* const window = QApplication::activeModalWidget();
    if (window == nullptr) return;
    const auto* const box = qobject_cast<QMessageBox*>(window);
    std::fprintf(stderr, "%s\n", qPrintable(box != nullptr ? box->text() : window->windowTitle()));
    window->close();
  });
  timer->start(kTick);
}

void TakeWindowPicture(const std::string& file) { new Photographer(file); }
