// The figure at the mouse position of a drawing window: a cross-hair through the whole window or a small cross, with
// the box in which elements are found.
#pragma once

#include <QPointF>
#include <QRegion>

#include <optional>

class QPainter;
class QWidget;

enum class CursorShape { CrossHair, Cross, System };

// What a command changes of all cursors until the settings count again, as KOMSG_FRAME_LAYOUT has it.
void ChangeCursorLook(int what, int value);

class CCadCursor {
 public:
  explicit CCadCursor(QWidget& window);

  void MoveTo(QPointF position);  // repaints only what the figure covers and covered
  void Hide();
  void Paint(QPainter& painter) const;
  CursorShape Shape() const;

 private:
  QRegion Covered() const;

  QWidget& window_;
  std::optional<QPoint> position_;  // none: not shown
};
