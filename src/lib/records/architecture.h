// What the groups of architectural elements carry: 256 bytes that say what they are and how they were made. They don't
// begin as those of electrical work and piping do. Lengths are drawn ones where nothing else is said.
#pragma once

#include <cstddef>
#include <cstdint>

namespace architecture {

enum Tag : std::int32_t {  // of a group
  kGrid = 101,
  kColumn = 201,
  kRoundColumn = 205,
  kWall = 401,
  kArcWall = 501,
  kFirstOpening = 801,
  kFirstBay = 901,
  kLastOpening = 1000,
  kStairs = 1201,
  kTurningStairs = 1202,
  kSpiralStairs = 1203,
  kBeam = 1401,
  kAuxiliaryLine = 9001,
};

enum MemberTag : std::int32_t {  // of walls and columns, whose sides count from 1, and those of their finish from 11
  kFirstFinish = 11,
  kAxis = 21,  // also the strokes of an H
  kSymbol = 31,
  kStartPoint = 59901,  // also the centre of a column
  kEndPoint = 59902,
  kCutPoint = 59903,  // of a wall, in pairs: what lay between them was cut out
};

#pragma pack(push, 1)

struct Head {
  std::int16_t marker = 64;
  char code[12] = {};  // without an end: of most kinds the tag in digits
  char version[2] = {'0', '1'};
};

struct ColumnData {
  enum Kind : std::int32_t { kSquare, kConcrete, kSteel, kSteelInConcrete, kWood, kHBeam };

  Head head;
  std::int32_t width;  // of a round one: its diameter
  std::int32_t depth;
  double finish;
  Kind kind;
  std::byte rest[220];
};

struct LineLook {  // layers count from 1
  std::int16_t layer;
  std::uint8_t colour, type, width;
};

struct SymbolLook {
  std::int16_t colour;
  std::uint8_t type, width;
};

struct WallData {
  enum Symbol : std::int32_t { kNone, kConcrete, kPanels, kBlocks, kSteelStuds, kWoodStuds, kWoodPosts };

  Head head;
  double thickness;
  double rightFinish;
  double leftFinish;
  Symbol symbol;
  double offset;  // of the body, to the left; of an arc outwards
  std::int32_t level;
  std::uint8_t hasOwnLook;
  LineLook faces, core, finish;
  union {
    struct {  // concrete: inner and outer lines; panels and blocks: those across the wall and the slanting ones
      SymbolLook lines[2];
      double gap;  // on paper
      double pitch;
      double pitchFarAway;  // of concrete, in drawings whose scale is below the next value
      double farAway;
    } hatch;
    struct {
      SymbolLook line;
      double pitch;
      double sizes[3];  // steel: its height, width and lip as parts of the thickness; wood: its width
    } studs;
    std::byte symbolLook[50];
  };
  std::uint8_t isSingleLine;
  std::byte rest[133];
};

struct OpeningData {
  Head head;
  std::int32_t width, height;
  double thickness;  // of the wall
  std::int32_t cutsWall;
  double projection = 0.1;
  std::int32_t hasFrame;
  std::byte rest[208];
};

struct BayData {
  Head head;
  std::int32_t kind, width;
  double thickness;  // of the wall
  std::int32_t bayWall;
  double height;
  double none;
  std::int32_t angle, cutsWall;
  std::byte rest[196];
};

struct GridData {  // rows lie at the top, at the bottom, to the left and to the right
  Head head;
  std::int32_t counts[2];
  std::int32_t dimensionSides[2];  // right and left, top and bottom: 1, 2 or both
  std::int32_t dimensionRows[4];   // how far from the lines, on paper
  std::int32_t symbolSides[2];
  std::int32_t symbolRows[4];
  std::byte rest[184];
};

struct AxisSymbolData {  // of a group within that of the grid
  Head head;
  char label[4];
  std::byte rest[236];
};

struct FlightData {
  Head head;
  std::int32_t steps;
  double tread;
  std::int32_t breakMode, hidden, arrow;
  std::byte rest[216];
};

struct SpiralData {
  Head head;
  std::int32_t outerRadius, innerRadius;
  std::int32_t from, to;  // degrees, anticlockwise
  std::int32_t goesByAngle, steps, stepAngle, dashesRest, arrow;
  std::byte rest[204];
};

struct BeamData {  // of other programs
  struct Haunch {
    std::int32_t width, length;
  };
  struct End {
    std::int32_t width;
    Haunch right, left;
  };
  struct Side {  // seen from there
    std::int32_t depth, haunchLength;
  };

  Head head;
  std::int16_t none;
  End start, end;
  std::int32_t meanWidth;
  std::int32_t topLevel, depth;  // in the building
  Side startSide, endSide;
  std::int32_t levelDifferences[2];
  std::byte rest[162];
};

#pragma pack(pop)

static_assert(sizeof(Head) == 16 && sizeof(ColumnData) == 256 && offsetof(ColumnData, kind) == 32);
static_assert(sizeof(WallData) == 256 && offsetof(WallData, offset) == 44 && offsetof(WallData, faces) == 57 &&
              offsetof(WallData, core) == 62 && offsetof(WallData, finish) == 67 && offsetof(WallData, hatch) == 72 &&
              offsetof(WallData, hatch.gap) == 80 && offsetof(WallData, hatch.farAway) == 104 &&
              offsetof(WallData, studs.pitch) == 76 && offsetof(WallData, isSingleLine) == 122);
static_assert(sizeof(OpeningData) == 256 && offsetof(OpeningData, cutsWall) == 32);
static_assert(sizeof(BayData) == 256 && offsetof(BayData, cutsWall) == 56 &&
              offsetof(BayData, thickness) == offsetof(OpeningData, thickness));
static_assert(sizeof(GridData) == 256 && sizeof(AxisSymbolData) == 256);
static_assert(sizeof(FlightData) == 256 && sizeof(SpiralData) == 256);
static_assert(sizeof(BeamData) == 256 && offsetof(BeamData, meanWidth) == 58 && offsetof(BeamData, endSide) == 78);

}  // namespace architecture
