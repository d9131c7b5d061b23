// Windows that narrow a search down. Cancelled, they leave it as it was.
#pragma once

#include "lib/records/search.h"

// Those that the search may have at all. Of texts: groups mean the texts in them.
void AskForKinds(PX_SEARCH& search, std::uint32_t offered, bool ofTexts);
void AskForColours(PX_SEARCH& search);
void AskForLineTypes(PX_SEARCH& search);
