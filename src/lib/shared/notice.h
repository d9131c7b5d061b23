// What the next prompt begins with: what came of the last step, where no window is worth it.
#pragma once

#include <string>
#include <string_view>

void Notice(std::string_view text);
void NoticeOnce(std::string_view text);  // in a command
std::string TakeNotice();
void ForgetNotices();  // a command begins
