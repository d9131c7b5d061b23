// Work of a command that may take a while. The pointer tells so, and ESC stops it.
#pragma once

#include <chrono>

class LongWork {
 public:
  LongWork();
  ~LongWork();
  LongWork(const LongWork&) = delete;
  LongWork& operator=(const LongWork&) = delete;

  // To be asked often. Now and then the program repaints meanwhile; whatever else the user does is dropped.
  bool IsStopped();

 private:
  std::chrono::steady_clock::time_point lastLook_ = std::chrono::steady_clock::now();
  bool isStopped_ = false;
};
