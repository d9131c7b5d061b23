// The window of the dimension settings. Each command tells its own lengths and draws its own samples.
#pragma once

#include <span>

#include "app/cmdbase/dimension/figure.h"

struct PX_DB;

// A dimension as the settings would have it. A drawing unit is a millimetre on paper.
class DimensionSample {
 public:
  DimensionSample(const DimensionSettings& look, PX_DB& picture) : look_(look), picture_(picture) {}

  const DimensionSettings& Look() const { return look_; }
  DimensionFigure NewFigure() const;
  void Add(const DimensionFigure& figure);
  void Add(PX_ELEMENT measured);
  void Number(int number, DPOINT at);  // of a length, beside what it means

 private:
  const DimensionSettings& look_;
  PX_DB& picture_;
};

struct DimensionWindow {
  struct Length {
    int id;
    const char* caption;
    double DimensionSettings::*value;
    const char* captionOfLength = nullptr;  // of an angle that the settings take for a length
  };
  struct Page {
    const char* caption;
    std::span<const Length> lengths;
    int sampleId;
    void (*draw)(DimensionSample& sample);
  };
  const char* title;
  const char* defaults;  // the section that holds them
  bool hasTwoMarks;
  bool hasExtensions;
  std::span<const Page> pages;

  void Run(DimensionSettings& settings, const SettingsFile& file) const;
};
