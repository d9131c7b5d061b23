// The windows of 拾い出し集計.
#pragma once

#include "lib/takeoff/takeoff_command.h"

// Each returns whether the user agreed; otherwise all is as it was.
bool EditTargets(std::vector<TakeoffTarget>& targets, const char* keepsLinesApart, int& lineTypesApart);
bool EditTable(const TakeoffTable& table, std::span<const TakeoffRow> rows, TakeoffHeading& heading);

// Asks for the printer, too, whose options stand in that file.
void PrintForm(const TakeoffTable& table, std::span<const TakeoffRow> rows, TakeoffHeading& heading,
               std::string& printerName, const std::filesystem::path& optionsFile);
