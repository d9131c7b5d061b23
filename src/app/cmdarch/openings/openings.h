// 建具: doors and windows, fitted into a wall.
#pragma once

#include "app/cmdarch/shapes.h"
#include "app/cmdarch/structure/members.h"

struct OpeningShape {
  std::string file, name, code;
  int tag = 0;
  int hasFrame = 0;
  bool isBay = false;
  bool isForArcs = false;
  bool growsWithDepth = false;  // about its middle, as wide as the cursor's way along and off the wall
  ShapeMaster master;
};

// As lists show them: in the user's order, then the others.
std::vector<OpeningShape> ReadOpeningShapes();
bool StoreOrder(const std::vector<OpeningShape>& shapes);

struct OpeningStyle {
  enum Base { kMiddle, kFirstEnd, kSecondEnd };

  Look look{4, 4, 0, 0};
  int base = kMiddle;
  int count = 1;
  double gap = 100;  // between several
  int hasWidth = 0;
  double width = 800;
  int hasHeight = 0;
  double height = 400;
  double projection = 30;  // of the frame out of the wall
  double bayWall = 50;
  int cutsWall = 0;
  double least = 1, most = 9999;  // sizes
};

struct BuiltOpenings {
  std::vector<Opening> openings;  // none: they don't fit
  double width = 0, height = 0;
};

// From a point of the wall's middle line towards the cursor.
BuiltOpenings OpeningsAt(const OpeningShape& shape, const OpeningStyle& style, const Wall& wall, DPOINT base,
                         DPOINT cursor, double scale);
PX_ELEMENT MiddleLineOf(const Wall& wall);
