#include <cstdarg>
#include <ctime>
#include <fstream>

#include "main/system/system.h"

namespace {

// Each run writes a file of its own: "@", the date, and the run's number on that day.
std::filesystem::path MakeLogPath(const std::tm& now) {
  const std::filesystem::path folder = GetUserDataFolder() / "LOG";
  std::error_code ignored;  // a log that cannot be written stops nobody
  std::filesystem::create_directories(folder, ignored);
  std::filesystem::path path;
  for (int run = 0; run < 100; ++run) {
    path = folder / platform::Format("@%04d%02d%02d_%02X.LOG", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, run);
    if (!std::filesystem::exists(path, ignored)) break;
  }
  return path;
}

}  // namespace

void WriteSystemLog(int /*level*/, const char* format, ...) {
  if (GetCadSystem().config.LOG <= 2) return;

  char text[512];
  std::va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(text, sizeof text, format, arguments);
  va_end(arguments);

  const std::time_t time = std::time(nullptr);
  std::tm now{};
  localtime_r(&time, &now);
  static const std::filesystem::path path = MakeLogPath(now);
  // Opened for each line, so that a crash loses none.
  std::ofstream(path, std::ios::app | std::ios::binary)
      << platform::Format("[%02d:%02d:%02d] ", now.tm_hour, now.tm_min, now.tm_sec) << text << "\r\n";
}
