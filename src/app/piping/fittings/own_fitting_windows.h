// The user registers fittings of his own: their names, sizes and angles in windows, their shapes from the drawing.
#pragma once

#include "lib/piping/own_fittings.h"

void EditOwnFitting(OwnFittings& fittings, OwnFitting fitting, const PipingMasters& masters);  // 単線形状の登録
void EditDoubleLineShapes(OwnFittings& fittings, const OwnFitting& fitting);                   // 複線形状の登録
bool DeleteOwnFitting(OwnFittings& fittings, const OwnFitting& fitting);                       // asks first
