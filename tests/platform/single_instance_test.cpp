#include "platform/ui/single_instance.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

#include <thread>

TEST(SingleInstance, TakesTheCommandLineOfALaterStart) {
  int count = 1;
  char name[] = "platform-tests";
  char* arguments[] = {name, nullptr};
  const QCoreApplication application(count, arguments);
  const std::string program = "single-instance-test-" + std::to_string(getpid());

  auto first = std::make_unique<platform::SingleInstance>(program);
  ASSERT_TRUE(first->IsFirst());
  std::string taken;
  first->Listen([&](const std::string& text) { taken = text; });

  bool handedOver = false;
  std::thread later([&] {
    const platform::SingleInstance second(program);
    handedOver = !second.IsFirst() && second.HandOver("\"a plan.kcf\" /A");
    QMetaObject::invokeMethod(QCoreApplication::instance(), &QCoreApplication::quit);
  });
  QCoreApplication::exec();
  later.join();
  EXPECT_TRUE(handedOver);
  EXPECT_EQ(taken, "\"a plan.kcf\" /A");

  first.reset();
  EXPECT_TRUE(platform::SingleInstance(program).IsFirst());
}
