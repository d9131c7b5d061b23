// The entries of VTU files, which keep symbols and parts. Their records are cut out of the element's own.
#include "lib/drawdb/file/old_entry.h"

namespace drawdb {

namespace {

constexpr std::uint16_t kPlaceholder = 26;  // a record without content
constexpr std::uint16_t kComment = 53;      // data of a program that is gone

// All style bits but 0x40, which stays as the element has it.
constexpr std::uint16_t kTextStyles = 0xBF;

template <class Archive>
void TransferText(Archive& file, PX_TEXT& text) {
  auto style = static_cast<std::uint16_t>(text.style & kTextStyles);
  // `gap` lies within the range transferred next, so it is cleared first to be written as 0, and
  // cleared again below because loading may have filled it.
  text.gap = 0;
  text.slot = 0;
  file.Range(&text, &text.style);
  file.Number(style);
  text.style = static_cast<std::uint8_t>((text.style & ~kTextStyles) | (style & kTextStyles));
  file.Range(&text.position, &text.normal);
  TransferNormal(file, text.normal);
  text.gap = 0;
  text.slot = 0;
}

template <class Archive>
void TransferSymbol(Archive& file, PX_SYMBOL& symbol) {
  file.Range(&symbol.scale, &symbol.scale2);
  // Only the first scale is in the file. The second follows it when saving, too, so unequal scales
  // are lost.
  symbol.scale2 = symbol.scale;
  file.Range(&symbol.angle, &symbol + 1);
}

// Each range ends just before the normal, which TransferNormal handles: it writes (0, 0, 1) and
// ignores what it reads. The fields stand in the file as in memory, so moving one in the element
// changes the format.
template <class Archive>
void TransferGeometry(Archive& file, PX_ELEMENT& element) {
  switch (element.type) {
    case PX_TYPE_LINE: return file.Range(&element.line, &element.line + 1);
    // A point's marker and what lies behind it are not in the file.
    case PX_TYPE_POINT: return file.Range(&element.point.position, &element.point.marker);
    case PX_TYPE_CIRCLE:
      file.Range(&element.circle, &element.circle.normal);
      return TransferNormal(file, element.circle.normal);
    case PX_TYPE_ARC: file.Range(&element.arc, &element.arc.normal); return TransferNormal(file, element.arc.normal);
    case PX_TYPE_ELLIPSE:
      file.Range(&element.ellipse, &element.ellipse.normal);
      return TransferNormal(file, element.ellipse.normal);
    case PX_TYPE_ELLIPTIC_ARC:
      file.Range(&element.ellipse, &element.ellipse.arcNormal);
      return TransferNormal(file, element.ellipse.arcNormal);
    case PX_TYPE_SYMBOL: return TransferSymbol(file, element.symbol);
    case PX_TYPE_IMAGE: return file.Range(&element.image, &element.image + 1);
  }
}

template <class Archive>
void TransferRecord(Archive& file, PX_ELEMENT& element) {
  std::uint16_t type = element.type;
  // Files know one type of group only. The element is changed along with it, when saving as well
  // as when loading.
  if (type == PX_TYPE_GROUP2) type = PX_TYPE_GROUP;
  file.Number(type);
  element.type = type;
  // Such a record names its own length and has none of the common fields, so it must be left
  // before they are read. It is written with length 0.
  if (type == kComment) {
    std::uint32_t size = 0;
    file.Number(size);
    return file.Gap(size);
  }
  file.Range(&element.subType, &element.paperSpace);
  // These kinds have no colour or line fields in the file and must branch off before those are
  // transferred.
  switch (type) {
    case PX_TYPE_GROUP: return;
    case PX_TYPE_FIGURE_GROUP: return file.Range(&element.figureGroup, &element.figureGroup + 1);
    case PX_TYPE_TEXT: return TransferText(file, element.text);
    case kPlaceholder: return file.Gap(143);
  }
  if (!IsHeld(Generation::kVtu, type)) return file.Fail();
  // Stops before the sizes of the marks, which are not kept.
  file.Range(&element.colour, &element.startMarkSize);
  TransferGeometry(file, element);
}

// Elements of an older system are known by their text, and since by a tag.
void TagOlderSystem(std::vector<PX_LINK>& links) {
  const auto text = std::ranges::find(links, 36, &PX_LINK::kind);
  // A tag that is already there wins, and no second one is added.
  if (text == links.end() || std::ranges::count(links, kSystemTag, &PX_LINK::kind) > 0) return;
  // Relies on OldLinks having dropped links without a payload, so this runs only after
  // TransferOldEntry.
  const std::string_view characters(static_cast<const char*>(text->payload), static_cast<std::size_t>(text->length));
  // The value must not be 0, or OldLinks would drop the tag at the next saving.
  if (characters.starts_with("TOVIK")) links.push_back({.kind = kSystemTag, .value = 1});
}

}  // namespace

template <class Archive>
void TransferVtu(Archive& file, ElementEntry& entry) {
  // The counts of tags and data are single bytes here, against two in TVS and GMA files.
  TransferOldEntry<std::uint8_t>(file, entry, Generation::kVtu, [&] { TransferRecord(file, entry.element); });
  // Comes last because TransferOldEntry sorts and filters the links at its end. The new tag stands
  // behind the data until OldLinks puts it in its place for saving.
  if constexpr (Archive::kLoads) TagOlderSystem(entry.links);
}

// Its place and angle are not kept.
template <class Archive>
void TransferVtuRaster(Archive& file, ElementEntry& entry) {
  PX_RASTER& raster = entry.element.raster;
  std::int32_t present = 1;
  auto size = static_cast<std::int32_t>(entry.picture.size());
  // Written as 1. When loading, 0 says that there is no raster, but the rest of the record is read
  // all the same.
  file.Number(present);
  file.Gap(16);
  file.Number(size);
  file.Gap(24);
  file.Range(&raster.pixelWidth, &raster.stripSize);
  file.Gap(8);
  // Stops before the angle, and the next range starts only at the scales.
  file.Range(&raster.width, &raster.angle);
  file.Range(&raster.scaleX, raster.gap);
  file.Gap(16);
  file.Block(entry.picture, size);
  if constexpr (Archive::kLoads) {
    // The element keeps the type it came with, which tells the caller that no raster was found.
    if (present == 0) return;
    entry.element.type = PX_TYPE_RASTER;
    // Goes with an angle of 0, as the file has none; a cosine left at 0 would not be a direction.
    raster.cosine = 1;
    raster.rasterColour = 0xFFFFFF;
  }
}
// The bodies are visible in this file only, so each use from elsewhere needs its instance here.
template void TransferVtu(LoadArchive&, ElementEntry&);
template void TransferVtu(SaveArchive&, ElementEntry&);
template void TransferVtuRaster(LoadArchive&, ElementEntry&);
template void TransferVtuRaster(SaveArchive&, ElementEntry&);

}  // namespace drawdb
