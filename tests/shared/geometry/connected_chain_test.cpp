/*
 * Follows chains of elements that meet end to end and compares the order found with a string of
 * element numbers. Follow hands FollowChain two callbacks to reach the drawing and one that
 * decides at a branch, which also counts how often it is asked.
 */
#include "lib/shared/geometry/connected_chain.h"

#include "element.h"
#include "tolerances.h"

namespace {

struct Chains : WithTolerances {
  std::vector<PX_ELEMENT> drawing;
  int branches = 0;
  int choice = 0;  // at a branch; negative gives up

  // A node is just the address of an element in the vector, so the drawing must not be resized
  // while nodes are in use.
  PX_NODE* Node(std::size_t i) { return reinterpret_cast<PX_NODE*>(&drawing[i]); }

  // The numbers of the elements in order, and "o" for a closed chain.
  std::string Follow(std::size_t picked, DPOINT pick) {
    // The rectangle is ignored and the whole drawing returned, so FollowChain itself has to find
    // out which elements meet.
    const ChainGuide guide{
        .drawing = {.elementsIn =
                        [&](const DRECT&) {
                          std::vector<PX_NODE*> all;
                          for (std::size_t i = 0; i < drawing.size(); ++i) all.push_back(Node(i));
                          return all;
                        },
                    .read = [](PX_NODE* node) { return *reinterpret_cast<const PX_ELEMENT*>(node); }},
        .choose = [&](std::span<PX_NODE* const> nodes) {
          ++branches;
          return choice < 0 ? nullptr : nodes[static_cast<std::size_t>(choice)];
        }};
    const std::optional<ConnectedChain> chain = FollowChain(Node(picked), pick, guide);
    if (!chain) return "given up";
    std::string text;
    for (const PX_NODE* node : chain->elements) {
      text += std::to_string(reinterpret_cast<const PX_ELEMENT*>(node) - drawing.data());
    }
    EXPECT_EQ(chain->elements[chain->picked], Node(picked));
    return chain->isClosed ? text + "o" : text;
  }
};

}  // namespace

TEST_F(Chains, RunFromOneEndToTheOther) {
  drawing = {LineElement({0, 0}, {10, 0}), ArcElement({10, 5}, 5, 1.5 * kPi, 0), LineElement({15, 9}, {15, 5}),
             LineElement({15 + 1e-3, 9}, {30, 9})};  // the last one nearly meets
  EXPECT_EQ(Follow(1, {10, 0}), "210");
  EXPECT_EQ(Follow(1, {15, 5}), "012");
  EXPECT_EQ(Follow(3, {15, 5}), "3");
  EXPECT_EQ(branches, 0);
}

TEST_F(Chains, CloseOrBranch) {
  drawing = {LineElement({0, 0}, {10, 0}), LineElement({10, 10}, {10, 0}), LineElement({10, 10}, {0, 0}),
             CircleElement({0, 0}, 10)};
  // The circle passes through (10, 0) but has no ends there, so it makes no branch.
  EXPECT_EQ(Follow(0, {9, 0}), "012o");
  EXPECT_EQ(Follow(3, {9, 0}), "3o");

  drawing[3] = LineElement({10, 0}, {20, 0});
  EXPECT_EQ(Follow(0, {9, 0}), "012o");  // the first of both ways on
  EXPECT_EQ(branches, 1);
  choice = 1;
  EXPECT_EQ(Follow(0, {9, 0}), "1203");
  choice = -1;
  EXPECT_EQ(Follow(0, {9, 0}), "given up");
}
