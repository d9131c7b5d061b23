// JWW drawings, from their bytes to ours and back.
#include "bench.h"
#include "lib/exchange/convert.h"
#include "lib/exchange/jww/profile.h"
#include "lib/exchange/sxf/sfc_values.h"
#include "lib/exchange/sxf/sxf_file.h"

namespace {

struct Drawing : PX_DB {
  Drawing() { PXioCreateDB(this); }
  ~Drawing() { PXioDeleteDB(this); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
};

Model Lines(int count) {
  Model model;
  for (int i = 0; i < count; ++i) {
    const DPOINT start{i % 317 * 10.0, i / 317 * 10.0, 0};
    model.sheet.items.push_back(
        {i, feature::Line{{1, 101, 31, jww::kExactWidth}, start, {start.x + 7, start.y + 5, 0}}});
  }
  return model;
}

std::string Save(Drawing& drawing) {
  Report report;
  jww::JwwProfile profile;
  jww::Drawing file = jww::DrawingOf(*TakeFromDrawing(drawing, 0, profile, report));
  return jww::Write(file);
}

void Open(const std::string& bytes, Drawing& drawing) {
  Report report;
  std::string why;
  jww::JwwProfile profile;
  PutIntoDrawing(jww::ModelOf(*jww::Read(bytes, why), report), profile, drawing, report);
}

struct Sample {
  explicit Sample(int count) {
    jww::Drawing file = jww::DrawingOf(Lines(count));
    bytes = jww::Write(file);
    Open(bytes, drawing);
  }
  std::string bytes;
  Drawing drawing;
};

Sample& Few() {
  static Sample sample(10'000);
  return sample;
}
Sample& Many() {
  static Sample sample(100'000);
  return sample;
}

void OpenAnew(const Sample& sample) {
  Drawing drawing;
  Open(sample.bytes, drawing);
}

// The same drawing as SFC.
const std::string& ManyAsSfc() {
  static const std::string text = SfcOf(Lines(100'000), "ISO-10303-21;\nHEADER;\nENDSEC;\nDATA;\n");
  return text;
}
void OpenSfc() {
  Report report;
  SxfProfile profile;
  Drawing drawing;
  PutIntoDrawing(*ReadSfc(ManyAsSfc(), report), profile, drawing, report);
}
void SaveSfc() {
  Report report;
  SxfProfile profile;
  SfcOf(*TakeFromDrawing(Many().drawing, 0, profile, report), "");
}

const bench::Row kOpen{"open 100,000 lines of JWW, to 10,000", 12, [] { OpenAnew(Many()); }, [] { OpenAnew(Few()); }};
const bench::Row kSave{"save 100,000 lines as JWW, to 10,000", 12, [] { Save(Many().drawing); },
                       [] { Save(Few().drawing); }};
const bench::Row kOpenAsSfc{"open 100,000 lines of JWW, to SFC", 1, [] { OpenAnew(Many()); }, OpenSfc};
const bench::Row kSaveAsSfc{"save 100,000 lines as JWW, to SFC", 1, [] { Save(Many().drawing); }, SaveSfc};

}  // namespace
