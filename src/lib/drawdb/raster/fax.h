// Rows of pixels as fax codings tell them: by the places where the colour changes.
#pragma once

#include <span>
#include <string>

#include "lib/drawdb/db/picture.h"

namespace drawdb {

// Decodes rows into the image from `first` up to `last`, and returns how many there were. What is broken or missing
// stays white. `inverted`: what is coded as white is black.
int DecodeT4(std::span<const std::uint8_t> data, BitImage& image, int first, int last, bool inverted);
int DecodeT6(std::span<const std::uint8_t> data, BitImage& image, int first, int last, bool inverted);

std::string EncodeT6(const BitImage& image);

}  // namespace drawdb
