// The window of the dimension settings. Each command tells its own lengths and draws its own samples.
#pragma once

#include <span>
#include <vector>

#include "app/cmdbase/dimension/figure.h"

struct DimensionWindow {
  struct Length {
    int id;
    const char* caption;
    double DimensionSettings::*value;
  };
  struct Page {
    const char* caption;
    std::span<const Length> lengths;
    int sampleId;
    // With the numbers of the lengths beside what they mean; a drawing unit is a millimetre.
    std::vector<DimensionFigure> (*sample)(const DimensionSettings& look);
  };
  const char* title;
  const char* defaults;  // the section that holds them
  bool hasTwoMarks;
  bool hasExtensions;
  std::span<const Page> pages;

  void Run(DimensionSettings& settings, const SettingsFile& file = SettingsFile::Configured("DIM")) const;
};
