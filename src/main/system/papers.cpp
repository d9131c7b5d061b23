/*
 * Turns the running number of a sheet into its code and edges, and a code back into the number.
 * PaperOf is the one place that computes a code; the search back compares its results, so the two
 * cannot drift apart.
 */
#include "main/system/papers.h"

#include "main/system/system.h"
#include "platform/number_text.h"

namespace {

constexpr int kSizes = 7;

// Each sheet is as wide as the next larger one is high.
constexpr double kEdges[][kSizes + 1] = {{1189, 841, 594, 420, 297, 210, 148, 105},
                                         {1456, 1030, 728, 515, 364, 257, 182, 128}};

}  // namespace

Paper PaperOf(int number) {
  if (number < 0 || number >= kPapers) return {};
  // Number 9 has size 2 and series 0, and is upright as 9 / 7 is odd. That gives 420 by 594 and
  // the code 0x8012.
  const int size = number % kSizes;
  const int series = number / kSizes / 2;
  const bool isUpright = number / kSizes % 2 != 0;
  const double wide = kEdges[series][size];
  const double narrow = kEdges[series][size + 1];
  const int code = (series + 1) << 4 | size | (isUpright ? 0x8000 : 0);
  return {static_cast<std::int16_t>(code), isUpright ? narrow : wide, isUpright ? wide : narrow};
}

// An unknown code runs through to kPapers.
int NumberOfPaper(std::int16_t code) {
  int number = 0;
  while (number < kPapers && PaperOf(number).code != code) ++number;
  return number;
}

const char* NameOfPaper(int number) {
  constexpr int kFirst = 2000;  // messages; "その他" follows the last
  return GetMessageText(kFirst + number);
}

std::string SheetText(const PX_DBHEAD& drawing) {
  return NameOfPaper(NumberOfPaper(drawing.paperCode)) + ("  " + platform::FormatScaleText(drawing.scale));
}
