// Nodes with a box each, found by area. The tree lies in plain arrays: every 16 neighbours share a box one level up.
// What was added since it was arranged stands behind it and is looked through one by one, until that costs more than
// arranging anew.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "lib/records/geometry_types.h"

struct PX_NODE;

namespace drawdb {

inline constexpr double kFar = std::numeric_limits<double>::infinity();
inline constexpr DRECT kEverywhere{-kFar, kFar, kFar, -kFar};  // for what has no end, or no usable box

class BoxTree {
 public:
  void Reserve(std::size_t count) { entries_.reserve(count); }
  void Add(PX_NODE* node);
  void Remove(const PX_NODE* node) noexcept;
  void Renew(PX_NODE* node);  // measures it again if it is here

  // Measures what is new. Comes before Find.
  template <class Measure>
  void Update(Measure measure) {
    const bool arranges = IsWorthArranging();
    if (arranges) {
      std::erase_if(entries_, [](const Entry& entry) { return entry.node == nullptr; });
      if (!entries_.empty()) SetOrigin(measure(*entries_[entries_.size() / 2].node));
      measured_ = 0;
    }
    for (; measured_ < entries_.size(); ++measured_) {
      Entry& entry = entries_[measured_];
      if (entry.node != nullptr) entry.box = Rounded(measure(*entry.node));
    }
    if (arranges) Arrange();
  }

  void Find(std::span<const DRECT> areas, std::vector<PX_NODE*>& found);  // each node once

 private:
  struct Box {  // single precision, from the origin, rounded outwards
    float left, bottom, right, top;

    bool Touches(const Box& other) const {
      return left <= other.right && other.left <= right && bottom <= other.top && other.bottom <= top;
    }
    bool Touches(std::span<const Box> others) const {
      return std::ranges::any_of(others, [this](const Box& other) { return Touches(other); });
    }
    bool IsBounded() const;
  };
  struct Entry {
    Box box;
    PX_NODE* node;  // null: removed
  };

  bool Holds(const PX_NODE* node) const;
  bool IsWorthArranging() const;
  void SetOrigin(const DRECT& box);
  Box Rounded(const DRECT& box) const;
  void Arrange();
  static void Sort(std::span<Entry> entries);
  void Find(std::span<const Box> areas, std::size_t level, std::size_t first, std::vector<PX_NODE*>& found) const;

  std::vector<Entry> entries_;
  std::size_t inTree_ = 0;    // they come first
  std::size_t arranged_ = 0;  // in the tree, or kept out of it because they have no end
  std::size_t measured_ = 0;
  std::size_t lookedThrough_ = 0;         // outside the tree, since it was arranged
  std::vector<std::vector<Box>> levels_;  // each box holds 16 of the level below; the lowest holds entries
  double originX_ = 0;
  double originY_ = 0;
};

}  // namespace drawdb
