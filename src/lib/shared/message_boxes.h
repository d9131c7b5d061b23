// Short words with the user, over the main window.
#pragma once

#include <string_view>

#include "platform/ui/message_box.h"

void Say(std::string_view text, std::string_view caption = "", platform::Icon icon = platform::Icon::None);
void Warn(std::string_view text, std::string_view caption = "警告"_sj);

// Whether the user agrees, by はい or by OK.
bool Confirms(std::string_view question, std::string_view caption, platform::Buttons buttons = platform::Buttons::YesNo,
              platform::Icon icon = platform::Icon::Question);
