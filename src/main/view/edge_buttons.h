// Buttons along the edges of a drawing window that scroll and zoom. They appear at an edge where the mouse rests.
#pragma once

#include <QAbstractButton>

#include <vector>

class CCadwinView;

enum Edge : int { kNoEdge = 0, kTopEdge = 1, kBottomEdge = 2, kLeftEdge = 4, kRightEdge = 8, kAllEdges = 15 };

class EdgeButtons {
 public:
  explicit EdgeButtons(CCadwinView& window);

  void Show(int edges);
  void LayOut();
  int EdgeAt(QPoint place) const;  // where the mouse asks for buttons

 private:
  struct Button {
    Edge edge;
    int place;  // along it: an arrow, the three that zoom, an arrow
    QAbstractButton* widget;
  };

  CCadwinView& window_;
  std::vector<Button> buttons_;
};
