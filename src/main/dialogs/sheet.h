// What a user says of a drawing or one of its pages: the texts of its title, its scale and its sheet.
#pragma once

#include <string>
#include <vector>

#include "lib/drawdb/drawdb.h"
#include "lib/widgets/widgets.h"

struct Sheet {
  Sheet() = default;
  explicit Sheet(const PX_DBHEAD& info);
  void WriteTo(PX_DBHEAD& info) const;
  int Paper() const;  // its number
  bool operator==(const Sheet&) const = default;

  std::string name, author, remarks;
  double scale = 1;
  int size = 0;  // A0 to A6, B0 to B6, any other
  int isUpright = 0;
  double width = 0;  // millimetres
  double height = 0;
};

std::vector<std::string> ScalesToChoose();  // the usual ones, and others that were used lately

// The rows bind to the sheet; the window they stand in must keep the sizes to the chosen paper.
std::vector<rows::Row> SheetRows(Sheet& sheet);
void FollowPaper(Dialog& window, Sheet& sheet);
void RememberTexts(const Sheet& sheet);  // to offer them again
