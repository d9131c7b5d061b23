// Writes the program's icon as a file, for desktops.
#include <QGuiApplication>
#include <QIcon>

#include "main/window/main_frame.h"

int main(int count, char** arguments) {
  const QGuiApplication application(count, arguments);
  const bool isWritten = count == 2 && ProgramIcon().pixmap(48).save(QString::fromLocal8Bit(arguments[1]), "ICO");
  return isWritten ? 0 : 1;
}
