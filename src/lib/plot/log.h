// What outputs did, for whoever looks for the cause of a fault: "print.log" in the user's folder.
#pragma once

#include <string>

#include "lib/plot/environment.h"

namespace plot {

class Log {
 public:
  // Keeps as much as the settings say. Of rasters the system log hears, too.
  explicit Log(Environment& settings) : level_(settings.Whole("LOG")), isOfRasters_(settings.IsOfRasters()) {}

  void Line(const std::string& text) const { Write(1, text, kNormal); }
  void Detail(const std::string& text) const { Write(2, "<Debug> " + text, kNormal); }
  void Error(const std::string& text) const { Write(1, text, kError); }
  void Gap() const { Write(1, "", kPlain); }

  void Drawing(const PX_DBHEAD& drawing) const;  // which one, its sheet, and the system that draws it
  void Begin(const std::string& paper) const;    // an output
  void End() const;

 private:
  enum Kind { kPlain, kNormal, kError };
  void Write(int level, const std::string& text, Kind kind) const;
  void Time(const char* what) const;

  int level_;
  bool isOfRasters_;
};

std::string PaperName(int code);  // of the drawing's sheet

}  // namespace plot
