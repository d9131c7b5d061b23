// What plots tell the user when they fail.
#pragma once

#include <string_view>

namespace plot {

// The text of that number in a box; `detail` stands within it or follows it.
void ShowMessage(int number, std::string_view detail = {});

}  // namespace plot
