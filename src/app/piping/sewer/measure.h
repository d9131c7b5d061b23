// Lengths as users see them: in the unit and with the decimals that they set. All others are in millimetres.
#pragma once

#include <string>
#include <vector>

#include "platform/number_text.h"

struct Measure {
  int unit;  // 0 m, 1 cm, 2 mm
  int decimals;

  int Decimals() const { return std::clamp(decimals, 0, 9); }
  double Size() const { return unit == 0 ? 1000 : unit == 1 ? 10 : 1; }
  double Step() const { return Size() * std::pow(10, -Decimals()); }  // the least that shows
  const char* Name() const { return unit == 0 ? "m" : unit == 1 ? "cm" : "mm"; }

  std::string Text(double length) const { return platform::FormatMeasured(length / Size(), Decimals(), false); }
  double Shown(double length) const { return std::strtod(Text(length).c_str(), nullptr); }
  double Typed(double shown) const { return Shown(shown * Size()) * Size(); }  // more decimals don't count
};

// A length in a window: what nobody touches stays exact.
class TypedLength {
 public:
  TypedLength(double length, Measure measure)
      : measure(measure), shown(measure.Shown(length)), length_(length), before_(shown) {}

  double Length() const { return IsTyped() ? measure.Typed(shown) : length_; }
  bool IsTyped() const { return shown != before_; }

  Measure measure;
  double shown;

 private:
  double length_, before_;
};
