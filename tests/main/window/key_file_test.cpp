#include "main/window/key_file.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

#include <fstream>

namespace {

TEST(KeyFile, GivesEachKeyItsCommand) {
  const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "keys.key";
  std::ofstream(file) << R"(; comment
[SystemKey]
BEGIN
VK_F5, 1, VIRTKEY
S, 2, VIRTKEY, CONTROL
END
[CustomKey]
BEGIN
VK_F5, 3, VIRTKEY ; instead of the system's, CONTROL
VK_F6, 4, VIRTKEY, NUM
VK_NOTHING, 5, VIRTKEY
VK_F7
VK_F8, 6
END
)";
  CMainAccelerator keys;
  ASSERT_EQ(keys.Load(file), 0);
  EXPECT_EQ(keys.Load(file), 1);

  struct Case {
    int key;
    Qt::KeyboardModifiers modifiers;
    int command;
    int whileTyping;
  };
  for (const Case& c : {Case{Qt::Key_F5, Qt::NoModifier, 3, 0}, Case{Qt::Key_F5, Qt::ControlModifier, 0, 0},
                        Case{Qt::Key_S, Qt::ControlModifier, 2, 0}, Case{Qt::Key_S, Qt::NoModifier, 0, 0},
                        Case{Qt::Key_F6, Qt::NoModifier, 0, 4}, Case{Qt::Key_F7, Qt::NoModifier, 0, 0},
                        Case{Qt::Key_F8, Qt::NoModifier, 6, 0}, Case{Qt::Key_7, Qt::NoModifier, 0, 0}}) {
    const QKeyEvent event(QEvent::KeyPress, c.key, c.modifiers, QKeySequence(c.key).toString());
    EXPECT_EQ(keys.CommandOf(event), c.command) << c.key;
    EXPECT_EQ(keys.TypedInputCommandOf(event), c.whileTyping) << c.key;
  }
}

TEST(KeyFile, WithoutKeysOfItsOwnGivesNone) { EXPECT_EQ(CMainAccelerator().Load("missing.key"), -1); }

}  // namespace
