#include "lib/curves/placed_record.h"

#include <gmock/gmock.h>

#include "lib/records/architecture.h"
#include "lib/records/electrical.h"

using namespace geometry;

namespace {

template <class Data>
Data Placed(const Data& data, const Placement& placement) {
  auto record = std::bit_cast<Record>(data);
  PlaceRecord(record, placement);
  return std::bit_cast<Data>(record);
}

architecture::WallData Wall(const char* code) {
  architecture::WallData wall{.thickness = 300, .rightFinish = 10, .leftFinish = 20, .offset = 50};
  std::copy_n(code, sizeof wall.head.code, wall.head.code);
  return wall;
}

const Placement kMirror = Mirroring({}, {1, 0});
const Placement kHalf = Moving({}, {100, 0}, 1, 0.5);

}  // namespace

TEST(PlacedRecord, WallsChangeSidesInAMirrorUnlessTheyAreRound) {
  struct {
    const char* code;
    Placement placement;
    double thickness, right, left, offset;
    int face;
  } const cases[] = {{"000000000401", kMirror, 300, 20, 10, -50, 2},
                     {"000000000401", kHalf, 150, 5, 10, 25, 1},
                     {"000000000501", kMirror, 300, 10, 20, 50, 1}};
  for (const auto& each : cases) {
    const architecture::WallData wall = Placed(Wall(each.code), each.placement);
    EXPECT_THAT((std::array{wall.thickness + 0, wall.rightFinish + 0, wall.leftFinish + 0, wall.offset + 0}),
                testing::ElementsAre(each.thickness, each.right, each.left, each.offset));
    EXPECT_EQ(PlacedTag(1, std::bit_cast<Record>(wall), each.placement), each.face);
    EXPECT_EQ(PlacedTag(architecture::kAxis, std::bit_cast<Record>(wall), each.placement), architecture::kAxis);
  }
}

TEST(PlacedRecord, StudsStandAsDrawnAndWhatLiesOnPaperStays) {
  architecture::WallData wall = Wall("000000000401");
  wall.symbol = architecture::WallData::kWoodStuds;
  wall.studs = {.pitch = 455, .sizes = {45}};
  wall = Placed(wall, kHalf);
  EXPECT_EQ(wall.studs.pitch + 0, 227.5);
  EXPECT_EQ(wall.studs.sizes[0] + 0, 22.5);
  wall.symbol = architecture::WallData::kConcrete;
  wall.hatch = {.gap = 2, .pitch = 2000, .pitchFarAway = 4000, .farAway = 0.01};
  wall = Placed(wall, kHalf);
  EXPECT_THAT((std::array{wall.hatch.gap + 0, wall.hatch.pitch + 0, wall.hatch.pitchFarAway + 0}),
              testing::ElementsAre(2, 1000, 2000));
}

TEST(PlacedRecord, SpiralStairsTurnWithTheirDrawing) {
  architecture::SpiralData stairs{.outerRadius = 1500, .innerRadius = 200, .from = 0, .to = 270};
  std::copy_n("000000001203", sizeof stairs.head.code, stairs.head.code);
  stairs = Placed(stairs, Mirroring({}, {0, 1}));
  EXPECT_EQ((std::array{stairs.from + 0, stairs.to + 0}), (std::array{-90, 180}));
}

TEST(PlacedRecord, WhatIsMeasuredInTheBuildingStays) {
  struct {
    const char* code;
    double length;
  } const cases[] = {{"100100000000", 2000}, {"200000000000", 2000}, {"100200000000", 4000}};  // a run, a rack, a riser
  for (const auto& [code, length] : cases) {
    electrical::RunData run{.length = 4000, .spare = 100};
    std::copy_n(code, sizeof run.head.code, run.head.code);
    run = Placed(run, kHalf);
    EXPECT_EQ(run.length + 0, length) << code;
    EXPECT_EQ(run.spare + 0, 100);
  }
}
