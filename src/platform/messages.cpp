#include "platform/messages.h"

#include <QCoreApplication>
#include <QEvent>

#include <optional>
#include <unordered_map>

namespace platform {

namespace {

std::unordered_map<WindowId, MessageTarget*>& Targets() {
  static std::unordered_map<WindowId, MessageTarget*> targets;
  return targets;
}

class PostedMessage final : public QEvent {
 public:
  PostedMessage(WindowId window, const Message& message, std::optional<std::string> text)
      : QEvent(User), window_(window), message_(message), text_(std::move(text)) {}

  void Deliver() {
    if (text_) message_.lParam = reinterpret_cast<std::intptr_t>(text_->c_str());
    Send(window_, message_);
  }

 private:
  WindowId window_;
  Message message_;
  std::optional<std::string> text_;
};

class PostOffice final : public QObject {
 protected:
  void customEvent(QEvent* event) override { static_cast<PostedMessage*>(event)->Deliver(); }
};

void Enqueue(WindowId window, const Message& message, std::optional<std::string> text) {
  static PostOffice* const office = new PostOffice;  // outlives every window
  QCoreApplication::postEvent(office, new PostedMessage(window, message, std::move(text)));
}

}  // namespace

MessageTarget::MessageTarget() {
  static WindowId last = 0;
  id_ = ++last;
  Targets().emplace(id_, this);
}

MessageTarget::~MessageTarget() { Targets().erase(id_); }

MessageTarget* FindTarget(WindowId window) {
  const auto found = Targets().find(window);
  return found == Targets().end() ? nullptr : found->second;
}

std::intptr_t Send(WindowId window, const Message& message) {
  MessageTarget* const target = FindTarget(window);
  return target == nullptr ? 0 : target->OnMessage(message);
}

void Post(WindowId window, const Message& message) { Enqueue(window, message, std::nullopt); }

void Post(WindowId window, const Message& message, const std::string& text) { Enqueue(window, message, text); }

}  // namespace platform
