#pragma once

#include <QImage>

QImage ReadBitmap(const QByteArray& bitmap);  // as pixels lie in memory: without a file header; null when it is none
