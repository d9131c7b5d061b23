// Gaps where pipes cross.
#pragma once

#include "lib/piping/network.h"

// In the lower one of each two, all around these pipes. Where both lie equally high the user says which it is; false:
// he didn't.
bool CutCrossings(const std::vector<PX_NODE*>& pipes);

// 切断種別: names and pictures of how a gap looks. The list has a place for each PipeGap::Shape that it offers.
inline constexpr const char* kGapShapes = "ストレート切断,ツバ付切断,円弧溝,点線切断"_sj;
int PlaceOfGapShape(int shape);
int GapShapeAt(int place);
bool ChooseGapShape(int& place);  // 切断種別の選択
