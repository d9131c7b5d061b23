// printf as the program's texts have always looked: an exponent has three digits, and what is no conversion stands as
// it is.
#pragma once

#include <cstdarg>
#include <string>

#include "platform/export.h"

namespace platform {

// `modifiers` are what stands between "%" and the conversion: "-8.2".
using RealFormatter = std::string(const std::string& modifiers, char conversion, double value);

EXPORTED RealFormatter FormatReal;
EXPORTED std::string FormatText(const char* format, std::va_list arguments, RealFormatter* formatReal = FormatReal);

}  // namespace platform
