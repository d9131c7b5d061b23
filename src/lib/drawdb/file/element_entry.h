// One element as files hold it, before its members. Every generation of drawing files has an entry of its own.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "lib/drawdb/drawdb.h"

namespace drawdb {

enum class Generation { kVtx, kVtu, kTvs, kGma };  // the newest first
using LayerScales = std::array<double, 64>;        // one for each group of 16 layers

struct ElementEntry {
  PX_ELEMENT element{};
  std::string_view text;
  std::string_view picture;  // the file of an image or raster
  std::int32_t members = 0;
  std::int32_t figureGroup = 0;  // counted from 1; 0 is none
  std::vector<PX_LINK> links;
};

bool IsHeld(Generation generation, std::uint16_t type);  // has an entry in these files
std::size_t RecordSize(std::uint16_t type);              // how much of an element's record means something

// Archive is the reader or the writer.
template <class Archive>
void TransferVtx(Archive& file, ElementEntry& entry);
template <class Archive>
void TransferVtu(Archive& file, ElementEntry& entry);
template <class Archive>
void TransferTvs(Archive& file, ElementEntry& entry, Generation generation);  // also GMA

// The one raster of a VTU file, which stands in a chunk of its own.
template <class Archive>
void TransferVtuRaster(Archive& file, ElementEntry& entry);

template <class Archive>
void Transfer(Archive& file, ElementEntry& entry, Generation generation) {
  switch (generation) {
    case Generation::kVtx: return TransferVtx(file, entry);
    case Generation::kVtu: return TransferVtu(file, entry);
    default: return TransferTvs(file, entry, generation);
  }
}

}  // namespace drawdb
