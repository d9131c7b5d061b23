#include "lib/drawdb/drawdb.h"

#include <QImage>
#include <QPainter>

#include <random>

#include "bench.h"
#include "lib/plot/raster.h"
#include "platform/canvas.h"

namespace {

constexpr int kWidth = 1600;
constexpr int kHeight = 1000;

// A sheet as large as the picture: short lines, some with a text for every tenth. As in any drawing, what was drawn
// together lies together and shares its pen.
class Sheet {
 public:
  Sheet(int count, bool texts) {
    PXioCreateDB(&drawing);
    drawing.info->drawingWidth = kWidth;
    drawing.info->drawingHeight = kHeight;
    std::mt19937 random{1};
    std::uniform_real_distribution<double> x(-kWidth / 2.0, kWidth / 2.0);
    std::uniform_real_distribution<double> y(-kHeight / 2.0, kHeight / 2.0);
    std::uniform_real_distribution<double> near(-20, 20);
    std::uniform_real_distribution<double> step(-10, 10);
    DPOINT figure{};
    constexpr const char* kTexts[] = {"機械室"_sj, "分電盤"_sj, "廊下"_sj, "換気扇"_sj, "10,465"};
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    PX_ELEMENT text{};
    text.type = PX_TYPE_TEXT;
    text.text = {.colour = 7, .alignment = 3, .height = 10, .widthRatio = 1};
    text.text.style = PX_TEXT_HALF_WIDTH;
    for (int i = 0; i < count; ++i) {
      if (i % 20 == 0) {
        figure = {x(random), y(random), 0};
        line.colour = static_cast<std::uint16_t>(random() % 7 + 1);
      }
      const DPOINT place{figure.x + near(random), figure.y + near(random), 0};
      if (i % 10 == 9) {
        if (!texts) continue;
        text.text.position = place;
        text.characters = kTexts[i / 10 % std::size(kTexts)];
        PXioAppendElementEx1(&text, &drawing);
        continue;
      }
      line.line = {place, {place.x + step(random), place.y + step(random), 0}};
      PXioAppendElementEx1(&line, &drawing);
      if (lines.empty() || line.colour != colour_) lines.emplace_back(colour_ = line.colour, std::vector<QLineF>());
      lines.back().second.emplace_back(kWidth / 2.0 + place.x, kHeight / 2.0 - place.y, kWidth / 2.0 + line.line.end.x,
                                       kHeight / 2.0 - line.line.end.y);
    }
  }
  ~Sheet() { PXioDeleteDB(&drawing); }

  void Draw(double zoom = 1) {
    PX_DRAWPARAM param{};
    param.zoom = zoom;
    param.centreX = kWidth / 2.0;
    param.centreY = kHeight / 2.0;
    param.visible = {-kWidth / 2.0 / zoom, kHeight / 2.0 / zoom, kWidth / 2.0 / zoom, -kHeight / 2.0 / zoom};
    platform::Canvas canvas(picture);
    PXioDraw(&drawing, &param, &canvas);
  }

  // As fast as the painter can.
  void DrawInBatches() {
    QPainter painter(&picture);
    for (const auto& [colour, batch] : lines) {
      const PX_COLOUR& c = drawing.info->styles.colours[colour];
      painter.setPen(QPen(QColor(c.red, c.green, c.blue), 0));
      painter.drawLines(batch.data(), static_cast<int>(batch.size()));
    }
  }

  PX_DB drawing;
  std::vector<std::pair<int, std::vector<QLineF>>> lines;
  QImage picture{kWidth, kHeight, QImage::Format_RGB32};

 private:
  int colour_ = 0;
};

template <int count, bool texts = false>
Sheet& SheetOf() {
  static Sheet sheet(count, texts);
  return sheet;
}

template <int count>
void DrawWhole() {
  SheetOf<count>().Draw();
}
template <int count>
void DrawBatches() {
  SheetOf<count>().DrawInBatches();
}
template <int count>
void DrawWithTexts() {
  SheetOf<count, true>().Draw();
}
template <int count>
void DrawPart() {
  SheetOf<count>().Draw(10);
}

// Into the pixels of an A1 sheet at 400 dpi.
void Rasterise() {
  constexpr double kPerMillimetre = 400 / 25.4;
  static Sheet sheet(100'000, false);
  sheet.drawing.info->scale = 841.0 / kWidth;
  PX_ELEMENT raster{};
  raster.type = PX_TYPE_RASTER;
  raster.raster.pixelWidth = static_cast<std::int32_t>(841 * kPerMillimetre);
  raster.raster.rows = static_cast<std::int32_t>(594 * kPerMillimetre);
  raster.raster.width = raster.raster.pixelWidth / kPerMillimetre;
  raster.raster.height = raster.raster.rows / kPerMillimetre;
  raster.raster.scaleX = raster.raster.scaleY = 1;
  bench::Use(*plot::Rasterise(sheet.drawing, {}, raster));
}

const bench::Row kRows[] = {
    {"draw 10,000 elements", 0.5, DrawWhole<10'000>, DrawBatches<10'000>},
    {"draw 100,000 elements", 0.5, DrawWhole<100'000>, DrawBatches<100'000>},
    {"draw 1,000,000 elements", 0.5, DrawWhole<1'000'000>, DrawBatches<1'000'000>},
    {"draw 10,000, a tenth of them texts", 3, DrawWithTexts<10'000>, DrawWhole<10'000>},
    {"draw 100,000, a tenth of them texts", 3, DrawWithTexts<100'000>, DrawWhole<100'000>},
    {"draw 1,000,000, a tenth of them texts", 3, DrawWithTexts<1'000'000>, DrawWhole<1'000'000>},
    {"turn 100,000 into the pixels of an A1 sheet", 25, Rasterise, DrawWhole<100'000>},
    {"draw a hundredth of 10,000", 0.05, DrawPart<10'000>, DrawWhole<10'000>},
    {"draw a hundredth of 100,000", 0.05, DrawPart<100'000>, DrawWhole<100'000>},
    {"draw a hundredth of 1,000,000", 0.05, DrawPart<1'000'000>, DrawWhole<1'000'000>},
};

// Nearly all of them lies outside.
template <int height>
void Write() {
  QImage picture(1600, 1000, QImage::Format_RGB32);
  platform::Canvas canvas(picture);
  for (int i = 0; i < 100; ++i) {
    canvas.Text({-0.5 * height + i, -0.5 * height}, "換気扇"_sj,
                {.name = "ＭＳ ゴシック"_sj, .height = height, .angle = 0.3});
  }
}

const bench::Row kHugeTexts{"a hundred texts larger than the sheet beside some that fill it", 2, Write<100'000>,
                            Write<1000>};

}  // namespace
