// The small tip beside the cursor that names what kind of point was found there.
#pragma once

#include <QLabel>

#include "main/server/server.h"

class CSnapWin final : public QLabel {
 public:
  static void ShowSnapKind(SnapKind kind);  // at the cursor; None hides it

 private:
  explicit CSnapWin(QPoint anchor);
  void timerEvent(QTimerEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void CheckCursor();  // it goes when the cursor has left the point

  QPoint anchor_;
};
