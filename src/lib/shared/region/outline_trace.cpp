/*
 * Grows an outline over the joints of a map. Begin lays the first piece and hands its far end to
 * Follow, which runs on while there is one way and stops at a branch; Choose goes on there with
 * the way nearest to the pick. Such a stop puts the outline's length and its joint on a stack, and
 * TakeBack cuts the outline back to the top entry, or to nothing.
 */
#include "lib/shared/region/outline_trace.h"

using namespace geometry;

std::vector<int> OutlineTrace::WaysFrom(int joint) const {
  std::vector<int> ways = map_.PiecesAt(joint);
  std::erase_if(ways, [&](int piece) { return std::ranges::find(outline_, piece) != outline_.end(); });
  return ways;
}

OutlineTrace::State OutlineTrace::Begin(PX_NODE* element, DPOINT pick) {
  outline_.clear();
  branches_.clear();
  ways_.clear();
  const int piece = map_.PieceNear(element, pick);
  if (piece < 0) return State::kEmpty;
  outline_ = {piece};
  const auto [start, end] = map_[piece].joints;
  if (start == end) return State::kClosed;
  // An outline leaves by one end and comes home by the other, so both need a further piece. The
  // first piece is already in the outline and does not count.
  if (WaysFrom(start).empty() || WaysFrom(end).empty()) {
    outline_.clear();
    return State::kCannotClose;
  }
  start_ = start;
  return Follow(-1, end);
}

// From a joint on, first along a given piece, then wherever there is but one way.
OutlineTrace::State OutlineTrace::Follow(int piece, int joint) {
  for (;;) {
    if (piece < 0) {
      std::vector<int> ways = WaysFrom(joint);
      if (ways.empty()) return TakeBack(State::kLedNowhere);
      if (ways.size() > 1) {
        ways_ = std::move(ways);
        branches_.push_back({outline_.size(), joint});
        return State::kAtBranch;
      }
      piece = ways[0];
    }
    const auto [start, end] = map_[piece].joints;
    const int next = start == joint ? end : start;
    // Coming to start_ closes the outline. Another joint that it already touches, even the one
    // just left, would make it cross itself.
    const bool crosses = next != start_ && std::ranges::any_of(outline_, [&](int old) {
                           return map_[old].joints[0] == next || map_[old].joints[1] == next;
                         });
    if (crosses) return TakeBack(State::kCrossedItself);
    outline_.push_back(piece);
    if (next == start_) {
      ways_.clear();
      return State::kClosed;
    }
    joint = next;
    piece = -1;
  }
}

void OutlineTrace::ReturnTo(const Branch& branch) {
  // Shortened first, because WaysFrom leaves out what is still in the outline.
  outline_.resize(branch.length);
  ways_ = WaysFrom(branch.joint);
}

OutlineTrace::State OutlineTrace::TakeBack(State why) {
  if (branches_.empty()) {
    outline_.clear();
    ways_.clear();
  } else {
    ReturnTo(branches_.back());
  }
  return why;
}

OutlineTrace::State OutlineTrace::Choose(DPOINT pick) {
  const int way = WayNear(pick);
  // ways_ is filled at a branch alone, so a way found here means that the stack is not empty.
  return way < 0 ? State::kEmpty : Follow(way, branches_.back().joint);
}

bool OutlineTrace::StepBack() {
  if (outline_.empty()) return false;
  if (!branches_.empty()) branches_.pop_back();
  TakeBack(State::kEmpty);
  return true;
}

int OutlineTrace::WayNear(DPOINT p) const {
  const auto distance = [&](int piece) { return Distance(map_[piece].figure.NearestTo(p), p); };
  const auto nearest = std::ranges::min_element(ways_, {}, distance);
  return nearest != ways_.end() ? *nearest : -1;
}

std::vector<PX_ELEMENT> OutlineTrace::Outline() const {
  std::vector<PX_ELEMENT> records;
  for (const int piece : outline_) records.push_back(map_[piece].record);
  return records;
}
