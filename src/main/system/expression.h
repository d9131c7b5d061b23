// What a user may type into a field for a number: "1/50", "910*3".
#pragma once

#include <cstddef>
#include <string_view>

class CExprCalc {
 public:
  double Evaluate(
      std::string_view typed);  // 0 for what cannot be computed. Takes one operator; what follows is ignored

 private:
  double ReadNumber();
  char ReadOperator();  // a zero byte for none

  std::string_view text_;  // what is left to read
  bool failed_ = false;
};
