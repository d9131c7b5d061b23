// A picture of the program at work, for a machine without a display.
#pragma once

#include <string>

// Starts the line command once the window stands, gives it two points, writes the picture and closes the program.
void TakeWindowPicture(const std::string& file);
void AnswerForNobody();  // closes windows that ask, and prints what they say
