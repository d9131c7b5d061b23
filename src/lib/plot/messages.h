// What plots tell the user when they fail, and the log that they keep.
#pragma once

#include <string>
#include <string_view>

namespace plot {

// The text of that number in a box; `detail` follows it.
void ShowMessage(int number, std::string_view detail = {});

// Into "print.log" in the user's folder, and the system log. `level` is what the settings allow: 0 nothing.
void WriteLog(int level, const std::string& text, bool isError = false);
void WriteTimeLog(int level, const char* what);

}  // namespace plot
