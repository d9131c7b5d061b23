// In place of its drawing a window can show tiles: one for each page, or one for each layer of a page that the user has
// opened with the right button.
#pragma once

#include <QPixmap>
#include <QScrollBar>

#include <bitset>

#include "main/view/view.h"

class QPainter;

class DrawingTiles {
 public:
  explicit DrawingTiles(CCadwinView& window);

  void Outdate() { picture_ = {}; }  // the drawing has changed
  void Paint(QPainter& painter);
  void Press(Qt::MouseButton button, QPointF place);  // the left one picks a layer for the waiting command
  void Resize();
  QPointF InView(QPointF place) const;  // of the same drawing point, if the view showed its drawing

 private:
  struct Page {
    int number;
    std::string name;
    std::bitset<kLayers> layers;  // that have a name, or elements
  };

  void Draw();
  void ListPages();  // as they are now
  void Note(PX_NODE* node, const PX_ELEMENT& element);
  void Open(int page);
  const Page* Opened() const;      // whose layers are shown; null: the pages
  int First() const;               // tile on the screen
  QRect PlaceOf(int index) const;  // of the nine on the screen
  int IndexAt(QPointF place) const;
  int Count() const;
  int LayerOf(int tile) const;  // -1: none
  std::string CaptionOf(int tile) const;

  CCadwinView& window_;
  std::vector<Page> pages_;
  QPixmap picture_;     // of the tiles on the screen
  VIEWSTATE view_;      // which they show
  int opened_ = -1;     // the number of that page, or none
  QScrollBar screens_;  // of nine tiles each
};
