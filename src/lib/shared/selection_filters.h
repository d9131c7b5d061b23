// Windows that narrow a search down. Cancelled, they leave it as it was.
#pragma once

#include "lib/records/search.h"

void AskForKinds(PX_SEARCH& search, std::uint32_t offered);  // those that the search may have at all
void AskForColours(PX_SEARCH& search);
void AskForLineTypes(PX_SEARCH& search);
