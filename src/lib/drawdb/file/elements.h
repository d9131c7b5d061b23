// The "fgrp" and "elem" chunks of a drawing file: its figure groups and its elements.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "lib/drawdb/db/store.h"
#include "platform/riff.h"

namespace drawdb {

struct ElementEntry;
class LoadArchive;

class ElementLoader {
 public:
  explicit ElementLoader(PX_DB& db) : db_(db) {}

  bool LoadFigureGroups(const platform::RiffReader& chunk);
  bool LoadElements(const platform::RiffReader& chunk);

  bool HasDropped() const { return dropped_; }     // elements that can't be used were left out
  bool HasFoundImages() const { return images_; }  // which can't be read yet, so neither can the file

 private:
  void LoadElement(LoadArchive& file, PX_NODE* group, int depth);
  void LoadMembers(LoadArchive& file, PX_NODE* group, std::int32_t count, int depth);
  PX_NODE* Add(ElementEntry& entry, PX_NODE* group);
  void JoinInstances();

  PX_DB& db_;
  std::vector<PX_NODE*> figureGroups_;
  std::vector<std::pair<PX_NODE*, std::int32_t>> instances_;  // with the numbers of their figure groups
  bool dropped_ = false;
  bool images_ = false;
};

class ElementSaver {
 public:
  ElementSaver(platform::RiffWriter& file, const PX_DB& db)
      : file_(file), db_(db), numbers_(NumberUsedFigureGroups(&db)) {}

  void SaveFigureGroups();
  void SaveElements();

  static bool IsSaved(const PX_NODE& element);  // a group without members is not
  bool HasFoundImages() const { return images_; }

 private:
  void Save(const PX_NODE& node);
  void SaveRecord(const PX_NODE& node);

  platform::RiffWriter& file_;
  const PX_DB& db_;
  const std::unordered_map<const PX_NODE*, int> numbers_;
  bool images_ = false;
};

}  // namespace drawdb
