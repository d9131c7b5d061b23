// Copies of unsaved drawings, so that a crash costs minutes. Each run of the program keeps its copies in a folder of
// its own and locks it: a folder that nobody holds was left by a run that died.
#pragma once

#include <chrono>
#include <filesystem>
#include <string>

#include "platform/files.h"

class CCadwinView;

class CCadFileBackup {
 public:
  void OfferRestore();          // what dead runs left, once the main window stands; from then on drawings are copied
  void StampTime();             // the user is at work: a timed backup waits
  void OnCommandDone();         // for counted ones
  int BackupOpenDrawings();     // how many failed
  void Forget(int documentId);  // it is saved or given up
  void DeleteAll();             // at the end of the run

 private:
  void OnTimer();
  bool HoldFolder();
  bool Copy(const CCadwinView* view);

  std::filesystem::path folder_;
  platform::FileLock lock_;
  std::chrono::steady_clock::time_point lastTime_;
  int commandCount_ = 0;
};

CCadFileBackup& GetFileBackup();  // of this run
