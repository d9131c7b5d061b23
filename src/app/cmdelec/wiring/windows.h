// The windows of wiring. Pictures of ways and cuts are runs that were made so.
#pragma once

#include "app/cmdelec/wiring/lists.h"
#include "app/cmdelec/wiring/style.h"

bool ChooseCutShape(int& shape);                              // 切断種別の選択; false: cancelled
bool EditWireStyle(WireStyle& style);                         // 配線スタイル; likewise
bool EditWireSets(WireStyle& style, const WireLists& lists);  // 一括作画情報設定
