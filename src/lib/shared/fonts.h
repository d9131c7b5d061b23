// Fonts that texts may name, and the room that texts take. The main program knows both.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "lib/records/font_query.h"

PX_DICPARAM AskAboutFonts(PX_DIC what, PX_DICPARAM question = {});

std::vector<std::string> BuildFontNameList();  // outline faces, the vector font, and each pair of its dictionaries
int FindFontNameIndex(std::string_view name, std::span<const std::string> fonts);  // -1: none
