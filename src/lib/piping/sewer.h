// Drains from manhole to manhole: which way they flow, and how deep they lie. Depths are below the ground.
#pragma once

#include "lib/piping/edit.h"

struct Manhole {
  PX_NODE* node = nullptr;
  DPOINT centre{};
  int number = 0;
  std::string name, kind, standard;
  double ground = 0, depth = 0;
  PipeLook line{};
};
std::optional<Manhole> ManholeOf(const Network& network, PX_NODE* element);  // nothing: it is none
PX_NODE* Put(PipingEdit& edit, const Manhole& manhole);                      // with the text that tells of it

struct SewerRun {  // the pipes between two manholes, as the water flows
  std::vector<PX_NODE*> pipes;
  PX_NODE* manholes[2]{};  // or another symbol; null: it ends without
  bool isKnown = false;    // which way it flows; else as it was drawn
  bool hasDepths = false;  // somebody gave them; else it lies at the level at which it was drawn
  std::string kind, sizeName;
  double size = 0, wall = kUsualWall, length = 0;
  double bottoms[2]{};  // of the pipe, below the ground at its ends
  PipeLook line{};
};
inline constexpr std::size_t kMostPipesInRun = 10;  // with so many it is none
std::optional<SewerRun> RunOf(const Network& network, PX_NODE* pipe);
std::vector<SewerRun> RunsAt(const Network& network, PX_NODE* manhole);  // those that arrive come first
std::vector<SewerRun> AllRuns(const Network& network);                   // at the manholes of the drawing
// Its pipes get the levels that follow, with the texts that tell of them, and are cut anew where they cross others.
void Put(PipingEdit& edit, const SewerRun& run);
void PutFlow(PipingEdit& edit, const SewerRun& run);  // only which way it flows

// ---- from manhole to manhole ----

inline constexpr std::size_t kMostManholes = 200;  // that commands take on

struct Catchment {                 // what drains into an outlet
  std::vector<PX_NODE*> manholes;  // and other symbols between the runs; the outlet first
  std::vector<SewerRun> runs;      // each turned towards it
  bool isWhole = true;             // false: some run has too many pipes
};
Catchment CatchmentOf(const Network& network, PX_NODE* outlet);

struct Station {
  Manhole manhole;
  std::optional<SewerRun> next;  // to the one below
  std::vector<SewerRun> others;  // that meet the chain here
};
using SewerChain = std::vector<Station>;  // downstream
SewerChain ChainBetween(const Network& network, PX_NODE* from,
                        PX_NODE* to);  // empty: the one doesn't flow to the other

// From 1 on in their order. Where others in the drawing have these numbers, each keeps its own, and new ones are free.
void Number(const Network& network, std::span<Manhole* const> manholes);

struct Fall {
  double depth = 0;  // of the first manhole, or the last
  double percent = 2, step = 10, mud = 100;
  double unit = 0.1;  // what falls are rounded to
};
// All depths and bottoms. A manhole stays as deep as the other runs there need.
void Reckon(SewerChain& chain, const Fall& fall, bool fromBelow = false);
