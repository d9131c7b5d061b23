// What an element costs in a drawing, beside its bare record in a vector.
#include <malloc.h>
#include <unistd.h>

#include <fstream>

#include "bench.h"
#include "lib/drawdb/drawdb.h"

namespace {

PX_ELEMENT LineAt(int place) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {{place * 1.0, 0, 0}, {place + 1.0, 1, 0}};
  return line;
}

class Drawing {
 public:
  explicit Drawing(int count) {
    PXioCreateDB(&db_);
    for (int i = 0; i < count; ++i) {
      const PX_ELEMENT line = LineAt(i);
      PXioAppendElement(&line, &db_);
    }
  }
  ~Drawing() { PXioDeleteDB(&db_); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;

 private:
  PX_DB db_;
};

class Records {
 public:
  explicit Records(int count) {
    records_.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) records_.push_back(LineAt(i));
    bench::Use(records_);
  }

 private:
  std::vector<PX_ELEMENT> records_;
};

template <class Container, int count>
void Fill() {
  const Container container(count);
  bench::Use(container);
}

double Resident() {  // megabytes
  long all = 0;
  long resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}

template <class Container, int count>
double Memory() {
  malloc_trim(0);  // what was freed before must not be had for nothing
  const double before = Resident();
  const Container container(count);
  bench::Use(container);
  return Resident() - before;
}

const bench::Row kRows[] = {
    {"append 10,000 elements", 5, Fill<Drawing, 10'000>, Fill<Records, 10'000>},
    {"append 100,000 elements", 5, Fill<Drawing, 100'000>, Fill<Records, 100'000>},
    {"append 1,000,000 elements", 5, Fill<Drawing, 1'000'000>, Fill<Records, 1'000'000>},
    {"memory of 10,000 elements, MB", 2, Memory<Drawing, 10'000>, Memory<Records, 10'000>},
    {"memory of 100,000 elements, MB", 2, Memory<Drawing, 100'000>, Memory<Records, 100'000>},
    {"memory of 1,000,000 elements, MB", 2, Memory<Drawing, 1'000'000>, Memory<Records, 1'000'000>},
};

}  // namespace
