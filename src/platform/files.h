// Files and folders. Names arrive in code page 932, with either slash and in any case.
#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "platform/export.h"

struct stat;

namespace platform {

// The file that a name means: one that exists in another case is taken as it is spelt on the disk.
EXPORTED std::filesystem::path PathOf(std::string_view name);
EXPORTED std::filesystem::path PathBelow(const std::filesystem::path& folder, std::string_view name);
EXPORTED std::string NameOf(const std::filesystem::path& path);
EXPORTED bool MeanSameFile(std::string_view name, std::string_view other);  // also one that is not there yet

EXPORTED std::optional<std::string> ReadFile(const std::filesystem::path& path, std::size_t most = 1U << 31);
EXPORTED std::optional<std::string> ReadStart(const std::filesystem::path& path, std::size_t size);  // or all of it

// Writes a file beside the one that it will replace. Until Commit has returned true the old file stands as it was; a
// writer that goes away without Commit leaves nothing behind.
class EXPORTED FileWriter {
 public:
  explicit FileWriter(const std::filesystem::path& target);
  ~FileWriter();
  FileWriter(const FileWriter&) = delete;
  FileWriter& operator=(const FileWriter&) = delete;

  bool IsOpen() const { return file_ >= 0; }
  bool Write(const void* bytes, std::size_t size);                        // false from the first failure on
  bool WriteAt(std::size_t offset, const void* bytes, std::size_t size);  // over bytes written before
  std::size_t Size() const { return size_; }
  int Error() const { return error_; }  // errno of the first failure; 0 without one
  bool Commit();                        // syncs and renames

 private:
  bool Flush();
  void TakeRightsOf(const struct stat& old);
  bool Check(bool succeeded);  // remembers the first failure

  std::filesystem::path target_;
  std::filesystem::path beside_;
  std::string buffer_;
  std::size_t size_ = 0;
  int file_ = -1;
  int error_ = 0;
};

// Keeps others from writing a file while it is open here, also other programs that ask in this way.
class EXPORTED FileLock {
 public:
  FileLock() = default;
  FileLock(FileLock&& other) noexcept : file_(other.file_) { other.file_ = -1; }
  FileLock& operator=(FileLock&& other) noexcept;
  ~FileLock() { Release(); }

  bool Take(const std::filesystem::path& path);  // false when another holds it, or it cannot be written
  void Release();
  bool IsHeld() const { return file_ >= 0; }

 private:
  int file_ = -1;
};

}  // namespace platform
