// Which elements a search wants, by page, layer, kind, colour and line type.
#pragma once

#include "lib/drawdb/drawdb.h"

namespace drawdb {

extern PX_SEARCH_SETTINGS switches;

bool IsWantedKind(std::uint16_t type);
bool IsWanted(const PX_ELEMENT& element, int space, const PX_DB& db);  // by all but its kind; not for groups

}  // namespace drawdb
