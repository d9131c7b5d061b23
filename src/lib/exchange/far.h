// Large records among small ones, of which a drawing has most: they lie elsewhere, so that the small ones stay small.
#pragma once

#include <concepts>
#include <memory>
#include <variant>

template <class Kind>
class Far {
 public:
  Far() : Far(Kind{}) {}
  template <std::same_as<Kind> Own>
  Far(Own record) : record_(std::make_unique<Kind>(std::move(record))) {}
  Far(const Far& other) : Far(*other) {}
  Far(Far&&) noexcept = default;
  Far& operator=(Far other) noexcept { return record_ = std::move(other.record_), *this; }

  Kind& operator*() { return *record_; }
  const Kind& operator*() const { return *record_; }

 private:
  std::unique_ptr<Kind> record_;
};

// The record, wherever it lies.
template <class Kind>
Kind& Itself(Kind& record) {
  return record;
}
template <class Kind>
Kind& Itself(Far<Kind>& record) {
  return *record;
}
template <class Kind>
const Kind& Itself(const Far<Kind>& record) {
  return *record;
}
template <class Kind>
using KindOfRecord = std::remove_reference_t<decltype(Itself(std::declval<Kind&>()))>;

decltype(auto) Visit(auto&& use, auto& records) {
  return std::visit([&](auto& each) -> decltype(auto) { return use(Itself(each)); }, records);
}
