// The faces, colours and fonts that the panels share, and how they give the keyboard back to the drawing.
#pragma once

#include <QColor>
#include <QFont>
#include <QRect>

#include <string_view>

class QPainter;
class QWidget;

QColor PanelColour();
void FillWithPanelColour(QWidget* widget);
QColor StyleColour(int number);  // of the drawing styles; 0 is black

inline const QColor kCaptionColour(50, 50, 50);

QFont PanelFont(int height, bool bold = false);  // pixels
QFont ButtonFont(int buttonHeight);

// From top to bottom: the upper half runs from the first colour to the second, the lower half from the third to the
// fourth.
struct FaceColours {
  QColor colours[4];
  static FaceColours Plain(const QColor& colour) { return {{colour, colour, colour, colour}}; }
};

inline const FaceColours kNormalFace{{{255, 255, 255}, {233, 241, 245}, {200, 220, 255}, {166, 184, 207}}};
inline const FaceColours kPressedFace = FaceColours::Plain({255, 222, 0});
inline const FaceColours kDisabledFace = FaceColours::Plain({231, 231, 231});

void PaintButtonFace(QPainter& painter, const QRect& area, const FaceColours& face);

// One line in the middle; a text that is too long keeps its beginning.
void PaintCaption(QPainter& painter, const QRect& area, std::string_view text);

void GiveFocusToView();
