#include "platform/ui/file_dialog.h"

#include <QApplication>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QTreeView>

#include <algorithm>
#include <map>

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

QString FirstExtension(const QString& filter) {
  static const QRegularExpression extension(QStringLiteral("\\*\\.(\\w+)"));
  return extension.match(filter).captured(1);
}

std::vector<std::string> NamesOf(const QStringList& files) {
  std::vector<std::string> names;
  for (const QString& file : files) names.push_back(FromQt(file));
  return names;
}

// Stays open until the names can be used.
class FileDialog final : public QFileDialog {
 public:
  FileDialog(const QString& title, const QString& folder, const QString& filter, const FileExtras& extras)
      : QFileDialog(QApplication::activeWindow(), title, folder, filter), extras_(extras) {
    setOption(QFileDialog::DontUseNativeDialog);
    setDefaultSuffix(FirstExtension(filter));
    connect(this, &QFileDialog::filterSelected, this, &FileDialog::FollowKind);
    connect(&Name(), &QLineEdit::textChanged, this, &FileDialog::FollowName);
    if (extras.preview || !extras.buttons.empty()) AddSide();
  }

  std::vector<std::string> Chosen() const { return chosen_.empty() ? NamesOf(selectedFiles()) : chosen_; }

 private:
  QLineEdit& Name() const { return *findChild<QLineEdit*>(QStringLiteral("fileNameEdit")); }

  void accept() override {
    const QStringList files = selectedFiles();
    if (!IsUsable(files.join(QString())) || !MayReplace()) return;
    const bool areFiles = std::ranges::all_of(files, [](const QString& file) { return QFileInfo(file).isFile(); });
    if (!extras_.confirm || !areFiles || extras_.confirm(NamesOf(files))) QFileDialog::accept();
  }

  // A file that is there without an extension is meant as it stands.
  void FollowName(const QString& name) {
    if (acceptMode() == AcceptSave) return;
    const QString suffix = QFileInfo(directory(), name).isFile() ? QString() : FirstExtension(selectedNameFilter());
    if (suffix == defaultSuffix()) return;
    setDefaultSuffix(suffix);
    emit Name().textChanged(name);  // perhaps it can be opened now
  }

  void FollowKind(const QString& filter) {
    const QString extension = FirstExtension(filter);
    if (acceptMode() != AcceptSave || extension.isEmpty()) return;
    setDefaultSuffix(extension);
    const QFileInfo typed(Name().text());
    if (typed.fileName().isEmpty() || typed.suffix().compare(extension, Qt::CaseInsensitive) == 0) return;
    Name().setText(typed.completeBaseName() + u'.' + extension);
  }

  std::vector<std::string> Listed() const {
    static const QRegularExpression inBrackets(QStringLiteral("\\(([^()]*)\\)$"));
    const QStringList patterns = inBrackets.match(selectedNameFilter()).captured(1).split(u' ', Qt::SkipEmptyParts);
    std::vector<std::string> files;
    for (const QFileInfo& file : directory().entryInfoList(patterns, QDir::Files, QDir::Name | QDir::IgnoreCase)) {
      files.push_back(FromQt(file.filePath()));
    }
    return files;
  }

  void AddSide() {
    auto* const side = new QVBoxLayout;
    if (extras_.preview) AddPreview(*side);
    side->addStretch();
    for (const FileButton& button : extras_.buttons) {
      auto* const widget = new QPushButton(ToQt(button.caption));
      widget->setAutoDefault(false);
      connect(widget, &QPushButton::clicked, this, [this, press = button.press] {
        chosen_ = press(Listed());
        if (!chosen_.empty()) done(Accepted);
      });
      side->addWidget(widget);
    }
    auto* const grid = qobject_cast<QGridLayout*>(layout());
    grid->addLayout(side, 1, grid->columnCount());  // the list stands in row 1
    if (extras_.preview) resize(900, 480);
  }

  void AddPreview(QVBoxLayout& side) {
    constexpr QSize kSize(182, 132);
    auto* const picture = new QLabel;
    picture->setFixedSize(kSize);
    picture->setFrameShape(QFrame::StyledPanel);
    picture->setAlignment(Qt::AlignCenter);
    auto* const text = new QLabel;
    text->setFixedWidth(kSize.width());
    text->setWordWrap(true);
    text->setTextFormat(Qt::PlainText);
    side.addWidget(picture);
    side.addWidget(text);

    const auto show = [this, picture, text](const QString& file) {
      const FilePreview preview = QFileInfo(file).isFile() ? extras_.preview(FromQt(file)) : FilePreview();
      picture->setPixmap(QPixmap::fromImage(preview.picture));
      if (preview.picture.isNull()) picture->setText(ToQt("プレビュー表示無し"_sj));
      text->setText(ToQt(preview.text));
    };
    connect(this, &QFileDialog::currentChanged, this, show);
    show({});
  }

  bool MayReplace() const {
    const QString file = selectedFiles().value(0);
    if (acceptMode() != QFileDialog::AcceptSave || !QFileInfo(file).isFile()) return true;
    return Ask(0, FromQt(file) + "は既に存在します。\n上書きしますか？"_sj, FromQt(windowTitle()), Icon::Question,
               Buttons::YesNo) == Answer::Yes;
  }

  const FileExtras& extras_;
  std::vector<std::string> chosen_;  // by a button of the extras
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
                                     std::string_view suggested, std::string_view folder, const FileExtras& extras) {
  static QString lastFolder;
  if (lastFolder.isEmpty()) lastFolder = ToQt(folder);
  const bool saves = wish == FileWish::Save;
  FileDialog dialog(ToQt(title), lastFolder, ToQt(filter), extras);
  dialog.setOption(QFileDialog::DontConfirmOverwrite);
  dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(saves                      ? QFileDialog::AnyFile
                     : wish == FileWish::Folder ? QFileDialog::Directory
                     : wish == FileWish::Open   ? QFileDialog::ExistingFile
                                                : QFileDialog::ExistingFiles);
  dialog.setOption(QFileDialog::ShowDirsOnly, wish == FileWish::Folder);
  dialog.setLabelText(QFileDialog::LookIn, ToQt("場所:"_sj));
  dialog.setLabelText(QFileDialog::FileName, ToQt("ファイル名:"_sj));
  dialog.setLabelText(QFileDialog::FileType, ToQt("種類:"_sj));
  const std::string_view accept = saves ? "保存(&S)"_sj : "開く(&O)"_sj;
  dialog.setLabelText(QFileDialog::Accept, ToQt(extras.accept.empty() ? accept : extras.accept));
  dialog.setLabelText(QFileDialog::Reject, ToQt("キャンセル"_sj));
  FileKinds kinds;
  dialog.setIconProvider(&kinds);
  SizeColumns(dialog);
  if (!suggested.empty()) dialog.selectFile(ToQt(suggested));
  static std::map<std::string, QString, std::less<>> lastKinds;  // by what was offered
  const auto lastKind = lastKinds.find(filter);
  if (lastKind != lastKinds.end() && !saves) dialog.selectNameFilter(lastKind->second);
  if (dialog.exec() != QDialog::Accepted) return {};
  const std::vector<std::string> chosen = dialog.Chosen();
  // A name may have been typed with its folder.
  lastFolder = wish == FileWish::Folder ? dialog.directory().path() : QFileInfo(ToQt(chosen.front())).path();
  lastKinds[std::string(filter)] = dialog.selectedNameFilter();
  return chosen;
}

}  // namespace platform
