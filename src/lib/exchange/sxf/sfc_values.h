// The values between the brackets of an SFC record, read and written by the lists of fields in features.h.
#pragma once

#include <cstdint>
#include <stdexcept>

#include "lib/exchange/features.h"

// A record is a type with a static Fields that lists its members for std::apply. The concept sends
// such types to the field-by-field overloads, and lists of them to one bracket per record.
template <class T>
concept HasFields = requires(T& t) {
  T::Fields(t);
};

// Reads strictly forwards: each Take uses up one value or several, so the calls have to follow the
// order in the file. It holds a view, so the text has to outlive it.
class SfcValues {
 public:
  explicit SfcValues(std::string_view behindBracket) : rest_(behindBracket) {}

  bool IsAtEnd();                                  // behind the last value
  std::string_view Rest() const { return rest_; }  // of the file, once it is at the end
  void SkipAll() {
    while (!IsAtEnd()) Next();
  }

  // The number is also remembered, for the Take of Letters to look at.
  void Take(int& value) { value = lastWhole_ = Whole(Next()); }
  void Take(double& value) { value = Number(Next()); }
  void Take(feature::Fine& value) { value = Number(Next()); }
  void Take(std::string& value) { value = Next(); }
  void Take(DPOINT& point) {
    point.x = Number(Next());
    point.y = Number(Next());
  }
  void Take(feature::Letters& letters) {  // some leave out the text that a dimension lacks
    // With 0 as the last whole number and no value left, the letters stay as they were. After
    // another number the missing values make Next throw. lastWhole_ starts at -1, so a record
    // without a whole number gets no such leave.
    if (lastWhole_ == 0 && IsAtEnd()) return;
    TakeFields(letters);
  }
  template <HasFields T>
  void Take(T& record) {
    TakeFields(record);
  }
  template <class T>
  void Take(std::vector<T>& list) {  // of numbers, "(1,2)"; of records, each a list
    const std::size_t count = Count();
    if constexpr (HasFields<T>) {
      list.resize(count);
      // Each record is a single value such as "(1,2)". Without its opening bracket it has the form
      // that a reader expects, and the inner reader ends at the closing one.
      for (T& record : list) SfcValues(Next().substr(1)).Take(record);
    } else {
      const std::vector<double> numbers = Numbers(count);
      list.clear();
      for (const double number : numbers) list.push_back(static_cast<T>(number));
    }
  }
  // All x come first, then all y: 2, (1,3), (2,4) gives the points 1,2 and 3,4. Numbers throws
  // unless both lists have the announced length, so the indexes below hold.
  void Take(std::vector<DPOINT>& points) {
    const std::size_t count = Count();
    const std::vector<double> x = Numbers(count);
    const std::vector<double> y = Numbers(count);
    points.resize(count);
    for (std::size_t i = 0; i < count; ++i) points[i] = {x[i], y[i], 0};
  }

 private:
  template <class T>
  void TakeFields(T& record) {
    // The fold over the comma runs from left to right, so the order in Fields is the order in the
    // file. The type of each field picks its Take.
    std::apply([&](auto&... field) { (Take(field), ...); }, T::Fields(record));
  }
  void SkipBlanks();
  std::string_view Next();  // without its marks; good until the next one
  std::string_view Text();
  static double Number(std::string_view text);
  static int Whole(std::string_view text);
  std::size_t Count();
  std::vector<double> Numbers(std::size_t count);

  std::string_view rest_;
  std::string text_;
  int lastWhole_ = -1;
  bool isAtEnd_ = false;
};

// The counterpart of SfcValues: a record goes through the same Fields, so what Put writes stands
// in the order in which Take asks for it. The outer brackets are left to the caller.
class SfcText {
 public:
  std::string text;  // "'1','8',\'name\'"

  void Put(int value);
  void Put(double length);
  void Put(feature::Fine value);
  void Put(const std::string& value);
  void Put(const DPOINT& point) { Put(double{point.x}), Put(double{point.y}); }
  void Put(const feature::Letters& letters);
  template <HasFields T>
  void Put(const T& record) {
    PutFields(record);
  }
  template <class T>
  void Put(const std::vector<T>& list) {
    // The count comes first, as Take expects. Two doubles 1.5 and 2 become
    // '2','(1.500000,2.000000)', and no numbers at all still give '0','()'.
    Put(static_cast<int>(list.size()));
    if constexpr (HasFields<T>) {
      for (const T& record : list) PutList([&](SfcText& inner) { inner.Put(record); });
    } else {
      PutList([&](SfcText& inner) {
        for (const T value : list) inner.Put(value);
      });
    }
  }
  void Put(const std::vector<DPOINT>& points) {
    Put(static_cast<int>(points.size()));
    PutList([&](SfcText& inner) {
      for (const DPOINT& p : points) inner.Put(double{p.x});
    });
    PutList([&](SfcText& inner) {
      for (const DPOINT& p : points) inner.Put(double{p.y});
    });
  }

 private:
  template <class T>
  void PutFields(const T& record) {
    std::apply([&](const auto&... field) { (Put(field), ...); }, T::Fields(record));
  }
  void PutList(const auto& fill) {  // "'(1.000000,2.000000)'"
    // The inner text writes its values bare, and Add puts one pair of marks round the whole list.
    SfcText inner;
    inner.isList_ = true;
    fill(inner);
    Add("(" + inner.text + ")");
  }
  void Add(std::string_view value);

  bool isList_ = false;  // its values have no marks of their own
  bool mayBeEmpty_ = false;
};
