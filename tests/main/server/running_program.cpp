/*
 * Starts the whole program for a test and plays its user from a timer. Run queues the steps and
 * posts the command, which comes back through RunTestCommand to the callable that the test has
 * set. Whenever the timer fires, also while a dialog is open or a command waits, Act answers the
 * dialog or else takes the next step. The constructor has to finish before a command is posted,
 * since it registers the command and waits for a view.
 */
#include "running_program.h"

#include <QAbstractButton>
#include <QDialog>
#include <QLabel>
#include <QMessageBox>
#include <QMouseEvent>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "../application.h"
#include "lib/widgets/widgets.h"
#include "main/program/start.h"

extern "C" EXPORTED void RunTestCommand(const char* text) { RunningProgram::command(text); }

namespace {

// The id in the item has to be that of kCommand, which Run posts.
constexpr const char* kCommands = R"(<?xml version="1.0" encoding="UTF-8"?>
<CadAppCmd><CmdGroup><Test><dir>%EXECDIR%</dir><data><item>test,6001,testcmd.dll</item></data></Test></CmdGroup></CadAppCmd>
)";

}  // namespace

std::filesystem::path RunningProgram::UserFolder() {
  return std::filesystem::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
}

RunningProgram::RunningProgram() {
  std::filesystem::create_directories(UserFolder());
  // Set before the application and the system start, so that what they look up through it lies in
  // this test's folder.
  setenv("XDG_DATA_HOME", UserFolder().c_str(), 1);
  TestApplication();
  QObject::connect(&user_, &QTimer::timeout, [this] { Act(); });
  user_.start(1);

  StartSystem("");
  SetSnapModes(KO_SNAP_ANY_POINT);
  const std::filesystem::path registry = UserFolder() / "commands.def";
  std::ofstream(registry) << kCommands;
  GetCadSystem().commands.ReadRegistry(registry);

  frame = MakeMainFrame("");
  frame->show();
  while (GetCurrentCadWnd() == nullptr) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  QCoreApplication::processEvents();
  // Act already runs while the program starts and accepts its dialogs, so their texts are dropped
  // here.
  boxes.clear();
}

RunningProgram::~RunningProgram() {
  frame.reset();
  command = nullptr;
  GetCadSystem().commands.ReadRegistry();  // without those of the test
  GetCadSystem().hasSaved = false;
  std::filesystem::remove_all(UserFolder());
}

void RunningProgram::Act() {
  if (auto* const box = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
    std::string said;
    for (const QLabel* label : box->findChildren<QLabel*>()) said += platform::FromQt(label->text());
    boxes.push_back(said);
    if (answers.empty()) {
      box->accept();
      return;
    }
    const platform::Answer answer = answers.front();
    answers.pop_front();
    // The button is looked up by its object name, the number of the answer, so the box has to
    // offer that answer.
    if (qobject_cast<QMessageBox*>(box) != nullptr) {
      box->findChild<QAbstractButton*>(QString::number(static_cast<int>(answer)))->click();
    } else {  // a question beside the cursor
      Dialog::Front()->Work(answer == platform::Answer::Yes ? 6 : answer == platform::Answer::No ? 1001 : 2, "");
    }
  } else if (IsWaitingForInput() && !steps_.empty()) {
    // Taken out of the queue before it runs, for a step that enters an event loop lets Act run
    // again, which would otherwise take the same step.
    const Step step = std::move(steps_.front());
    steps_.pop_front();
    step();
  }
}

void RunningProgram::Run(std::vector<Step> steps) {
  steps_.assign(std::make_move_iterator(steps.begin()), std::make_move_iterator(steps.end()));
  PostCommand(kCommand);
  SettleDown();
}

void RunningProgram::SettleDown() {
  // A command runs inside of one round; what it leaves behind, another command perhaps, takes the next.
  for (int round = 0; round < 5; ++round) QCoreApplication::processEvents();
  EXPECT_TRUE(steps_.empty()) << "the command did not wait for all steps";
  steps_.clear();
}

void RunningProgram::Mouse(QEvent::Type type, Qt::MouseButton button, DPOINT point) {
  CCadwinView* const view = GetCurrentCadWnd();
  const QPointF place = ToPixel(view, point);
  // Qt wants the buttons held after the event: a press includes its own button, a release no
  // longer does.
  const Qt::MouseButtons held = type == QEvent::MouseButtonPress ? button : Qt::NoButton;
  QCoreApplication::postEvent(view,
                              new QMouseEvent(type, place, view->mapToGlobal(place), button, held, Qt::NoModifier));
}

void RunningProgram::Click(DPOINT point) {
  Mouse(QEvent::MouseButtonPress, Qt::LeftButton, point);
  Mouse(QEvent::MouseButtonRelease, Qt::LeftButton, point);
}

void RunningProgram::MoveTo(DPOINT point) { Mouse(QEvent::MouseMove, Qt::NoButton, point); }

int RunningProgram::Wait(std::uint32_t accepts, DPOINT* point) {
  KO_EVENT_BLOCK event{.mask = accepts};
  const int result = KoGET_EVENT(&event);
  if (point != nullptr) *point = event.point;
  return result;
}
