/*
 * Tells the user's desktop about the program: one file defines a MIME type for the two endings of
 * drawings, the other is a desktop entry that opens this type with the program. Both must name the
 * same type. They are written first, because the two tools run at the end build their databases
 * from them.
 */
#include "file_types.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>

#include "platform/files.h"
#include "platform/text.h"

namespace {

void Put(const QString& path, const QString& text) {
  QDir().mkpath(QFileInfo(path).path());
  const QByteArray bytes = text.toUtf8();
  platform::FileWriter file(path.toStdString());
  if (file.Write(bytes.data(), static_cast<std::size_t>(bytes.size()))) file.Commit();
}

QString Quoted(const std::filesystem::path& program) {  // as in a command line of a desktop entry
  QString quoted = QString::fromStdString(program.string());
  // A dollar sign becomes two backslashes and a dollar: reading the entry's value takes one
  // backslash away, and reading the command line the other. The backslash stands first in the
  // list, or those added for the other signs would be escaped as well.
  for (const char* sign : {"\\", "\"", "`", "$"}) {
    quoted.replace(QLatin1String(sign), QLatin1String("\\\\") + QLatin1String(sign));
  }
  // In Exec a percent sign starts a field code, so one in the path is doubled.
  return QLatin1Char('"') + quoted.replace(QLatin1Char('%'), QLatin1String("%%")) + QLatin1Char('"');
}

}  // namespace

void RegisterFileTypes(const std::filesystem::path& program, const std::string& description) {
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
  // Escaped because it goes into XML, where a bare & or < would break the file.
  const QString what = platform::ToQt(description).toHtmlEscaped();
  Put(folder + QLatin1String("/mime/packages/norvocad.xml"),
      QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                     "<mime-info xmlns=\"http://www.freedesktop.org/standards/shared-mime-info\">\n"
                     "  <mime-type type=\"application/x-norvocad\">\n"
                     "    <comment>%1</comment>\n"
                     "    <glob pattern=\"*.kcf\"/>\n"
                     "    <glob pattern=\"*.okcf\"/>\n"
                     "  </mime-type>\n"
                     "</mime-info>\n")
          .arg(what));
  Put(folder + QLatin1String("/applications/norvocad.desktop"),
      QLatin1String("[Desktop Entry]\nType=Application\nName=NorvoCad\nMimeType=application/x-norvocad;\nExec=") +
          Quoted(program / "NorvoCad") + QLatin1String(" %F\nIcon=") +
          QString::fromStdString((program / "brioCADZ.ico").string()) + QLatin1Char('\n'));
  // Desktops without these programs look at the folders themselves.
  QProcess::execute(QStringLiteral("update-mime-database"), {folder + QLatin1String("/mime")});
  QProcess::execute(QStringLiteral("update-desktop-database"), {folder + QLatin1String("/applications")});
}
