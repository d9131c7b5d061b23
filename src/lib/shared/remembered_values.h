// What commands remember and their panels show, in the words of the panels: for who changes it without running them.
#pragma once

#include <string>
#include <vector>

struct RememberedValue {
  std::string caption;
  std::string file, section, key;  // no file: where those of all commands are
  std::string factory;             // as long as nothing is stored
  bool isNumber = true;            // between these; empty: any
  std::string least = {}, most = {};
};
