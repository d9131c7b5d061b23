// Runs the steps of one script while the program runs: each when the one before has been carried out and the program
// waits for its user.
#pragma once

#include <QTimer>

#include <deque>
#include <filesystem>
#include <string>

#include "cadscript/script.h"
#include "cadscript/user.h"
#include "lib/plot/sheet.h"

struct Manner {
  double moved = 0;     // all points, to the right and upwards
  bool byHand = false;  // see hand.h
};

class Runner {
 public:
  static constexpr int kCrashed = 99;  // the exit code of a program that is to start anew

  Runner(const std::filesystem::path& script, Manner manner, int crashes);  // goes on behind so many

 private:
  struct StepKind;
  static const StepKind kSteps[];

  void Tick();
  void GiveAnswer(QWidget* dialog);
  bool IsReady() const;
  void RunStep(const Step& step);
  void CheckLeftovers();
  void CheckPicture() const;
  [[noreturn]] void Fail(const std::string& reason) const;
  [[noreturn]] void Finish(int result) const;

  void New(const Step& step);
  void Open(const Step& step);
  void Save(const Step& step);
  void Close(const Step& step);
  void Window(const Step& step);
  void Crash(const Step& step);
  void File(const Step& step);
  void Run(const Step& step);
  void Panel(const Step& step);
  void Menu(const Step& step);
  void Bar(const Step& step);
  void Move(const Step& step);
  void ClickLeft(const Step& step);
  void ClickRight(const Step& step);
  void DragMouse(const Step& step);
  void Key(const Step& step);
  void Stop(const Step& step);
  void Type(const Step& step);
  void Answer(const Step& step);
  void Set(const Step& step);
  void Snap(const Step& step);
  void Undo(const Step& step);
  void Redo(const Step& step);
  void Given(const Step& step);
  void Expect(const Step& step);
  void Shown(const Step& step);
  void Logged(const Step& step);
  void Written(const Step& step);
  void Dump(const Step& step);
  void Picture(const Step& step);
  void Print(const Step& step);

  bool PrintPdf(const std::filesystem::path& file, const plot::Placement& placement);
  bool SavePreview(const std::filesystem::path& file, plot::Placement placement);
  DPOINT PointAt(const Step& step, std::size_t word) const;
  std::filesystem::path PathOfWord(const std::string& word) const;

  std::filesystem::path script_;
  bool byHand_;
  bool hasSnaps_ = false;  // of its own, which catch its clicks as they are given
  std::vector<Step> steps_;
  std::size_t next_ = 0;
  std::deque<DialogAnswer> answers_;
  bool answerIsDue_ = false;
  const QWidget* lastDialog_ = nullptr;
  int dialogTicks_ = 0;  // it has been there for so long
  bool stepRuns_ = false;
  int quietTicks_ = 0;  // the program has been waiting for so long
  int busyTicks_ = 0;
  int refusals_ = 0;  // of the next answer
  std::string lastMessage_, lastLog_;
  QTimer timer_;
};
