// A contact sheet of the vector font, as drawings show it: vector-font-sheet PICTURE CELL [TEXT]
// A cell is so many pixels wide; without a text the sheet shows every character.
#include <QGuiApplication>
#include <QImage>

#include <cstdio>

#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"

namespace {

constexpr int kColumns = 47;  // half a row of the character table

// Runs through the two-byte codes of Shift JIS, whose lead bytes jump from 0x9F to 0xE0. Each lead
// has 188 trail bytes, which fill 4 rows of 47, so the 42 leads give 168 rows.
std::vector<std::string> EveryCharacter() {
  std::vector<std::string> rows(1);
  for (int lead = 0x81; lead <= 0xEA; lead = lead == 0x9F ? 0xE0 : lead + 1) {
    for (int trail = 0x40; trail <= 0xFC; ++trail) {
      if (trail == 0x7F) continue;
      // A row is begun only when another character needs it, so no empty one is left at the end.
      if (rows.back().size() == 2 * kColumns) rows.emplace_back();
      rows.back().push_back(static_cast<char>(lead));
      rows.back().push_back(static_cast<char>(trail));
    }
  }
  return rows;
}

std::vector<std::string> RowsOf(std::string_view text) {
  std::vector<std::string> rows;
  while (!text.empty()) {
    // Must be at least 1 for a text that isn't empty, or the loop would not end.
    const std::size_t length = platform::WholeLength(text, 2 * kColumns);
    rows.emplace_back(text.substr(0, length));
    text.remove_prefix(length);
  }
  return rows;
}

}  // namespace

int main(int count, char** arguments) {
  QGuiApplication application(count, arguments);
  const double cell = count > 2 ? std::atof(arguments[2]) : 0;
  // Written as a negation so that NaN is turned away too. A missing size or one that isn't a
  // number is 0 here and ends in the usage line.
  if (!(cell >= 1 && cell <= 500)) {
    std::fprintf(stderr, "vector-font-sheet PICTURE CELL [TEXT]\n");
    return 2;
  }
  const std::vector<std::string> rows = count > 3 ? RowsOf(platform::FromUtf8(arguments[3])) : EveryCharacter();
  QImage picture(static_cast<int>(kColumns * cell) + 1, static_cast<int>(static_cast<double>(rows.size()) * cell) + 1,
                 QImage::Format_RGB32);
  picture.fill(Qt::black);

  std::vector<PX_ELEMENT> texts;
  for (const std::string& row : rows) {
    PX_ELEMENT& text = texts.emplace_back(PX_ELEMENT{});
    text.type = PX_TYPE_TEXT;
    text.text.colour = 7;
    text.text.alignment = 1;
    text.text.height = text.text.widthRatio = 1;
    text.text.style = PX_TEXT_HALF_WIDTH;
    // Drawings count y upwards, so later rows get lower values: the first stands at 0, the second
    // at -1. The new element is already counted in size().
    text.text.position.y = -static_cast<double>(texts.size() - 1);
    platform::CopyText(text.text.font, "VectorFont");
    // `rows` isn't changed after this and outlives the drawing, so the pointer stays valid.
    text.characters = row.c_str();
  }
  PX_DB drawing;
  PXioCreateDB(&drawing);
  PX_DRAWPARAM param{};
  param.zoom = cell;
  param.what = PX_DRAW_RECORDS;
  // Taken only after the loop, since a growing vector moves its elements.
  param.records = texts.data();
  param.count = static_cast<std::int32_t>(texts.size());
  {
    // The inner block destroys the canvas before the picture is saved.
    platform::Canvas canvas(picture);
    PXioDraw(&drawing, &param, &canvas);
  }
  PXioDeleteDB(&drawing);
  return picture.save(QString::fromLocal8Bit(arguments[1])) ? 0 : 1;
}
