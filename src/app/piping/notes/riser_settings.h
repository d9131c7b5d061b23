// What 管表示線 keeps from one run to the next, and the window for it.
#pragma once

#include "app/piping/notes/riser_line.h"
#include "lib/shared/parameter_panel.h"

struct RiserSettings {
  RiserLineStyle style;
  int hasBend = 1, isLoose = 0;  // isLoose: what is drawn for a riser stays ungrouped
  double smallScaleFactor = 1.5;

  std::string heights =
      "1.0,1.5,2.0,2.5,3.0,3.5,4.0,4.5,5.0,5.5,6.0,6.5,7.0,7.5,8.0,8.5,9.0,9.5,10.0,10.5,11.0,11.5,12.0,12.5,13.0,"
      "13.5,14.0,14.5,15.0,15.5,16.0,16.5,17.0,17.5,18.0,18.5,19.0,19.5";
  std::string pitches = "0.0,0.5,1.0,1.5,2.0", ratios = "0.5,0.8,1.0,1.5", angles = "30,45,60,90";
  struct Range {
    double least, most;
  };
  Range height{0.5, 100}, pitch{0, 100}, ratio{0.1, 10}, angle{0, 90}, toText{0, 100}, thick{10, 500}, spacing{1, 100},
      betweenTexts{0, 100};

  std::vector<Parameter> Parameters();
  bool Edit();  // 設定; false: cancelled
};
