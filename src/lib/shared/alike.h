// Whether two elements are the same, whatever groups hold them and whatever they carry.
#pragma once

#include <cmath>
#include <cstring>
#include <string_view>

#include "lib/records/element_fields.h"

inline bool AreSame(const PX_ELEMENT& a, const PX_ELEMENT& b) {
  const auto text = [](const PX_ELEMENT& element) {
    return std::string_view(element.characters != nullptr ? element.characters : "");
  };
  return std::memcmp(&a, &b, sizeof(PX_ELEMENT_RECORD)) == 0 && a.picture == b.picture && text(a) == text(b);
}

// But for what is lost where they are reckoned in two ways.
inline bool AreAlike(PX_ELEMENT a, PX_ELEMENT b) {
  constexpr double kStep = 1e-6;
  const auto rounded = [](double value) { return std::round(value / kStep) * kStep + 0.0; };
  for (PX_ELEMENT* const element : {&a, &b}) {
    const ElementFields* const fields = FieldsOf(element->type);
    if (fields == nullptr) continue;
    ChangeFields<DPOINT>(*element, fields->points, [&](DPOINT point) {
      return DPOINT{rounded(point.x), rounded(point.y), rounded(point.z)};
    });
    ChangeFields<double>(*element, fields->lengths, rounded);
    ChangeFields<double>(*element, fields->angles, rounded);
  }
  return AreSame(a, b);
}
