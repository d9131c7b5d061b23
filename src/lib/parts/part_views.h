// How parts look from their sides and in isometric views: drawings beside those of their plans.
#pragma once

#include "lib/parts/part_drawing.h"
#include "platform/data_folder.h"

enum class PartView { ISOMETRIC, BACK, FRONT, LEFT, RIGHT, PLAN };

class PartViews {
 public:
  explicit PartViews(platform::DataFolder drawings) : folder_(std::move(drawings)) {}  // of a group of parts

  bool Has(std::string_view code, PartView view) const;
  PartDrawing Open(std::string_view code, PartView view) const;  // empty: it has none
  // The user's own one, which goes before the program's. False: it could not be written.
  bool Set(std::string_view code, PartView view, const PartDrawing& drawing) const;
  bool HasOwn(std::string_view code, PartView view) const;
  bool Delete(std::string_view code, PartView view) const;  // his own; the program's comes back

 private:
  platform::DataFolder folder_;
};
