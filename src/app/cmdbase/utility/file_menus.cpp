// 新規, 保存: small windows that lead to the file commands of the program. "opensettei.ini" may word them anew.
#include "lib/shared/plugin_frame.h"
#include "lib/shared/settings_file.h"
#include "lib/widgets/widgets.h"

namespace {

using namespace rows;

// The place in the list makes the key: the first text is looked up as MSG1, the fifth as MSG5. A
// text put in between would shift the keys after it, along with the indexes used by the callers.
std::vector<std::string> Wording(const char* section, std::initializer_list<const char*> texts) {
  std::vector<std::string> worded;
  for (const char* const text : texts) {
    const std::string key = "MSG" + std::to_string(worded.size() + 1);
    worded.push_back(SettingsFile("SETTEI/opensettei.ini").Get(section, key.c_str(), text));
  }
  return worded;
}

// Asks how to save and starts the matching command only after the window has ended.
class CFileSaveSelector final : public CCmdBase {
 public:
  void Execute() override {
    enum { kSave = 1, kCancel, kSaveAs = 1400 };
    const std::vector<std::string> texts = Wording("MSG_SAVE", {"上書き保存"_sj, "名前を変更して保存"_sj, "ｷｬﾝｾﾙ"_sj,
                                                                "保存方法を選択してください"_sj, "保存方法の選択"_sj});
    // The id 1400 becomes the result of Run through its own handler, while the buttons numbered 1
    // and 2 need none.
    Dialog window(texts[4], {Note(texts[3]), Button(kSave, texts[0]),
                             Button(kSaveAs, texts[1], [&] { window.End(kSaveAs); }), Button(kCancel, texts[2])});
    const int chosen = window.Run();
    if (chosen == kSave) StartCommand(4012);
    if (chosen == kSaveAs) StartCommand(4002);
    // The wording decides here: if the settings file gives the cancel button exactly this text, it
    // starts a command instead of merely closing the window.
    if (chosen == kCancel && texts[2] == "保存して閉じる"_sj) StartCommand(4005);
  }
};

const Command<CFileSaveSelector> kSave("保存"_sj);

// Offers a new drawing or an existing one, and lets the user say whether the window is to appear
// next time.
class CStartupMenu final : public CCmdBase {
 public:
  void Execute() override {
    enum { kCancel = 2, kShowsAgain = 1003, kNew = 1400, kOpen = 1402 };
    const std::vector<std::string> texts =
        Wording("MSG", {"新規"_sj, "開く"_sj, "ｷｬﾝｾﾙ"_sj, "図面を作成します"_sj, "図面を呼び出します"_sj, " ",
                        "次回もこの画面を開く"_sj, "図面作成 = 下記枠をマウス選択します。"_sj});
    char stored[257] = "";
    KoGetSysIni("SYSTEM", "STARTOPENDLG", stored);
    // An entry that is empty or not a number gives 0, which leaves the box unchecked.
    int showsAgain = std::atoi(stored);
    Dialog window(texts[7],
                  {Beside({Button(kNew, texts[0], [&] { window.End(kNew); }), Note(texts[3])}),
                   Beside({Button(kOpen, texts[1], [&] { window.End(kOpen); }), Note(texts[4])}),
                   Beside({Button(kCancel, texts[2]), Note(texts[5])}), Check(kShowsAgain, texts[6], showsAgain)});
    // Stored as soon as the box is clicked, so the choice holds whichever button ends the window.
    // The handler refers to the local showsAgain, which lives until Run has returned.
    window.On(kShowsAgain, [&] { KoSetSysIni("SYSTEM", "STARTOPENDLG", std::to_string(showsAgain).c_str()); });
    const int chosen = window.Run();
    if (chosen == kNew) StartCommand(4000);
    if (chosen == kOpen) StartCommand(4001);
    // Cancelling has an effect only with the argument "0"; otherwise the window just closes.
    if (chosen == kCancel && CmdArgText() == "0") StartCommand(4006);  // the program has only just started
  }
};

const Command<CStartupMenu> kNew("新規"_sj);

}  // namespace
