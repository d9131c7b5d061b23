// What all elements of one drawing pass share: where points fall, and the pens.
#pragma once

#include <QPointF>

#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"

inline constexpr int kNoLineWidth = 255;

inline std::uint32_t FromColourValue(std::uint32_t value) {  // 0xBBGGRR, as records hold colours of their own
  return (value & 0xFF) << 16 | (value & 0xFF00) | (value >> 16 & 0xFF);
}

// How an element is drawn: its own look, or what a highlight or a symbol makes of it.
struct Look {
  int page = 0;
  int colour = 0;
  int lineWidth = kNoLineWidth;
  int lineType = 0;
  double layerWidth = 0;  // millimetres; 0: as the line has it
  bool forced = false;    // the colour is also that of pictures and areas with colours of their own

  bool operator==(const Look&) const = default;
};

class Pass {
 public:
  Pass(const PX_DB& drawing, const PX_DRAWPARAM& parameters, platform::Canvas& surface);

  QPointF At(double x, double y) const {
    return {param.centreX + (x + param.offsetX) * param.zoom, param.centreY - (y + param.offsetY) * param.zoom};
  }
  QPointF At(DPOINT point) const { return At(point.x, point.y); }
  DPOINT FromDevice(QPointF p) const {
    return {(p.x() - param.centreX) / param.zoom - param.offsetX, (param.centreY - p.y()) / param.zoom - param.offsetY,
            0};
  }

  void SelectPen(const Look& look);
  void SelectSolidPen();  // as wide as the last one
  void SelectThinPen();
  void ForgetPen() { look_.colour = -1; }              // another pass has used the canvas
  void SelectColour(std::uint32_t colour);             // 0xRRGGBB, for areas and pictures
  std::uint32_t ColourOf(int page, int number) const;  // 0xRRGGBB
  bool IsDrawnBlack(int page, int number) const;       // in the drawing, whatever colour it comes out in
  std::uint32_t PenColour() const { return pen_.colour; }

  const PX_DB& db;
  const PX_DRAWPARAM& param;
  platform::Canvas& canvas;
  const double perMillimetre;  // device pixels for a millimetre of paper
  const double markScale;      // device pixels for a millimetre of a mark

 private:
  double WidthOf(const Look& look) const;
  const PX_STYLES& StylesOf(int page, int part) const;  // PX_OWN_…
  const PX_STYLES& DrawnStylesOf(int page) const;

  Look look_{.colour = -1};
  platform::Pen pen_;
};
