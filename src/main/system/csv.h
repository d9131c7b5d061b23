// One line of comma-separated fields, as the definition files hold them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class CCsvParser {
 public:
  explicit CCsvParser(std::string_view line);

  std::vector<std::string> fields;  // at least one
};
