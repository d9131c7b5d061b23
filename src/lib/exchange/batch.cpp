#include "lib/exchange/batch.h"

#include "lib/cadapi/cadapi.h"
#include "lib/drawdb/drawdb.h"
#include "platform/files.h"

std::vector<std::string> AskForMany(std::string_view title, std::string_view filter,
                                    const platform::FileExtras& extras) {
  const PX_DB* const front = KoGET_NOWDB();
  const auto file = platform::PathOf(front != nullptr ? platform::FieldText(front->info->fileName) : "");
  return platform::AskForFiles(title, filter, platform::FileWish::OpenMany, "", platform::NameOf(file.parent_path()),
                               extras);
}

void Batch::Start(int count, std::function<void(int)> work, std::function<void(bool)> end) {
  if (IsRunning()) return;
  isStopped_ = false;
  timer_.disconnect();
  QObject::connect(&timer_, &QTimer::timeout, &timer_, [this, count, work, end, next = 0]() mutable {
    if (isBusy_) return;
    if (!isStopped_ && next < count) {
      isBusy_ = true;
      work(next++);
      isBusy_ = false;
      return;
    }
    timer_.stop();
    end(isStopped_ && next < count);
  });
  timer_.start(0);
}
