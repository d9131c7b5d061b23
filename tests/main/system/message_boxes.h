// Reads what message boxes say, and closes them.
#pragma once

#include <QLabel>
#include <QMessageBox>
#include <QTimer>

#include <string>
#include <vector>

#include "../application.h"
#include "platform/text.h"

class MessageBoxes {
 public:
  MessageBoxes() {
    QObject::connect(&timer_, &QTimer::timeout, [this] {
      // The timer also fires inside the event loop of an open box.
      if (auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
        said.push_back(platform::FromQt(box->text()));
        box->accept();
      }
    });
    timer_.start(1);
  }

  std::vector<std::string> said;

 private:
  // Declared before the timer, since a QTimer needs the application to exist and members are built
  // in this order.
  QApplication& application_ = TestApplication();
  QTimer timer_;
};
