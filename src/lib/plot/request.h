// Another command asks for an output: it starts the plug-in with kRequest behind the command's name.
#pragma once

#include <optional>

#include "lib/records/geometry_types.h"

namespace plot {

inline constexpr const char* kRequest = "/API";

struct Request {
  std::optional<DPOINT> centre;
  std::optional<DRECT> range;
  std::optional<double> ratio;  // of the output to the drawing's scale
};
Request ReadRequest();  // as the other command has written it down

void AnswerRequest(bool isDone);

}  // namespace plot
