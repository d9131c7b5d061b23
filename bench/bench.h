// The speeds that matter, each beside the plain loop that nothing can beat. A row is declared where it is written:
//
//   const bench::Row kRow{"lines", 3, Ours, PlainLoop};
//
// What is no speed is measured by the row itself, with functions that return a double.
#pragma once

#include <functional>

namespace bench {

using Measure = double (*)();

struct Row {
  Row(const char* name, double mostTimes, std::function<void()> run, std::function<void()> limit);
  Row(const char* name, double mostTimes, Measure run, Measure limit);

  const char* name;
  double mostTimes;             // the limit
  std::function<double()> run;  // milliseconds, unless the name says otherwise
  std::function<double()> limit;
};

// Keeps the compiler from leaving out what computes the value.
template <class Value>
void Use(const Value& value) {
  asm volatile("" : : "g"(&value) : "memory");
}

}  // namespace bench
