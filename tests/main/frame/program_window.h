// The program's main window for a test, with a new drawing in it. Boxes are answered as the test says, or dismissed.
#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QElapsedTimer>
#include <QMessageBox>
#include <QMouseEvent>
#include <QTimer>

#include <deque>

#include "../system/user_folder.h"
#include "main/frame/cad_frame.h"
#include "main/frame/cad_view.h"
#include "main/frame/main_frame.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

class ProgramWindowTest : public UserFolderTest {
 protected:
  ProgramWindowTest() {
    static int argc = 1;
    static char name[] = "test";
    static char* argv[] = {name, nullptr};
    static const auto* const application = new QApplication(argc, argv);  // outlives all that Qt keeps in statics
    EXPECT_NE(application, nullptr);
    static const int started = GetCadSystem().Init("");
    EXPECT_EQ(started, 0);
    QObject::connect(&tick_, &QTimer::timeout, [this] { OnTick(); });
    tick_.start(5);
    frame = std::make_unique<CMainFrame>("");
    frame->whenClosed = [this] { closed = true; };
    frame->show();
    EXPECT_TRUE(RunUntil([] { return GetCurrentCadWnd() != nullptr; }));
  }

  // Lets the program run until something is so; false when it does not come.
  static bool RunUntil(const std::function<bool()>& condition) {
    QElapsedTimer timer;
    timer.start();
    while (!condition() && timer.elapsed() < 20000) QApplication::processEvents(QEventLoop::AllEvents, 20);
    return condition();
  }

  static void Click(CCadwinView* view, DPOINT point) {
    const QPointF pixel = ToPixel(view, point);
    for (const QEvent::Type type : {QEvent::MouseMove, QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
      QMouseEvent event(type, pixel, view->mapToGlobal(pixel), button, button, Qt::NoModifier);
      QApplication::sendEvent(view, &event);
    }
  }

  static PX_NODE* AppendLine(PX_DB* db, DPOINT start, DPOINT end) {
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.colour = 1;
    line.line = {start, end};
    return PXioAppendElement(&line, db);
  }

  std::unique_ptr<CMainFrame> frame;
  bool closed = false;
  std::deque<platform::Answer> answers;
  std::vector<std::string> boxes;      // what was asked or said, UTF-8
  std::function<void()> whileRunning;  // called again and again, also in the loops of commands and boxes

 private:
  void OnTick() {
    if (auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
      boxes.push_back(box->text().toStdString());
      QAbstractButton* chosen = box->escapeButton();
      if (!answers.empty()) {
        const QString wanted = QString::number(static_cast<int>(answers.front()));
        for (QAbstractButton* button : box->buttons()) {
          if (button->objectName() == wanted) chosen = button;
        }
        answers.pop_front();
      }
      chosen->click();
    } else if (whileRunning) {
      whileRunning();
    }
  }

  QTimer tick_;
};
