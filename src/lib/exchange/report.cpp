#include "lib/exchange/report.h"

#include "platform/text.h"

void Report::Add(int id, const char* kind, const std::string& what) {
  lines.push_back(platform::Format("フィーチャーID = %d( %s )  %s"_sj, id, kind, what.c_str()));
}

bool Report::Count(const char* phase, const char* feature) {
  constexpr int kOften = 100;
  if (count_++ % kOften != 0) return true;
  if (advance) advance(platform::Format("%s(%5d) [%s]", phase, count_, feature));
  return !isStopped || !isStopped();
}
