// What the entries of the older generations have in common: around the record stand the counts, the text, and the few
// kinds of data that these files know.
#pragma once

#include <algorithm>

#include "lib/drawdb/file/archive.h"
#include "lib/drawdb/file/element_entry.h"
#include "lib/drawdb/file/links.h"

namespace drawdb {

inline constexpr std::int32_t kSystemTag = 210;
constexpr bool IsOldTag(std::int32_t kind) { return kind == 8 || kind == kSystemTag || kind == 212; }

// The links that an entry can hold, in its order.
std::vector<PX_LINK> OldLinks(const std::vector<PX_LINK>& links, Generation generation);

bool LookSame(const PX_ELEMENT& a, const PX_ELEMENT& b);  // though they may differ in what nobody reads

// The direction that a plane figure faces, which is always the same.
template <class Archive>
void TransferNormal(Archive& file, DPOINT& normal) {
  normal = {0, 0, 1};
  file.Range(&normal, &normal + 1);
  normal = {0, 0, 1};
}

// `Count` is the type of the counts. `record` transfers the record itself, from its type on.
template <class Count, class Archive, class Record>
void TransferOldEntry(Archive& file, ElementEntry& entry, Generation generation, Record record) {
  if constexpr (!Archive::kLoads) entry.links = OldLinks(entry.links, generation);
  std::vector<PX_LINK>& links = entry.links;
  auto tags = static_cast<Count>(std::ranges::count_if(links, IsOldTag, &PX_LINK::kind));
  auto data = static_cast<Count>(links.size() - tags);
  std::int32_t number = entry.element.type == PX_TYPE_SYMBOL ? entry.figureGroup - 1 : entry.members;
  file.Number(tags);
  file.Number(data);
  file.Number(number);
  record();
  const std::uint16_t type = entry.element.type;
  if (type == PX_TYPE_SYMBOL) {
    entry.figureGroup = number < 0 ? 0 : number + 1;
  } else if (HasMembers(type)) {
    entry.members = number;
  } else if (type == PX_TYPE_TEXT) {
    auto length = static_cast<std::uint16_t>(entry.text.size() + 1);
    file.Number(length);
    file.Block(entry.text, length);
  } else if (type == PX_TYPE_IMAGE && generation == Generation::kVtu) {
    auto length = static_cast<std::int32_t>(entry.picture.size());
    file.Number(length);
    file.Block(entry.picture, length);
  }

  for (int i = 0; i < tags + data && !file.HasFailed(); ++i) {
    if constexpr (Archive::kLoads) links.push_back({});
    PX_LINK& link = links[static_cast<std::size_t>(i)];
    file.Number(link.kind);
    if (i < tags) {
      file.Number(link.value);
      if (link.kind == kSystemTag && link.value == 0) link.value = 1;
    } else {
      file.Number(link.length);
      TransferPayload(file, link, link.length);
    }
  }
  if constexpr (Archive::kLoads) entry.links = OldLinks(links, generation);
}

}  // namespace drawdb
