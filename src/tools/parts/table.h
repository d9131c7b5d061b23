// Tables in UTF-8, from whose lines the build writes files of the program's data.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace parts_table {

std::string_view Trim(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char at);  // without the blanks around each piece

void WriteFile(const std::filesystem::path& file, const std::string& text);  // with its folder; throws

// What main() returns. Each line but remarks and empty ones is read, and then all is written; what either throws is
// said, with the number of the line.
int Read(const char* table, const std::function<void(std::string_view line)>& read, const std::function<void()>& write);

}  // namespace parts_table
