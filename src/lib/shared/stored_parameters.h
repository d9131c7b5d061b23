// What commands remember from one run to the next, by section and key; in a settings file of its own where one is
// named.
#pragma once

#include <string>

std::string GetCmdParaText(const char* section, const char* key, const std::string& defaultText,
                           const char* file = nullptr);
int GetCmdParaInt(const char* section, const char* key, int defaultValue, const char* file = nullptr);
double GetCmdParaDouble(const char* section, const char* key, double defaultValue, const char* file = nullptr);
void SetCmdPara(const char* section, const char* key, const char* value, const char* file = nullptr);
