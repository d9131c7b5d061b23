// The steps by which the user gives an element of the piping its texts: beside it, or at the end of a leader. A command
// that offers this holds one and hands on to it what it does not take itself.
#pragma once

#include "lib/piping/labels.h"

class LabelSteps {
 public:
  // Of the command's panel. Each may lack some.
  enum Part { LENGTH = 2, KIND, LEADER = 5, NOTED, CHOOSE_NOTE, NOTE, LEVEL = 16, NOTATION = 50, GRADED = 60 };

  explicit LabelSteps(LabelSettings& settings) : settings_(settings) {}

  void Begin(PX_NODE* element);
  bool IsBegun() const { return element_ != nullptr; }
  void Drop() { element_ = nullptr; }

  const char* Prompt(bool wasPicked) const;  // by the user: ESC lets him pick another
  void Show(DPOINT cursor) const;            // what a click there gives
  bool Take(DPOINT point);                   // true: the label stands, and the steps are over
  void StepBack();                           // behind the first one they are over

  std::vector<std::pair<int, int>> Values() const;  // what each part shows, but for NOTE
  void OnPart(int part, int value);                 // something always remains to be written
  void SetNote(const std::string& note);

 private:
  enum Step { BESIDE, ANCHOR, PLACE, DIRECTION };
  Step First() const { return settings_.hasLeader != 0 ? ANCHOR : BESIDE; }
  LabelSettings Written() const;  // what is left out is empty
  PipeLabel At(DPOINT cursor) const;

  LabelSettings& settings_;
  PX_NODE* element_ = nullptr;
  PipeLabel label_;  // as far as it is given
  Step step_ = BESIDE;
};

bool ChooseNote(std::string& note);  // 注記選択
