#include "lib/shared/stored_parameters.h"

#include <cstdlib>

#include "lib/cadapi/cadapi.h"
#include "platform/text.h"

std::string GetCmdParaText(const char* section, const char* key, const std::string& defaultText) {
  char text[257] = "";
  KoCmdParaGet(section, key, defaultText.c_str(), text);
  return text;
}

int GetCmdParaInt(const char* section, const char* key, int defaultValue) {
  return std::atoi(GetCmdParaText(section, key, platform::Format("%d", defaultValue)).c_str());
}

double GetCmdParaDouble(const char* section, const char* key, double defaultValue) {
  return std::atof(GetCmdParaText(section, key, platform::Format("%f", defaultValue)).c_str());
}
