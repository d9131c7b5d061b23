// Picks at a point that was given: for commands where a click may mean an element or a free place.
#pragma once

#include <optional>

#include "lib/cadapi/cadapi.h"
#include "platform/text.h"

struct PickWays {
  const char* question = "この要素を選びますか？"_sj;  // where several lie: they light up in turn
  bool inGroups = false;                               // members one by one
  KO_MEANT meant = {};                                 // where parts of elements are picked
};

// Null: none lies there; nothing: the user took none. The search mask stays set.
std::optional<PX_NODE*> PickAt(DPOINT point, const PX_SEARCH& search, const KO_WANTED& isWanted = {},
                               PickWays ways = {});

// While it lives, searches and picks find a group by its points of colour 0, too: a ring by its middle, a wire by the
// end that is hidden below a symbol.
class PointSearch {
 public:
  PointSearch();
  ~PointSearch();
  PointSearch(const PointSearch&) = delete;
  PointSearch& operator=(const PointSearch&) = delete;
};
