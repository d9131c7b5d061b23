// The small picture of a drawing that its file holds: a Windows bitmap of 16 colours.
#pragma once

#include <QImage>

#include "lib/drawdb/drawdb.h"
#include "platform/riff.h"

namespace drawdb {

QImage DrawPreview(PX_DB& db);
void SavePreview(platform::RiffWriter& chunk, const QImage& preview, bool withFileHead);
QImage LoadPreview(platform::RiffReader chunk);  // null when it is none

}  // namespace drawdb
