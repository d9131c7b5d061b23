// The user's own fittings, numbered from 9000 on: a row of the master, the rows of their names and sizes, and a shape
// for each angle, in double line also for each size and view. All lie in his own folder.
#pragma once

#include "lib/parts/part_group.h"
#include "lib/piping/masters.h"

struct OwnFitting {
  int number = 0;  // 0: a new one
  std::string name;
  std::array<std::string, 2> classes;
  std::vector<int> angles = {180};  // that alone: straight
  std::vector<FittingSize> sizes;

  std::string Code(int angle = 0) const;
};

class OwnFittings {
 public:
  OwnFittings() : folder_(PipingFolder()), group_(folder_, "pconnect.ini", "") {}

  PartGroup& Master() { return group_; }
  std::optional<OwnFitting> Read(const FittingRow& row) const;  // nothing: it came with the program

  // Both lists, or neither. Each says itself why it failed.
  bool Save(OwnFitting& fitting);          // a new one gets its number; shapes of angles and sizes that it lost go
  bool Delete(const OwnFitting& fitting);  // with all its shapes

  // `size` null: the single line, which depends on the angle alone. The form is the double line or a view.
  PartDrawing ShapeOf(const OwnFitting& fitting, int angle, const FittingSize* size = nullptr, int form = 0) const;
  bool SetShape(const OwnFitting& fitting, int angle, const FittingSize* size, int form,
                const PartDrawing& shape) const;
  bool DeleteShape(const OwnFitting& fitting, int angle, const FittingSize* size, int form) const;  // false: none

 private:
  std::string FileOf(const OwnFitting& fitting, int angle, const FittingSize* size, int form) const;
  void DeleteShapesBeyond(const OwnFitting& fitting) const;  // of its number, for angles and sizes that it lacks
  std::string NamesFile() const { return group_.Get("DIR") + "Tgtname.csv"; }
  std::string NamesWithout(int number) const;

  platform::DataFolder folder_;
  PartGroup group_;
};

// What is wrong with the points that tell its centre and its ends; empty: nothing. A side view may have two centres,
// each on a layer of its own, and any angle.
std::string FaultOf(const PartDrawing& shape, int angle, bool isSideView);
