// Commands that change what a drawing window shows.
#pragma once

#include <cstdint>

class CCadwinView;

int RunViewCommand(int id, std::intptr_t lParam);  // always 0

enum class Scroll { Up, Down, Left, Right };
int PanCadWndStep(CCadwinView* view, Scroll direction);
void PanCadWndByPixels(CCadwinView* view, double dx, double dy);  // the drawing follows the mouse
