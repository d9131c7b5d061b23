// The rows that users add to the menu of the right mouse button, as their file lists them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class MenuRowKind { Item, Separator, Heading };

struct MenuRow {
  MenuRowKind kind;
  std::string text;
  int command = 0;
};

std::vector<MenuRow> ParseRightMenu(std::string_view file);
