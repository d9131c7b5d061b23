// The figure at the mouse position of a drawing window: a cross-hair through the whole window or a small cross, with
// the box in which elements are found.
#pragma once

#include <QPointF>
#include <QRegion>

#include <cstdint>
#include <optional>

class QPainter;
class QWidget;

enum class CursorShape { System = -1, CrossHair, Cross };
enum class PickBox { None, Square, Circle };

// How it looks in all windows.
struct CursorLook {
  CursorShape shape = CursorShape::CrossHair;
  bool dotted = true;
  PickBox pickBox = PickBox::Square;
  int size = 10;  // half a side of the box, in pixels
};
const CursorLook& CurrentCursorLook();
void ReadCursorLook();                                 // from the settings
void ChangeCursorLook(std::intptr_t what, int value);  // 1 shape, 2 dotted, 3 box, 4 size

class CCadCursor {
 public:
  explicit CCadCursor(QWidget& window);

  void MoveTo(QPointF position);  // repaints only what the figure covers and covered
  void Hide();
  void Paint(QPainter& painter) const;

 private:
  QRegion Covered() const;

  QWidget& window_;
  std::optional<QPoint> position_;  // none: not shown
};
