// How each kind of element is drawn. The pen is chosen by the caller, except for marks, which take a solid one.
#pragma once

#include "lib/curves/element_curve.h"
#include "lib/drawdb/draw/pass.h"

void DrawLine(Pass& pass, const PX_ELEMENT& line);
void DrawCurve(Pass& pass, const PX_ELEMENT& curve);                     // circles, arcs, ellipses and elliptic arcs
void DrawPointMarker(Pass& pass, const PX_ELEMENT& point, double size);  // millimetres across
void DrawText(Pass& pass, const PX_ELEMENT& text);
void DrawImage(Pass& pass, const PX_ELEMENT& image, const Look& look);
void DrawRaster(Pass& pass, const PX_ELEMENT& raster, const Look& look);
platform::Arc ArcOf(const Pass& pass, const geometry::ElementCurve& curve);  // on the device

bool IsOutline(const PX_ELEMENT& member);  // of a filled area; a text, say, is not
// In the pen's colour. `covers`: nothing shines through, whatever the kind.
void FillOutlines(Pass& pass, int kind, bool covers, std::span<const PX_ELEMENT> outlines);

// A mark at the end of a line or curve; sizes are device pixels.
class EndMark {
 public:
  // `direction` leads from the mark into the element, anticlockwise as one sees it.
  EndMark(const Pass& pass, int code, bool atEnd, QPointF place, double direction, double factor);

  bool IsOpen() const;                     // the element is not seen inside the mark
  double Reach() const { return reach_; }  // beyond this distance the mark hides nothing
  bool Hides(QPointF point) const;
  void Draw(Pass& pass) const;

 private:
  QPointF At(double along, double across) const { return place_ + along * along_ + across * across_; }

  int code_;
  QPointF place_;
  QPointF along_, across_;  // unit vectors into the element and to its left
  double direction_;
  double side_;  // of the marks that keep to one side of the line
  double half_, tick_, length_;
  double reach_;
};
