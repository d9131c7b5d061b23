// Keeps the program to one running copy for each user: a later start hands over what it was asked for.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/export.h"
#include "platform/files.h"

class QLocalServer;

namespace platform {

class EXPORTED SingleInstance {
 public:
  explicit SingleInstance(std::string_view name);
  ~SingleInstance();

  bool IsFirst() const { return lock_.IsHeld(); }  // until this object goes
  bool HandOver(std::string_view text) const;      // false when the first copy does not answer
  // In the first copy: called with the text of each later start, from the event loop.
  void Listen(std::function<void(const std::string& text)> take);

 private:
  std::filesystem::path folder_;
  FileLock lock_;
  std::unique_ptr<QLocalServer> server_;
};

}  // namespace platform
