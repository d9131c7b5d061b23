/*
 * Checks that the command classes pass their calls on to the main window and hand its answers
 * back, with a fake window in its place.
 */
#include "lib/cadapi/classes.h"

#include "fake_main_window.h"

// What a plug-in from outside looks like: it knows the classes only.
TEST(CommandClasses, SayWhatTheFunctionsSay) {
  FakeMainWindow window;
  std::string shown;
  window.answers[KOMSG_DSP_MSG] = [&](auto, auto text) {
    shown = reinterpret_cast<const char*>(text);
    return 1;
  };
  window.answers[KOMSG_MARK_GETNUM] = [](auto, auto) { return 3; };

  NCA_Cmd command;
  EXPECT_EQ(command.DispMegBar("線分"_sj), 1);
  EXPECT_EQ(shown, "線分"_sj);
  EXPECT_EQ(command.SetLayoutView(2), 0);

  const NCA_CmdDb drawing, copy = drawing;
  // The address of the window serves merely as a pointer that isn't null; the 3 comes from the
  // answer set above.
  EXPECT_EQ(copy.CountMarkIndex(reinterpret_cast<PX_MARK*>(&window)), 3);
  EXPECT_EQ(copy.GetFgrpHead(nullptr), nullptr);

  EXPECT_EQ(NCA_CmdDlg().GetLanguage(), 1041);
  EXPECT_EQ(NCA_CmdDlg().GetLangID(), 17);
}
