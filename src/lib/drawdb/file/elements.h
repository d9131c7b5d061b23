// The "fgrp" and "elem" chunks of a drawing file: its figure groups and its elements.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/archive.h"
#include "lib/drawdb/file/element_entry.h"

namespace drawdb {

class ElementLoader {
 public:
  ElementLoader(PX_DB& db, Generation generation) : db_(db), generation_(generation) {}

  bool LoadFigureGroups(const platform::RiffReader& chunk);
  // With scales, one for each group of 16 layers, elements are brought to the scale of the first group.
  bool LoadElements(const platform::RiffReader& chunk, const LayerScales* scales = nullptr);

  bool LoadRaster(const platform::RiffReader& chunk);

  bool HasDropped() const { return dropped_; }  // elements that can't be used were left out

 private:
  bool BeginsFigureGroup(LoadArchive& file) const;
  bool BeginsEntry(LoadArchive& file) const;
  void LoadElement(LoadArchive& file, PX_NODE* group, int depth);
  void Rescale(PX_ELEMENT& element) const;
  void LoadMembers(LoadArchive& file, PX_NODE* group, std::int32_t count, int depth);
  PX_NODE* Add(ElementEntry& entry, PX_NODE* group);

  struct Instance {
    PX_NODE* node;
    std::int32_t figure;  // its number
  };
  struct Figure {
    PX_NODE* head;
    std::size_t firstInstance;  // of those within it
    int depth = 0;              // of figures within figures; 0: not known yet
    std::int32_t shown = 0;     // elements, also those of the figures within it
    bool isBeingJoined = false;
  };
  void JoinFigures();
  bool JoinWithin(std::size_t figure, int level);
  void Drop(PX_NODE* instance);

  PX_DB& db_;
  const Generation generation_;
  const LayerScales* scales_ = nullptr;
  std::vector<Figure> figures_;
  std::vector<Instance> instances_;  // which are not joined with their figures yet
  bool dropped_ = false;
};

class ElementSaver {
 public:
  ElementSaver(platform::RiffWriter& chunk, const PX_DB& db, Generation generation);

  std::int32_t CountElements() const;
  void SaveFigureGroups();
  void SaveElements();
  bool HasRaster() const { return raster_ != nullptr; }  // for a chunk of its own
  void SaveRaster();

  bool HasLeftOut() const { return leftOut_; }  // something that these files cannot hold

 private:
  bool IsSaved(const PX_NODE& element) const;  // a group without members is not
  std::int32_t CountMembers(const PX_NODE& group) const;
  void BeginFigureGroup(std::int32_t number);
  void Save(const PX_NODE& node);
  template <class Transfer>
  void SaveEntry(const PX_NODE& node, Transfer transfer);

  SaveArchive file_;
  const PX_DB& db_;
  const Generation generation_;
  std::unordered_map<const PX_NODE*, int> numbers_;  // of the figure groups that are saved
  const PX_NODE* raster_ = nullptr;
  bool leftOut_ = false;
};

}  // namespace drawdb
