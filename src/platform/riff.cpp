#include "platform/riff.h"

#include <algorithm>

namespace platform {

namespace {

constexpr std::size_t kIdSize = 4;
constexpr std::size_t kMostBytes = (1U << 31) - 64;  // what ReadFile takes

}  // namespace

// ---- reading ----

std::optional<RiffReader> RiffReader::Form(std::string_view type) const {
  RiffReader file(left_);
  const std::string_view riff = file.Take(kIdSize);
  const auto size = file.Number<std::uint32_t>();
  RiffReader form(file.left_.substr(0, size));  // of a file cut short, what is left of it
  if (riff != "RIFF" || form.Take(kIdSize) != type) return std::nullopt;
  return form;
}

std::optional<RiffReader> RiffReader::Find(std::string_view id) {
  while (!left_.empty()) {
    const std::string_view found = Take(kIdSize);
    const auto size = Number<std::uint32_t>();
    const RiffReader chunk(Take(size));
    if (failed_) return std::nullopt;
    Take(std::min<std::size_t>(size % 2, left_.size()));
    if (found == id) return chunk;
  }
  return std::nullopt;
}

void RiffReader::Fail() {
  failed_ = true;
  left_ = {};
}

// ---- writing ----

void RiffWriter::BeginForm(std::string_view type) {
  Begin("RIFF");
  Bytes(type.data(), kIdSize);
}

void RiffWriter::Begin(std::string_view id) {
  Bytes(id.data(), kIdSize);
  begun_.push_back(file_.Size());
  Number<std::uint32_t>(0);
}

void RiffWriter::End() {
  const std::size_t at = begun_.back();
  begun_.pop_back();
  const std::size_t size = file_.Size() - at - sizeof(std::uint32_t);
  if (size > kMostBytes) failed_ = true;
  const auto stored = static_cast<std::uint32_t>(size);
  file_.WriteAt(at, &stored, sizeof stored);
  if (size % 2 != 0) Number<std::uint8_t>(0);
}

}  // namespace platform
