// Whether two elements show the same, whatever they carry.
#pragma once

#include <cmath>
#include <cstring>
#include <string_view>

#include "lib/curves/angles.h"
#include "lib/records/element_fields.h"

namespace geometry {

inline bool AreSame(const PX_ELEMENT& a, const PX_ELEMENT& b) {
  const auto text = [](const PX_ELEMENT& element) {
    return std::string_view(element.characters != nullptr ? element.characters : "");
  };
  return std::memcmp(&a, &b, sizeof(PX_ELEMENT_RECORD)) == 0 && a.picture == b.picture && text(a) == text(b);
}

// Without what turning, mirroring and cutting leave in the last digits.
inline PX_ELEMENT Rounded(PX_ELEMENT element) {
  constexpr double kStep = 1e-6;
  const ElementFields* const fields = FieldsOf(element.type);
  if (fields == nullptr) return element;
  const auto length = [](double value) { return std::round(value / kStep) * kStep + 0.0; };  // never -0
  ChangeFields<DPOINT>(element, fields->points, [&](DPOINT point) {
    return DPOINT{length(point.x), length(point.y), length(point.z)};
  });
  ChangeFields<double>(element, fields->lengths, length);
  ChangeFields<double>(element, fields->angles, [&](double angle) {
    return std::floor(NormalizeAngle(angle + kStep / 2) / kStep) * kStep;  // a whole turn is none
  });
  return element;
}

inline bool AreAlike(const PX_ELEMENT& a, const PX_ELEMENT& b) { return AreSame(Rounded(a), Rounded(b)); }

}  // namespace geometry
