#include "lib/plot/log.h"

#include <QSysInfo>

#include <ctime>
#include <fstream>

#include "lib/cadapi/cadapi.h"
#include "platform/modules.h"
#include "platform/text.h"

namespace plot {

void Log::Write(int level, const std::string& text, Kind kind) const {
  if (level_ < level) return;
  if (isOfRasters_ && kind != kPlain) KoLog(2, "%-12s,\t%s", kind == kError ? "Error" : "Cmd Print", text.c_str());
  std::ofstream(platform::UserFolder() / "print.log", std::ios::app)
      << (kind == kError ? "Error : " : "") << text << '\n';
}

void Log::Time(const char* what) const {
  constexpr const char* kDays[] = {"日"_sj, "月"_sj, "火"_sj, "水"_sj, "木"_sj, "金"_sj, "土"_sj};
  const std::time_t now = std::time(nullptr);
  const std::tm time = *std::localtime(&now);
  Line(platform::Format("%s : %4d年%2d月%2d日(%2s)  %2d時%2d分%2d秒"_sj, what, time.tm_year + 1900, time.tm_mon + 1,
                        time.tm_mday, kDays[time.tm_wday], time.tm_hour, time.tm_min, time.tm_sec));
}

void Log::Drawing(const PX_DBHEAD& drawing) const {
  Line("OS: " + platform::FromQt(QSysInfo::prettyProductName()));
  if (isOfRasters_) Line("ﾌｧｲﾙ名称 : "_sj + std::string(platform::FieldText(drawing.fileName)));
  Line("図面名称 : "_sj + std::string(platform::FieldText(drawing.texts[kTextDrawingName])));
  Line(platform::Format("用紙種別 : %d  [%s]"_sj, drawing.paperCode, PaperName(drawing.paperCode).c_str()));
  Line(platform::Format("用紙ｻｲｽﾞ : %f,%f"_sj, drawing.paperWidth, drawing.paperHeight));
  Line(platform::Format("ｽｹｰﾙ     : %f"_sj, drawing.scale));
  Line(drawing.paperCode < 0 ? "         : 縦書き"_sj : "         : 横書き"_sj);
  Line(VtRst_CHKRSTR() == 0 ? "ﾗｽﾀﾃﾞｰﾀ  : 無し"_sj : "ﾗｽﾀﾃﾞｰﾀ  : 有り(V2)"_sj);
}

void Log::Begin(const std::string& paper) const {
  Line(platform::Format("要素数   : %d"_sj, KoGET_NUM()));
  Line("------------------[出力開始]--------------------"_sj);
  Line("出力用紙 : ["_sj + paper + ']');
  Time("開始時間"_sj);
  Line("[PLOTTER2] [PASS()]");
}

void Log::End() const {
  Line("(PLOTTER2)pass関数終了！！"_sj);
  Time("終了時間"_sj);
}

std::string PaperName(int code) {
  constexpr int kSizes = 7;
  constexpr const char* kNames[][kSizes] = {
      {"Ａ０"_sj, "Ａ１"_sj, "Ａ２"_sj, "Ａ３"_sj, "Ａ４"_sj, "Ａ５"_sj, "Ａ６"_sj},
      {"Ｂ０"_sj, "Ｂ１"_sj, "Ｂ２"_sj, "Ｂ３"_sj, "Ｂ４"_sj, "Ｂ５"_sj, "Ｂ６"_sj}};
  const int series = (code >> 4 & 0x7FF) - 1;  // above it stands whether the sheet is upright
  const int size = code & 0xF;
  const bool isEnglish = KoLanguage() != 0;
  if (series < 0 || series > 1 || size >= kSizes) return isEnglish ? "others" : "その他"_sj;
  return isEnglish ? platform::Format("%c%d", "AB"[series], size) : kNames[series][size];
}

}  // namespace plot
