#include "main/files/drawing_files.h"

#include <QFileIconProvider>
#include <QHeaderView>
#include <QTreeView>

#include "main/system/system.h"
#include "main/window/window.h"

namespace {

// Qt knows the kinds of files in English only.
class FileKinds final : public QFileIconProvider {
 public:
  QString type(const QFileInfo& file) const override {
    return platform::ToQt(file.isDir()                                                      ? "フォルダ"_sj
                          : FindDrawingFormat(platform::FromQt(file.fileName())) != nullptr ? "図面"_sj
                                                                                            : "ファイル"_sj);
  }
};

// Every column as wide as what stands in it; the names take the rest.
void ShowWholeDates(QFileDialog& dialog) {
  auto* const list = dialog.findChild<QTreeView*>(QStringLiteral("treeView"));
  if (list == nullptr) return;
  list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
  list->header()->setStretchLastSection(false);
  list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

}  // namespace

const DrawingFormat* FindDrawingFormat(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  if (dot == std::string_view::npos || dot == 0) return nullptr;
  const auto* format = std::ranges::find_if(kDrawingFormats, [&](const DrawingFormat& row) {
    return platform::EqualIgnoringCase(path.substr(dot), row.extension);
  });
  return format != std::end(kDrawingFormats) ? format : nullptr;
}

std::vector<std::string> AskForFiles(const char* title, const char* filter, QFileDialog::FileMode mode,
                                     std::string_view suggested) {
  static QString folder = platform::ToQt(GetCadSystem().config.File.ZUMENDIR);  // stays where the user went last
  const bool saves = mode == QFileDialog::AnyFile;
  QFileDialog dialog(MainFrameWidget(), platform::ToQt(title), folder, platform::ToQt(filter));
  dialog.setOption(QFileDialog::DontUseNativeDialog);
  dialog.setOption(QFileDialog::DontConfirmOverwrite);  // the saving itself asks
  dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(mode);
  dialog.setDefaultSuffix(QString::fromLatin1(kDrawingFormats[0].extension.substr(1)));
  dialog.setLabelText(QFileDialog::LookIn, platform::ToQt("場所:"_sj));
  dialog.setLabelText(QFileDialog::FileName, platform::ToQt("ファイル名:"_sj));
  dialog.setLabelText(QFileDialog::FileType, platform::ToQt("種類:"_sj));
  dialog.setLabelText(QFileDialog::Accept, platform::ToQt(saves ? "保存(&S)"_sj : "開く(&O)"_sj));
  dialog.setLabelText(QFileDialog::Reject, platform::ToQt("キャンセル"_sj));
  FileKinds kinds;
  dialog.setIconProvider(&kinds);
  ShowWholeDates(dialog);
  if (!suggested.empty()) dialog.selectFile(platform::ToQt(suggested));
  if (dialog.exec() != QDialog::Accepted) return {};
  folder = dialog.directory().path();
  std::vector<std::string> files;
  for (const QString& file : dialog.selectedFiles()) files.push_back(platform::FromQt(file));
  return files;
}
