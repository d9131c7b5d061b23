#include "lib/drawdb/search/box_tree.h"

#include <bit>

#include "lib/drawdb/db/store.h"

namespace drawdb {

namespace {

constexpr std::size_t kBranches = 16;
constexpr std::size_t kArrangingCost = 100;  // for an entry, counted in entries looked through

}  // namespace

void BoxTree::Add(PX_NODE* node) {
  entries_.push_back({{}, node});
  node->placeInIndex = static_cast<std::uint32_t>(entries_.size() - 1);
}

// A node that is not in it may still hold a place from before.
bool BoxTree::Holds(const PX_NODE* node) const {
  return node->placeInIndex < entries_.size() && entries_[node->placeInIndex].node == node;
}

void BoxTree::Remove(const PX_NODE* node) noexcept {
  if (Holds(node)) entries_[node->placeInIndex].node = nullptr;
}

void BoxTree::Renew(PX_NODE* node) {
  if (!Holds(node)) return;
  Remove(node);
  Add(node);
}

bool BoxTree::IsWorthArranging() const {
  return entries_.size() > 2 * arranged_ + kBranches || lookedThrough_ > kArrangingCost * entries_.size();
}

// ---- boxes ----

bool BoxTree::Box::IsBounded() const {
  return std::isfinite(left) && std::isfinite(bottom) && std::isfinite(right) && std::isfinite(top);
}

// Among the elements, so that single precision tells them apart also far from the drawing's own origin.
void BoxTree::SetOrigin(const DRECT& box) {
  originX_ = std::isfinite(box.left) ? box.left : 0;
  originY_ = std::isfinite(box.bottom) ? box.bottom : 0;
}

BoxTree::Box BoxTree::Rounded(const DRECT& box) const {
  if (!(box.left <= box.right && box.bottom <= box.top)) return Rounded(kEverywhere);
  const auto rounded = [](double value, double outwards) {
    constexpr double kMost = std::numeric_limits<float>::max();
    constexpr double kRounding = 1.2e-7;
    const double wide = value + outwards * std::abs(value) * kRounding;
    if (std::abs(wide) <= kMost) return static_cast<float>(wide);
    return wide * outwards > 0 ? static_cast<float>(outwards * kFar) : static_cast<float>(-outwards * kMost);
  };
  return {rounded(box.left - originX_, -1), rounded(box.bottom - originY_, -1), rounded(box.right - originX_, 1),
          rounded(box.top - originY_, 1)};
}

// ---- the tree ----

// Halves them again and again, across the longer side. All halves but the last hold a power of two, so that each run of
// 16, of 16 x 16 and so on is one of the parts.
void BoxTree::Sort(std::span<Entry> entries) {
  while (entries.size() > kBranches) {
    Box around = entries.front().box;
    for (const Entry& entry : entries) {
      around = {std::min(around.left, entry.box.left), std::min(around.bottom, entry.box.bottom),
                std::max(around.right, entry.box.right), std::max(around.top, entry.box.top)};
    }
    const std::size_t half = std::bit_ceil(entries.size()) / 2;
    const auto middle = entries.begin() + static_cast<std::ptrdiff_t>(half);
    if (around.right - around.left > around.top - around.bottom) {
      std::nth_element(entries.begin(), middle, entries.end(), [](const Entry& a, const Entry& b) {
        return a.box.left + a.box.right < b.box.left + b.box.right;
      });
    } else {
      std::nth_element(entries.begin(), middle, entries.end(), [](const Entry& a, const Entry& b) {
        return a.box.bottom + a.box.top < b.box.bottom + b.box.top;
      });
    }
    Sort(entries.first(half));
    entries = entries.subspan(half);
  }
}

void BoxTree::Arrange() {
  const auto unbounded =
      std::partition(entries_.begin(), entries_.end(), [](const Entry& entry) { return entry.box.IsBounded(); });
  inTree_ = static_cast<std::size_t>(unbounded - entries_.begin());
  arranged_ = entries_.size();
  lookedThrough_ = 0;
  Sort(std::span(entries_).first(inTree_));
  for (std::size_t i = 0; i < entries_.size(); ++i) entries_[i].node->placeInIndex = static_cast<std::uint32_t>(i);

  levels_.clear();
  const auto build = [&](std::size_t count, auto boxAt) {
    std::vector<Box>& level = levels_.emplace_back((count + kBranches - 1) / kBranches, boxAt(0));
    for (std::size_t i = 0; i < count; ++i) {
      const Box box = boxAt(i);
      Box& around = level[i / kBranches];
      if (i % kBranches == 0) around = box;
      around = {std::min(around.left, box.left), std::min(around.bottom, box.bottom), std::max(around.right, box.right),
                std::max(around.top, box.top)};
    }
  };
  if (inTree_ == 0) return;
  build(inTree_, [&](std::size_t i) { return entries_[i].box; });
  while (levels_.back().size() > kBranches) {
    const std::vector<Box> below = levels_.back();
    build(below.size(), [&](std::size_t i) { return below[i]; });
  }
}

// ---- finding ----

void BoxTree::Find(std::span<const DRECT> areas, std::vector<PX_NODE*>& found) {
  std::vector<Box> boxes;
  for (const DRECT& area : areas) boxes.push_back(Rounded(area));
  if (!levels_.empty()) Find(boxes, levels_.size(), 0, found);
  for (std::size_t i = inTree_; i < entries_.size(); ++i) {
    if (entries_[i].node != nullptr && entries_[i].box.Touches(boxes)) found.push_back(entries_[i].node);
  }
  lookedThrough_ += entries_.size() - arranged_;
}

// Looks through 16 boxes of the level below, or through 16 entries.
void BoxTree::Find(std::span<const Box> areas, std::size_t level, std::size_t first,
                   std::vector<PX_NODE*>& found) const {
  if (level == 0) {
    for (std::size_t i = first; i < std::min(first + kBranches, inTree_); ++i) {
      if (entries_[i].node != nullptr && entries_[i].box.Touches(areas)) found.push_back(entries_[i].node);
    }
    return;
  }
  const std::vector<Box>& boxes = levels_[level - 1];
  for (std::size_t i = first; i < std::min(first + kBranches, boxes.size()); ++i) {
    std::vector<Box> inside;
    std::ranges::copy_if(areas, std::back_inserter(inside), [&](const Box& area) { return area.Touches(boxes[i]); });
    if (!inside.empty()) Find(inside, level - 1, i * kBranches, found);
  }
}

}  // namespace drawdb
