// The 256 bytes that plug-ins keep with an element, as the text `3:KO_WIRX;62d:10000;120b:3`.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace element_text {

using Data = std::array<char, 256>;

std::string TextOfData(const Data& data);                 // numbers with six decimals
Data DataOfText(std::string_view text);                   // what it doesn't name is 0. Throws std::runtime_error
bool HasFields(const Data& data, std::string_view text);  // those that it names; numbers within a millionth

}  // namespace element_text
