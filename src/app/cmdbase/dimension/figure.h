// The elements of one dimension. The role of each tells other commands what it is.
#pragma once

#include <string>
#include <vector>

#include "app/cmdbase/dimension/settings.h"
#include "lib/curves/curves.h"
#include "lib/records/element.h"

double ReadingAngle(double angle);  // of a text along such a line, so that nobody has to read it upside down

class DimensionFigure {
 public:
  // `look` in drawing units; the marks at the ends of lines have a size of their own.
  DimensionFigure(const DimensionSettings& look, double markSize, const std::string& text);

  const DimensionSettings& Look() const { return look_; }
  double TextWidth() const { return textWidth_; }

  // Each is left out where it would have no length. Marks are 0 for none.
  bool Line(int role, DPOINT from, DPOINT to, int startMark = 0, int endMark = 0);
  bool Arc(int role, DPOINT centre, double radius, double from, double to, int startMark = 0, int endMark = 0);
  void ExtensionLine(int role, DPOINT from, DPOINT to);
  void Measured(DPOINT point);  // can be snapped to, but is not seen

  enum Side { ENDS, MIDDLE, BEGINS };
  void Text(int role, DPOINT onLine, double angle, Side there);  // above the line

  std::vector<PX_ELEMENT> Elements() const;  // as long as the figure lives

 private:
  PX_ELEMENT TextElement() const;
  PX_ELEMENT& Add(PX_TYPE type, int role, int colour, int lineWidth);
  void SetMarks(PX_ELEMENT& element, int startMark, int endMark) const;

  DimensionSettings look_;
  double markSize_;
  int layer_;
  std::string text_;
  double textWidth_;
  std::vector<PX_ELEMENT> elements_;
};
