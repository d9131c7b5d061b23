/*
 * Lets the user edit a block of lines as one text, joined for the window and split again
 * afterwards, with each line held to the length that a text can take.
 */
#include "app/cmdbase/text/lines_input.h"

#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"

// Always gives at least one line, as empty text yields one empty line. "a\r\nb\n" yields "a", "b"
// and an empty line.
std::vector<std::string> SplitLines(std::string_view text) {
  std::vector<std::string> lines;
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find('\n', start), text.size());
    lines.emplace_back(text.substr(start, end - start));
    if (lines.back().ends_with('\r')) lines.back().pop_back();
    start = end + 1;
  }
  return lines;
}

bool AskForLines(std::vector<std::string>& lines) {
  std::string text;
  for (const std::string& line : lines) text += line + '\n';
  // The last line break has to go, or every visit to the window would add an empty line.
  if (!text.empty()) text.pop_back();
  Dialog window("文字列入力"_sj, {rows::Text(1310, "", text, 1'000'000, 12), rows::OkCancel()});
  static std::optional<QPoint> place;  // where the user left the window
  if (place) window.window()->setGeometry({*place, window.window()->sizeHint()});
  const int result = window.Run();
  // Noted before the result is looked at, so a cancelled window keeps its place too.
  place = window.window()->geometry().topLeft();
  if (result != 1) return false;

  lines = SplitLines(text);
  bool cut = false;
  for (std::string& line : lines) {
    cut |= line.size() > kLongestLine;
    line.resize(platform::WholeLength(line, kLongestLine));
  }
  if (cut) {
    Warn(
        platform::Format("１行の文字数が %d を越えた行があり、文字をカットしました"_sj, static_cast<int>(kLongestLine)),
        "確認"_sj);
  }
  return true;
}
