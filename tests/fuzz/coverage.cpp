// The compiler lets the reader call here from each of its branches.
#include <array>

#include "fuzz.h"

namespace {

std::array<std::uint64_t, 1024> ways;
std::uintptr_t previous;

}  // namespace

std::span<std::uint64_t> Ways() { return ways; }

extern "C" EXPORTED void __sanitizer_cov_trace_pc() {
  const auto here = reinterpret_cast<std::uintptr_t>(__builtin_return_address(0));
  const std::uintptr_t way = (here ^ previous) * 0x9E3779B97F4A7C15 >> 48;
  previous = here >> 1;
  ways[way / 64] |= 1ULL << (way % 64);
}
