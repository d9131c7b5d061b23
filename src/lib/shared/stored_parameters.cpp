#include "lib/shared/stored_parameters.h"

#include <cstdlib>

#include "lib/cadapi/cadapi.h"
#include "platform/text.h"

namespace {

std::string Stored(const char* section, const char* key, const std::string& defaultText) {
  char text[257] = "";
  KoCmdParaGet(section, key, defaultText.c_str(), text);
  return text;
}

}  // namespace

int GetCmdParaInt(const char* section, const char* key, int defaultValue) {
  return std::atoi(Stored(section, key, platform::Format("%d", defaultValue)).c_str());
}

double GetCmdParaDouble(const char* section, const char* key, double defaultValue) {
  return std::atof(Stored(section, key, platform::Format("%f", defaultValue)).c_str());
}
