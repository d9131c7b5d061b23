/*
 * Decides what the older generations can hold of an element's links, and when two elements count
 * as the same. OldLinks picks the links that an old entry has room for; TransferOldEntry calls it
 * before writing and again after reading. LookSame compares two records byte by byte once Essence
 * has levelled what makes no difference, on copies, so that the elements themselves stay as they
 * are.
 */
#include "lib/drawdb/file/old_entry.h"

#include <cmath>
#include <cstring>
#include <numbers>

#include "lib/records/element_fields.h"

namespace drawdb {

namespace {

constexpr std::int32_t kMostData = 256;
constexpr std::int32_t kFurtherText = 211;
// Tags stand before data and must stay there: TransferOldEntry gives the first links a value and
// all later ones a length and a payload.
constexpr std::int32_t kKinds[] = {8, kSystemTag, 212, 36, 37, kFurtherText};

// The record without what makes no difference.
PX_ELEMENT Essence(PX_ELEMENT element) {
  if (element.type == PX_TYPE_GROUP2) element.type = PX_TYPE_GROUP;
  switch (element.type) {
    case PX_TYPE_POINT: element.point.size = element.point.size != 0 ? element.point.size : 1; break;
    case PX_TYPE_CIRCLE: element.circle.normal = {}; break;
    case PX_TYPE_ARC: element.arc.normal = {}; break;
    case PX_TYPE_ELLIPSE: element.ellipse.normal = {}; break;
    case PX_TYPE_ELLIPTIC_ARC: element.ellipse.arcNormal = {}; break;
    case PX_TYPE_TEXT:
      element.text.gap = 0;
      element.text.slot = 0;
      element.text.normal = {};
      break;
    case PX_TYPE_RASTER:  // what its TIFF file says as well
      std::memset(element.raster.addresses, 0, sizeof element.raster.addresses);
      std::memset(&element.raster.stripSize, 0, offsetof(PX_RASTER, gap2) - offsetof(PX_RASTER, stripSize));
      break;
    case PX_TYPE_FIGURE_GROUP: std::memset(element.body, 0, sizeof element.body); break;
  }
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return element;
  ChangeFields<DPOINT>(element, fields->points, [](DPOINT p) { return DPOINT{p.x, p.y, 0}; });
  // Full turns drop out: 3 pi / 2 comes down to -pi / 2.
  ChangeFields<double>(element, fields->angles, [](double a) { return std::remainder(a, 2 * std::numbers::pi); });
  if (element.type == PX_TYPE_TEXT) return element;
  // Without a mark its size means nothing, and a size of zero or less counts as 1.
  if (element.startMark == 0 || element.startMarkSize <= 0) element.startMarkSize = 1;
  if (element.endMark == 0 || element.endMarkSize <= 0) element.endMarkSize = 1;
  return element;
}

}  // namespace

bool LookSame(const PX_ELEMENT& a, const PX_ELEMENT& b) {
  const PX_ELEMENT first = Essence(a);
  const PX_ELEMENT second = Essence(b);
  return std::memcmp(&first, &second, RecordSize(first.type)) == 0;
}

std::vector<PX_LINK> OldLinks(const std::vector<PX_LINK>& links, Generation generation) {
  std::vector<PX_LINK> held;
  if (links.empty()) return held;
  for (const std::int32_t kind : kKinds) {
    if (kind == kFurtherText && generation != Generation::kTvs) continue;
    // Only the first link of a kind counts. If it fails the test below, a later one of the same
    // kind is not tried.
    const auto link = std::ranges::find(links, kind, &PX_LINK::kind);
    if (link == links.end()) continue;
    if (IsOldTag(kind) ? link->value != 0 : link->payload != nullptr && link->length <= kMostData) {
      held.push_back(*link);
    }
  }
  return held;
}

}  // namespace drawdb
