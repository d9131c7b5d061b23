#include "platform/text_file.h"

#include <QStringDecoder>

#include "platform/files.h"
#include "platform/text.h"

namespace platform {

std::optional<std::string> ReadTextFile(const std::filesystem::path& path) {
  std::optional<std::string> bytes = ReadFile(path);
  if (!bytes) return std::nullopt;
  QStringDecoder utf8(QStringDecoder::Utf8);
  const QString decoded = utf8(*bytes);
  return utf8.hasError() ? bytes : FromQt(decoded);
}

}  // namespace platform
