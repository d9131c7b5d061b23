// The program with two drawings, one of them large.
#pragma once

#include <QTemporaryDir>

#include <functional>
#include <vector>

#include "main/view/cad_view.h"
#include "main/window/main_frame.h"

class Program {
 public:
  Program();

  CCadwinView* empty;
  CCadwinView* full;

 private:
  QTemporaryDir folder_;
  std::unique_ptr<CMainFrame> frame_;
};

Program& TheProgram();
void EndProgram();                               // if a row has started it; its windows must not outlive main
void AppendLines(CCadwinView& view, int count);  // spread over the sheet

// Milliseconds that a command takes; its user takes the steps, one at each wait, then ends it, and closes all messages.
// What it changes is undone.
double RunCommand(CCadwinView& view, const char* command, const std::vector<std::function<void()>>& steps,
                  bool changes = true);
void Click(CCadwinView& view, DPOINT point);
