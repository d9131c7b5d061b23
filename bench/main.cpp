// Prints each speed with its ratio to its limit; given a word, only those that have it in their name. Ends with an
// error where a ratio is missed.
#include <QApplication>

#include <chrono>
#include <cstdio>

#include "bench.h"
#include "program.h"

namespace {

std::vector<const bench::Row*>& Rows() {
  static std::vector<const bench::Row*> rows;
  return rows;
}

double Milliseconds(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

bench::Row::Row(const char* name, double mostTimes, std::function<void()> run, std::function<void()> limit)
    : name(name),
      mostTimes(mostTimes),
      run([=] { return Milliseconds(run); }),
      limit([=] { return Milliseconds(limit); }) {
  Rows().push_back(this);
}

bench::Row::Row(const char* name, double mostTimes, Measure run, Measure limit)
    : name(name), mostTimes(mostTimes), run(run), limit(limit) {
  Rows().push_back(this);
}

int main(int count, char** arguments) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  new QApplication(count, arguments);  // outlives what rows and Qt keep until the very end
  constexpr int kRounds = 15;          // taken in turns, so that a busy moment hits both; the best of each counts
  bool missed = false;
  std::printf("%-64s %10s %10s %7s %7s\n", "", "ms", "limit", "times", "most");
  for (const bench::Row* row : Rows()) {
    if (count > 1 && std::string_view(row->name).find(arguments[1]) == std::string_view::npos) continue;
    double run = row->run();
    double limit = row->limit();
    for (int i = 1; i < kRounds; ++i) {
      run = std::min(run, row->run());
      limit = std::min(limit, row->limit());
    }
    const double times = run / limit;
    const bool slow = !(times <= row->mostTimes);
    std::printf("%-64s %10.2f %10.2f %7.2f %7.2f%s\n", row->name, run, limit, times, row->mostTimes,
                slow ? "  TOO SLOW" : "");
    missed = missed || slow;
  }
  EndProgram();
  return missed ? 1 : 0;
}
