// RIFF files: a form of chunks, each with four letters as its id, its size, and its bytes padded to an even length.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/export.h"
#include "platform/files.h"

namespace platform {

// Reads values from the bytes of a chunk in memory. Nothing is read beyond its end: what asks for more fails the reader
// for good, and gets zeros.
class EXPORTED RiffReader {
 public:
  explicit RiffReader(std::string_view bytes) : left_(bytes) {}

  std::optional<RiffReader> Form(std::string_view type) const;  // the chunks of a whole file of this type
  std::optional<RiffReader> Find(std::string_view id);          // the next chunk with the id; goes on behind it

  // Drawings have millions of small values: these two are here to be compiled into their readers.
  void Bytes(void* to, std::size_t size) {
    const std::string_view bytes = Take(size);
    if (bytes.size() < size) {
      std::memset(to, 0, size);
    } else if (size > 0) {
      std::memcpy(to, bytes.data(), size);
    }
  }
  std::string_view Take(std::size_t size) {  // the bytes themselves, without copying them
    if (size > left_.size()) Fail();
    const std::string_view bytes = left_.substr(0, size);
    left_.remove_prefix(bytes.size());
    return bytes;
  }
  template <class T>
  T Number() {
    T value;
    Bytes(&value, sizeof value);
    return value;
  }

  std::size_t Left() const { return left_.size(); }
  void Fail();
  bool HasFailed() const { return failed_; }

 private:
  std::string_view left_;
  bool failed_ = false;
};

// Writes chunks. Failures show when the file is committed.
class EXPORTED RiffWriter {
 public:
  explicit RiffWriter(FileWriter& file) : file_(file) {}

  void BeginForm(std::string_view type);
  void Begin(std::string_view id);
  void End();  // of the chunk, or the form, that was begun last

  void Bytes(const void* from, std::size_t size) { file_.Write(from, size); }
  template <class T>
  void Number(T value) {
    Bytes(&value, sizeof value);
  }

  bool HasFailed() const { return failed_; }  // the file would be too big to be read again

 private:
  FileWriter& file_;
  std::vector<std::size_t> begun_;  // where the sizes stand
  bool failed_ = false;
};

}  // namespace platform
