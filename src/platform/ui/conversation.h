// Programs of one user talk to each other in short texts. A service has a name and a topic; each text is taken or
// refused.
#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/export.h"
#include "platform/files.h"

class QLocalServer;
class QLocalSocket;

namespace platform {

// Where it is reached: below the folder that nobody else may enter. Empty for a name that would lead out of it.
EXPORTED QString SocketOf(std::string_view service);

// Answers from the event loop while it lives. Where another program has the name, this one waits until that has ended.
class EXPORTED Service {
 public:
  Service(std::string_view name, std::string topic, std::function<bool(const std::string& text)> take);
  ~Service();

 private:
  void Begin();
  void Talk(QLocalSocket* socket) const;

  QString socket_;
  std::string topic_;
  std::function<bool(const std::string& text)> take_;
  FileLock lock_;  // whose it is has the name
  std::unique_ptr<QLocalServer> server_;
};

class EXPORTED Conversation {
 public:
  Conversation(std::string_view service, std::string_view topic);
  ~Conversation();

  bool IsOpen() const { return isOpen_; }
  bool Say(std::string_view text);  // false when it is refused, or not answered within ten seconds

 private:
  std::unique_ptr<QLocalSocket> socket_;
  bool isOpen_ = false;
};

}  // namespace platform
