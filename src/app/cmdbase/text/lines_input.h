// The window in which a block of text is typed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

inline constexpr std::size_t kLongestLine = 255;  // bytes, as many as a text holds

std::vector<std::string> SplitLines(std::string_view text);

// Shows the lines and takes what the user makes of them; false when it is cancelled.
bool AskForLines(std::vector<std::string>& lines);
