#pragma once

#include "lib/exchange/sxf/sxf_profile.h"

// False when it fails; the file then stands as it was, and the report tells why. `asks`: somebody is there to answer.
bool SaveJww(const std::string& path, PX_DB& drawing, const SxfSaveSettings& settings, bool asks, Report& report);

inline constexpr const char* kSaveSettings = "JWWSAVE";
bool EditJwwSettings();
