// The window of the right-button menu: columns of rows, with a copy of the command's panel before them.
#pragma once

#include <QWidget>

#include <functional>
#include <string_view>
#include <vector>

#include "main/panels/panel_box.h"
#include "main/panels/right_menu_file.h"

class RightMenuWindow final : public QWidget {
 public:
  explicit RightMenuWindow(QWidget* owner);

  void AddPanelCopy(PanelBox& box);
  void AddRow(const RightMenuRow& row) { Add(row, {}); }
  void AddSubMenu(const char* caption, std::vector<RightMenuRow> rows);
  void AddSnapButtons();
  void StartColumn();
  void ShowAt(QPoint cursor);  // on the screen

 private:
  void Add(const RightMenuRow& row, std::vector<RightMenuRow> subMenu);
  void paintEvent(QPaintEvent* event) override;

  int x_ = 2;
  int y_ = kTop;
  int columnWidth_ = 0;
  int bottom_ = 0;
  std::vector<QWidget*> column_;  // rows of the column that is being filled
  bool endsWithSeparator_ = false;
  std::vector<int> columnLines_;

  static constexpr int kTop = 5;
};
