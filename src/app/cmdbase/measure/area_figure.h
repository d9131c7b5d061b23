// What 面積 leaves in the drawing: a group with the line, if any, the number, its unit and the raised 2.
#pragma once

#include "lib/shared/change.h"

inline constexpr int kAreaFigure = 10000;  // the tag of the group

struct AreaData {  // of the group, for who reads it from there
  double area;     // drawing units
  int unit;        // of the text, from 1 on
  char rest[244];
} __attribute__((packed));

struct AreaUnit {
  const char* name;
  double length;  // drawing units
};
inline constexpr AreaUnit kAreaUnits[] = {{"m", 1000}, {"cm", 10}, {"mm", 1}};

// It came into the drawing so much larger. What else the user has written there stays.
void TellNewArea(PX_NODE* element, double growth, Change& change);
