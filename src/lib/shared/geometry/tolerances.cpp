// Tolerances, the last error, and the range of angles.
#include "lib/shared/geometry.h"

#include "lib/shared/geometry/kernel.h"

namespace geometry {

// True only after KoCAL_INIT has accepted both tolerances; a later call that is refused makes it
// false again.
bool tolerancesGiven = false;

namespace {

KoCALError lastError{};

constexpr double kLargestTolerance = 0.1;

}  // namespace

int Fail(const char* routine, int code, const char* message, int result) {
  KoCALSetError(routine, code, message);
  return result;
}

// Replaces routine and code but keeps the message already there, so an outer routine can report
// under its own name what an inner one found.
int FailAsWell(const char* routine, int code, int result) {
  platform::CopyText(lastError.routine, routine);
  lastError.code = code;
  return result;
}

}  // namespace geometry

using namespace geometry;

int KoCAL_INIT(const double given[2]) {
  lastError = {};
  lastError.code = 1;
  tolerancesGiven = false;
  // Both limits are allowed, so 0 and 0.1 pass; NaN fails both comparisons and is refused.
  const auto allowed = [](double tolerance) { return tolerance >= 0 && tolerance <= kLargestTolerance; };
  if (!allowed(given[0])) return Fail("KoCAL_INIT", 101, "寸法許容誤差が範囲外！"_sj);
  if (!allowed(given[1])) return Fail("KoCAL_INIT", 102, "角度許容誤差が範囲外！"_sj);
  SetTolerances(given[0], given[1]);
  tolerancesGiven = true;
  return 1;
}

void KoCALSetError(const char* routine, int code, const char* message) {
  platform::CopyText(lastError.routine, routine);
  lastError.code = code;
  platform::CopyText(lastError.message, message);
}

// The caller sees the shared record itself, so a later error changes what the reference shows.
const KoCALError& KoCALLastError() { return lastError; }

double KoCALNormalizeAngle(double angle) { return NormalizeAngle(angle); }
