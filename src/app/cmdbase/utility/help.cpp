// CadHelp: opens a help file of the program with the desktop's program for it. "/NC" in front is for older menus.
#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

#include "lib/shared/message_boxes.h"
#include "lib/shared/plugin_frame.h"
#include "platform/files.h"
#include "platform/modules.h"

namespace {

class CCadHelp final : public CCmdBase {
 public:
  void Execute() override {
    std::string name = CmdArgText();
    if (const std::size_t mark = name.find("/NC"); mark != name.npos) name.erase(mark, 3);
    const std::string path = platform::NameOf(platform::ProgramFolder() / platform::PathOf(platform::Trimmed(name)));
    const QFileInfo file(platform::ToQt(path));
    const auto fail = [&](const char* reason) { Say(path + reason, "エラー"_sj, platform::Icon::Error); };
    if (!file.isFile()) {
      fail(" ファイルがありません。正しくインストールされているか確認してください。"_sj);
    } else if (!QDesktopServices::openUrl(QUrl::fromLocalFile(file.filePath()))) {
      fail(" を開けません。ブラウザーがインストールされているか確認してください。"_sj);
    }
  }
};

const Command<CCadHelp> kCommand("CadHelp");

}  // namespace
