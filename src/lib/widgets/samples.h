// Small pictures, drawn by the drawing database with the styles of the drawing in front.
#pragma once

#include <QColor>
#include <QImage>
#include <QRect>

#include <functional>

#include "lib/drawdb/drawdb.h"

class QPainter;

const PX_STYLES& StylesInFront();  // the usual ones without a drawing

// One element in the middle of the area, in one colour. It is given in millimetres about its middle.
inline constexpr double kPixelsPerMillimetre = 3.5;
void DrawSample(QPainter& painter, const QRect& area, const PX_ELEMENT& element, const QColor& ink);

// A drawing that exists only for its picture, which shows all that `fill` puts into it.
EXPORTED QImage DrawPicture(const std::function<void(PX_DB&)>& fill, QSize size);
