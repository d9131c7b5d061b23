// Symbols that keep their shape where other elements are bent: a list of codes, which users may extend. What a group
// is, its data tells.
#pragma once

#include <string>
#include <vector>

#include "lib/cadapi/cadapi.h"

class RigidSymbols {
 public:
  RigidSymbols();  // as listed now
  bool Have(PX_NODE* group) const;

 private:
  struct Code {
    std::string family;  // of groups: their data begin alike
    std::string text;
    std::size_t start;
  };
  std::vector<Code> codes_;
};
