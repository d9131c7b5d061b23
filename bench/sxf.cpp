// SXF drawings: ten times the elements take ten times the time, opened and saved.
#include "bench.h"
#include "lib/exchange/convert.h"
#include "lib/exchange/sxf/sxf_file.h"
#include "lib/exchange/sxf/sxf_profile.h"

namespace {

struct Drawing : PX_DB {
  Drawing() { PXioCreateDB(this); }
  ~Drawing() { PXioDeleteDB(this); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
};

void Open(const std::string& text, PX_DB& drawing) {
  Report report;
  SxfProfile profile;
  PutIntoDrawing(*ReadSfc(text, report), profile, drawing, report);
}

std::string Save(PX_DB& drawing) {
  Report report;
  SxfProfile profile;
  return SfcOf(*TakeFromDrawing(drawing, 0, profile, report), "");
}

// The same in both kinds of file.
struct Sample {
  explicit Sample(const Model& model) : text(SfcOf(model, "")) {
    Open(text, drawing);
    std::int32_t status = 0;
    PXioSaveFileOfVTX(own.c_str(), &drawing, &status);
  }
  ~Sample() { std::filesystem::remove(own); }

  std::string text;
  Drawing drawing;
  std::string own = "/tmp/bench-sxf-" + std::to_string(reinterpret_cast<std::uintptr_t>(this)) + ".kcf";
};

DPOINT PlaceOf(int i) { return {i % 317 * 10.0, i / 317 * 10.0, 0}; }

Model Lines(int count) {
  Model model;
  for (int i = 0; i < count; ++i) {
    const DPOINT start = PlaceOf(i);
    model.sheet.items.push_back({i, feature::Line{{1, 1, 1, 1}, start, {start.x + 7, start.y + 5, 0}}});
  }
  return model;
}

Model Parts(int count) {  // one of ten lines, placed so often
  Model model;
  model.figures.push_back({"part", Figure::kPart, Lines(10).sheet.items});
  for (int i = 0; i < count; ++i) {
    model.sheet.items.push_back({i, feature::Placement{1, "part", PlaceOf(i), i % 360, 1, 1, 0}});
  }
  return model;
}

template <Model (*Make)(int), int Count>
Sample& The() {
  static Sample sample(Make(Count));
  return sample;
}

void OpenAnew(const Sample& sample) {
  Drawing drawing;
  Open(sample.text, drawing);
}
void OpenOwn(const Sample& sample) {
  Drawing drawing;
  std::int32_t status = 0;
  PXioLoadFileOfVTX(sample.own.c_str(), &drawing, &status);
}
void SaveOwn(Sample& sample) {
  std::int32_t status = 0;
  PXioSaveFileOfVTX(sample.own.c_str(), &sample.drawing, &status);
}

constexpr auto kManyLines = The<Lines, 100'000>;
constexpr auto kLines = The<Lines, 10'000>;
constexpr auto kManyParts = The<Parts, 10'000>;
constexpr auto kParts = The<Parts, 1'000>;

const bench::Row kRows[] = {
    {"open 100,000 lines of SFC, to 10,000", 12, [] { OpenAnew(kManyLines()); }, [] { OpenAnew(kLines()); }},
    {"open 100,000 lines of SFC, to our own file", 10, [] { OpenAnew(kManyLines()); }, [] { OpenOwn(kManyLines()); }},
    {"save 100,000 lines as SFC, to 10,000", 12, [] { Save(kManyLines().drawing); }, [] { Save(kLines().drawing); }},
    {"save 100,000 lines as SFC, to our own file", 15, [] { Save(kManyLines().drawing); },
     [] { SaveOwn(kManyLines()); }},
    {"open 10,000 parts of SFC, to 1,000", 12, [] { OpenAnew(kManyParts()); }, [] { OpenAnew(kParts()); }},
    {"save 10,000 parts as SFC, to 1,000", 12, [] { Save(kManyParts().drawing); }, [] { Save(kParts().drawing); }},
};

}  // namespace
