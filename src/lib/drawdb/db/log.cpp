#include "lib/drawdb/db/log.h"

#include <QLoggingCategory>

namespace drawdb {

Q_LOGGING_CATEGORY(category, "drawdb", QtWarningMsg)

bool IsLogging() { return category().isDebugEnabled(); }

void Log(std::string_view subject, std::string_view text) {
  qCDebug(category).noquote() << platform::ToQt(subject) << platform::ToQt(text);
}

void Log(std::string_view subject, std::string_view text, std::int64_t value) {
  qCDebug(category).noquote() << platform::ToQt(subject) << platform::ToQt(text) << value;
}

}  // namespace drawdb
