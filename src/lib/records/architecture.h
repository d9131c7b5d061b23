// What the groups of architectural elements carry: 256 bytes that say what they are and how they were made. They don't
// begin as those of electrical work and piping do.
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

#pragma pack(pop)

static_assert(sizeof(Head) == 16 && sizeof(ColumnData) == 256 && offsetof(ColumnData, kind) == 32);
static_assert(sizeof(WallData) == 256 && offsetof(WallData, offset) == 44 && offsetof(WallData, faces) == 57 &&
              offsetof(WallData, core) == 62 && offsetof(WallData, finish) == 67 && offsetof(WallData, hatch) == 72 &&
              offsetof(WallData, hatch.gap) == 80 && offsetof(WallData, hatch.farAway) == 104 &&
              offsetof(WallData, studs.pitch) == 76 && offsetof(WallData, isSingleLine) == 122);

}  // namespace architecture
