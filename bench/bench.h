// The speeds that matter, each beside the plain loop that nothing can beat. A row is declared where it is written:
//
//   const bench::Row kRow{"lines", 3, Ours, PlainLoop};
#pragma once

#include <functional>

namespace bench {

struct Row {
  Row(const char* name, double mostTimes, std::function<void()> run, std::function<void()> limit);

  const char* name;
  double mostTimes;  // the limit's time
  std::function<void()> run;
  std::function<void()> limit;
};

// Keeps the compiler from leaving out what computes the value.
template <class Value>
void Use(const Value& value) {
  asm volatile("" : : "g"(&value) : "memory");
}

}  // namespace bench
