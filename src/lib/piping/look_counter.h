// What a group looks like on the whole: the looks that most of its members have. Private to the library.
#pragma once

#include <map>

#include "lib/piping/profile.h"
#include "lib/records/element.h"

class LookCounter {
 public:
  void Add(const PX_ELEMENT& member) {
    layer_ = member.layer + 1;
    ++colours_[member.colour];
    if (member.type == PX_TYPE_TEXT) return;
    ++lineTypes_[member.lineType];
    ++lineWidths_[member.lineWidth];
  }
  PipeLook Look() const { return {layer_, MostOf(colours_), MostOf(lineTypes_), MostOf(lineWidths_)}; }

 private:
  static int MostOf(const std::map<int, int>& counts) {  // of equals the smaller one
    const auto most = std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; });
    return most != counts.end() ? most->first : 0;
  }

  int layer_ = 0;
  std::map<int, int> colours_, lineTypes_, lineWidths_;
};
