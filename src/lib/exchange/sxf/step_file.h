// ISO 10303-21 files: numbered instances of one record or several, which name each other by their numbers.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct StepRecord;

struct StepValue {
  enum Kind { kNothing, kNumber, kText, kName, kInstance, kList, kRecord };
  Kind kind = kNothing;
  double number = 0;             // of an instance, too
  std::string text;              // of a text or a name between dots
  std::vector<StepValue> items;  // of a list, or of a record
  std::string_view record;       // its keyword

  int Instance() const { return kind == kInstance ? static_cast<int>(number) : 0; }
  double Number() const;  // also where a record like LENGTH_MEASURE(…) holds it
  const StepValue& operator[](std::size_t i) const;
};

struct StepRecord {
  std::string_view keyword;
  std::vector<StepValue> values;
  const StepValue& operator[](std::size_t i) const;
};

// An instance: what it is, and what it says as each of that.
class StepInstance {
 public:
  int number = 0;
  std::vector<StepRecord> records;

  const StepRecord* Find(std::string_view keyword) const;
  bool Is(std::string_view keyword) const { return Find(keyword) != nullptr; }
  const StepRecord& First() const;  // an empty one where there is none
};

class StepFile {
 public:
  explicit StepFile(std::string_view text);  // must outlive it

  StepInstance operator[](int number) const;  // parsed anew each time: keep it for a loop. Empty where there is none
  bool IsWhole() const { return isWhole_; }

  // In the order of their numbers: all whose text has the keyword.
  std::vector<int> All(std::string_view keyword) const;

 private:
  std::unordered_map<int, std::string_view> instances_;
  std::unordered_map<std::string_view, std::vector<int>> byKeyword_;  // of the first record
  bool isWhole_ = false;
};

std::string StepText(std::string_view text);  // with its marks, everything but ASCII spelt out
