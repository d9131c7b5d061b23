// Finding something in a big drawing takes as long as in a small one.
#include <random>

#include "bench.h"
#include "lib/drawdb/drawdb.h"

namespace {

constexpr int kSmall = 10'000;
constexpr int kPlaces = 200;

// Short lines, as dense in a big drawing as in a small one.
class Drawing {
 public:
  explicit Drawing(int count) {
    std::mt19937 random{1};
    const double side = std::sqrt(count) * 10;
    std::uniform_real_distribution<double> anywhere(0, side);
    std::uniform_real_distribution<double> near(-15, 15);
    PXioCreateDB(&db_);
    for (int i = 0; i < count; ++i) {
      PX_ELEMENT line{};
      line.type = PX_TYPE_LINE;
      line.colour = 1;
      line.line.start = {anywhere(random), anywhere(random), 0};
      line.line.end = {line.line.start.x + near(random), line.line.start.y + near(random), 0};
      PXioAppendElementEx1(&line, &db_);
    }
    for (int i = 0; i < kPlaces; ++i) places_.push_back({anywhere(random), anywhere(random), 0});
  }
  ~Drawing() { PXioDeleteDB(&db_); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;

  template <class Search>
  void AtEachPlace(Search search) {
    constexpr PX_SEARCH kAll = SearchFor(kAllKinds);
    PXioDbSetSerch(&kAll);
    for (const DPOINT& place : places_) search(place, db_);
  }

 private:
  PX_DB db_;
  std::vector<DPOINT> places_;
};

Drawing& DrawingOf(int count) {
  static std::map<int, Drawing> drawings;
  return drawings.try_emplace(count, count).first->second;
}

void Pick(DPOINT place, PX_DB& db) {
  PX_MARK* mark = nullptr;
  PXioGetElementMarkByPoint(place, 1, &mark, &db, 0);
  bench::Use(PXioGetNextMark(nullptr, mark));
  PXioDestroyMark(mark);
}

void SearchFrame(DPOINT place, PX_DB& db) {
  DRECT frame{place.x, place.y + 50, place.x + 50, place.y};
  PX_MARK* mark = PXioGetWakuElement(&frame, &db, 0);
  for (PX_NODE* node = nullptr; (node = PXioGetNextMark(node, mark)) != nullptr;) bench::Use(node);
  PXioDestroyMark(mark);
}

void SnapToCrossing(DPOINT place, PX_DB& db) {
  PX_SNAP snap;
  PXioSerchPoint3(place, 5, nullptr, &db, 0, &snap);
  bench::Use(snap);
}

struct SearchRow : bench::Row {
  SearchRow(const char* name, int count, void (*search)(DPOINT, PX_DB&))
      : Row(
            name, 2, [=] { DrawingOf(count).AtEachPlace(search); }, [=] { DrawingOf(kSmall).AtEachPlace(search); }) {}
};

const SearchRow kRows[] = {
    {"200 picks among 100,000 elements", 100'000, Pick},
    {"200 picks among 1,000,000", 1'000'000, Pick},
    {"200 small frames among 100,000", 100'000, SearchFrame},
    {"200 small frames among 1,000,000", 1'000'000, SearchFrame},
    {"200 snaps to a crossing among 100,000", 100'000, SnapToCrossing},
    {"200 snaps to a crossing among 1,000,000", 1'000'000, SnapToCrossing},
};

}  // namespace
