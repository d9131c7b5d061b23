// A region: lines and curves that form closed loops, in any order. A loop within another one is a hole, one within the
// hole an island.
#pragma once

#include <functional>

#include "lib/curves/element_figure.h"

class Region {
 public:
  enum class Place { kOutside, kInside, kBorder };
  struct Part {  // of an element, from one of its places to another
    double from;
    double to;
    Place place;
  };

  explicit Region(std::span<const PX_ELEMENT> border);  // whatever is neither a line nor a curve is left out

  bool IsEmpty() const { return figures_.empty(); }
  const DRECT& Extent() const { return extent_; }
  Place Find(DPOINT p) const;
  bool HasBorderNear(DPOINT p, double distance) const;
  void CrossLevel(double y, std::vector<double>& places) const;  // where a level line enters and leaves, in turn

  // The parts of an element in order, cut wherever it changes from one side of the border to the other.
  std::vector<Part> Cut(const PX_ELEMENT& element) const;

  // The parts that lie inside, or outside. What runs along the border is neither, unless it counts as inside.
  std::vector<PX_ELEMENT> Clip(const PX_ELEMENT& element, Place side, bool withBorder = false) const;
  std::vector<PX_ELEMENT> Clip(const PX_ELEMENT& element, const std::function<bool(const Part&)>& stays) const;

 private:
  // A stretch of the border that only rises or only falls. A point to its left sees it once or not at all.
  struct Rise {
    int figure;
    double fromY;
    double toY;
    double left;
    double right;
    double turn;  // of a curve: where it is highest, and on which side of that it lies
    double side;
  };
  struct Reach {  // what a figure takes at most: a circle that moves along a line
    DPOINT middle;
    geometry::Vector half;
    double radius;
  };
  void AddCurve(int figure, double startY, double endY);
  void AddRise(const Rise& rise);
  void FillRows();
  const std::vector<int>& RowOf(double y) const;
  double PlaceAt(const Rise& rise, double y) const;
  bool IsRightOf(const Rise& rise, DPOINT p) const;
  bool Holds(int figure, DPOINT p) const;
  static Reach ReachOf(const geometry::ElementFigure& figure);
  std::vector<int> BorderNear(const geometry::ElementFigure& figure) const;

  std::vector<geometry::ElementFigure> figures_;
  std::vector<Reach> reaches_;  // of each
  std::vector<Rise> rises_;
  std::vector<std::vector<int>> rows_;  // the rises in each stripe of the extent, from below
  DRECT extent_{};
};

// An outline without joints where nothing bends: pieces of one line or curve that follow each other are one.
std::vector<PX_ELEMENT> Merged(std::span<const PX_ELEMENT> outline);

// Of all loops, each marked by its first and its last element as the area command marks them; exact for every kind.
double AreaOfLoops(std::span<const PX_ELEMENT> elements);

// Whether a new region is an older one once more.
bool IsOneOf(std::span<const PX_ELEMENT> border, std::span<const std::vector<PX_ELEMENT>> older);

// Whether a new region may stand beside older ones: it crosses none and repeats none.
bool MayStandBeside(std::span<const PX_ELEMENT> border, std::span<const std::vector<PX_ELEMENT>> older);
