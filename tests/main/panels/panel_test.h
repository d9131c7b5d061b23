// What tests of the panels share: the application panel, and the messages that a command sends to it.
#pragma once

#include <QApplication>
#include <QMouseEvent>

#include "../system/user_folder.h"
#include "main/panels/panels.h"
#include "main/server/server.h"

class PanelTest : public UserFolderTest {
 protected:
  // Runs before the panel is destroyed. The boxes aren't members of the fixture, so without the
  // reset they would remain for the next test, which expects numbers to start at 1.
  ~PanelTest() override { PboxResetAll(); }

  // Looks the message up in the handler tables and calls the handler directly, without a window in
  // between. A message that nobody handles fails the test, since the 0 returned could also be a
  // refusal.
  static std::intptr_t Ask(std::uint32_t message, std::intptr_t lParam) {
    for (const HandlerTable table : {PanelBoxHandlers(), RightMenuHandlers()}) {
      for (const Handler& handler : table) {
        if (handler.message == message) return handler.answer(0, lParam);
      }
    }
    ADD_FAILURE() << "nobody answers " << message;
    return 0;
  }
  // Passes the address of a block, into which the handler may write its results. The constraint
  // leaves plain integers to the overload above.
  template <class Block>
  requires std::is_class_v<Block>
  static std::intptr_t Ask(std::uint32_t message, Block& block) {
    return Ask(message, reinterpret_cast<std::intptr_t>(&block));
  }

  static void Press(QWidget* widget, QPointF position) {
    QMouseEvent press(QEvent::MouseButtonPress, position, widget->mapToGlobal(position), Qt::LeftButton, Qt::LeftButton,
                      Qt::NoModifier);
    QApplication::sendEvent(widget, &press);
  }
  static void Release(QWidget* widget, QPointF position) {
    QMouseEvent release(QEvent::MouseButtonRelease, position, widget->mapToGlobal(position), Qt::LeftButton,
                        Qt::NoButton, Qt::NoModifier);
    QApplication::sendEvent(widget, &release);
  }

 private:
  // There can be only one QApplication in a process, so the tests share this one. It keeps
  // referring to the count and the arguments, which must therefore be static too.
  static QApplication& Application() {
    static int count = 1;
    static char name[] = "panels";
    static char* arguments[] = {name, nullptr};
    static QApplication application(count, arguments);
    return application;
  }

 protected:
  // Must stay above the panel: members are made in the order of their declaration, and a widget
  // needs the application first.
  QApplication& application = Application();
  std::unique_ptr<QWidget> panel{CreateAppPanel(nullptr)};
};
