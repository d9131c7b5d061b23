#include "app/cmdbase/edit/rigid_symbols.h"

#include <algorithm>

#include "lib/shared/settings_file.h"
#include "platform/text.h"

RigidSymbols::RigidSymbols() {
  constexpr int kMost = 99;
  const SettingsFile file("SETTEI/henkei.ini");
  const auto read = [&](const char* format, int number) {
    return file.Get("SYMBOL", platform::Format(format, number).c_str());
  };
  for (int i = 1; i <= kMost; ++i) {
    const std::string family = read("CHK_%02d", i);
    const std::string code = read("CODE_%02d", i);
    const int start = std::atoi(read("START_%02d", i).c_str());
    if (family.empty() || code.empty() || start < 1) return;
    codes_.push_back({family, code, static_cast<std::size_t>(start - 1)});
  }
}

bool RigidSymbols::Have(PX_NODE* group) const {
  char data[256] = "";
  if (codes_.empty() || KoGET_EXBUF(group, data) == 0) return false;
  const std::string_view all(data, sizeof data);
  const std::string_view mark = all.substr(3, 7);
  const bool isOfOldFiles = all.substr(2, 8) == "00000000";
  const char* const family = mark == "KO_WIRX" ? "E" : mark == "KO_AQUX" ? "P" : isOfOldFiles ? "K" : "";
  const std::string_view text = all.substr(isOfOldFiles ? 2 : 14);
  return std::ranges::any_of(codes_, [&](const Code& code) {
    return code.family == family && code.start < text.size() && text.substr(code.start).starts_with(code.text);
  });
}
