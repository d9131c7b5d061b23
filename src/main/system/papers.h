// The sheets that drawings are made on, as users count them: A0 to A6 lying, then upright, then B0 to B6 likewise.
#pragma once

#include <cstdint>
#include <string>

#include "lib/records/drawing_info.h"

struct Paper {
  std::int16_t code;
  double width;  // millimetres
  double height;
};

inline constexpr int kPapers = 28;  // this number stands for any other size

Paper PaperOf(int number);
int NumberOfPaper(std::int16_t code);
const char* NameOfPaper(int number);              // "A3 横"
std::string SheetText(const PX_DBHEAD& drawing);  // "A3 横  1/50"
