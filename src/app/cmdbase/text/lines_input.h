// The window in which a block of text is typed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

std::vector<std::string> SplitLines(std::string_view text);

// Shows the lines and takes what the user makes of them; false when it is cancelled. A line holds as much as a text.
bool AskForLines(std::vector<std::string>& lines);
