// The drawing cursor that keys move: a blinking cross. While it is in use the mouse does not point into drawings.
#pragma once

#include "main/view/view.h"

class QPainter;

bool IsKeyCursorMode();
bool IsKeyCursorActive();  // else the mouse points: always in a service
void ToggleKeyCursorMode();
void EnterKeyCursorMode();  // begins where the mouse is
void LeaveKeyCursorMode();

DPOINT KeyCursorPoint();
void SetKeyCursorPoint(DPOINT point);
enum class Towards { Right = 1, Left, Up, Down };
void MoveKeyCursor(Towards direction, double distance);  // 0: the usual step
void SetKeyCursorStep(double distance);
bool KeyCursorJump(Towards direction);  // to the next element on the way; false without one

void PaintKeyCursor(const CCadwinView* view, QPainter& painter);
