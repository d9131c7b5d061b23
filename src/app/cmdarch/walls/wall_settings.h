// What the wall command remembers, and the wall that follows from it.
#pragma once

#include "app/cmdarch/structure/members.h"
#include "lib/shared/parameter_panel.h"

struct WallSettings {
  Look faces{3, 4, 0, 0};
  Look finish{0, 4, 0, 0};  // without a layer of its own it is the wall's
  Look axis{0, 1, 5, 0};
  std::string layerName = "柱、壁"_sj;

  int level = 0;
  int isSingleLine = 0;
  double thickness = 300;
  double shift = 0;  // of the axis from the middle of the wall, to the right
  int hasRight = 0;
  int hasLeft = 0;
  double right = 30;  // finishes
  double left = 30;
  int showsAxis = 1;
  int symbol = 0;

  Look concrete[2]{{-1, 4, 3, 0}, {-1, 4, 0, 0}};  // inner and outer lines
  Look panels[2]{{-1, 4, 0, 0}, {-1, 4, 0, 0}};    // across the wall, and slanting
  Look blocks[2]{{-1, 4, 0, 0}, {-1, 4, 0, 0}};
  Look steel{-1, 4, 0, 0};
  Look studs{-1, 4, 0, 0};
  Look posts{-1, 4, 0, 0};
  double concreteGap = 2, concretePitch = 2000, concreteFarPitch = 4000, concreteFar = 1 / 75.0;
  double panelGap = 2, panelPitch = 600;
  double blockGap = 2, blockPitch = 400;
  double steelPitch = 450, steelSizes[3]{6 / 7.0, 3 / 7.0, 1 / 7.0};
  double studPitch = 455, studWidth = 45;
  double postPitch = 455, postWidth = 45;

  std::vector<Parameter> Parameters();
  Wall WallAlong(const PX_ELEMENT& axis) const;
  void AskForStyle();  // ｽﾀｲﾙ
};
