// How every call reaches the main program, and what the calls remember between them. Private to the library.
#pragma once

#include "lib/cadapi/cadapi.h"

platform::WindowId MainWindow();  // 0 until the main program has named it

// Sends a message to the main window and returns the answer as what it is: a number, or a handle.
template <class Result = int, class Parameter = int>
Result Send(KOMSG message, std::intptr_t wParam = 0, Parameter lParam = {}) {
  return (Result)platform::Send(MainWindow(), {message, wParam, (std::intptr_t)lParam});  // addresses and numbers alike
}

inline platform::WindowId ActiveView() { return KoGetActiveCadWnd(); }  // 0 without one

// Between the caller's units and those of the drawing.
inline void ConvertCorners(DRECT& rectangle, int (*convert)(DPOINT*)) {
  DPOINT upperLeft{rectangle.left, rectangle.top, 0};
  DPOINT lowerRight{rectangle.right, rectangle.bottom, 0};
  convert(&upperLeft);
  convert(&lowerRight);
  rectangle = {upperLeft.x, upperLeft.y, lowerRight.x, lowerRight.y};
}

// How element records are completed on their way into the drawing.
struct ElementRules {
  bool automaticPage = true;   // take the current page
  bool automaticSpace = true;  // take the view's space
  bool keepMarkSizes = false;  // the record's own sizes of the marks at its ends
};
extern ElementRules elementRules;

void SetMarkSizes(PX_ELEMENT& element);
void SetPageAndSpace(PX_ELEMENT& element);  // those of the active view
void SetText(PX_ELEMENT& element, DPOINT position, const char* text, double angle, double pitch, double height,
             double widthRatio, int flags, int alignment);
