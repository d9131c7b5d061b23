// How dimensions look: one set of values for all dimension commands, kept in a settings file of their own.
#pragma once

#include <string>
#include <vector>

#include "lib/shared/settings_file.h"

// Lengths are millimetres on paper, or drawing units after InDrawing(). Outside of what is measured, the dimension line
// ends in a stub; where the text stands there, it leads up to the text and beyond it.
struct DimensionSettings {
  std::string font = "ＭＳ ゴシック"_sj;
  double textHeight = 15;
  double textPitch = 0;
  double textRatio = 0.8;
  int textColour = 4;
  int decimals = 2;
  int dropsZeros = 0;
  double textGap = 5;  // above the line

  int lineColour = 7;
  int startMark = 1;
  int endMark = 1;
  double stub = 20;
  double beyondText = 20;
  double beforeText = 20;
  double stubAngle = 8;  // the same for dimension arcs, in degrees
  double beyondTextAngle = 8;
  double beforeTextAngle = 8;

  int extensionColour = 5;
  double extensionGap = 10;  // from what is measured
  double extensionEnd = 20;  // beyond the dimension line
  int lineWidth = 0;
  int extensionWidth = 0;
  int stubIsLength = 0;  // also of an arc
  double slant = 0;      // of extension lines, in degrees

  static DimensionSettings Load(const SettingsFile& file = SettingsFile::Configured("DIM"));
  void TakeDefaults(const char* section, const SettingsFile& file);  // of what the settings window shows
  bool Save(const SettingsFile& file) const;                         // likewise

  DimensionSettings InDrawing() const;  // at the scale of the drawing

  std::string NumberText(double value) const;  // without groups of digits, which only the drawing has
};

// A measured value as dimensions write it: whoever changes what was measured takes this as the new text.
std::string DimensionText(double value);

// Up to nine texts to put before a number, which users may change in the file.
struct DimensionPrefixes {
  const char* section;
  const char* key;  // with the number of the text
  std::vector<const char*> usual;
  const char* version = nullptr;  // where the section has another one, the usual texts are written into it

  std::vector<std::string> Load(const SettingsFile& file) const;
};
extern const DimensionPrefixes kCirclePrefixes;
