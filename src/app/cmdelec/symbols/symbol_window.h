// 記号(ｼﾝﾎﾞﾙ)を選択してください。 The list of a group's symbols, which stands beside the program while symbols are
// placed. A click chooses at once.
#pragma once

#include <QPoint>

#include "lib/parts/part_group.h"

class Dialog;

struct SymbolChoice {
  std::optional<PartGroup> group;
  std::string code;  // of the symbol; empty: none yet
  int isReversed = 0;
  int layer = -1;                                                   // from 1 on; -1: the current one
  int colour = -1, lineType = -1, lineWidth = -1, noteColour = -1;  // -1: the symbol's own

  const MasterPart* Part() const { return group ? group->Find(code) : nullptr; }
  PartLook Look() const;  // but for the current layer
};

class SymbolWindow {
 public:
  struct Answers {
    std::function<void()> chosen;                  // another symbol, or another look of it
    std::function<void(std::string name)> opened;  // another group is wanted
    std::function<void()> registers;
    std::function<void()> styles;  // of notes
  };
  SymbolWindow(SymbolChoice& choice, Answers answers);
  ~SymbolWindow();

  void Open(QPoint& place);
  void Refresh();  // the choice was changed from outside

 private:
  struct Attribute {
    int SymbolChoice::*value;
    int on = 0;
    int shown = 0;
  };
  void ReadChoice();
  void ChooseListed();
  void ChangeLook();
  void Reorder();
  void Delete();
  int PlaceOf(int listed) const;  // in the group, of what the list shows there

  SymbolChoice& choice_;
  const Answers answers_;
  int listed_ = -1;
  std::string groupName_;
  int page_ = 0;
  int existingLayers_ = 0;
  Attribute colour_{&SymbolChoice::colour}, lineType_{&SymbolChoice::lineType}, lineWidth_{&SymbolChoice::lineWidth},
      noteColour_{&SymbolChoice::noteColour}, layer_{&SymbolChoice::layer};
  std::unique_ptr<Dialog> window_;
};
