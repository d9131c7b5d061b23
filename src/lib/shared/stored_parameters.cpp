#include "lib/shared/stored_parameters.h"

#include <cstdlib>

#include "lib/cadapi/cadapi.h"
#include "platform/text.h"

std::string GetCmdParaText(const char* section, const char* key, const std::string& defaultText, const char* file) {
  char text[257] = "";
  if (file != nullptr) {
    cadapi_GetPrivateProfileString(section, key, defaultText.c_str(), text, sizeof text, file);
  } else {
    KoCmdParaGet(section, key, defaultText.c_str(), text);
  }
  return text;
}

int GetCmdParaInt(const char* section, const char* key, int defaultValue, const char* file) {
  return std::atoi(GetCmdParaText(section, key, platform::Format("%d", defaultValue), file).c_str());
}

double GetCmdParaDouble(const char* section, const char* key, double defaultValue, const char* file) {
  return std::atof(GetCmdParaText(section, key, platform::Format("%f", defaultValue), file).c_str());
}

void SetCmdPara(const char* section, const char* key, const char* value, const char* file) {
  if (file != nullptr) {
    cadapi_WritePrivateProfileString(section, key, value, file);
  } else {
    KoCmdParaSet(section, key, value);
  }
}
