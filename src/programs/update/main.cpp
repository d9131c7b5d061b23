// Brings an installed program up to date from a folder with "info.txt", archives and files: "update [FOLDER]".
#include <QApplication>

#include "file_types.h"
#include "installer.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/modules.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

namespace {

using namespace rows;
namespace fs = std::filesystem;

constexpr int kBack = 1008;

// Leads through greeting, choice of folder and confirmation to the update. The pages share
// folder_, so a choice is kept when the user goes back, and only Updates turns it into a path.
class Wizard {
 public:
  Wizard(UpdateDescription update, fs::path source) : update_(std::move(update)), source_(std::move(source)) {
    const fs::path own = platform::ProgramFolder();
    // Started from beside the program, it offers that folder; otherwise the one the description
    // names.
    folder_ = fs::exists(own / "NorvoCad") ? platform::NameOf(own) : update_.folder;
  }

  void Run() {  // page by page, back and forth
    while (Greets()) {
      // The first value only lets the loop begin. kBack leaves it for the greeting, 2 ends the
      // wizard, and 1 goes on to ShowsTarget. If that is declined, or Updates gives false, pressed
      // is still 1 and the folder is asked for again.
      for (int pressed = 1; pressed != kBack;) {
        pressed = AsksForFolder();
        if (pressed == 2) return;
        if (pressed == 1 && ShowsTarget() && Updates()) return;
      }
    }
  }

 private:
  bool Greets() {
    Dialog window("マスタ調整機能付"_sj,
                  {Note("ｲﾝｽﾄｰﾙを開始します。\n下記の注意項目を確認して下さい。"_sj), Note(update_.greeting),
                   Note(update_.startNotes[1]), Note(update_.startNotes[0]), OkCancel("開始"_sj, "取消"_sj)});
    return window.Run() == 1;
  }

  int AsksForFolder() {
    std::string editions;
    for (const std::string& edition : update_.editions) {
      if (!edition.empty() && edition != "NULL") editions += edition + '\n';
    }
    Dialog window("アップデート"_sj, {Note(editions), Note(update_.folderNotes[0]), Note(update_.folderNotes[1]),
                                      Beside({Text(1005, "", folder_, 1024), Button(1003, "参照..."_sj)}),
                                      Beside({Button(kBack, "戻る"_sj), Button(1, "次へ"_sj)})});
    window.On(1003, [&] {
      const auto chosen = platform::AskForFiles("アップデート"_sj, "", platform::FileWish::Folder, "", folder_);
      if (!chosen.empty()) folder_ = chosen[0];
      window.Refresh();
    });
    window.On(kBack, [&] { window.End(kBack); });
    return window.Run();
  }

  bool ShowsTarget() {
    Dialog window("アップデート"_sj, {Note(update_.targetNote), Note(std::string("更新先："_sj) + folder_),
                                      OkCancel("更新"_sj, "戻る"_sj)});
    return window.Run() == 1;
  }

  bool Updates() {  // false: another folder may do
    const fs::path program = platform::PathOf(folder_);
    try {
      // Checked before anything is built; a folder that does not suit throws, and the user is led
      // back to choose another.
      CheckProgram(program, update_);
      const int edition = EditionOf(program, update_);
      Install(update_, source_, program, [](int disk) {
        const std::string wish = platform::Format("%d 枚目のｱｯﾌﾟﾃﾞｲﾄFDをｾｯﾄしてください。"_sj, disk);
        return platform::Ask(0, wish, "確認"_sj, platform::Icon::None, platform::Buttons::OkCancel) ==
               platform::Answer::Ok;
      });
      // Reached only when no START archive was needed, as ArchiveName would have thrown. The
      // update is done, and just the edition stays unknown.
      if (edition < 0) platform::Ask(0, "ｼｽﾃﾑ名称が取得できませんでした。"_sj, "更新エラー"_sj);
      // Registered after the exchange, so that a failed update changes nothing on the desktop.
      // Editions 1 to 3 share one description, 7 gives "7", and an unknown one gives an empty
      // text.
      RegisterFileTypes(program, edition < 0 ? "" : edition <= 3 ? "brioCAD" : std::to_string(edition));
    } catch (const UpdateFailed& failure) {
      platform::Ask(0, failure.what(), failure.caption, platform::Icon::Error);
      // True ends the wizard although nothing was installed, as after a cancelled disk; only a
      // wrong folder leads back to the choice.
      return !failure.wantsOtherFolder;
    }
    platform::Ask(0, "システムは正常に更新されました。"_sj, "確認"_sj);
    return true;
  }

  UpdateDescription update_;
  fs::path source_;
  std::string folder_;
};

}  // namespace

int main(int count, char** arguments) {
  const QApplication application(count, arguments);
  fs::path source = count > 1 ? fs::path(arguments[1]) : platform::ProgramFolder();
  // Asks for a folder only when none was given and "info.txt" is not beside this program; a folder
  // given as argument is taken as it is.
  if (count < 2 && !fs::exists(platform::PathBelow(source, "info.txt"))) {
    const auto chosen = platform::AskForFiles("アップデート"_sj, "", platform::FileWish::Folder);
    if (chosen.empty()) return 0;
    source = platform::PathOf(chosen[0]);
  }
  std::optional<UpdateDescription> update = ReadUpdateDescription(platform::PathBelow(source, "info.txt"));
  if (!update) {
    const std::string path = platform::NameOf(source / "info.txt");
    platform::Ask(0, path + "\nファイルが読み込めません。"_sj, "アップデート"_sj, platform::Icon::Error);
    return 1;
  }
  Wizard(*std::move(update), source).Run();
  return 0;
}
