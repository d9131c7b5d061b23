// A contact sheet of fittings from above, from the front, back, left and right: fittings-sheet FOLDER PICTURE [CLASS…]
// FOLDER is that of the masters for piping, PMST; without a class the sheet shows all, each angle in one size.
#include <QGuiApplication>
#include <QPainter>

#include <cstdio>

#include "lib/piping/fittings.h"
#include "lib/shared/figures.h"
#include "lib/widgets/samples.h"

const PipingProfile kPiping{.version = "02", .connectionTolerance = 5};

namespace {

constexpr int kAcross = 3;  // fittings beside each other
constexpr int kForms[] = {piping::kDoubleLine, piping::kFrontView, piping::kBackView, piping::kLeftView,
                          piping::kRightView};
constexpr QSize kView(90, 90);
constexpr int kNameWidth = 170;
constexpr int kLarge = 100, kSmall = 75;  // the sizes that are shown, or the next ones

// Points into the rows of masters, which must outlive it.
struct Entry {
  const FittingRow* row;
  const FittingAngle* angle;
};

// All views as large as each other, around the middle.
void Show(QPainter& painter, QRect cell, const PartDrawing& drawing, double reach) {
  const auto show = [&](PX_DB& picture) {
    drawing.Show(picture, {});
    // Two points at opposite corners give each view the same extent, so the pictures of one
    // fitting come out at one scale.
    for (const double side : {-reach, reach}) {
      PX_ELEMENT corner = MakePoint({side, side});
      PXioAppendElement(&corner, &picture);
    }
  };
  painter.drawImage(cell, DrawPicture(show, cell.size()));
}

}  // namespace

int main(int count, char** arguments) {
  const QGuiApplication application(count, arguments);
  if (count < 3) {
    std::fprintf(stderr, "fittings-sheet FOLDER PICTURE [CLASS ...]\n");
    return 2;
  }
  const PipingMasters masters{platform::DataFolder(arguments[1])};
  const auto isShown = [&](const FittingRow& row) {
    const auto isOne = [&](const char* name) { return platform::FromUtf8(name) == row.classes[0]; };
    // Without class names every row that isn't free is shown; otherwise its first class must be
    // one of them.
    return !row.IsFree() && (count == 3 || std::any_of(arguments + 3, arguments + count, isOne));
  };
  std::vector<Entry> entries;
  for (const FittingRow& row : masters.Fittings()) {
    for (const FittingAngle& angle : row.angles) {
      if (isShown(row)) entries.push_back({&row, &angle});
    }
  }

  const int width = kNameWidth + kView.width() * static_cast<int>(std::size(kForms));
  // Rounds up: 7 fittings take (7 + 2) / 3 = 3 rows.
  const int rows = (static_cast<int>(entries.size()) + kAcross - 1) / kAcross;
  QImage sheet(kAcross * width, rows * kView.height(), QImage::Format_RGB32);
  sheet.fill(Qt::white);
  QPainter painter(&sheet);
  int missing = 0;
  for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
    const auto& [row, angle] = entries[static_cast<std::size_t>(i)];
    // The fifth entry, i = 4, stands in column 1 and row 1, at 620, 90.
    QRect cell(QPoint(i % kAcross * width, i / kAcross * kView.height()), kView);
    // The size with the smallest sum of both differences: 100 and 80 is 5 off, 80 and 80 is 25.
    // There must be at least one size, as the result is dereferenced.
    const FittingSize& size = *std::ranges::min_element(angle->sizes, {}, [](const FittingSize& each) {
      return std::abs(each.sizes[0] - kLarge) + std::abs(each.sizes[1] - kSmall);
    });
    painter.drawText(QRect(cell.topLeft(), QSize(kNameWidth, kView.height())), Qt::AlignVCenter | Qt::TextWordWrap,
                     platform::ToQt(angle->name + ' ' + size.name));
    cell.translate(kNameWidth, 0);
    std::vector<PartDrawing> views;
    double reach = 0;
    for (const int form : kForms) {
      const auto shape = Open(masters, {.row = row, .degrees = angle->degrees, .size = &size}, form);
      if (!shape) {
        std::fprintf(stderr, "%s lacks view %d\n", angle->code.c_str(), form);
        // The views after a missing one move up by a place. The count also keeps the picture from
        // being saved in the end.
        ++missing;
        continue;
      }
      const DRECT box = shape->drawing.Extent();
      // The farthest that a view goes from the origin to any side: a box from -30 to 50 across and
      // -10 to 20 upward gives 50. All views have to be measured before the first is drawn.
      reach = std::max({reach, -box.left, box.right, box.top, -box.bottom});
      views.push_back(shape->drawing);
    }
    for (const PartDrawing& view : views) {
      Show(painter, cell, view, reach);
      cell.translate(kView.width(), 0);
    }
  }
  painter.end();
  // Tested in this order, so the picture is saved only when there are entries and no view is
  // missing.
  return missing == 0 && !entries.empty() && sheet.save(QString::fromLocal8Bit(arguments[2])) ? 0 : 1;
}
