// A drawing between a file of another program and our own: the file's reader fills it, its writer writes it down.
#pragma once

#include <deque>
#include <map>

#include "lib/exchange/features.h"

struct Item {
  int id = 0;  // in the file, for messages
  Feature feature;
};
using Items = std::vector<Item>;

struct Figure {
  enum Kind { kView = 1, kGeodeticView, kGroup, kPart };  // a view is a page of the drawing
  std::string name;
  int kind = kGroup;
  Items items;
  static auto Fields(auto& f) { return std::tie(f.name, f.kind); }
  bool IsView() const { return kind == kView || kind == kGeodeticView; }
};

struct Outline {  // of areas, which name it by its place in the model, from 1 on
  int colour = 0, lineType = 0, lineWidth = 0;
  int isShown = 0;
  Items items;
  static auto Fields(auto& f) { return std::tie(f.colour, f.lineType, f.lineWidth, f.isShown); }
};

struct Sheet {
  std::string name;
  int paper = 9;  // 0 to 4: A0 to A4
  int lies = 1;
  int width = 0, height = 0;  // millimetres; they count where it is none of these
  Items items;
  static auto Fields(auto& f) { return std::tie(f.name, f.paper, f.lies, f.width, f.height); }
  double scale = 1;  // millimetres of paper to a unit
};

struct Model {
  struct Layer {
    std::string name;
    int isShown = 1;
    static auto Fields(auto& f) { return std::tie(f.name, f.isShown); }
    std::string group;
    bool isOpen = true;  // it can be edited
  };
  struct Colour {
    int red = 0, green = 0, blue = 0;
    static auto Fields(auto& f) { return std::tie(f.red, f.green, f.blue); }
    bool operator==(const Colour&) const = default;
  };
  struct LineType {
    std::string name;
    std::vector<double> dashes;  // millimetres on paper, drawn and blank in turn
    static auto Fields(auto& f) { return std::tie(f.name, f.dashes); }
  };
  std::vector<Layer> layers;    // code 1 is the first
  int currentLayer = 0;         // a code; 0: any that shows something
  std::vector<Colour> colours;  // the user's, behind those that every file knows
  std::vector<LineType> lineTypes;
  std::vector<double> lineWidths;
  std::vector<std::string> fonts;  // code 1 is the first
  std::deque<Outline> outlines;    // places stay while others are added
  std::deque<Figure> figures;
  Sheet sheet;
  std::map<std::string, std::string, std::less<>> pictures;  // files that came with it, by name
};

void LinkPlacements(Model& model);             // finds the figures that are placed by their names: the first of each
std::vector<int> InOrder(const Model& model);  // its figures, each behind all that it holds
