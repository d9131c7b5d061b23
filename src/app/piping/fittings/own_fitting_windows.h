// The user registers fittings of his own: their names, sizes and angles in windows, their shapes from the drawing.
#pragma once

#include "lib/piping/own_fittings.h"

// 単線形状の登録. Gives what is stored by then.
OwnFitting EditOwnFitting(OwnFittings& fittings, OwnFitting fitting, const PipingMasters& masters);
void EditDoubleLineShapes(OwnFittings& fittings, const OwnFitting& fitting);  // 複線形状の登録
bool DeleteOwnFitting(OwnFittings& fittings, const OwnFitting& fitting);      // asks first
