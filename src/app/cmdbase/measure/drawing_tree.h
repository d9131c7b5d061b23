// The elements of a drawing as a tree: pages, groups and what they hold. A branch is filled when it is opened.
#pragma once

#include <QTreeWidget>

#include <functional>

#include "lib/cadapi/cadapi.h"

class DrawingTree final : public QTreeWidget {
 public:
  DrawingTree();

  std::function<void(PX_NODE* element)> onElement;  // the user chose it
  std::function<void(int page)> onPage;

  void ShowElement(PX_NODE* element);
  // These highlight what they list.
  void ShowPages();
  void ShowGroups();  // those that users made
  void ShowParts();

 private:
  enum Kind { DEFINITIONS, PAGE, ELEMENT, HEAD };  // a part shows its members below its head

  QTreeWidgetItem* Add(QTreeWidgetItem* parent, Kind kind, const std::string& text, std::intptr_t what);
  QTreeWidgetItem* AddElement(QTreeWidgetItem* parent, PX_NODE* element, const std::string& name = {});
  void Fill(QTreeWidgetItem* item);
  void Choose(const QTreeWidgetItem* item) const;
  void List(bool (*belongs)(const PX_ELEMENT& element), const char* nameless);
};

std::vector<PX_NODE*> ElementsOnPage(int page);
