// How commands change what a drawing window shows.
#pragma once

#include <QPointF>

class CCadwinView;

enum class Scroll { Up, Down, Left, Right };
int PanCadWndStep(CCadwinView* view, Scroll direction);
void PanCadWndByPixels(CCadwinView* view, QPointF way);  // by whole ones; the drawing follows the mouse
void ShowPreviousView();
void ShowAllElements();
