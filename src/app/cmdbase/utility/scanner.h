// Takes a picture from a scanner, which the user chooses and sets in a window.
#pragma once

#include <QImage>

// Null: the user cancelled, or was told why there is none. Without colours only black and white ones are taken; each
// kind remembers how it was scanned last.
QImage ScanAcquire(bool takesColours);
