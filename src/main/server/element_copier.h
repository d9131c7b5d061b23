// Elements changed as a whole, where they stand or in copies: moved, turned and scaled, on another page or layer, in
// another drawing or group. What they hold and carry comes along.
#pragma once

#include <unordered_map>
#include <vector>

#include "lib/curves/placement.h"
#include "lib/drawdb/drawdb.h"

struct ElementChange {
  geometry::Placement placement;
  int layer = -1;  // -1 is each element's own
  int page = -1;
  int paperSpace = -1;
  bool leavesGroup = false;

  bool Moves() const;
  bool Relocates() const { return layer >= 0 || page >= 0 || paperSpace >= 0 || leavesGroup; }
  void operator()(PX_ELEMENT& element) const;
};

// A marked group comes with its members, whether they are marked or not.
std::vector<PX_NODE*> ElementsOf(const PX_MARK* mark);

using OwnPlacements = std::unordered_map<const PX_NODE*, geometry::Placement>;  // of members, unlike their group's

bool ChangeWhole(PX_NODE* element, const ElementChange& change, PX_DB* db);

class ElementCopier {
 public:
  ElementCopier(PX_DB* from, PX_DB* to, const ElementChange& change = {}) : from_(from), to_(to), change_(change) {}

  // What figure groups hold lies in their own coordinates.
  void ReadFromFigureGroup() { readMapped_ = false; }
  void WriteIntoFigureGroup() { writeMapped_ = false; }

  void Replace(const PX_NODE* element, const PX_ELEMENT& record) {  // in its copy
    replaced_ = element;
    replacement_ = record;
  }

  void KeepPlaces() { keepsPlaces_ = true; }  // each copy stands behind its original, not in front of all

  // Null when the drawing refuses it, or one of its members.
  PX_NODE* Copy(PX_NODE* element, PX_NODE* group = nullptr);
  bool CopyAll(const std::vector<PX_NODE*>& elements, PX_NODE* group = nullptr);  // or none

 private:
  void Remove(PX_NODE* copy);
  PX_NODE* CopyAlone(PX_NODE* element, PX_NODE* group);
  PX_NODE* Append(PX_NODE* element, const PX_ELEMENT& record, PX_NODE* figureGroup);
  PX_NODE* FigureGroupOf(const PX_NODE* symbol, PX_ELEMENT& copy);

  PX_DB* from_;
  PX_DB* to_;
  ElementChange change_;
  OwnPlacements ownPlacements_;
  bool readMapped_ = true;
  bool writeMapped_ = true;
  bool keepsPlaces_ = false;
  const PX_NODE* replaced_ = nullptr;
  PX_ELEMENT replacement_{};
  // Those of another drawing and their copies here. What is mirrored shows mirror images: turned over upwards, and in
  // the second map sideways.
  std::unordered_map<PX_NODE*, PX_NODE*> figureGroups_[2];
};
