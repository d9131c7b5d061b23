// JWW drawings. A file of version 420 is written, those from 230 to 700 are read.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "lib/exchange/jww/records.h"

namespace jww {

struct Layer {
  std::uint32_t state = 2, isProtected = 0;  // 0 hidden, 1 only shown
  void Pass(auto& file) { file(state, isProtected); }
};

struct Group {
  std::uint32_t state = 2, writeLayer = 0;
  double scale = 1;
  std::uint32_t isProtected = 0;
  Layer layers[16];
  void Pass(auto& file) { file(state, writeLayer, scale, isProtected, layers); }
};

struct Pen {  // on the screen
  std::uint32_t colour = 0, width = 18;
  void Pass(auto& file) { file(colour, width); }
};

struct PrintPen {
  std::uint32_t colour = 0, width = 18;
  double point = 0.18;
  void Pass(auto& file) { file(colour, width, point); }
};

struct NamedPen {
  std::string name;
  PrintPen pen;
  void Pass(auto& file) { file(name, pen); }
};

struct Pattern {  // of a line on the screen: a bit for each unit, the first one highest
  std::uint32_t bits = 0, units = 32, pitch = 1, printPitch = 10;
  void Pass(auto& file) { file(bits, units, pitch, printPitch); }
};

struct LineType {
  std::string name;
  std::uint32_t count = 0;
  double pitches[10]{};  // millimetres
  void Pass(auto& file) { file(name, count, pitches); }
};

// Numbers of pens: 0 to 9, and 100 to 356 for `colours`. Those of line types: up to 19, and 30 to 62 for `lineTypes`.
struct Drawing {
  std::uint32_t version = 420;
  std::string memo;
  std::uint32_t paper = 1, writeGroup = 0;
  Group groups[16];
  std::string layerNames[16][16], groupNames[16];
  Pen pens[10];
  PrintPen printPens[10];
  Pen colours[257];
  NamedPen printColours[257];
  Pattern patterns[33];
  LineType lineTypes[33];

  std::vector<Record> records;
  std::vector<List> figures;
  std::map<std::string, std::string> pictures;  // files that came with it, as they are when unpacked

  Drawing();  // with the pens and line types that every drawing has
  void Pass(auto& file);
};

std::optional<Drawing> Read(std::string_view bytes, std::string& why);
std::string Write(Drawing& drawing);

}  // namespace jww
