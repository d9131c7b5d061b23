// Elements may be tied to records of other programs: a short list of entries, a key and a value each.
#pragma once

#include "main/view/view.h"

// A mark of those with such an entry; null for the key or the value is any. Null when there is none.
PX_MARK* FindLinkedElements(PX_DB* db, const char* key, const char* value);

// Whether an element with a link proper lies there: then the click is not one into the drawing.
bool LinkClickAtPoint(CCadwinView* view, DPOINT point);
