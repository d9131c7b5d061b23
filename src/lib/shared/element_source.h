// Where geometry finds elements, so that it can be tried without a drawing.
#pragma once

#include "lib/records/element.h"

struct ElementSource {
  std::function<std::vector<PX_NODE*>(const DRECT&)> elementsIn;  // that touch a box, also those within groups
  std::function<PX_ELEMENT(PX_NODE*)> read;
};

// While it lives, searches also find what stands in groups.
class GroupSearch {
 public:
  explicit GroupSearch(bool on = true) { Set(on); }
  ~GroupSearch() { Set(false); }
  GroupSearch(const GroupSearch&) = delete;
  GroupSearch& operator=(const GroupSearch&) = delete;

 private:
  static void Set(bool on);
};

// Its lines and curves. Sets the search mask to them.
ElementSource ActiveDrawing();
