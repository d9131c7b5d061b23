// What the geometry functions of the commands share: their errors, and how they hand out points and crossings.
#pragma once

#include "lib/curves/curves.h"
#include "lib/shared/geometry.h"

namespace geometry {

// ---- errors ----

// Each function asks first whether there are tolerances yet. The texts differ by function.
extern bool tolerancesGiven;
inline constexpr const char* kNotReady = "図形演算共通エリアが初期化されていない！"_sj;
inline constexpr const char* kNotReadyYet = "図形演算共通エリアが初期化されていない! "_sj;
inline constexpr const char* kNotReadyForCircle = " 図形演算共通エリアが初期化されていない! "_sj;
inline bool IsReady(const char* routine, const char* message) {
  if (tolerancesGiven) return true;
  KoCALSetError(routine, 100, message);
  return false;
}

int Fail(const char* routine, int code, const char* message, int result = 0);  // notes the error, gives `result`
int FailAsWell(const char* routine, int code, int result = 0);                 // with the message noted last

// ---- angles and points ----

double AngleOf(Vector v, double hardly);  // in [0, 2π); v lies on an axis that it hardly leaves

inline void Put(double* output, DPOINT point) {
  output[0] = point.x;
  output[1] = point.y;
}
inline void Put(DPOINT* output, DPOINT point) {  // its height stays
  output->x = point.x;
  output->y = point.y;
}

// ---- crossings ----

void Clear(std::span<KoCALCrossPoint> crossings, int* count);

// Of the crossings with an arc's ellipse, those beside the arc are off it; they go behind the others. Returns how many
// are on it.
int KeepOnArc(std::span<KoCALCrossPoint> crossings, const Arc& arc);

}  // namespace geometry
