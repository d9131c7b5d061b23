// The strokes of the vector font, from the files "cfg/vect_s1.edf" to "vect_s3.edf".
#pragma once

#include <QPointF>

#include <vector>

using VectorStroke = std::vector<QPointF>;  // two points or more, in a cell one wide and one high; y runs downwards

const std::vector<VectorStroke>& StrokesOf(char16_t character);  // none for one that the font does not have
bool HasStrokeFile(int number);                                  // 1 to 3
