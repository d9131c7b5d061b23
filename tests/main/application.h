// The one application of the tests. It outlives what Qt destroys at the end.
#pragma once

#include <QApplication>

inline QApplication& TestApplication() {
  static int count = 1;
  static char name[] = "main-tests";
  static char* arguments[] = {name, nullptr};
  static auto* const application = new QApplication(count, arguments);
  return *application;
}
