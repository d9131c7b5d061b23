// The pages of a drawing, as its windows about them have them, and their tree.
#pragma once

#include <QTreeWidget>

#include <functional>
#include <map>
#include <vector>

#include "main/dialogs/sheet.h"

// Where a page lies in the drawing.
struct PagePlace {
  double x = 0;
  double y = 0;
  double slant = 0;  // degrees
  double scale = 1;
  double scaleY = 1;  // for programs that stretch what lies on it
  bool operator==(const PagePlace&) const = default;
};

struct PageEntry {
  int id = 0;  // 0 is the drawing itself
  int parent = 0;
  bool display = true;
  bool detect = true;
  Sheet sheet;
  PagePlace place;
  bool isGeodetic = false;       // x points north
  std::string file;              // of the drawing that it shows; empty: what is drawn here
  std::shared_ptr<PX_DB> shown;  // that drawing, when the page is new
  bool isNew = false;
  bool operator==(const PageEntry&) const = default;
};

class PageTree final : public QTreeWidget {
 public:
  PageTree();

  void Show(const std::vector<PageEntry>& pages);
  int Current() const;  // the page

  std::function<void(int page)> onChoose;
  std::function<void(int page, bool right)> onSwitch;  // a click on its lamp; none: it shows no lamps

 private:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }

  std::map<int, QTreeWidgetItem*> items_;  // by page
};
