// The rows that users add to the menu of the right mouse button, as their file lists them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class RightMenuRowKind { Item, Separator, Heading };

struct RightMenuRow {
  RightMenuRowKind kind;
  std::string text;
  int command = 0;
};

std::vector<RightMenuRow> ParseRightMenu(std::string_view file);
