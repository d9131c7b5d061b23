// A disk that fails at the n-th call. The functions here stand before the system's own for the whole test program.
#include <dlfcn.h>
#include <sys/types.h>

#include <cerrno>

#include "file_test.h"

namespace {

int callsLeft = 0;  // until one fails; 0: none does

bool Fails() {
  if (callsLeft == 0 || --callsLeft > 0) return false;
  errno = ENOSPC;
  return true;
}

template <class Function>
Function* Next(const char* name) {
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

extern "C" {

EXPORTED ssize_t pwrite(int file, const void* bytes, size_t size, off_t offset) {
  static const auto next = Next<ssize_t(int, const void*, size_t, off_t)>("pwrite");
  return Fails() ? -1 : next(file, bytes, size, offset);
}

EXPORTED int fsync(int file) {
  static const auto next = Next<int(int)>("fsync");
  return Fails() ? -1 : next(file);
}

EXPORTED int rename(const char* from, const char* to) noexcept {
  static const auto next = Next<int(const char*, const char*)>("rename");
  return Fails() ? -1 : next(from, to);
}

}  // extern "C"

class FailingDisk : public FileTest, public testing::WithParamInterface<FileKind> {};
INSTANTIATE_TEST_SUITE_P(, FailingDisk, testing::Values(kVtx, kVtu, kTvs, kGma),
                         [](const auto& kind) { return std::string(kind.param.name); });

TEST_P(FailingDisk, IsReportedAndLeavesTheOldFileWhateverCallFails) {
  Drawing drawing;
  for (int i = 0; i < 20000; ++i) {  // more than is written at once
    const PX_ELEMENT line = Line(i, 0, i, 100);
    PXioAppendElementEx1(&line, &drawing);
  }
  const std::string old = Save(drawing, GetParam());
  PXioDeleteElement(drawing.store->elements.first, &drawing);

  int failures = 0;
  for (;; ++failures) {
    std::int32_t status = 0;
    callsLeft = failures + 1;
    const int saved = GetParam().save(path_.c_str(), &drawing, &status);
    callsLeft = 0;
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 1);
    if (saved == 1) break;
    ASSERT_EQ(status, PX_FILE_WRITE) << failures;
    ASSERT_TRUE(platform::ReadFile(path_) == old) << failures;
  }
  EXPECT_GT(failures, 5);  // at least each chunk, the sync and the rename
  Drawing again;
  std::int32_t status = 0;
  EXPECT_EQ(GetParam().load(path_.c_str(), &again, &status), 1);
  EXPECT_EQ(PXioGetElmNum(&again), 19999);
}
