// Windows are named by checked ids and spoken to by numbered messages. An id whose window is gone is refused, so a
// stale one can never reach freed memory.
#pragma once

#include <cstdint>
#include <string>

#include "platform/export.h"

namespace platform {

using WindowId = std::int32_t;  // 0 is no window; ids are never used twice

struct Message {
  std::uint32_t id;
  std::intptr_t wParam = 0;
  std::intptr_t lParam = 0;  // a value, or the address of the block that the message reads and writes in place
};

// Something that messages can be sent to: the main window, a panel, a drawing view.
class EXPORTED MessageTarget {
 public:
  MessageTarget();
  MessageTarget(const MessageTarget&) = delete;
  MessageTarget& operator=(const MessageTarget&) = delete;
  WindowId Id() const { return id_; }

  virtual std::intptr_t OnMessage(const Message& message) = 0;  // 0 for a message that is not served

 protected:
  virtual ~MessageTarget();

 private:
  WindowId id_;
};

EXPORTED MessageTarget* FindTarget(WindowId window);  // null when there is no such window any more

// Delivers at once and returns the answer; 0 when the window is gone.
EXPORTED std::intptr_t Send(WindowId window, const Message& message);

// Delivers when the event loop runs next; dropped when the window is gone by then.
EXPORTED void Post(WindowId window, const Message& message);
// The same with a text: it is copied, and lParam is the copy's address while the message is delivered.
EXPORTED void Post(WindowId window, const Message& message, const std::string& text);

}  // namespace platform
