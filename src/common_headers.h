// The precompiled header: what nearly every file needs and nobody wants to compile again.
// Guarded by name: the compiler's cache may give the precompiled header of another checkout.
#ifndef COMMON_HEADERS_H
#define COMMON_HEADERS_H

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text.h"

#endif
