// Notes for whoever watches the database at work. The program puts them into its log when that tells everything; others
// see them while the category "drawdb" is on:
// QT_LOGGING_RULES="drawdb.debug=true".
#pragma once

#include <cstdint>
#include <string_view>

namespace drawdb {

bool IsLogging();
void Log(std::string_view subject, std::string_view text);
void Log(std::string_view subject, std::string_view text, std::int64_t value);

}  // namespace drawdb
