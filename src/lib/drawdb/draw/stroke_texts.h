// Texts drawn with the strokes of the vector font.
#pragma once

#include "lib/drawdb/draw/pass.h"
#include "lib/drawdb/draw/text_box.h"

void DrawStrokes(Pass& pass, const PX_ELEMENT& text, const TextLayout& layout, DPOINT upperLeft);
