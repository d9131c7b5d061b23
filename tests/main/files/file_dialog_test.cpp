#include <QFileDialog>
#include <QLineEdit>

#include <fstream>

#include "../server/running_program.h"
#include "platform/ui/file_dialog.h"

namespace {

TEST_F(RunningProgram, AsksForFilesWhereTheLastOneWasFound) {
  const std::filesystem::path file = UserFolder() / "elsewhere" / "part.kcf";
  std::filesystem::create_directories(file.parent_path());
  std::ofstream(file) << "?";
  const auto ask = [](const std::function<void(QFileDialog&)>& answer) {
    QTimer::singleShot(0, [answer] { answer(*qobject_cast<QFileDialog*>(QApplication::activeModalWidget())); });
    return platform::AskForFiles("", "(*.kcf)", platform::FileWish::Open);
  };
  const auto chosen = ask([&](QFileDialog& dialog) {
    dialog.findChild<QLineEdit*>(QStringLiteral("fileNameEdit"))->setText(QString::fromStdString(file.string()));
    QMetaObject::invokeMethod(&dialog, "accept");
  });
  EXPECT_EQ(chosen, std::vector{file.string()});
  ask([&](QFileDialog& dialog) {
    EXPECT_EQ(dialog.directory().path().toStdString(), file.parent_path().string());
    dialog.reject();
  });
}

}  // namespace
