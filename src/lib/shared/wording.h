// A plug-in that shares its commands with another one asks the user in its own words.
#pragma once

#include <span>

struct Phrase {
  const char* text;  // as the commands have it
  const char* own;
};

class Wording {  // declared once, where the plug-in names its commands
 public:
  explicit Wording(std::span<const Phrase> phrases);  // of several at one place the first counts
};

const char* Worded(const char* text);  // until the next one
