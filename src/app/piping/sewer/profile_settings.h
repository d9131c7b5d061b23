// What users set for 縦断面図: as the command remembers it, and the window that changes it.
#pragma once

#include "app/piping/sewer/profile_sheet.h"
#include "lib/shared/parameter_panel.h"

inline constexpr const char* kProfileSection = "PJYUDAN";

ProfileLook UsualProfileLook();
std::vector<Parameter> ParametersOf(ProfileLook& look);  // all but scales and notes, which the panel shows
bool EditProfileLook(ProfileLook& look);                 // false: cancelled
