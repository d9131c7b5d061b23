// The log: a file for each start, when it is on. It tells what the machine is and what the program did.
#include <QLoggingCategory>
#include <QSysInfo>

#include <pwd.h>
#include <sys/sysinfo.h>
#include <unistd.h>

#include <chrono>
#include <cstdarg>
#include <ctime>
#include <fstream>

#include "main/system/system.h"
#include "platform/files.h"
#include "platform/format_text.h"

namespace {

constexpr int kRunsOfADay = 100;  // then the last one's file is used again
constexpr std::chrono::days kKept{7};
constexpr int kEverything = 3;  // the level from which on the program tells what it does
constexpr std::size_t kLongestLine = 512;

constexpr std::string_view kRule = "-------------------------------------------------------\r\n";
constexpr std::string_view kFirstEntry = "[ FileName  ]  ";

// Filled after the header has been written, so both writing functions stay silent when the file
// could not be made.
std::filesystem::path logFile;  // empty while there is none

std::tm Now() {
  const std::time_t time = std::time(nullptr);
  std::tm now{};
  localtime_r(&time, &now);
  return now;
}

std::chrono::year_month_day DateOf(int year, int month, int day) {
  return {std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
          std::chrono::day(static_cast<unsigned>(day))};
}

std::filesystem::path LogFolder() {
  const std::string& folder = GetCadSystem().config.File.LOGDIR;
  // A setting of fewer than two characters counts as none.
  const std::filesystem::path path = platform::PathOf(folder.size() < 2 ? "LOG" : folder);
  return path.is_absolute() ? path : GetUserDataFolder() / path;
}

// Only what this program wrote: others may name their files alike.
bool IsOldLog(const std::filesystem::path& path, std::chrono::sys_days today) {
  const std::string name = path.filename();
  int year = 0, month = 0, day = 0, length = 0;
  unsigned run = 0;
  // %n is not among the four counted items; length stays 0 unless the name matches through ".LOG".
  // The widths are upper limits, so the 16 characters (1 + 8 + 1 + 2 + 4) refuse shorter numbers,
  // and the size refuses anything behind.
  if (std::sscanf(name.c_str(), "@%4d%2d%2d_%2X.LOG%n", &year, &month, &day, &run, &length) != 4 || length != 16 ||
      name.size() != 16) {
    return false;
  }
  const std::chrono::year_month_day date = DateOf(year, month, day);
  // Impossible dates are left alone. A log exactly seven days old stays, one of eight days may go.
  if (!date.ok() || today - std::chrono::sys_days(date) <= kKept) return false;
  // A shorter file leaves zero bytes here and does not match. Header must go on beginning with
  // these two texts; after a change to either, logs written earlier would no longer be recognized.
  std::string start(kRule.size() + kFirstEntry.size(), '\0');
  std::ifstream(path, std::ios::binary).read(start.data(), static_cast<std::streamsize>(start.size()));
  return start == std::string(kRule).append(kFirstEntry);
}

void DeleteOldLogs(const std::filesystem::path& folder, std::chrono::sys_days today) {
  // Collected first, because it is unspecified whether a running directory iterator notices
  // removals.
  std::vector<std::filesystem::path> old;
  std::error_code error;  // a log that cannot be deleted stops nobody
  for (std::filesystem::directory_iterator file(folder, error), end; !error && file != end; file.increment(error)) {
    // Kept apart from error, so that one unreadable entry does not end the loop.
    std::error_code unknown;
    if (file->is_regular_file(unknown) && IsOldLog(file->path(), today)) old.push_back(file->path());
  }
  for (const std::filesystem::path& path : old) std::filesystem::remove(path, error);
}

std::string Header(const std::filesystem::path& path, const std::tm& now) {
  constexpr const char* kWeekdays[] = {"日"_sj, "月"_sj, "火"_sj, "水"_sj, "木"_sj, "金"_sj, "土"_sj};
  char computer[250] = "";
  // The last byte stays zero, as a name that is cut off may come without its end.
  gethostname(computer, sizeof computer - 1);
  const passwd* const user = getpwuid(getuid());
  struct sysinfo memory {};
  sysinfo(&memory);
  std::error_code unknown;
  const double free = static_cast<double>(std::filesystem::space(path.parent_path(), unknown).available);
  // sysinfo counts in units of mem_unit bytes.
  const auto bytes = [&](unsigned long amount) { return std::to_string(amount * memory.mem_unit); };

  std::string text(kRule);
  const auto add = [&](std::string_view entry, std::string_view value) {
    text.append(entry).append(value).append("\r\n");
  };
  add(kFirstEntry, platform::NameOf(path));
  add("[ Time      ]  ",
      platform::Format("%04d年%02d月%02d日(%2s)  %02d時%02d分%02d秒"_sj, now.tm_year + 1900, now.tm_mon + 1,
                       now.tm_mday, kWeekdays[now.tm_wday], now.tm_hour, now.tm_min, now.tm_sec));
  add("[ UserName  ]  ", platform::Format("\\\\%s\\%.250s", computer, user == nullptr ? "" : user->pw_name));
  add("[ Memory    ]  物理メモリ（全体）   "_sj, bytes(memory.totalram));
  add("[ Memory    ]  物理メモリ（空き）   "_sj, bytes(memory.freeram));
  add("[ Memory    ]  ﾍﾟｰｼﾞﾝｸﾞﾌｧｲﾙ（全体） "_sj, bytes(memory.totalswap));
  add("[ Memory    ]  ﾍﾟｰｼﾞﾝｸﾞﾌｧｲﾙ（空き） "_sj, bytes(memory.freeswap));
  add("[ Processor ]  ", platform::FromQt(QSysInfo::currentCpuArchitecture()));
  add("[ os info   ]  ", platform::FromQt(QSysInfo::prettyProductName()));
  add("[ os info   ]  ", platform::FromQt(QSysInfo::kernelVersion()));
  add("[ freespace ]  ", platform::Format("%gkbyte", free / 1024));
  return text.append(kRule);
}

// Opened for each line, so that a crash loses none.
void AddLine(std::string_view text) {
  // The limit is for the text alone, without time and line end: at most 511 bytes, cut between
  // characters.
  const std::tm now = Now();
  std::ofstream(logFile, std::ios::app | std::ios::binary)
      << platform::Format("[%02d:%02d:%02d] ", now.tm_hour, now.tm_min, now.tm_sec)
      << text.substr(0, platform::WholeLength(text, kLongestLine - 1)) << "\r\n";
}

// What the drawing database notes stands in the log, too.
void ListenToDrawingDatabase() {
  static QtMessageHandler usual = nullptr;
  // A second installation would get this very handler back as the usual one, which would then call
  // itself without end.
  if (usual != nullptr) return;
  QLoggingCategory::setFilterRules(QStringLiteral("drawdb.debug=true"));
  usual = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (context.category != nullptr && std::string_view(context.category) == "drawdb") {
      // The "%s" keeps percent signs in the message from being read as a format.
      WriteSystemLog(kEverything, "%s", platform::FromQt(text).c_str());
    } else {
      usual(type, context, text);
    }
  });
}

}  // namespace

// Gives 1 when the log is switched off or was started, 0 when the file could not be written.
int OpenSystemLog() {
  logFile.clear();
  if (GetCadSystem().config.LOG == 0) return 1;
  const std::tm now = Now();
  const std::filesystem::path folder = LogFolder();
  std::error_code error;  // the writing tells
  std::filesystem::create_directories(folder, error);
  DeleteOldLogs(folder, DateOf(now.tm_year + 1900, now.tm_mon + 1, now.tm_mday));

  std::filesystem::path path;
  // Takes the first free number, 00 to 63 in hexadecimal. If all hundred exist, path keeps the
  // last one, which is then overwritten from the start.
  for (int run = 0; run < kRunsOfADay; ++run) {
    path = folder / platform::Format("@%04d%02d%02d_%02X.LOG", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, run);
    if (!std::filesystem::exists(path, error)) break;
  }
  // The flush brings a failed write to light here, before logFile is set.
  if (!(std::ofstream(path, std::ios::binary) << Header(path, now) << std::flush)) return 0;
  logFile = path;
  if (GetCadSystem().config.LOG >= kEverything) ListenToDrawingDatabase();
  return 1;
}

void WriteSystemLog(int /*level*/, const char* format, ...) {
  // The level given by the caller plays no part; the configured one decides before anything is
  // formatted.
  if (logFile.empty() || GetCadSystem().config.LOG < kEverything) return;
  std::va_list arguments;
  va_start(arguments, format);
  AddLine(platform::FormatText(format, arguments));
  va_end(arguments);
}

int WriteSystemLogText(int level, std::string_view text) {
  // CMDLOG is a limit of its own: at 2 it lets levels up to 2 through, at 0 none, whatever the
  // level. The result is 1 even when nothing was written.
  if (!logFile.empty() && GetCadSystem().config.CMDLOG > 0 && GetCadSystem().config.CMDLOG >= level) AddLine(text);
  return 1;
}
