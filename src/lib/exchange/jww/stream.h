// The bytes of a JWW file. Reading and writing take the same calls, so that a record names its fields once, for both:
//
//   void Pass(auto& file) { file(head, start, end); if (file.version >= 351) file(width); }
#pragma once

#include <cstdint>
#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "lib/records/geometry_types.h"

namespace jww {

struct Damaged : std::runtime_error {  // what() is for the user
  using std::runtime_error::runtime_error;
};

template <class File>
class Stream {
 public:
  std::uint32_t version = 420;

  template <class... Fields>
  void operator()(Fields&... fields) {
    (PassOne(fields), ...);
  }

  // Fields that mean nothing here: they are written so, and read past.
  template <class Number>
  void Kept(std::initializer_list<Number> values) {
    for (Number value : values) PassOne(value);
  }

 protected:
  // Objects and the classes that are named before the first of each share one count; a class is known by its place.
  std::uint32_t next_ = 1;

 private:
  File& Self() { return static_cast<File&>(*this); }

  template <class Field>
  void PassOne(Field& field) {
    if constexpr (requires { field.Pass(Self()); }) {
      field.Pass(Self());
    } else if constexpr (std::is_array_v<Field>) {
      for (auto& each : field) PassOne(each);
    } else if constexpr (std::is_same_v<Field, std::string>) {
      Self().Text(field);
    } else if constexpr (std::is_same_v<Field, DPOINT>) {
      double x = field.x, y = field.y;
      PassOne(x), PassOne(y);
      field = {x, y, 0};
    } else {
      static_assert(std::is_arithmetic_v<Field>);
      Self().Bytes(&field, sizeof field);
    }
  }
};

class Input : public Stream<Input> {
 public:
  static constexpr bool kReads = true;
  explicit Input(std::string_view bytes) : rest_(bytes) {}

  void Bytes(void* field, std::size_t size);
  void Text(std::string& text);
  std::string_view Take(std::size_t size);  // throws Damaged at the end of the file
  std::uint32_t Count();                    // of a list: never more than there can be
  std::string_view Class();                 // of the next object; empty for one that was never named
  void EndObject() { ++next_; }

 private:
  std::string_view rest_;
  std::map<std::uint32_t, std::string_view> classes_;
};

class Output : public Stream<Output> {
 public:
  static constexpr bool kReads = false;

  void Bytes(const void* field, std::size_t size) { bytes_.append(static_cast<const char*>(field), size); }
  void Text(const std::string& text);
  void Count(std::size_t count);
  void Class(std::string_view name);
  void EndObject() { ++next_; }
  std::string Take() { return std::move(bytes_); }

 private:
  std::string bytes_;
  std::map<std::string_view, std::uint32_t> classes_;
};

}  // namespace jww
