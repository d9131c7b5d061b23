#include "lib/widgets/marked_picture.h"

#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"
#include "platform/text.h"

void DrawMarked(const MarkedPicture& picture, std::uint32_t background, platform::Canvas& canvas) {
  const PX_STYLES& own = picture.drawing->info->styles;
  const auto styles = std::make_unique<PX_STYLES>(own);
  for (int i = 1; i < kColours; ++i) {
    const PX_COLOUR& colour = own.colours[picture.colourOf[static_cast<std::size_t>(i)]];
    styles->colours[i].red = colour.red;
    styles->colours[i].green = colour.green;
    styles->colours[i].blue = colour.blue;
  }
  const DRECT& area = picture.area;
  PX_DRAWPARAM param{};
  param.clashMode = 2;  // nothing vanishes
  param.background = background;
  param.space = picture.onPaper;
  param.styles = styles.get();
  param.zoom =
      std::min(picture.size.width() / (area.right - area.left), picture.size.height() / (area.top - area.bottom));
  param.drawingScale = picture.drawing->info->scale;
  param.offsetX = -(area.left + area.right) / 2;
  param.offsetY = -(area.top + area.bottom) / 2;
  param.centreX = picture.size.width() / 2.0;
  param.centreY = picture.size.height() / 2.0;
  param.what = PX_DRAW_MARK;
  param.mark = picture.mark;
  param.font = "ＭＳ ゴシック"_sj;
  param.texts = PX_TEXTS_OUTLINES;  // as they are seen and printed
  PXioDraw(picture.drawing, &param, &canvas);
}
