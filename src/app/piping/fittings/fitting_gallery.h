// The fittings of the master as pictures in a window, narrowed down by kind and shape.
#pragma once

#include "lib/parts/part_drawing.h"
#include "lib/piping/masters.h"
#include "lib/widgets/widgets.h"

// In single line or for a size in double line or from a side: a piping::Form.
void ShowFitting(PX_DB& picture, const PipingMasters& masters, const FittingRow& row, const FittingAngle& angle,
                 const FittingSize* size, int form, const PartLook& look);

class FittingGallery {
 public:
  struct Ids {
    int kind, shape, pictures;
  };
  FittingGallery(const PipingMasters& masters, Ids ids, const int& form) : masters_(masters), ids_(ids), form_(form) {}

  void Choose(std::string_view code);  // where the filters hide it: all are shown
  const FittingRow* Chosen() const;    // null: none is shown
  void Narrow(std::array<std::string, 2> classes);
  const std::array<std::string, 2>& Narrowed() const { return classes_; }  // empty: all
  void Reverse();                                                          // the order, and back
  bool IsReversed() const { return isReversed_; }
  void Paint(const PartLook& look) { look_ = look; }

  std::vector<rows::Row> Rows();
  void Serve(Dialog& window, std::function<void()> onChoice = {});

 private:
  std::vector<std::string> ClassesOf(std::size_t which) const;
  std::vector<const FittingRow*> Listed() const;
  std::vector<rows::Thumbnail> Pictures() const;

  const PipingMasters& masters_;
  const Ids ids_;
  const int& form_;
  std::array<std::string, 2> classes_;  // as they are kept
  std::array<std::string, 2> shown_;    // as the lists have them
  PartLook look_;
  int chosen_ = 0;
  bool isReversed_ = false;
};
