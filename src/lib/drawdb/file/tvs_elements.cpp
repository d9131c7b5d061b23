// The entries of TVS and GMA files. Their records keep points as two coordinates and angles as cosine and sine.
#include <cmath>
#include <numbers>

#include "lib/drawdb/file/old_entry.h"

namespace drawdb {

namespace {

// The style bits that these files hold. The two above them stay as the element has them.
constexpr std::uint16_t kTextStyles = 0x3F;

// Records whose content is not kept: what follows their layer.
struct Filler {
  std::uint16_t type;
  std::uint8_t size;
};
// The sizes count from behind the layer and its neighbours, where TransferRecord looks a type up
// here. A wrong size would shift all that is read after it.
constexpr Filler kFillers[] = {{PX_TYPE_GROUP, 136}, {PX_TYPE_GROUP2, 30}, {26, 182}, {51, 168}};

struct Direction {
  double cosine;
  double sine;

  double Angle() const {
    const double angle = std::atan2(sine, cosine);
    // Broken numbers in a file would make the angle NaN, which is unequal even to itself; it
    // becomes 0 instead.
    return std::isfinite(angle) ? angle : 0;
  }
};

// Rounding may turn the direction by a hair. It is turned back, so that a drawing saved again and again stays the same.
Direction DirectionOf(double angle) {
  // Brought into -pi to pi first, the range of atan2, or the comparison below could never succeed.
  angle = std::remainder(angle, 2 * std::numbers::pi);
  Direction direction{std::cos(angle), std::sin(angle)};
  // The smaller part is the one to adjust, as its floating-point steps are finer. Near pi / 2 that
  // is the cosine.
  const bool steep = std::abs(direction.sine) > std::abs(direction.cosine);
  double& part = steep ? direction.cosine : direction.sine;
  // With a positive sine a greater cosine means a smaller angle, with a negative sine a greater
  // one. For the sine, the sign of the cosine decides likewise.
  const bool grows = steep ? direction.sine < 0 : direction.cosine > 0;  // the angle does, with the part
  // At most eight of the smallest steps; if none hits the angle exactly, the last one stands.
  for (int i = 0; i < 8 && direction.Angle() != angle; ++i) {
    const bool up = (direction.Angle() < angle) == grows;
    // Both targets lie beyond the range of a sine or cosine, so they only give the way to go.
    part = std::nextafter(part, up ? 2 : -2);
  }
  return direction;
}

// Writes the cosine and sine of the angle, then puts back the angle that they yield. Saving thus
// changes the field, too: 3 pi / 2 becomes -pi / 2, just as a reader will find it.
template <class Archive>
void TransferAngle(Archive& file, void* field) {
  double angle = 0;
  std::memcpy(&angle, field, sizeof angle);
  Direction direction = DirectionOf(angle);
  file.Number(direction);
  angle = direction.Angle();
  std::memcpy(field, &angle, sizeof angle);
}

// Only x and y are in the file. The z is cleared in both directions, so saving flattens the point
// in memory as well.
template <class Archive>
void TransferPoint(Archive& file, DPOINT& point) {
  file.Range(&point, &point.z);
  point.z = 0;
}

template <class Archive>
void TransferText(Archive& file, PX_TEXT& text) {
  auto style = static_cast<std::uint16_t>(text.style & kTextStyles);
  file.Range(&text, &text.offsetX);
  file.Gap(1);
  file.Range(&text.offsetX, &text.angle);
  TransferAngle(file, &text.angle);
  // The file has a second direction here. It goes through the bytes from `gap` on, which Essence
  // clears before texts are compared.
  TransferAngle(file, &text.gap);
  file.Range(&text.height, &text.style);
  file.Number(style);
  // Only the bits under the mask come from the file: with 0xC5 in the element, 0x05 is written and
  // 0xC5 remains.
  text.style = static_cast<std::uint8_t>((text.style & ~kTextStyles) | (style & kTextStyles));
  file.Gap(16);
  TransferPoint(file, text.position);
  file.Gap(56);
  text.normal = {0, 0, 1};
}

template <class Archive>
void TransferSymbol(Archive& file, PX_SYMBOL& symbol) {
  file.Range(&symbol.scale, &symbol.scale2);
  // The file has one scale for both directions, and a differing second one is given up when
  // saving, too.
  symbol.scale2 = symbol.scale;
  TransferAngle(file, &symbol.angle);
  TransferPoint(file, symbol.position);
  file.Gap(2);
}

template <class Archive>
void TransferImage(Archive& file, PX_IMAGE& image) {
  TransferPoint(file, image.corner);
  TransferPoint(file, image.oppositeCorner);
  file.Gap(32);
}

// `gap` follows each point; the compact form has none.
template <class Archive>
void TransferGeometry(Archive& file, PX_ELEMENT& element, std::size_t gap) {
  const auto point = [&](DPOINT& p) {
    TransferPoint(file, p);
    file.Gap(gap);
  };
  switch (element.type) {
    case PX_TYPE_LINE: point(element.line.start); return point(element.line.end);
    case PX_TYPE_POINT: return point(element.point.position);
    case PX_TYPE_CIRCLE:
      point(element.circle.centre);
      file.Range(&element.circle.radius, &element.circle.normal);
      element.circle.normal = {0, 0, 1};
      return file.Gap(gap);
    case PX_TYPE_ARC:
      point(element.arc.centre);
      file.Range(&element.arc.radius, &element.arc.startAngle);
      TransferAngle(file, &element.arc.startAngle);
      TransferAngle(file, &element.arc.endAngle);
      element.arc.normal = {0, 0, 1};
      // Just the flag in front of the normal. An arc has it where a circle has its last gap.
      return file.Range(&element.arc.reversed, &element.arc.normal);
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC:
      point(element.ellipse.centre);
      point(element.ellipse.majorEnd);
      file.Range(&element.ellipse.ratio, &element.ellipse.normal);
      if (element.type == PX_TYPE_ELLIPSE) {
        element.ellipse.normal = {0, 0, 1};
        return file.Gap(gap);
      }
      TransferAngle(file, &element.ellipse.startAngle);
      TransferAngle(file, &element.ellipse.endAngle);
      // An elliptic arc keeps its normal in another field than a full ellipse, behind the angles.
      element.ellipse.arcNormal = {0, 0, 1};
      return file.Range(&element.ellipse.reversed, &element.ellipse.arcNormal);
    case PX_TYPE_SYMBOL: return TransferSymbol(file, element.symbol);
    case PX_TYPE_IMAGE: return TransferImage(file, element.image);
  }
}

// The first four kinds have a shorter form of their own; of the others only the zeros in front are left out.
template <class Archive>
void TransferCompact(Archive& file, PX_ELEMENT& element) {
  // Fields that are passed over here keep what the element already has: the paper space and the
  // sizes of the marks, for points also the line type, and for circles the marks themselves.
  file.Range(&element.subType, &element.paperSpace);
  file.Range(&element.colour, &element.lineType);
  if (element.type != PX_TYPE_POINT) file.Range(&element.lineType, &element.startMark);
  if (element.type == PX_TYPE_LINE || element.type == PX_TYPE_ARC) {
    file.Range(&element.startMark, &element.startMarkSize);
  }
  TransferGeometry(file, element, 0);
}

template <class Archive>
void TransferRecord(Archive& file, PX_ELEMENT& element, bool compact) {
  std::uint16_t type = compact ? element.type : 0;
  file.Number(type);
  // A type other than 0 in front means the compact form. With 0, fourteen more bytes of padding
  // follow and then the real type. GMA files take this way whatever the first number says.
  if (!compact || type == 0) {  // in a compact file, too, whole records are told by their zeros
    compact = false;
    type = element.type;
    file.Gap(14);
    file.Number(type);
  }
  element.type = type;
  if (compact && type <= PX_TYPE_ARC) return TransferCompact(file, element);

  file.Range(&element.subType, &element.layer);
  file.Gap(2);
  file.Range(&element.layer, &element.paperSpace);
  if (type == PX_TYPE_FIGURE_GROUP) {
    file.Range(&element.figureGroup, element.figureGroup.gap);
    file.Gap(2);
    return file.Range(&element.figureGroup.extent, &element.figureGroup + 1);
  }
  const auto* filler = std::ranges::find(kFillers, type, &Filler::type);
  // Nothing of these is kept but the fields read so far. A PX_TYPE_GROUP2 goes on as a plain
  // group, since what it has beyond one is skipped.
  if (filler != std::end(kFillers)) {
    if (type == PX_TYPE_GROUP2) element.type = PX_TYPE_GROUP;
    return file.Gap(filler->size);
  }
  // Other types have no known length, so the entry can't be passed over and the whole transfer
  // fails.
  if (type != PX_TYPE_IMAGE && !IsHeld(Generation::kTvs, type)) return file.Fail();
  file.Gap(2);
  if (type == PX_TYPE_TEXT) return TransferText(file, element.text);
  file.Range(&element.colour, &element.startMarkSize);
  // In whole records two bytes of padding follow each point, in compact ones none.
  TransferGeometry(file, element, 2);
}

}  // namespace

template <class Archive>
void TransferTvs(Archive& file, ElementEntry& entry, Generation generation) {
  // The counts of tags and data take 16 bits here. The record's form depends on the generation:
  // compact for TVS, whole for GMA.
  TransferOldEntry<std::uint16_t>(file, entry, generation,
                                  [&] { TransferRecord(file, entry.element, generation == Generation::kTvs); });
}
// The template's body is visible in this file only, so both archives that others use must be named
// here.
template void TransferTvs(LoadArchive&, ElementEntry&, Generation);
template void TransferTvs(SaveArchive&, ElementEntry&, Generation);

}  // namespace drawdb
