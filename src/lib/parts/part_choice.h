// What the user chose to place from a list, how it is to look, and the window in which he says so. It stands beside the
// program while a command runs, and each change counts at once.
#pragma once

#include <QPoint>

#include "lib/parts/part_group.h"
#include "lib/widgets/widgets.h"

struct PartStyle {
  struct Own {  // in place of the part's own
    int on = 0, value = -1;
    int Value() const { return on != 0 ? value : -1; }
  };
  Own colour, lineType, lineWidth, noteColour, layer;  // layers count from 1; without one the current layer counts
  int method = 0;                                      // PlacingSteps::Method

  PartLook Look() const;
  std::array<Own*, 5> All() { return {&colour, &lineType, &lineWidth, &noteColour, &layer}; }
};

struct PartChoice {
  platform::DataFolder folder;
  const char* settings;  // the file that names the groups
  int hintLayer = -1;    // as PartLook has it
  std::optional<PartGroup> group = {};
  std::string code = {};  // of the part; empty: none yet
  int listed = -1;        // its place in the list that the window shows
  int isReversed = 0;
  int keepsPlace = 0;                                         // the next one follows a part that is deleted
  std::vector<PartStyle> styles = std::vector<PartStyle>(1);  // groups may have one each
  std::size_t style = 0;

  bool Open(const std::string& name);  // false: there is no such group
  std::vector<std::string> Groups() const { return PartGroup::Names(folder, settings); }
  const MasterPart* Part() const { return group ? group->Find(code) : nullptr; }
  PartStyle& Style() { return styles[style]; }
  const PartStyle& Style() const { return styles[style]; }
};

class PartWindow {
 public:
  struct Answers {
    std::function<void()> changed;                  // another part, or another look of it
    std::function<void(const std::string&)> opens;  // another group
    std::function<void()> registers;                // a new part
  };
  struct Rows {  // what only this one has, around those of the look
    const char* caption;
    const char* groups;  // the caption of their list
    std::vector<rows::Row> above, below, buttons;
    rows::Live<LayerList> layers;
    int order;  // the id of its button
  };
  PartWindow(PartChoice& choice, Rows own, Answers answers);
  ~PartWindow();

  void On(int id, std::function<void()> act);
  void Open(QPoint& place);
  void Refresh();     // the choice was changed from outside
  void TakeListed();  // for other lists of the same parts

 private:
  void Read();
  int PlaceOf(int shown) const;  // in the group, of what the list shows there, and the other way round

  PartChoice& choice_;
  const Answers answers_;
  std::string groupName_;
  PartStyle style_;  // as the rows show it
  int page_ = 0;
  std::unique_ptr<Dialog> window_;
};
