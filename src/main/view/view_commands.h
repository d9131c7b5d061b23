// Commands that change what a drawing window shows.
#pragma once

#include <cstdint>

class CCadwinView;

enum class Scroll { Up, Down, Left, Right };
int PanCadWndStep(CCadwinView* view, Scroll direction);
void PanCadWndByPixels(CCadwinView* view, double dx, double dy);  // the drawing follows the mouse
