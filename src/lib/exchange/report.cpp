#include "lib/exchange/report.h"

#include <cerrno>

#include "platform/files.h"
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

bool WriteWhole(const std::filesystem::path& path, std::string_view bytes, Report& report) {
  platform::FileWriter writer(path);
  if (writer.Write(bytes.data(), bytes.size()) && writer.Commit()) return true;
  const auto reason = [&] {
    switch (writer.Error()) {
      case ENAMETOOLONG: return "ファイル名が長すぎます。短い名前を付けてください。"_sj;
      case ENOSPC:
      case EDQUOT:
      case EFBIG: return "ディスクの空き容量が足りません。"_sj;
      default: return "保存先に書き込めません。フォルダの有無と書き込みの許可を確認してください。"_sj;
    }
  };
  report.lines.push_back(platform::NameOf(path));
  report.lines.emplace_back(reason());
  return false;
}
