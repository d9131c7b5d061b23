#include "platform/ui/file_dialog.h"

#include <QApplication>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QHeaderView>
#include <QRegularExpression>
#include <QTreeView>

#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace platform {

namespace {

// Qt names the kinds of files in English only.
class FileKinds final : public QFileIconProvider {
 public:
  QString type(const QFileInfo& file) const override {
    return file.isDir() ? ToQt("フォルダ"_sj) : file.suffix().toUpper() + ToQt(" ファイル"_sj);
  }
};

// Stays open until the names can be used.
class FileDialog final : public QFileDialog {
 public:
  using QFileDialog::QFileDialog;

 private:
  void accept() override {
    if (IsUsable(selectedFiles().join(QString())) && MayReplace()) QFileDialog::accept();
  }

  bool MayReplace() const {
    const QString file = selectedFiles().value(0);
    if (acceptMode() != QFileDialog::AcceptSave || !QFileInfo(file).isFile()) return true;
    return Ask(0, FromQt(file) + "は既に存在します。\n上書きしますか？"_sj, FromQt(windowTitle()), Icon::Question,
               Buttons::YesNo) == Answer::Yes;
  }
};

// Each column is as wide as what stands in it, dates too; the names take the rest.
void SizeColumns(QFileDialog& dialog) {
  auto* const list = dialog.findChild<QTreeView*>(QStringLiteral("treeView"));
  if (list == nullptr) return;
  list->header()->setStretchLastSection(false);
  list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
  list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

}  // namespace

std::vector<std::string> AskForFiles(std::string_view title, std::string_view filter, FileWish wish,
                                     std::string_view suggested, std::string_view folder) {
  static QString lastFolder;
  if (lastFolder.isEmpty()) lastFolder = ToQt(folder);
  const bool saves = wish == FileWish::Save;
  FileDialog dialog(QApplication::activeWindow(), ToQt(title), lastFolder, ToQt(filter));
  dialog.setOption(QFileDialog::DontUseNativeDialog);
  dialog.setOption(QFileDialog::DontConfirmOverwrite);
  dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(saves                      ? QFileDialog::AnyFile
                     : wish == FileWish::Folder ? QFileDialog::Directory
                     : wish == FileWish::Open   ? QFileDialog::ExistingFile
                                                : QFileDialog::ExistingFiles);
  dialog.setOption(QFileDialog::ShowDirsOnly, wish == FileWish::Folder);
  static const QRegularExpression extension(QStringLiteral("\\*\\.(\\w+)"));
  dialog.setDefaultSuffix(extension.match(ToQt(filter)).captured(1));
  dialog.setLabelText(QFileDialog::LookIn, ToQt("場所:"_sj));
  dialog.setLabelText(QFileDialog::FileName, ToQt("ファイル名:"_sj));
  dialog.setLabelText(QFileDialog::FileType, ToQt("種類:"_sj));
  dialog.setLabelText(QFileDialog::Accept, ToQt(saves ? "保存(&S)"_sj : "開く(&O)"_sj));
  dialog.setLabelText(QFileDialog::Reject, ToQt("キャンセル"_sj));
  FileKinds kinds;
  dialog.setIconProvider(&kinds);
  SizeColumns(dialog);
  if (!suggested.empty()) dialog.selectFile(ToQt(suggested));
  if (dialog.exec() != QDialog::Accepted) return {};
  lastFolder = dialog.directory().path();
  std::vector<std::string> files;
  for (const QString& file : dialog.selectedFiles()) files.push_back(FromQt(file));
  return files;
}

}  // namespace platform
