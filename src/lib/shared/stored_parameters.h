// Reads what commands remember from one run to the next, by section and key. KoCmdParaSet writes it.
#pragma once

#include <string>

std::string GetCmdParaText(const char* section, const char* key, const std::string& defaultText);
int GetCmdParaInt(const char* section, const char* key, int defaultValue);
double GetCmdParaDouble(const char* section, const char* key, double defaultValue);
