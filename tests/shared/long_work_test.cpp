/*
 * Runs LongWork against a real Qt window to see what happens to events while work goes on. Asking
 * IsStopped repeatedly must let the window repaint and notice Escape, while other keys and mouse
 * clicks don't get through to the window.
 */
#include "lib/shared/long_work.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWidget>

#include <functional>

namespace {

class Window final : public QWidget {
 public:
  int paints = 0;
  int inputs = 0;

 private:
  void paintEvent(QPaintEvent*) override { ++paints; }
  void keyPressEvent(QKeyEvent*) override { ++inputs; }
  void mousePressEvent(QMouseEvent*) override { ++inputs; }
};

// Asks the work until it is stopped or `seen`: false when neither comes about.
bool GoesOnUntil(LongWork& work, const std::function<bool()>& seen) {
  // The time limit turns a hang into a failed test.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  while (std::chrono::steady_clock::now() < end) {
    if (work.IsStopped() || seen()) return true;
  }
  return false;
}

TEST(LongWork, RepaintsAndStopsAtEscapeButTakesNoOtherInput) {
  int count = 1;
  char name[] = "test";
  char* arguments[] = {name, nullptr};
  const QApplication application(count, arguments);
  Window window;
  window.show();
  QApplication::processEvents();
  // Counted after the first events are handled, so that the window's first painting isn't taken
  // for a repaint during the work.
  const int paintsBefore = window.paints;

  LongWork work;
  window.update();
  const auto press = [&](int key) {
    // Qt takes over a posted event and deletes it, so it must be made with new.
    QApplication::postEvent(&window, new QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier));
  };
  press(Qt::Key_A);
  QApplication::postEvent(&window, new QMouseEvent(QEvent::MouseButtonPress, {1, 1}, {1, 1}, Qt::LeftButton,
                                                   Qt::LeftButton, Qt::NoModifier));
  EXPECT_TRUE(GoesOnUntil(work, [&] { return window.paints > paintsBefore; }));
  EXPECT_FALSE(work.IsStopped());
  press(Qt::Key_Escape);
  // Nothing is waited for here, so true can come only from the stop.
  EXPECT_TRUE(GoesOnUntil(work, [] { return false; }));
  EXPECT_TRUE(work.IsStopped());
  EXPECT_EQ(window.inputs, 0);
}

}  // namespace
