// Names in masters are written narrow: "ＡＢＣ ガス" is "ABC ｶﾞｽ". Hiragana and kanji have no narrow form.
#pragma once

#include <string>
#include <string_view>

std::string HalfWidth(std::string_view text);
