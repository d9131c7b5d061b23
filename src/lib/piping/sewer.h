// Drains from manhole to manhole: which way they flow, and how deep they lie. Depths are below the ground.
#pragma once

#include "lib/piping/edit.h"

struct Manhole {
  PX_NODE* node = nullptr;
  DPOINT centre{};
  int number = 0;
  std::string name, kind, standard;
  double ground = 0, depth = 0;
};
std::optional<Manhole> ManholeOf(const Network& network, PX_NODE* element);  // nothing: it is none
PX_NODE* Put(PipingEdit& edit, const Manhole& manhole);                      // with the text that tells of it

struct SewerRun {  // the pipes between two manholes, as the water flows
  std::vector<PX_NODE*> pipes;
  PX_NODE* manholes[2]{};  // or another symbol; null: it ends without
  bool isKnown = false;    // how deep it lies; else it flows as it was drawn
  std::string sizeName;
  double size = 0, wall = 5, length = 0;
  double bottoms[2]{};  // of the pipe
};
std::optional<SewerRun> RunOf(const Network& network, PX_NODE* pipe);    // nothing: ten pipes or more
std::vector<SewerRun> RunsAt(const Network& network, PX_NODE* manhole);  // those that arrive come first
std::vector<SewerRun> AllRuns(const Network& network);                   // at the manholes of the drawing
// Its pipes get the levels that follow, with the texts that tell of them, and are cut anew where they cross others.
void Put(PipingEdit& edit, const SewerRun& run);
