// The records of data that a drawing and its elements carry, as files hold them.
#pragma once

#include <iterator>
#include <string_view>
#include <vector>

#include "lib/drawdb/drawdb.h"

namespace drawdb {

inline constexpr std::int32_t kLeastPayload = 256;  // where a record names no length

constexpr bool HasPayload(std::int32_t kind) {
  return (kind >= 3 && kind <= 5) || (kind >= 36 && kind <= 43) || kind == 211 || kind == 250;
}

template <class Archive>
void TransferPayload(Archive& file, PX_LINK& link, std::int32_t length) {
  std::string_view payload;
  if (link.payload != nullptr && link.length > 0) {
    payload = {static_cast<const char*>(link.payload), static_cast<std::size_t>(link.length)};
  }
  file.Block(payload, length);
  link.payload = payload.data();
}

template <class Archive>
void Transfer(Archive& file, PX_LINK& link) {
  file.Number(link.kind);
  file.Number(link.subId);
  std::int32_t length = HasPayload(link.kind) && link.length <= 0 ? kLeastPayload : link.length;
  file.Number(length);
  file.Number(link.value);
  file.Range(link.data, std::end(link.data));
  file.Gap(4);  // here and at the end files once kept addresses
  file.Range(link.words, std::end(link.words));
  file.Gap(8);
  if (HasPayload(link.kind)) TransferPayload(file, link, length);
  link.length = length;
}

template <class Archive>
void Transfer(Archive& file, std::vector<PX_LINK>& links) {
  auto count = static_cast<std::int32_t>(links.size());
  file.Number(count);
  for (std::int32_t i = 0; i < count && !file.HasFailed(); ++i) {
    if constexpr (Archive::kLoads) links.push_back({});
    Transfer(file, links[static_cast<std::size_t>(i)]);
  }
}

}  // namespace drawdb
