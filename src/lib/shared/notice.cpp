#include "lib/shared/notice.h"

#include <set>
#include <utility>

namespace {

std::string next;
std::set<std::string, std::less<>> said;

}  // namespace

void Notice(std::string_view text) { next = text; }

void NoticeOnce(std::string_view text) {
  if (said.emplace(text).second) next += text;
}

std::string TakeNotice() { return std::exchange(next, {}); }

void ForgetNotices() {
  next.clear();
  said.clear();
}
