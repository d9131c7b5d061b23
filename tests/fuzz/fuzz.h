#pragma once

#include <cstdint>
#include <span>

#include "platform/export.h"

// What a target does with each file. It must neither crash nor hang.
void Read(const char* path);

// The ways that the reader has taken since they were last cleared, a bit each.
EXPORTED std::span<std::uint64_t> Ways();
