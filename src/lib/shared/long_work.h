// Work of a command that may take a while. The pointer tells so, the message line how far it is, and ESC stops it. One
// that changes the drawing gives it to its Change: ESC then takes back all that was done.
#pragma once

#include <chrono>
#include <string>

class LongWork {
 public:
  LongWork();  // the command itself has said what it does
  explicit LongWork(std::string doing);
  virtual ~LongWork();
  LongWork(const LongWork&) = delete;
  LongWork& operator=(const LongWork&) = delete;

  // To be asked often. Now and then the program repaints meanwhile; whatever else the user does is dropped.
  virtual bool IsStopped();
  void Reached(double share) { share_ = share; }  // up to 1
  void TakesBack() { takesBack_ = true; }         // once it is stopped, what it did is undone

 private:
  void Look();

  const std::string doing_;
  double share_ = 0;
  std::chrono::steady_clock::time_point lastLook_ = std::chrono::steady_clock::now();
  bool isStopped_ = false;
  bool takesBack_ = false;
};
