// A print server of the test's own, with a printer that writes what it would print into a file, and one that takes no
// jobs.
#pragma once

#include <QDeadlineTimer>
#include <QProcess>
#include <QThread>

#include <cups/cups.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/files.h"

class PrintServer {
 public:
  PrintServer() {
    char name[] = "/tmp/print-server-XXXXXX";
    folder_ = mkdtemp(name);
    std::filesystem::permissions(folder_, std::filesystem::perms(0755));  // its filters run as another user
    const std::string at = folder_.string();
    for (const char* part : {"root", "run", "cache", "state", "spool", "tmp"}) {
      std::filesystem::create_directory(folder_ / part);
    }
    std::ofstream(folder_ / "cupsd.conf") << "Listen " << at << "/run/socket\nDefaultAuthType None\nBrowsing No\n"
                                          << "WebInterface No\n<Location />\nAllow all\n</Location>\n"
                                          << "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n";
    std::ofstream(folder_ / "files.conf")
        << "ServerRoot " << at << "/root\nRequestRoot " << at << "/spool\nCacheDir " << at << "/cache\nStateDir " << at
        << "/state\nTempDir " << at << "/tmp\nAccessLog " << at << "/access\nErrorLog " << at << "/error\nPageLog "
        << at << "/page\nFileDevice Yes\nSystemGroup root\n";
    qputenv("CUPS_SERVER", (at + "/run/socket").c_str());
    cupsSetServer((at + "/run/socket").c_str());  // this process may know another one by now
    server_.start(QStringLiteral("/usr/sbin/cupsd"), {QStringLiteral("-f"), QStringLiteral("-c"), File("cupsd.conf"),
                                                      QStringLiteral("-s"), File("files.conf")});
    EXPECT_TRUE(Await([&] { return std::filesystem::exists(folder_ / "run" / "socket"); }));
    Add("plotter", {QStringLiteral("-E")});
    Add("closed", {});
  }
  ~PrintServer() {
    server_.terminate();
    server_.waitForFinished();
    qunsetenv("CUPS_SERVER");
    cupsSetServer(nullptr);
    std::filesystem::remove_all(folder_);
  }
  PrintServer(const PrintServer&) = delete;
  PrintServer& operator=(const PrintServer&) = delete;

  const std::filesystem::path& Folder() const { return folder_; }

  // What came out of the printer since the last time; waits until it is there.
  std::filesystem::path TakePrinted() const {
    const std::filesystem::path file = folder_ / "plotter.pdf";
    const std::filesystem::path taken = folder_ / "taken.pdf";
    EXPECT_TRUE(Await([&] { return platform::ReadFile(file).value_or("").find("%%EOF") != std::string::npos; }));
    std::filesystem::rename(file, taken);
    return taken;
  }

 private:
  QString File(const char* name) const { return QString::fromStdString((folder_ / name).string()); }

  void Add(const char* printer, const QStringList& options) const {
    QProcess::execute(
        QStringLiteral("/usr/sbin/lpadmin"),
        QStringList{QStringLiteral("-p"), QString::fromLatin1(printer)} + options +
            QStringList{QStringLiteral("-v"), QStringLiteral("file:") + File(printer) + QStringLiteral(".pdf"),
                        QStringLiteral("-P"), QStringLiteral(TEST_DATA_DIR "/plotter.ppd")});
  }

  template <class Condition>
  static bool Await(const Condition& condition) {
    const QDeadlineTimer end(20'000);
    while (!condition()) {
      if (end.hasExpired()) return false;
      QThread::msleep(20);
    }
    return true;
  }

  std::filesystem::path folder_;
  QProcess server_;
};
