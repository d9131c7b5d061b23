// The settings of the program and its user. A member is named as its element in the settings files.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text.h"

using TwentyTexts = std::array<std::string, 20>;
using TenNumbers = std::array<std::int32_t, 10>;
using FiveNumbers = std::array<std::int32_t, 5>;
using TwentyButtonColours = std::array<struct ColorBtnAttrEx, 20>;

// clang-format off
#define SETTINGS(name) struct name { friend bool operator==(const name&, const name&) = default;
#define MEMBER(type, name, ...) type name{__VA_ARGS__};
#define UNSAVED(type, name, value) type name{value};
#define END_SETTINGS };
// clang-format on
#include "main/system/settings_members.inc"

std::uint32_t ParseColorText(std::string_view text);  // 0xRRGGBB; 0 for what is no colour

// How exactly lengths and angles are compared: digits behind the point.
struct EpsDigits {
  int usual, fewest, most;
};
inline constexpr EpsDigits kLengthEpsDigits{5, 2, 9};
inline constexpr EpsDigits kAngleEpsDigits{3, 2, 9};

// Makes the tolerances from their digits, which it brings into their range or, with `reset`, back to the usual ones.
void UpdateEps(LocalSettingsSetup& setup, bool reset);
