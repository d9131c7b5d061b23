#include "lib/cadapi/transport.h"
#include "platform/files.h"
#include "platform/modules.h"

namespace {

constexpr std::size_t kPathSize = 260;

constexpr const char* kDataFolders[] = {
    "",       "CFG",      "SETTEI\\OptionMenu", "HANYOUC", "KENTIKUC", "DENKIC", "KIKAIC",
    "SETTEI", "KENTIKUD", "KENTIKUD\\HATCH",    "DENKID",  "KIKAID",   "PRINT",  "TEMP",
};

}  // namespace

int Kolib_GetDataPath(int kind, char* output, const char* file, int withBase) {
  output[0] = '\0';
  if (kind < 0 || kind >= static_cast<int>(std::size(kDataFolders))) return -1;
  std::string path = withBase != 0 ? platform::NameOf(platform::ProgramFolder()) + '\\' : std::string();
  path += kDataFolders[kind];
  if (kind != 0) path += '\\';
  if (file != nullptr) path += file;
  return platform::CopyText(output, kPathSize, path) ? 0 : -1;
}

int Kolib_GetDataPathStrcat(int kind, char* path, const char* file) {
  char folder[kPathSize];
  const int answer = Kolib_GetDataPath(kind, folder, file, 0);
  const std::size_t length = std::strlen(path);
  if (length >= kPathSize || !platform::CopyText(path + length, kPathSize - length, folder)) return -1;
  return answer;
}
