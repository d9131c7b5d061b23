#include "main/program/program.h"

#include <QApplication>
#include <QEventLoop>
#include <QLibraryInfo>
#include <QSplashScreen>
#include <QTimer>
#include <QTranslator>

#include "lib/widgets/host.h"
#include "main/files/file_backup.h"
#include "main/program/start.h"
#include "main/system/system.h"
#include "main/window/window.h"
#include "main/window/window_picture.h"
#include "platform/end_signal.h"
#include "platform/fonts.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kFontHeight = 14;  // pixels

// The arguments as one line, as another start of the program may hand it over.
std::string CommandLine(const std::vector<std::string>& arguments) {
  std::string line;
  for (const std::string& argument : arguments) {
    if (!line.empty()) line += ' ';
    line += argument.find(' ') == std::string::npos ? argument : '"' + argument + '"';
  }
  return line;
}

// Without a display Qt complains of much that only a display can do.
void KeepQuietWithoutDisplay() {
  static QtMessageHandler usual = nullptr;
  usual = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (!text.startsWith(QStringLiteral("This plugin does not support"))) usual(type, context, text);
  });
}

std::uint32_t PanelColour() { return ParseColorText(GetCadSystem().config.SystemColor.COLOR_PANEL.Color); }

// A picture greets the user while the window is built, where there is one. A click or a second later it is gone.
void Greet() {
  const QPixmap picture(platform::ToQt(platform::NameOf(GetExeDir() / "start.bmp")));
  if (picture.isNull()) return;
  auto* const splash = new QSplashScreen(picture, Qt::WindowStaysOnTopHint);
  splash->setAttribute(Qt::WA_DeleteOnClose);
  splash->show();
  QApplication::processEvents();
  QTimer::singleShot(std::chrono::seconds(1), splash, &QWidget::close);
}

bool HasDisplay() { return QApplication::platformName() != QStringLiteral("offscreen"); }

void RunMainFrame(const std::string& commandLine, const std::string& picture) {
  TheHost() = {
      .drawing = GetCurrentCadDb, .background = GetDrawBkColor, .visible = VisibleColour, .panelColour = PanelColour};
  Greet();
  const std::unique_ptr<CMainFrame> frame = MakeMainFrame(commandLine);
  QEventLoop loop;  // ends with the window, whatever other loops ran inside it
  frame->whenClosed = [&loop] { loop.quit(); };
  if (HasDisplay() && !frame->IsPlaced()) frame->setWindowState(Qt::WindowMaximized);
  frame->show();
  if (!picture.empty()) TakeWindowPicture(picture);
  platform::BeforeEndSignal([] {
    AnswerForNobody();
    GetFileBackup().BackupOpenDrawings();
    GetCadSystem().SaveLocalSettings();
  });
  loop.exec();
}

}  // namespace

int RunProgram(int argc, char** argv) {
  std::vector<std::string> arguments(argv + 1, argv + argc);
  std::string picture;
  if (arguments.size() >= 2 && arguments[0] == "--picture") {
    picture = arguments[1];
    arguments.erase(arguments.begin(), arguments.begin() + 2);
    qputenv("QT_QPA_PLATFORM", "offscreen");
  }
  QApplication::setQuitOnLastWindowClosed(false);
  QApplication application(argc, argv);
  if (!HasDisplay()) KeepQuietWithoutDisplay();
  if (!picture.empty()) AnswerForNobody();
  std::setlocale(LC_NUMERIC, "C");
  QApplication::setFont(platform::FontOf("ＭＳ Ｐゴシック"_sj, kFontHeight));

  QTranslator ownTexts;  // of Qt's dialogs
  if (ownTexts.load(QStringLiteral("qtbase_ja"), QLibraryInfo::path(QLibraryInfo::TranslationsPath))) {
    QApplication::installTranslator(&ownTexts);
  }

  // What cannot be named is not opened; a message says why.
  std::erase_if(arguments,
                [](const std::string& argument) { return !platform::IsUsable(QString::fromStdString(argument)); });
  for (std::string& argument : arguments) {
    std::error_code error;  // a file keeps its name when another copy of the program opens it
    if (std::filesystem::exists(argument, error)) argument = std::filesystem::absolute(argument, error);
    argument = platform::FromUtf8(argument);
  }
  const std::string commandLine = CommandLine(arguments);
  const int start = StartSystem(commandLine);
  if (start == 0) RunMainFrame(commandLine, picture);
  EndSystem();
  return start < 0 ? 1 : 0;
}
