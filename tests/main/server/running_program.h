// The program as its user starts it, with an empty drawing, and a user who acts whenever the command waits.
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QTimer>

#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "lib/cadapi/cadapi.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/main_frame.h"
#include "platform/ui/message_box.h"

class RunningProgram : public testing::Test {
 public:
  static inline std::function<void(const std::string& text)> command;  // what the command of the tests does

 protected:
  using Step = std::function<void()>;

  RunningProgram();
  ~RunningProgram() override;

  static constexpr int kCommand = 6001;  // its id

  // Starts the command and lets the user take the steps, one at each wait, until the program is idle again.
  void Run(std::vector<Step> steps);
  void SettleDown();  // until no command runs and nothing is left to do

  void Click(DPOINT point);
  void MoveTo(DPOINT point);
  void Mouse(QEvent::Type type, Qt::MouseButton button, DPOINT point);

  static int Wait(std::uint32_t accepts, DPOINT* point = nullptr);  // as a command does

  static std::filesystem::path UserFolder();  // this test's own

  std::vector<std::string> boxes;        // what message boxes said; each is closed at once
  std::deque<platform::Answer> answers;  // with these; without one it is dismissed
  std::unique_ptr<CMainFrame> frame;

 private:
  void Act();

  std::deque<Step> steps_;
  QTimer user_;
};
