/*
 * Sets a length tolerance of 1e-6 and an angle tolerance of 1e-4 before each test of the fixture.
 */
#pragma once

#include <gmock/gmock.h>

#include <numbers>

#include "lib/shared/geometry.h"

inline constexpr double kPi = std::numbers::pi;

struct WithTolerances : testing::Test {
  static void Use(double length, double angle) {
    const double tolerances[] = {length, angle};
    ASSERT_EQ(KoCAL_INIT(tolerances), 1);
  }
  WithTolerances() { Use(1e-6, 1e-4); }
};
