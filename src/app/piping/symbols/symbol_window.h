// 部材スタイル: the symbols of a group, which stand beside the program while they are placed. Each change counts at
// once.
#pragma once

#include <QPoint>

#include "app/piping/symbols/symbol_choice.h"

class Dialog;

class SymbolWindow {
 public:
  struct Answers {
    std::function<void()> changed;    // another symbol, or another look of it
    std::function<void()> registers;  // a new one
  };
  SymbolWindow(SymbolChoice& choice, Answers answers);
  ~SymbolWindow();

  void Open();
  void Refresh();  // the choice was changed from outside

 private:
  void Read();
  int PlaceOf(int listed) const;  // in the group, of what the list shows there
  void ChooseListed();
  void ChooseGroup();
  void Reorder();
  void Delete();
  void Changed();

  SymbolChoice& choice_;
  const Answers answers_;
  QPoint place_;
  int listed_ = -1;
  std::string groupName_;
  SymbolLook look_;  // as the rows show it
  int page_ = 0;
  std::unique_ptr<Dialog> window_;
};
