// The sound of a caught point and of what cannot be done: the desktop's, or a file that the settings name.
#include <QApplication>
#include <QProcess>

#include "main/server/internal.h"
#include "main/system/system.h"

void Beep() {
  const std::string& sound = GetCadSystem().config.File.WAV;
  const QString file = platform::ToQt(platform::NameOf(GetExeDir() / platform::PathOf(sound)));
  if (sound.empty() || !QProcess::startDetached(QStringLiteral("aplay"), {QStringLiteral("-q"), file})) {
    QApplication::beep();
  }
}
