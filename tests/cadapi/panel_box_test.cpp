/*
 * Checks the panel class and the plain calls beside it by the messages that reach the fake window:
 * where parts are placed, which panels may be worked or deleted, and how the panel type is read
 * from the settings.
 */
#include "fake_main_window.h"

namespace {

struct PanelBox : testing::Test {
  // The panel type is shared by all panels and outlasts a test, so it is put back to 0.
  ~PanelBox() override { Kolib_SetCmdPanelType(0); }

  FakeMainWindow window;
  KO_PBOX_PARTS_BLOCK part{};
};

}  // namespace

TEST_F(PanelBox, PartsStandOnItsGrid) {
  window.Keep(KOMSG_MK_PBOX_PBTN, part);
  struct Case {
    int panelType;
    double x, y, w, h;
    std::array<int, 4> pixels;
  };
  // A column is 12 pixels wide and starts at 2; a row starts at 20 and is 26 high, or 20 with type
  // 1. So column 8, row 2 stands at 2 + 96 = 98 and 20 + 52 = 72, and row 1.5 of type 1 at 20 + 30
  // = 50.
  for (const Case& c : {Case{0, 8, 2, 8, 1, {98, 72, 96, 26}},
                        {0, 0, 0, 8, 1, {2, 20, 96, 26}},
                        {1, 0, 0, 8, 1, {2, 20, 96, 20}},
                        {0, 17, 1.5, 8, 1, {206, 59, 96, 26}},
                        {1, 0, 1.5, 8, 1, {2, 50, 96, 20}},
                        {0, -1, 0, 8, 1, {-10, 20, 96, 26}}}) {
    SCOPED_TRACE(testing::Message() << c.panelType << ": " << c.x << ' ' << c.y);
    Kolib_SetCmdPanelType(c.panelType);
    NxApi_AppPanel panel(1);
    EXPECT_EQ(panel.CreatePBTN(4, "OK", c.x, c.y, c.w, c.h), 1);
    const auto pixels = [this] { return std::array{part.x, part.y, part.width, part.height}; };
    EXPECT_EQ(pixels(), c.pixels);
    // The plain call takes whole rows only, so half rows can't be compared with it.
    if (c.y != std::floor(c.y)) continue;
    KoMK_PBOX_PBTN(1, 4, "OK", static_cast<int>(c.x), static_cast<int>(c.y), 8, 1);
    EXPECT_EQ(pixels(), c.pixels);
  }
}

TEST_F(PanelBox, NoneIsEverWorkedOrDeletedAfterAFailedCreation) {
  {
    NxApi_AppPanel none;
    NxApi_AppPanel failed;
    EXPECT_EQ(failed.CreatePBOX("線分"_sj), 0);
    // Forgets the attempt to create the panel, so that whatever is heard from here on is a
    // mistake. The block also ends both panels before the check, which covers their destructors.
    window.heard.clear();
    std::int32_t value = 0;
    failed.GetRBTN(1, &value);
    failed.SetEDIT(1, "text");
    failed.OnPARTS(1);
    KoINIT_PBOX(0, 200, 70);
    KoDEL_PBOX(0);
  }
  EXPECT_THAT(window.heard, testing::IsEmpty());
}

TEST_F(PanelBox, IsDeletedOnce) {
  window.answers[KOMSG_MAKE_PBOX] = [](auto, auto) { return 2; };
  // Agrees only to box 2, the one handed out above. The second deletion must give 0 without a
  // message, and so must the end of the panel.
  window.answers[KOMSG_DEL_PBOX] = [](auto, auto box) { return box == 2; };
  {
    NxApi_AppPanel panel;
    EXPECT_EQ(panel.CreatePBOX("線分"_sj), 2);
    EXPECT_EQ(panel.DeletePBOX(), 1);
    EXPECT_EQ(panel.DeletePBOX(), 0);
  }
  EXPECT_THAT(window.heard, testing::Contains(KOMSG_DEL_PBOX).Times(1));
}

TEST_F(PanelBox, TypeComesFromTheSettings) {
  const char* setting = nullptr;
  window.answers[KOMSG_GET_PROFILE_STRING] = [&](auto, auto lParam) {
    const auto& block = *reinterpret_cast<KO_PROFILE_BLOCK*>(lParam);
    return setting != nullptr && platform::CopyText(block.output, static_cast<std::size_t>(block.size), setting);
  };
  // Without a setting the type is 1, whereas a setting that isn't a number gives 0.
  EXPECT_EQ(NxApi_AppPanel::GetAppPanelType(), 1);
  setting = "2";
  EXPECT_EQ(NxApi_AppPanel::GetAppPanelType(), 2);
  setting = "abc";
  EXPECT_EQ(NxApi_AppPanel::GetAppPanelType(), 0);
}
