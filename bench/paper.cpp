// Drawings on paper, beside the painter that draws the same lines, curves and texts on the same writer.
#include <QBuffer>
#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>

#include <random>

#include "bench.h"
#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"
#include "platform/fonts.h"

namespace {

constexpr QSizeF kSheet(841, 594);

// Of ten elements two are circles and one is a text.
class Plan {
 public:
  explicit Plan(int count) {
    PXioCreateDB(&drawing_);
    drawing_.info->scale = 1;
    std::mt19937 random{1};
    std::uniform_real_distribution<double> x(-400, 400);
    std::uniform_real_distribution<double> y(-280, 280);
    std::uniform_real_distribution<double> step(-10, 10);
    for (int i = 0; i < count; ++i) {
      const DPOINT place{x(random), y(random), 0};
      PX_ELEMENT element{};
      element.colour = static_cast<std::uint16_t>(i / 1000 % 6 + 1);
      if (i % 10 == 0) {
        element.type = PX_TYPE_TEXT;
        element.text = {.colour = 1, .alignment = 1, .height = 3, .widthRatio = 1};
        element.text.position = place;
        element.text.style = PX_TEXT_HALF_WIDTH;
        element.characters = "換気扇 100V"_sj;
        texts_.push_back(At(place));
      } else if (i % 5 == 0 || i % 5 == 1) {
        element.type = PX_TYPE_CIRCLE;
        element.circle = {place, 5};
        circles_.push_back(At(place));
      } else {
        element.type = PX_TYPE_LINE;
        element.line = {place, {place.x + step(random), place.y + step(random), 0}};
        lines_.emplace_back(At(place), At(element.line.end));
      }
      PXioAppendElementEx1(&element, &drawing_);
    }
  }
  ~Plan() { PXioDeleteDB(&drawing_); }

  void Draw() {
    Paper paper;
    PX_DRAWPARAM param{};
    param.zoom = Paper::kPerMillimetre;
    param.centreX = kSheet.width() / 2 * param.zoom;
    param.centreY = kSheet.height() / 2 * param.zoom;
    param.texts = PX_TEXTS_OUTLINES;
    platform::Canvas canvas(paper.painter);
    PXioDraw(&drawing_, &param, &canvas);
  }

  void Paint() const {
    Paper paper;
    QPainter& painter = paper.painter;
    painter.setPen(QPen(Qt::black, Paper::kPerMillimetre / 10));
    for (const QLineF& line : lines_) painter.drawLine(line);
    for (const QPointF centre : circles_) {
      painter.drawEllipse(centre, 5 * Paper::kPerMillimetre, 5 * Paper::kPerMillimetre);
    }
    QFont font(QStringLiteral("IPAGothic"));
    font.setPixelSize(static_cast<int>(3 * Paper::kPerMillimetre));
    painter.setFont(font);
    for (const QPointF place : texts_) painter.drawText(place, platform::ToQt("換気扇 100V"_sj));
  }

 private:
  struct Paper {
    static constexpr double kPerMillimetre = 1200 / 25.4;

    Paper() {
      file.open(QIODevice::WriteOnly);
      writer.setPageSize(QPageSize(kSheet, QPageSize::Millimeter));
      writer.setPageMargins({});
      painter.begin(&writer);
    }

    QBuffer file;
    QPdfWriter writer{&file};
    QPainter painter;
  };

  static QPointF At(DPOINT p) {
    return QPointF(kSheet.width() / 2 + p.x, kSheet.height() / 2 - p.y) * Paper::kPerMillimetre;
  }

  PX_DB drawing_;
  std::vector<QLineF> lines_;
  std::vector<QPointF> circles_, texts_;
};

Plan& ThePlan() {
  static Plan plan(100'000);
  return plan;
}

const bench::Row kRow{"a PDF of 100,000 elements", 1.5, [] { ThePlan().Draw(); }, [] { ThePlan().Paint(); }};

}  // namespace
