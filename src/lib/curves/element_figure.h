// What a line, a circle, an ellipse or an arc draws, as one kind of figure: its points, its parts, and where it crosses
// another.
#pragma once

#include <vector>

#include "lib/curves/element_curve.h"

namespace geometry {

constexpr bool HasFigure(std::uint16_t type) { return type == PX_TYPE_LINE || IsCurve(type); }

// A place on a figure is 0 at its start and 1 at its end. Where the figure would run on, places do, too. A line runs
// from its first point, a curve anticlockwise.
class ElementFigure {
 public:
  explicit ElementFigure(const PX_ELEMENT& element);

  bool IsLine() const { return isLine_; }
  bool IsClosed() const { return !isLine_ && curve_.IsWhole(); }
  bool RunsOn(bool atEnd) const { return atEnd ? endlessEnd_ : endlessStart_; }  // without end
  bool IsUsable() const;                                                         // neither a dot nor flat
  const Line& AsLine() const { return line_; }
  const ElementCurve& AsCurve() const { return curve_; }
  const Ellipse& Whole() const { return whole_; }  // of a curve

  DPOINT At(double place) const;
  Vector TangentAt(double place) const;    // of length 1, towards its end
  double CurvatureAt(double place) const;  // 0 of a line, else positive
  double SpeedAt(double place) const;      // the length that a place grows by
  double PlaceOf(DPOINT on) const;         // of a point on it, or where it would run on
  bool Holds(DPOINT on) const;             // between its ends, these included
  DPOINT NearestTo(DPOINT p) const;
  double AreaFrom(DPOINT p) const;  // that a line from p to the figure sweeps; negative where it turns clockwise

 private:
  bool isLine_;
  bool endlessStart_;
  bool endlessEnd_;
  Line line_;
  ElementCurve curve_;
  Ellipse whole_;
};

// The element from one place to another; where these lie beyond its ends it is longer. An arc that comes to a full turn
// is a circle.
PX_ELEMENT PartOf(const PX_ELEMENT& element, double from, double to);

// Whether both are parts of one endless line, or of one circle or ellipse.
bool LieOnOne(const ElementFigure& a, const ElementFigure& b);

// Where both would meet if lines and arcs ran on. Figures that lie on each other don't cross.
int CrossWhole(const ElementFigure& a, const ElementFigure& b, DPOINT points[4]);

struct ElementCrossing {
  DPOINT point;
  double places[2];  // on the first figure and on the second
  bool within[2];    // whether each holds it
  bool IsOnBoth() const { return within[0] && within[1]; }
};
std::vector<ElementCrossing> CrossElements(const ElementFigure& a, const ElementFigure& b);

}  // namespace geometry
