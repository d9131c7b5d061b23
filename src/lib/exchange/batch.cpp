#include "lib/exchange/batch.h"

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
