// 管表示線: a line out of a riser, thick at its end, with an arrow. Up to ten stand side by side, and one leader across
// them tells what the risers are.
#pragma once

#include <optional>
#include <span>

#include "lib/shared/element_tree.h"

struct RiserLineStyle {  // lengths on paper, angles in degrees
  enum ArrowPlace { BESIDE, AT_END, AT_START, CHOSEN };

  double unit = 50;  // drawing units for one of them
  int colour = 7, thickColour = 7, thickWidth = 1, arrowWidth = 0, leaderColour = 7;
  int arrowPlace = BESIDE, arrowShape = 0, tipShape = 0;
  double angle = 60, thick = 20, spacing = 10, arrow[2] = {5, 20}, arrowAngles[2] = {30, 90};
  double tips[3] = {2, 3, 3}, tipAngles[2] = {15, 45}, tipGap = 3, tipRadius = 1;
  int textColour = 7;
  std::string font = "ＭＳ ゴシック"_sj;
  double height = 3, pitch = 0, widthRatio = 0.8, toText = 2, betweenTexts = 5;
  int tellsKinds = 1, tellsInsulation = 1;
};

struct RiserLine {
  DPOINT centre{};  // of the riser
  double radius = 0;
  int layer = 0;
  int system = 0;
  std::string kind, size, insulation, insulationSize;

  std::optional<DPOINT> bend;
  DPOINT end{};
  std::optional<DPOINT> arrow;  // of one that stands beside the line
  bool pointsUp = true;

  bool IsInRiser(DPOINT point) const;
  DPOINT EdgeTowards(DPOINT point) const;  // of the riser
  DPOINT From() const;                     // where the straight line to its end begins
};

geometry::Line ThickPart(const RiserLine& line, const RiserLineStyle& style);  // towards the line's end
geometry::Line ArrowShaft(const RiserLine& line, const RiserLineStyle& style);

// Each as the cursor tells. Nothing: it would come to lie in the riser.
std::optional<RiserLine> EndingAt(RiserLine line, const RiserLineStyle& style, DPOINT cursor);
// A further line runs as the first one does, and ends on its level; with a bend it keeps to the spacing.
std::optional<RiserLine> Beside(const RiserLine& first, const RiserLineStyle& style, RiserLine next,
                                std::optional<DPOINT> bend);

std::vector<ElementTree> VisibleParts(const RiserLine& line, const RiserLineStyle& style);
ElementTree KnownLine(const RiserLine& line, const RiserLineStyle& style);  // what piping finds: the thick part
std::vector<ElementTree> LeaderAcross(std::vector<RiserLine> lines, const RiserLineStyle& style, DPOINT cursor);

std::vector<PX_ELEMENT> Arrow(const RiserLineStyle& style, DPOINT tip, double angle);
std::vector<PX_ELEMENT> LeaderTip(const RiserLineStyle& style, DPOINT at, double angle);  // from the leader's end on
