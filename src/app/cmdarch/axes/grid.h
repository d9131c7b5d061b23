// 通り芯: a grid of axis lines in two directions, with their symbols and dimensions.
#pragma once

#include "app/cmdarch/look.h"
#include "lib/shared/element_tree.h"
#include "lib/shared/parameter_panel.h"

inline constexpr std::size_t kMostAxes = 99;

struct GridStyle {
  std::string firstLabels[2]{"X1", "Y1"};
  int usualGap = 3000;
  Look lines{2, 1, 5, 0};
  Look symbol{2, 7, 0, 0};
  Look leader{2, 1, 5, 0};
  double radius = 15;  // this and all other lengths on paper
  double labelHeight = 10, labelRatio = 0.8, labelPitch = 1;
  double symbolGap = 3;  // between a line and its leader
  std::string labelFont = "VectorFont";
  double overhangs[2]{15, 15};  // of the lines in each direction
  double tierGap = 15;          // between the dimensions and the overall one
  double dimensionGap = 3, dimensionOver = 2;
  double textHeight = 6, textPitch = 1, textRatio = 0.8, textGap = 0.5;
  std::string textFont = "VectorFont";
  int dimensionColour = 1, extensionColour = 1, textColour = 7;
  int dimensionMark = 2;
  double markSize = 1;  // of other dimensions, too
  int decimals = 0, trimsZeros = 0;
  int dimensionLayer = 5;
  std::string layerName = "通り芯"_sj, dimensionLayerName = "寸法"_sj;
  int keepsLabels = 0;  // 削除挿入時記号変更しない

  std::vector<Parameter> Parameters();
};

struct GridRow {  // of symbols or dimensions
  int isOn = 0;
  double offset = -1;  // on paper; below 0 it is pointed
};

struct GridRows {  // by sides
  GridRow dimensions[4]{{1, -1}, {0, -1}, {0, -1}, {1, -1}};
  GridRow symbols[4]{{0, -1}, {1, -1}, {1, -1}, {0, -1}};

  GridRow& operator[](int row) { return row < 4 ? dimensions[row] : symbols[row - 4]; }  // of all eight
};

struct Grid {
  enum Side { kTop, kBottom, kLeft, kRight };
  struct Axis {
    std::string label;
    double gap = 0;  // from the one before
  };

  DPOINT origin{};
  double angle = 0;
  std::vector<Axis> axes[2];  // side by side, and above each other
  GridRows rows;

  double Extent(int direction) const;
  double DistanceOf(const GridRow& row, int side, const GridStyle& style, double scale) const;  // from the lines' ends
  double OffsetAt(DPOINT point, int side, const GridStyle& style, double scale) const;          // on paper
};

ElementTree Drawn(const Grid& grid, const GridStyle& style, double scale);
std::optional<Grid> GridOf(const ElementTree& group, const GridStyle& style, double scale);
std::string NextAxisLabel(std::string label);

// The window for all that a grid is; false: cancelled. `edits`: the user wants to change one that stands.
bool AskForGrid(Grid& grid, GridStyle& style, bool& edits);
