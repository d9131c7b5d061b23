// The window that shows a drawing. It keeps the drawing's picture and paints over it whatever hovers; the mouse becomes
// events for the command that waits, or moves the view.
#pragma once

#include <QBasicTimer>
#include <QWidget>

#include <memory>

#include "main/view/cursor_figure.h"
#include "main/view/drawing_picture.h"
#include "main/view/edge_buttons.h"
#include "main/window/window.h"
#include "platform/messages.h"

class DrawingTiles;

class CCadwinView final : public QWidget, public platform::MessageTarget {
 public:
  explicit CCadwinView(PDBINFO document);
  ~CCadwinView() override;

  std::intptr_t OnMessage(const platform::Message& message) override;

  void OutdatePicture();
  void OutdatePicture(std::span<const DRECT> areas);
  void AddToPicture(PX_NODE* element, int colour);
  void ToggleTiles();  // pages and layers in place of the drawing
  void ShowCursor();
  void HideFigure() { cursor_.Hide(); }
  bool ShowsTiles() const { return tiles_ != nullptr; }
  void MoveCursorTo(QPointF position, double magnification = 1);
  void Click(QPointF position);
  QPointF Centre() const { return {static_cast<double>(width() / 2), static_cast<double>(height() / 2)}; }

  PDBINFO document;
  VIEWSTATE sheetView;       // with the whole sheet; a window that shows it goes on doing so in another size
  QPointF mouse;             // the last position, exact
  double magnification = 1;  // under which the user points there

 protected:
  void paintEvent(QPaintEvent* event) override;
  void timerEvent(QTimerEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void wheelEvent(QWheelEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;

 private:
  void Rest();
  void FinishRightClick(QPointF position);

  DrawingPicture picture_;
  QBasicTimer sharpening_;  // runs out when a large drawing has come to rest, and is drawn
  VIEWSTATE sharpened_;     // as it is then
  CCadCursor cursor_;
  EdgeButtons edgeButtons_;
  std::unique_ptr<DrawingTiles> tiles_;  // null: it shows its drawing
  QBasicTimer resting_;                  // runs out when the mouse has stood still
  int wheel_ = 0;                        // turned since the last step
  std::optional<QPointF> wheelPlace_;    // where it was turned, until the mouse moves
  int fittedWidth_ = 0;                  // of the window when its scale was set
  std::optional<QPointF> leftPress_;
  std::optional<QPointF> rightPress_;
  std::optional<std::size_t> gesture_;  // with both buttons: its direction
  std::optional<QPointF> panStep_;      // where the last step of a drag with the middle button ended
};
