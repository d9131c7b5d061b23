// The picture of its drawing that a window keeps. Only what is old is drawn anew: when the view moves, the picture
// moves along, and only the strips that come into sight are drawn.
#pragma once

#include <QRegion>

#include "main/view/view.h"

class QPainter;

class DrawingPicture {
 public:
  explicit DrawingPicture(const CCadwinView& window) : window_(window) {}

  void Outdate() { isOld_ = true; }
  void Outdate(const DRECT& area);                // in drawing units
  void AddElement(PX_NODE* element, int colour);  // -1: its own colour
  // Paints it as the view is now. False when a large drawing appears roughly, as the old picture moved and scaled,
  // until Draw. In the middle of a change the drawing shows as it was before.
  bool Paint(QPainter& painter);
  void Draw();

 private:
  QRect WholePixels() const;
  bool MoveAlong();
  double TimeToDraw() const;  // in seconds
  void DrawPart(const QRect& part, std::span<const DRECT> within = {});
  void DrawTogether(const QRegion& parts);
  void PaintScaled(QPainter& painter);

  const CCadwinView& window_;
  CViewDrawSurface surface_;
  VIEWSTATE view_;  // which it shows
  int spaceMode_ = -1;
  bool isOld_ = true;       // all of it
  QRegion old_;             // pixels of the picture
  double drawingTime_ = 0;  // of the whole, in seconds
};
