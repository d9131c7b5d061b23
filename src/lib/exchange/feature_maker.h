// What the elements of a drawing are in a file. Their features join those of the figure that is being written.
#pragma once

#include <set>

#include "lib/exchange/carried.h"
#include "lib/exchange/profile.h"
#include "lib/exchange/trees.h"
#include "lib/records/roles.h"

class FeatureMaker {
 public:
  FeatureMaker(PX_DB& drawing, Model& model, Profile& profile, Report& report)
      : drawing_(drawing), model_(model), profile_(profile), report_(report) {}

  // Where what holds the elements lies in the figure, and how many millimetres of paper a unit of it comes to.
  struct Place {
    Frame frame;
    double scale = 1;
  };
  void Take(const ElementTree& tree, const Place& place, Items& figure);
  void TakeRaster(const ElementTree& raster, const Place& place, Items& sheet);

  // Of a figure that no other has; without a name, or where it is taken, by the pattern and the next free number.
  std::string FreeName(std::string name, const char* pattern, const char* patternWhenTaken = nullptr);

 private:
  // The element as it is to be written: where the user has left what its figure decided, with the feature's own values.
  static PX_ELEMENT OwnOf(const ElementTree& tree);
  std::optional<feature::Style> CodesOf(const ElementTree& tree);  // none: it has no colour, and isn't written
  int LayerOfGroup(const ElementTree& group, int otherwise);

  void TakeLine(const ElementTree& tree, const Place& place, Items& figure);
  void TakeCurve(const ElementTree& tree, const Place& place, Items& figure);
  void TakeText(const ElementTree& tree, const Place& place, Items& figure);
  void TakePoint(const ElementTree& tree, const Place& place, Items& figure);
  void DrawMark(const PX_ELEMENT& element, bool atEnd, const Place& place, Items& figure);
  feature::Letters LettersOf(const ElementTree& text, const Place& place);

  // False: it is only a group.
  bool TakePolyline(const ElementTree& group, const Place& place, Items& figure);
  bool TakeSpline(const ElementTree& group, const Place& place, Items& figure);
  bool TakeDimension(const ElementTree& group, const Place& place, Items& figure);
  template <class Dimension>
  bool TakeAlongLine(const ElementTree& group, const Place& place, Items& figure);
  bool TakeAngular(const ElementTree& group, const Place& place, Items& figure);
  template <class Label>
  bool TakeLabel(const ElementTree& group, const Place& place, Items& figure);
  bool TakeLabelOfTwoLines(const ElementTree& group, const Place& place, Items& figure);
  void SetText(const ElementTree& group, const Place& place, auto& dimension);
  void SetExtensions(const ElementTree& group, const Place& place, const std::optional<OwnDimension>& own,
                     const std::function<std::optional<DPOINT>(DPOINT, DPOINT)>& cross, auto& dimension);

  bool TakeArea(const ElementTree& group, const Place& place, Items& figure);
  int NearestColour(int rgb) const;  // of the drawing's
  // All that can be seen around it as one group, which some programs want besides.
  ElementTree OutlinesOf(const ElementTree& area) const;
  std::vector<int> TakeOutlines(const ElementTree& area, const Place& place);
  int AddOutline(std::span<const ElementTree* const> pieces, int colourTag, const Place& place);

  void TakeGroup(const ElementTree& group, const Place& place, Items& figure);
  void TakeSymbol(const ElementTree& symbol, const Place& place, Items& figure);
  void TakePart(const ElementTree& part, const Place& place, Items& figure);
  void TakeFrameOf(const ElementTree& picture, const Place& place, Items& figure);
  void AddFigure(const std::string& name, int kind, int layer, Items&& items, Items& holder);

  struct Part {
    ElementTree definition;
    int figure = -1;  // of the model; -1: it isn't written yet
    bool isOpen = false;
  };
  Part* FindPart(const std::string& name);

  PX_DB& drawing_;
  Model& model_;
  Profile& profile_;
  Report& report_;
  std::set<std::string> names_;  // of figures
  std::map<std::string, int> numbers_;
  std::map<std::string, std::optional<Part>> parts_;
  std::optional<std::string> rasterPath_;  // of the one that is written as a file
};
