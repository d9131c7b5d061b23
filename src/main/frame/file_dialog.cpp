/*
 * Recognises drawing files by their extension and asks the user for file names in Qt's own dialog,
 * with Japanese labels. One function serves both opening and saving, and the folder of the last
 * accepted dialog is where the next one starts.
 */
#include "main/frame/drawing_files.h"
#include "main/frame/frame.h"
#include "main/system/system.h"

bool IsDrawingName(std::string_view path) {
  // The name must be longer than the extension, so ".kcf" alone is refused, and the start of
  // substr cannot wrap below zero.
  return path.size() > kDrawingExtension.size() &&
         platform::EqualIgnoringCase(path.substr(path.size() - kDrawingExtension.size()), kDrawingExtension);
}

std::vector<std::string> AskForFiles(const char* title, const char* filter, QFileDialog::FileMode mode,
                                     std::string_view suggested) {
  // Read from the configuration on the first call only.
  static QString folder = platform::ToQt(GetCadSystem().config.File.ZUMENDIR);  // stays where the user went last
  // AnyFile accepts a name that does not exist yet, so it stands for saving.
  const bool saves = mode == QFileDialog::AnyFile;
  QFileDialog dialog(MainFrameWidget(), platform::ToQt(title), folder, platform::ToQt(filter));
  dialog.setOption(QFileDialog::DontUseNativeDialog);
  dialog.setOption(QFileDialog::DontConfirmOverwrite);  // the saving itself asks
  dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(mode);
  dialog.setDefaultSuffix(QString::fromLatin1(kDrawingExtension.substr(1)));
  dialog.setLabelText(QFileDialog::LookIn, platform::ToQt("場所:"_sj));
  dialog.setLabelText(QFileDialog::FileName, platform::ToQt("ファイル名:"_sj));
  dialog.setLabelText(QFileDialog::FileType, platform::ToQt("種類:"_sj));
  dialog.setLabelText(QFileDialog::Accept, platform::ToQt(saves ? "保存(&S)"_sj : "開く(&O)"_sj));
  dialog.setLabelText(QFileDialog::Reject, platform::ToQt("キャンセル"_sj));
  if (!suggested.empty()) dialog.selectFile(platform::ToQt(suggested));
  if (dialog.exec() != QDialog::Accepted) return {};
  // Not reached after a cancel, which leaves the folder as it was.
  folder = dialog.directory().path();
  std::vector<std::string> files;
  for (const QString& file : dialog.selectedFiles()) files.push_back(platform::FromQt(file));
  return files;
}
