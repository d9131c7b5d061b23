#include "app/cmdbase/text/lines_input.h"

#include "lib/shared/plugin_frame.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

bool AskForLines(std::vector<std::string>& lines) {
  constexpr std::size_t kLongestLine = 255;  // bytes
  std::string text;
  for (const std::string& line : lines) text += line + '\n';
  if (!text.empty()) text.pop_back();
  Dialog window("文字列入力"_sj, {rows::Text(1310, "", text, 1'000'000, 12), rows::OkCancel()});
  if (window.Run() != 1) return false;

  lines.clear();
  bool cut = false;
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find('\n', start), text.size());
    const std::string_view line = std::string_view(text).substr(start, end - start);
    lines.emplace_back(line.substr(0, platform::WholeLength(line, kLongestLine)));
    cut |= lines.back().size() < line.size();
    start = end + 1;
  }
  if (cut) {
    platform::Ask(
        OwnerWindow(),
        platform::Format("１行の文字数が %d を越えた行があり、文字をカットしました"_sj, static_cast<int>(kLongestLine)),
        "確認"_sj, platform::Icon::Warning);
  }
  return true;
}
