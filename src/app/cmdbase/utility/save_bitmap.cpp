// BMP保存: the sheet as a picture, on the clipboard and in a file.
#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QImage>

#include "lib/records/sheet.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/plugin_frame.h"
#include "platform/canvas.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

constexpr int kLongSide = 3567;
constexpr int kShortSide = 2523;

class CSaveBitmap final : public CCmdBase {
 public:
  void Execute() override {
    PX_DBHEAD head;
    if (!KoGET_DB_HEAD(&head)) return;
    const bool isWide = head.drawingWidth > head.drawingHeight;
    QImage picture(isWide ? kLongSide : kShortSide, isWide ? kShortSide : kLongSide, QImage::Format_RGB888);
    std::array<std::uint32_t, 257> colours{};
    KoGetSysColor(colours.data());
    picture.fill(QColor::fromRgb(colours[0]));
    {
      platform::Canvas canvas(picture);
      KoEXTRDSP_HDC(&canvas, KoGET_NOWDB(), SheetOf(head), 0, 0, picture.width(), picture.height());
    }
    QGuiApplication::clipboard()->setImage(picture);

    const std::vector<std::string> names =
        platform::AskForFiles("ファイルの保存"_sj, "ビットマップファイル (*.bmp)"_sj, platform::FileWish::Save);
    if (names.empty()) return;
    QByteArray file;
    QBuffer buffer(&file);
    picture.save(&buffer, "BMP");
    platform::FileWriter writer(platform::PathOf(names.front()));
    writer.Write(file.data(), static_cast<std::size_t>(file.size()));
    if (writer.Commit()) return;
    Say(names.front() + "\nに書き込めません。"_sj, "エラー"_sj, platform::Icon::Error);
  }
};

const Command<CSaveBitmap> kCommand("BMP保存"_sj);

}  // namespace
