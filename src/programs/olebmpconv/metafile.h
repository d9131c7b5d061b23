// The pictures of old desktops: a list of what was drawn.
#pragma once

#include <QImage>

// Its window fills the picture, whatever is drawn in it. Null when it is none, or holds what is not drawn here.
QImage PlayMetafile(const QByteArray& metafile, QSize size);
