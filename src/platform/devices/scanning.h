// The scanners that the desktop knows. All texts are code page 932.
#pragma once

#include <QImage>

#include <functional>
#include <string>
#include <vector>

#include "platform/export.h"
#include "platform/text.h"

namespace platform {

inline constexpr const char* kBlackAndWhite = "白黒"_sj;  // among the choices for colours

struct ScanOption {  // what a user sets before he scans
  std::string name;  // "resolution"
  std::string caption;
  std::vector<std::string> choices;  // none: any number within the limits
  double least = 0;
  double most = 0;
  int choice = 0;
  double number = 0;
  bool counts = false;  // that may depend on others
};

struct ScanResult {
  QImage picture;  // black and white ones are QImage::Format_Mono, with black as 1
  bool isStopped = false;
  std::string reason;  // why there is none, where that is known
};

// While it lives, scanners can be used.
class EXPORTED ScannerList {
 public:
  ScannerList();  // looks for them, which may take seconds
  ~ScannerList();
  ScannerList(const ScannerList&) = delete;
  ScannerList& operator=(const ScannerList&) = delete;

  std::vector<std::string> names;     // "test:0"
  std::vector<std::string> captions;  // as people call them
};

class EXPORTED Scanner {
 public:
  explicit Scanner(const std::string& name);
  ~Scanner();
  Scanner(const Scanner&) = delete;
  Scanner& operator=(const Scanner&) = delete;

  bool IsReady() const { return handle_ != nullptr; }
  const std::string& Reason() const { return reason_; }  // why it is not

  std::vector<ScanOption> options;
  void Apply();  // what was changed in them; the scanner may round it, and change others

  ScanResult Scan(const std::function<bool(int percent)>& goesOn);

 private:
  void* handle_ = nullptr;
  std::string reason_;
};

}  // namespace platform
