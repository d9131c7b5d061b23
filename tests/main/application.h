// The one application object of all tests that show windows.
#pragma once

#include <QApplication>

inline QApplication& TestApplication() {
  static int count = 1;
  static char name[] = "main-tests";
  static char* arguments[] = {name, nullptr};
  static auto* const application = new QApplication(count, arguments);  // outlives what Qt keeps until the very end
  QApplication::setQuitOnLastWindowClosed(false);
  return *application;
}
