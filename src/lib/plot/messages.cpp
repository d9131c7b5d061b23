#include "lib/plot/messages.h"

#include <ctime>
#include <fstream>

#include "lib/cadapi/cadapi.h"
#include "platform/modules.h"
#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace plot {

namespace {

constexpr struct {
  int number;
  const char* text;
} kMessages[] = {
    {80, "ｴﾗｰが発生しました。中断します。"_sj},
    {320, "出力範囲が指定用紙に入っていません"_sj},
    {330, "用紙サイズが異常です"_sj},
    {340, "プロッタ番号が異常です"_sj},
    {350, "選択されたドライバはラスタに対応していません."_sj},
    {370, "設定内容が登録できません"_sj},
    {400, "出力先プリンタが選択されていません"_sj},
    {450, "指定の縮尺値では出力できません"_sj},
};

}  // namespace

void ShowMessage(int number, std::string_view detail) {
  const auto* message = std::ranges::find_if(kMessages, [=](const auto& row) { return row.number == number; });
  std::string text = message != std::end(kMessages) ? message->text : "";
  if (!detail.empty()) text.append("\n").append(detail);
  platform::Ask(0, text + platform::Format("\nERROR:%d", number), "Plot Out", platform::Icon::Warning);
}

void WriteLog(int level, const std::string& text, bool isError) {
  if (level == 0) return;
  KoLog(2, "%-12s,\t%s", isError ? "Error" : "Cmd Print", text.c_str());
  std::ofstream(platform::UserFolder() / "print.log", std::ios::app) << (isError ? "Error : " : "") << text << '\n';
}

void WriteTimeLog(int level, const char* what) {
  constexpr const char* kDays[] = {"日"_sj, "月"_sj, "火"_sj, "水"_sj, "木"_sj, "金"_sj, "土"_sj};
  const std::time_t now = std::time(nullptr);
  const std::tm time = *std::localtime(&now);
  WriteLog(level,
           platform::Format("%s : %4d年%2d月%2d日(%2s)  %2d時%2d分%2d秒"_sj, what, time.tm_year + 1900, time.tm_mon + 1,
                            time.tm_mday, kDays[time.tm_wday], time.tm_hour, time.tm_min, time.tm_sec));
}

}  // namespace plot
