// While a command holds a drawing (KOMSG_LOCK_DB), clicks go only to the windows on that drawing.
#pragma once

class CCadwinView;

bool MaySelectIn(const CCadwinView* view);
bool MayActivate(CCadwinView* view);  // a window that may takes the lock over
