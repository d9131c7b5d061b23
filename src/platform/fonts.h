// The faces that drawings name and the fonts that this desktop has for them.
#pragma once

#include <QFont>

#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

// The font of a face, "ＭＳ ゴシック", in a height of device pixels; a face that is not here gives the usual gothic.
EXPORTED QFont FontOf(std::string_view face, double pixelHeight);
EXPORTED std::vector<std::string> JapaneseFaces(bool proportional);  // those of fixed pitch, and the others if wanted
EXPORTED bool IsFace(std::string_view face);  // whether this desktop has it; a leading "@" is ignored

EXPORTED double WidthOf(std::string_view face, char16_t character);  // in heights of the face
bool HasBold(const QFont& font);  // a weight of its own; otherwise its strokes are only thickened

}  // namespace platform
