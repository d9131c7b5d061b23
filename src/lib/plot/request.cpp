#include "lib/plot/request.h"

#include "lib/cadapi/cadapi.h"
#include "platform/ini.h"
#include "platform/modules.h"

namespace plot {

Request ReadRequest() {
  const platform::IniFile file(platform::UserFolder() / "plotapi.ini");
  const auto given = [&](const char* key) { return file.GetInt("SYSTEM", key, 0) != 0; };
  const auto value = [&](const char* key) { return file.GetReal("SYSTEM", key, 0); };
  Request request;
  if (given("B1")) request.centre = {value("DP_X"), value("DP_Y"), 0};
  if (given("B2")) {
    const auto [left, right] = std::minmax({value("DRECT_LEFT"), value("DRECT_RIGHT")});
    const auto [bottom, top] = std::minmax({value("DRECT_BOTTOM"), value("DRECT_TOP")});
    request.range = {left, top, right, bottom};
  }
  if (given("B3")) request.ratio = value("SCALE");
  return request;
}

void AnswerRequest(bool isDone) { KoCmdParaSet("PLOTAPI", "STOPFG", isDone ? "0" : "1"); }

}  // namespace plot
