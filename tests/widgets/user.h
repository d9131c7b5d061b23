// A user who works a window while it runs.
#pragma once

#include <gmock/gmock.h>

#include <QTimer>

#include "../main/system/message_boxes.h"
#include "lib/widgets/widgets.h"

class DialogTest : public testing::Test {
 protected:
  // What the user does; afterwards the window must be closed.
  static int Run(Dialog& window, const std::function<void()>& user) {
    QTimer::singleShot(0, window.window(), [&] {
      user();
      EXPECT_EQ(Dialog::Front(), nullptr) << "the window still stands";
      if (Dialog::Front() != nullptr) window.End(-1);
    });
    return window.Run();
  }

  static int Ok(Dialog& window) {
    return Run(window, [&] { window.Work(1, ""); });
  }

  MessageBoxes boxes;
};
