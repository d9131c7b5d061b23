// Drawings (".jwc") and symbols (".jwk") of the program before JWW. They are only read.
#pragma once

#include <optional>

#include "lib/exchange/model.h"
#include "lib/exchange/profile.h"

namespace jww {

// How they are to look here: colours and line types are the drawing's numbers.
struct JwcSettings {
  enum Letters { kAsTheyAre, kHalfAsWide, kLeftOut };
  int colours[6] = {5, 7, 4, 6, 3, 1};                              // of its pens
  int lineTypes[9] = {0, 4, 2, 3, 5, 6, 7, 8, 1};                   // -1: what has it is left out
  int wide = kAsTheyAre, narrow = kHalfAsWide, mixed = kAsTheyAre;  // texts, by the width of their letters
  int skipsHidden = 0;                                              // layers
  int roundsEllipses = 0;                                           // into arcs of circles
  int hasTemporaryPoints = 0;
  std::string font = "ベクトル"_sj;
  struct Kind {  // of texts, in millimetres
    double width, height, gap;
    int colour = 7;
  } kinds[10] = {{2, 2, 0}, {2.5, 2.5, 0}, {3, 3, 0.5}, {4, 4, 0.5}, {5, 5, 0.5},
                 {6, 6, 1}, {7, 7, 1},     {8, 8, 1},   {9, 9, 1},   {10, 10, 1}};
};

struct JwcDrawing {
  Model model;
  bool isSymbol = false;
};
std::optional<JwcDrawing> ReadJwc(std::string_view bytes, const JwcSettings& settings, std::string& why);
bool ReadJwcHead(std::string_view bytes, PX_DBHEAD_RECORD& head);  // its names, sheet and scale

// Codes that are the drawing's own numbers.
class OwnNumbers final : public Profile {
 public:
  OwnNumbers() { isFromCorner = tellsOfUnseen = false; }

  void WriteTables(const Model&, PX_DB&) override {}
  int Colour(int code) const override { return code; }
  int LineType(int code) const override { return code; }
  int LineWidth(int code) const override { return code; }
  int MarkOf(int arrow) const override { return arrow; }
  int PointOf(int marker) const override { return marker; }

  // Nothing is written so.
  void TakeTables(const StylesInUse&, const PX_DB&, Model&, Report&) override {}
  feature::Style CodesOf(const PX_ELEMENT&) override { return {}; }
  int FontOf(const std::string&) override { return 0; }
  int ArrowOf(int mark) const override { return mark; }
  int MarkerOf(int point) const override { return point; }
  MarkSize SizeOf(int) const override { return {}; }
};

}  // namespace jww
