// ｸﾘｯﾌﾟﾎﾞｰﾄﾞ転送: what lies in a rectangle of the drawing goes to the clipboard, as pixels, as lines, or both.
#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QSvgGenerator>

#include "app/cmdbase/edit/clipboard_settings.h"
#include "lib/curves/boxes.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/marked_picture.h"
#include "platform/canvas.h"

namespace {

class CEditClipboard final : public DrawCommand {
 public:
  CEditClipboard() : DrawCommand("CLIP_OUT", {}, {}) {}
  int RubberBandProc(DPOINT cursor) override { return corner_ ? ShowRubberFrame(*corner_, cursor) : 0; }

 private:
  std::vector<Parameter> Parameters() override {
    return {{"TransMode", settings_.colours}, {"ExtTransMode", settings_.form}, {"iZoomFg", settings_.zoom}};
  }
  void OnPanelMade() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return corner_.has_value(); }
  void DropFigure() override { corner_.reset(); }
  void OnPointEvent(DPOINT point) override;

  ClipboardSettings settings_;
  std::optional<DPOINT> corner_;
  bool isDone_ = false;
};

// ---- the picture ----

Mark ElementsIn(DRECT area) {
  constexpr std::uint32_t kPictures = PX_KIND_IMAGE | PX_KIND_VIEWPORT | PX_KIND_RASTER;
  const PX_SEARCH search = SearchFor(kAllKinds | kPictures);
  KoSET_SERCHMASK(&search);
  return Mark(KoSERCH_EW(&area));
}

class Picture {
 public:
  Picture(const Mark& found, DRECT area, const ClipboardSettings& settings);

  bool IsEmpty() const { return shown_.size.isEmpty(); }
  QImage Pixels() const;
  QByteArray Lines() const;

 private:
  void Draw(platform::Canvas& canvas, std::uint32_t background) const {
    if (shown_.mark != nullptr) DrawMarked(shown_, background, canvas);
  }

  MarkedPicture shown_;
  std::uint32_t paper_;
  bool hasBackground_;
};

Picture::Picture(const Mark& found, DRECT area, const ClipboardSettings& settings) {
  DPOINT corner{area.left, area.top};
  DPOINT opposite{area.right, area.bottom};
  KoCalcPosInputScaleInp2Db(&corner);
  KoCalcPosInputScaleInp2Db(&opposite);
  KoTransRectByDRect(0, &area);  // into pixels
  const QSizeF onScreen(std::abs(area.right - area.left), std::abs(area.top - area.bottom));
  shown_ = {.drawing = KoGET_NOWDB(),
            .mark = found.get(),
            .onPaper = KoGetSpace() == 1,
            .area = {corner.x, corner.y, opposite.x, opposite.y},
            .size = onScreen.toSize() * (settings.zoom + 1)};
  for (int i = 0; i < static_cast<int>(shown_.colourOf.size()); ++i) {
    shown_.colourOf[static_cast<std::size_t>(i)] = settings.ColourOf(i);
  }

  std::uint32_t colours[257];
  KoGetSysColor(colours);
  hasBackground_ = settings.colours == ClipboardSettings::CHOSEN && settings.hasBackground != 0;
  paper_ = colours[hasBackground_ ? settings.colourOf[0] : 0];
}

QImage Picture::Pixels() const {
  QImage image(shown_.size, QImage::Format_RGB32);
  if (image.isNull()) return image;  // there is no memory for it
  image.fill(paper_);
  platform::Canvas canvas(image);
  Draw(canvas, paper_);
  canvas.Flush();
  return image;
}

QByteArray Picture::Lines() const {
  constexpr std::uint32_t kWhite = 0xFFFFFF;  // what it is pasted on, for all we know
  QBuffer file;
  QSvgGenerator generator;
  generator.setOutputDevice(&file);
  generator.setSize(shown_.size);
  generator.setViewBox(QRect(QPoint(), shown_.size));
  QPainter painter(&generator);
  if (hasBackground_) painter.fillRect(QRect(QPoint(), shown_.size), QColor::fromRgb(paper_));
  {
    platform::Canvas canvas(painter);
    Draw(canvas, hasBackground_ ? paper_ : kWhite);
  }
  painter.end();
  return file.data();
}

bool PutOnClipboard(const Picture& picture, int form) {
  if (picture.IsEmpty()) return false;
  auto data = std::make_unique<QMimeData>();
  if (form != ClipboardSettings::LINES) {
    const QImage pixels = picture.Pixels();
    if (pixels.isNull()) return false;
    data->setImageData(pixels);
  }
  if (form != ClipboardSettings::BITMAP) data->setData(QStringLiteral("image/svg+xml"), picture.Lines());
  const QStringList formats = data->formats();
  QClipboard* const clipboard = QGuiApplication::clipboard();
  clipboard->setMimeData(data.release());
  return clipboard->mimeData() != nullptr && clipboard->mimeData()->formats() == formats;
}

// ---- the command ----

void CEditClipboard::OnPanelMade() {
  if (settings_.colours < ClipboardSettings::STANDARD || settings_.colours > ClipboardSettings::CHOSEN) {
    settings_.colours = ClipboardSettings::STANDARD;
  }
  settings_.zoom = std::clamp(settings_.zoom, 0, 9);
}

const char* CEditClipboard::Prompt() const {
  if (corner_) return "終点の位置を指定してください。(ESC=始点指示)"_sj;
  return isDone_ ? "転送が完了しました。始点の位置を指定してください。(ESC=取消)"_sj
                 : "始点の位置を指定してください。(ESC=取消)"_sj;
}

void CEditClipboard::OnPointEvent(DPOINT point) {
  isDone_ = false;
  if (!corner_) {
    corner_ = point;
    return;
  }
  const DPOINT corner = *std::exchange(corner_, {});
  const DRECT area = geometry::Around(corner, point);
  const Mark found = ElementsIn(area);
  KoDSP_HILIGHT_MON(found.get());
  const bool isWanted = AskForClipboard(settings_);
  KoDSP_HILIGHT_MOFF(found.get());
  if (!isWanted) return;
  KoDSP_MSG("転送中です　しばらくお待ちください。"_sj);
  isDone_ = PutOnClipboard(Picture(found, area, settings_), settings_.form);
  if (!isDone_) Warn("転送できませんでした。"_sj, "クリップボード転送"_sj);
}

const Command<CEditClipboard> kCommand("ｸﾘｯﾌﾟﾎﾞｰﾄﾞ転送"_sj);

}  // namespace
