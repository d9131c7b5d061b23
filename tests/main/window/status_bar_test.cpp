#include "main/window/status_bar.h"

#include <gtest/gtest.h>

#include "../application.h"
#include "platform/fonts.h"
#include "platform/text.h"

namespace {

TEST(StatusBar, LeavesOnlyTheHintOutOfAPrompt) {
  constexpr const char* kCases[][2] = {
      {"終点を指定してください。(ESC=終了)"_sj, "終点を指定してください。"_sj},
      {"傍記を選択してください。(ESC=取消)  なければ [完了] を押してください。"_sj,
       "傍記を選択してください。  なければ [完了] を押してください。"_sj},
      {"倍率 (%"_sj, "倍率 (%"_sj},
  };
  TestApplication();
  CCadStatusBar bar(nullptr);
  for (const auto& [prompt, shown] : kCases) {
    bar.SetPrompt(prompt);
    const QList<QLabel*> panes = bar.findChildren<QLabel*>();
    EXPECT_TRUE(std::ranges::count(panes, platform::ToQt(shown), &QLabel::text) == 1)
        << platform::ToQt(shown).toStdString();
  }
}

}  // namespace

// Otherwise the drawing is drawn twice when it opens.
TEST(StatusBar, KeepsItsHeightWhenADrawingOpens) {
  TestApplication();
  const QFont before = QApplication::font();
  QApplication::setFont(platform::FontOf("ＭＳ Ｐゴシック"_sj, 14));  // as in the program
  CCadStatusBar bar(nullptr);
  bar.show();
  QCoreApplication::processEvents();
  const int height = bar.sizeHint().height();
  bar.SetElementCount(500'000);
  QCoreApplication::processEvents();
  EXPECT_EQ(bar.sizeHint().height(), height);
  QApplication::setFont(before);
}
