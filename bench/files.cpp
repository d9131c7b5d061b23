// Saving and opening a drawing, beside what the disk and the memory do with the same bytes.
#include <unistd.h>
#include <QImage>

#include <filesystem>
#include <memory>
#include <random>

#include "bench.h"
#include "lib/drawdb/drawdb.h"
#include "platform/files.h"

namespace {

constexpr int kElements = 200'000;

// Mostly lines, as in a drawing of pipes and walls.
struct Sample {
  std::filesystem::path folder;
  std::string path;
  std::string copy;
  PX_DB drawing{};

  Sample() {
    char name[] = "/tmp/bench-files-XXXXXX";
    folder = mkdtemp(name);
    path = folder / "plan.kcf";
    copy = folder / "copy";
    PXioCreateDB(&drawing);
    std::mt19937 random{1};
    std::uniform_real_distribution<double> within(0, 1000);
    for (int i = 0; i < kElements; ++i) {
      PX_ELEMENT element{};
      element.type = i % 10 != 0 ? PX_TYPE_LINE : PX_TYPE_ARC;
      element.line = {{within(random), within(random), 0}, {within(random), within(random), 0}};
      PXioAppendElementEx1(&element, &drawing);
    }
    Save();
  }
  ~Sample() {
    PXioDeleteDB(&drawing);
    std::filesystem::remove_all(folder);
  }

  void Save() {
    const QImage preview(1, 1, QImage::Format_RGB32);
    PXioSetPreview(&drawing, &preview);
    PXioSaveFileOfVTX(path.c_str(), &drawing, nullptr);
  }
};

Sample& TheSample() {
  static Sample sample;
  return sample;
}

void Open() {
  PX_DB drawing;
  PXioCreateDB(&drawing);
  std::int32_t status = 0;
  PXioLoadFileOfVTX(TheSample().path.c_str(), &drawing, &status);
  bench::Use(drawing);
  PXioDeleteDB(&drawing);
}

void CopyBytes() {
  static const std::string bytes = *platform::ReadFile(TheSample().path);
  platform::FileWriter file(TheSample().copy);
  constexpr std::size_t kPiece = 1 << 16;
  for (std::size_t at = 0; at < bytes.size(); at += kPiece) {
    file.Write(bytes.data() + at, std::min(kPiece, bytes.size() - at));
  }
  file.Commit();
}

void CopyRecords() {
  const std::string bytes = *platform::ReadFile(TheSample().path);
  const std::size_t entry = bytes.size() / kElements;
  std::vector<PX_ELEMENT> records;
  records.reserve(kElements);
  for (int i = 0; i < kElements; ++i) {
    PX_ELEMENT element{};
    std::memcpy(static_cast<void*>(&element), bytes.data() + i * entry, entry);
    records.push_back(element);
  }
  bench::Use(records);
}

const bench::Row kSave{"save 200,000 elements", 2.5, [] { TheSample().Save(); }, CopyBytes};
const bench::Row kOpen{"open 200,000 elements", 5, Open, CopyRecords};

}  // namespace
