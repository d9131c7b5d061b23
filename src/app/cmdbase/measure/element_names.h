// What elements, groups and pages are called.
#pragma once

#include <string>

#include "lib/cadapi/cadapi.h"

const char* KindName(std::uint16_t type);
std::string OwnName(PX_NODE* element);  // of a group, a part or a figure; empty without one
std::string PageCaption(int page);
