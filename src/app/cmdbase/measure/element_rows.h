// What an element is, as rows of words and numbers for the user.
#pragma once

#include <string>
#include <vector>

#include "lib/cadapi/cadapi.h"

struct ElementRow {
  std::string caption;
  std::string value;
};

const char* KindName(std::uint16_t type);
std::string OwnName(PX_NODE* element);  // of a group, a part or a figure; empty without one
std::string PageCaption(int page);

std::vector<ElementRow> RowsOf(PX_NODE* element);
std::vector<ElementRow> CountKinds(const std::vector<PX_NODE*>& elements);
