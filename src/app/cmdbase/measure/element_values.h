// What the window of an element tells about its shape: positions, lengths and angles, or what a group holds.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/cmdbase/measure/element_names.h"

// Fields of the window.
inline constexpr int kFirstValue = 1113;
inline constexpr int kFirstCount = 1115;
inline constexpr int kLastValue = 1127;

struct ElementValue {
  int field = 0;
  std::string caption;
  std::string text;
  bool canChange = false;
};

std::string GroupName(PX_NODE* group);  // empty without one
void SetGroupName(PX_NODE* group, const std::string& name);
std::vector<PX_NODE*> MembersIn(PX_NODE* group);  // without those of groups within it

std::vector<ElementValue> ValuesOf(PX_NODE* element);
std::vector<ElementValue> CountOnPage(const std::vector<PX_NODE*>& elements);

// Both read "2 角度寸法" as 2; nothing when it does not begin with a number.
std::optional<int> WholeNumberIn(const std::string& typed);
std::optional<double> NumberIn(const std::string& typed);

// Puts what was typed into a field into the record, which then points to a text itself. False: no element can have it.
bool TakeValue(PX_ELEMENT& element, int field, const std::string& typed);
