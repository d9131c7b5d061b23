// A way along lines and arcs. Places on it are lengths from its start. Where some of it was cut out, it goes on behind
// that: it has several stretches then, and what lies between them no length.
#pragma once

#include <span>
#include <vector>

#include "lib/curves/element_figure.h"

class Path {
 public:
  struct Piece {
    PX_ELEMENT element;  // a line runs along the path
    bool isTurned;       // an arc that the path follows clockwise
    double from, to;
    int stretch;
  };

  void Append(const PX_ELEMENT& element, bool isTurned = false);  // where the path ends
  void Append(const Path& behind);
  void LengthenTo(double length);  // or shortens the last piece

  std::span<const Piece> Pieces() const { return pieces_; }
  bool IsEmpty() const { return pieces_.empty(); }
  double Length() const { return pieces_.empty() ? 0 : pieces_.back().to; }

  DPOINT At(double place) const;
  double AngleAt(double place) const;  // where it leads there
  double Nearest(DPOINT point) const;  // the place
  double PlaceOn(const Piece& piece, DPOINT on) const;
  const Piece& PieceAt(double place) const;
  std::vector<PX_ELEMENT> Between(double from, double to) const;
  Path Part(double from, double to) const;
  std::vector<Path> Stretches() const;                      // each hangs together
  double SameShare(double place, const Path& other) const;  // the place that is as far along the other one
  std::vector<PX_ELEMENT> Elements() const { return Between(0, Length()); }

 private:
  std::vector<Piece> pieces_;
};
