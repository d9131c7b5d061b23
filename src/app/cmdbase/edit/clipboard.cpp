// ｸﾘｯﾌﾟﾎﾞｰﾄﾞ転送: what lies in a rectangle of the drawing goes to the clipboard, as pixels, as lines, or both.
#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QSvgGenerator>

#include "app/cmdbase/edit/clipboard_settings.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/draw_command.h"
#include "platform/canvas.h"
#include "platform/ui/message_box.h"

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

class Picture {
 public:
  Picture(const DRECT& area, const ClipboardSettings& settings);

  bool IsEmpty() const { return size_.isEmpty(); }
  QImage Pixels() const;
  QByteArray Lines() const;

 private:
  void Draw(platform::Canvas& canvas, std::uint32_t background) const;

  DRECT area_;
  QSize size_;
  Mark found_;
  std::unique_ptr<PX_STYLES> styles_;
  std::uint32_t paper_;
  bool hasBackground_;
};

Picture::Picture(const DRECT& area, const ClipboardSettings& settings) : area_(area) {
  constexpr std::uint32_t kPictures = PX_KIND_IMAGE | PX_KIND_VIEWPORT | PX_KIND_RASTER;
  const PX_SEARCH search = SearchFor(kAllKinds | kPictures);
  KoSET_SERCHMASK(&search);
  found_.reset(KoSERCH_EW(&area_));

  DRECT pixels = area_;
  KoTransRectByDRect(0, &pixels);
  size_ =
      QSizeF(std::abs(pixels.right - pixels.left), std::abs(pixels.top - pixels.bottom)).toSize() * (settings.zoom + 1);

  const PX_STYLES& own = KoGET_NOWDB()->info->styles;
  styles_ = std::make_unique<PX_STYLES>(own);
  for (int i = 1; i < kColours; ++i) {
    const PX_COLOUR& colour = own.colours[settings.ColourOf(i)];
    styles_->colours[i].red = colour.red;
    styles_->colours[i].green = colour.green;
    styles_->colours[i].blue = colour.blue;
  }
  std::uint32_t colours[kColours];
  KoGetSysColor(colours);
  hasBackground_ = settings.colours == ClipboardSettings::CHOSEN && settings.hasBackground != 0;
  paper_ = colours[hasBackground_ ? settings.colourOf[0] : 0];
}

void Picture::Draw(platform::Canvas& canvas, std::uint32_t background) const {
  if (!found_) return;
  DPOINT corner{area_.left, area_.top};
  DPOINT opposite{area_.right, area_.bottom};
  KoCalcPosInputScaleInp2Db(&corner);
  KoCalcPosInputScaleInp2Db(&opposite);
  PX_DB* const drawing = KoGET_NOWDB();
  PX_DRAWPARAM param{};
  param.clashMode = 2;  // nothing vanishes
  param.background = background;
  param.space = KoGetSpace() == 1;
  param.styles = styles_.get();
  param.zoom = std::min(size_.width() / (opposite.x - corner.x), size_.height() / (corner.y - opposite.y));
  param.drawingScale = drawing->info->scale;
  param.offsetX = -(corner.x + opposite.x) / 2;
  param.offsetY = -(corner.y + opposite.y) / 2;
  param.centreX = size_.width() / 2.0;
  param.centreY = size_.height() / 2.0;
  param.what = PX_DRAW_MARK;
  param.mark = found_.get();
  PXioDraw(drawing, &param, &canvas);
}

QImage Picture::Pixels() const {
  QImage image(size_, QImage::Format_RGB32);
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
  generator.setSize(size_);
  generator.setViewBox(QRect(QPoint(), size_));
  QPainter painter(&generator);
  if (hasBackground_) painter.fillRect(QRect(QPoint(), size_), QColor::fromRgb(paper_));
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
  const DRECT area{std::min(corner.x, point.x), std::max(corner.y, point.y), std::max(corner.x, point.x),
                   std::min(corner.y, point.y)};
  if (!AskForClipboard(settings_)) return;
  KoDSP_MSG("転送中です　しばらくお待ちください。"_sj);
  isDone_ = PutOnClipboard(Picture(area, settings_), settings_.form);
  if (!isDone_)
    platform::Ask(OwnerWindow(), "転送できませんでした。"_sj, "クリップボード転送"_sj, platform::Icon::Warning);
}

const Command<CEditClipboard> kCommand("ｸﾘｯﾌﾟﾎﾞｰﾄﾞ転送"_sj);

}  // namespace
