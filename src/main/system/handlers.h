#pragma once

#include <span>

#include "lib/cadapi/protocol.h"

// One numbered message and the function that answers it. Each room of the main program has a table of its own.
struct Handler {
  std::uint32_t message;
  std::intptr_t (*answer)(std::intptr_t wParam, std::intptr_t lParam);
};

using HandlerTable = std::span<const Handler>;

// One command that the main program carries out itself, at once, also while a plug-in's command waits; those from 4000
// on run when that has ended. Each room has a table of its own.
struct OwnCommand {
  int id;
  void (*run)();
  bool (*enabled)() = nullptr;  // null: always
  bool (*checked)() = nullptr;  // null: its item has no check mark
};

using CommandTable = std::span<const OwnCommand>;

template <class Block>
Block& BlockAt(std::intptr_t lParam) {
  return *reinterpret_cast<Block*>(lParam);
}
