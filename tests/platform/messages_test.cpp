#include "platform/messages.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

using namespace platform;

namespace {

struct Listener final : MessageTarget {
  std::intptr_t OnMessage(const Message& message) override {
    heard = message.lParam == 0 ? "" : reinterpret_cast<const char*>(message.lParam);
    return message.wParam + 1;
  }
  std::string heard;
};

}  // namespace

TEST(Messages, AreRefusedWhenTheWindowIsGone) {
  WindowId gone = 0;
  {
    Listener listener;
    gone = listener.Id();
    EXPECT_EQ(Send(gone, {1, 4}), 5);
  }
  Listener next;
  EXPECT_EQ(Send(gone, {1, 4}), 0);
  EXPECT_NE(next.Id(), gone);
}

TEST(Messages, PostedTextsOutliveTheirSender) {
  int argc = 0;
  QCoreApplication application(argc, nullptr);
  Listener listener;
  { Post(listener.Id(), {1}, std::string("longer than any small text")); }
  EXPECT_EQ(listener.heard, "");
  QCoreApplication::processEvents();
  EXPECT_EQ(listener.heard, "longer than any small text");
}
