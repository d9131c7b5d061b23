// Much work, one piece after another: one in each turn of the event loop, so that windows show how far it has come and
// hear "stop" between two of them.
#pragma once

#include <QTimer>

#include <functional>

#include "platform/ui/file_dialog.h"

// Begins where the drawing in front lies.
std::vector<std::string> AskForMany(std::string_view title, std::string_view filter,
                                    const platform::FileExtras& extras = {});

class Batch {
 public:
  // `work` does the piece of that number; `end` hears whether the user has stopped it.
  void Start(int count, std::function<void(int)> work, std::function<void(bool isStopped)> end);
  void Stop() { isStopped_ = true; }
  bool IsRunning() const { return timer_.isActive(); }

 private:
  QTimer timer_;
  bool isStopped_ = false;
  bool isBusy_ = false;  // a window that it opened is waited for
};
