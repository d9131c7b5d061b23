#pragma once

#include <span>

#include "lib/cadapi/protocol.h"

// One numbered message and the function that answers it. Each room of the main program has a table of its own.
struct Handler {
  std::uint32_t message;
  std::intptr_t (*answer)(std::intptr_t wParam, std::intptr_t lParam);
};

using HandlerTable = std::span<const Handler>;

template <class Block>
Block& BlockAt(std::intptr_t lParam) {
  return *reinterpret_cast<Block*>(lParam);
}
