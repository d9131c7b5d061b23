#pragma once

#include <QImage>

QImage PlayMetafile(QByteArray metafile, QSize size);  // null when it is none
