// JWW一括保存: drawings as JWW files beside them; what is there already stays.
#include <QPlainTextEdit>

#include "app/jwwio/save_jww.h"
#include "lib/exchange/batch.h"
#include "lib/exchange/windows.h"
#include "lib/shared/plugin_frame.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

namespace {

using namespace rows;
using platform::Format;

bool IsOwn(std::string_view path) {
  return path.size() > 4 && platform::EqualIgnoringCase(path.substr(path.size() - 4), ".kcf");
}

// "a.jww", "a01.jww", "a02.jww" …
std::string FreeName(const std::string& source) {
  const std::string stem = source.substr(0, source.size() - 4);
  std::string name = stem + ".jww";
  std::error_code error;
  for (int i = 1; std::filesystem::exists(platform::PathOf(name), error); ++i)
    name = Format("%s%02d.jww", stem.c_str(), i);
  return name;
}

class ManyFiles {
 public:
  explicit ManyFiles(std::vector<std::string> sources) : sources_(std::move(sources)) {
    std::erase_if(sources_, [](const std::string& path) { return !IsOwn(path); });
    log_.setReadOnly(true);
    log_.setMinimumSize(560, 320);
  }

  bool Run() {  // true: the user wants other files
    const auto isIdle = [this] { return !batch_.IsRunning() && !isDone_; };
    Dialog window("JWW一括書き込み"_sj,
                  {Own(1009, log_),
                   Beside({Visible(isIdle, Enabled([this] { return !sources_.empty(); }, Button(1000, "実行"_sj))),
                           Visible([this] { return batch_.IsRunning(); }, Button(1001, "中止"_sj)),
                           Visible(isIdle, Button(1002, "戻る"_sj)), Visible(isIdle, Button(1003, "設定"_sj)),
                           Visible([this] { return isDone_; }, Button(2, "終了"_sj))})});
    window.On(1000, [&] { Start(window); });
    window.On(1001, [this] {
      const auto answer =
          platform::Ask(0, "作業を中止します"_sj, "確認"_sj, platform::Icon::Question, platform::Buttons::YesNo);
      if (answer == platform::Answer::Yes) batch_.Stop();
    });
    window.On(1002, [&] { window.End(1002); });
    window.On(1003, [] { EditJwwSettings(); });
    Log("次のファイルを JWW ファイルに変換します。"_sj);
    for (const std::string& source : sources_) Log(source);
    Log("開始するには、[実行] ボタンをクリックしてください。"_sj);
    int result = window.Run();
    while (batch_.IsRunning()) {  // closing only stops it
      batch_.Stop();
      result = window.Run();
    }
    return result == 1002;
  }

 private:
  void Log(const std::string& line) { log_.appendPlainText(platform::ToQt(line)); }

  void Start(Dialog& window) {
    log_.clear();
    settings_ = ReadSaveSettings(kSaveSettings);
    window.window()->setProperty("isWorking", true);
    batch_.Start(
        static_cast<int>(sources_.size()), [this](int i) { Convert(sources_[static_cast<std::size_t>(i)]); },
        [this, &window](bool isStopped) {
          if (isStopped) Log("作業を中止しました。"_sj);
          Conclude();
          isDone_ = true;
          window.window()->setProperty("isWorking", false);
          window.Refresh();
        });
    window.Refresh();
  }

  void Convert(const std::string& source) {
    PX_DB drawing;
    PXioCreateDB(&drawing);
    const std::shared_ptr<void> atEnd(nullptr, [&](void*) { PXioDeleteDB(&drawing); });
    Report report;
    std::int32_t status = 0;
    const std::string target = FreeName(source);
    const bool isRead = PXioLoadFileOfVTX(source.c_str(), &drawing, &status) == 1;
    if (!isRead) report.lines.push_back(Format("%s ファイルが読み込めません。"_sj, source.c_str()));
    if (isRead && SaveJww(target, drawing, settings_, false, report)) {
      ++made_;
      Log(target);
      for (const std::string& difference : report.looksOtherwise) Log("  " + difference);
    } else {
      failed_.push_back(source);
    }
    reasons_.insert(reasons_.end(), report.lines.begin(), report.lines.end());
  }

  void Conclude() {
    Log(made_ == 0 ? "作成したファイルはありません。"_sj : Format("以上、%d ファイルを作成しました。"_sj, made_));
    const auto list = [this](const char* title, const std::vector<std::string>& lines) {
      if (lines.empty()) return;
      Log(std::string("\n") + title);
      for (const std::string& line : lines) Log(line);
    };
    list("■次のファイルは変換できませんでした。"_sj, failed_);
    list("■エラー説明"_sj, reasons_);
  }

  std::vector<std::string> sources_, failed_, reasons_;
  SxfSaveSettings settings_;
  QPlainTextEdit log_;
  Batch batch_;
  int made_ = 0;
  bool isDone_ = false;
};

class CMultiSaveJww final : public CCmdBase {
 public:
  void Execute() override {
    const platform::FileExtras extras{.buttons = {{"設定"_sj, [](const std::vector<std::string>&) {
                                                     EditJwwSettings();
                                                     return std::vector<std::string>();
                                                   }}}};
    do {
      sources_ = platform::AskForFiles("変換するファイルを選択してください"_sj, "kcfファイル (*.kcf)"_sj,
                                       platform::FileWish::OpenMany, "", "", extras);
    } while (!sources_.empty() && ManyFiles(sources_).Run());
    KoUNLOCK_DB();
  }

 private:
  std::vector<std::string> sources_;
};

const Command<CMultiSaveJww> kCommand("JWW一括保存"_sj);

}  // namespace
