// Which elements a search wants, by page, layer, kind, colour and line type.
#pragma once

#include "lib/drawdb/drawdb.h"

namespace drawdb {

struct SearchSwitches {
  PX_SEARCH wanted{};
  int lockMode = 0;  // 1: what lies on locked layers is left out
  int ignoresPageDetection = 0;
  bool findsMembers = false;           // of groups, instead of the groups
  bool findsColourlessPoints = false;  // in groups
};
extern SearchSwitches switches;

// Snaps also find what lies on pages that may not be edited.
class PageDetectionOff {
 public:
  PageDetectionOff() : before_(std::exchange(switches.ignoresPageDetection, 1)) {}
  ~PageDetectionOff() { switches.ignoresPageDetection = before_; }
  PageDetectionOff(const PageDetectionOff&) = delete;
  PageDetectionOff& operator=(const PageDetectionOff&) = delete;

 private:
  int before_;
};

bool IsWantedKind(std::uint16_t type);
bool IsWanted(const PX_ELEMENT& element, int space, const PX_DB& db);  // by all but its kind; not for groups

}  // namespace drawdb
