// An outline of elements picked one after another around an area. Each is cut, or run on, to where it meets the next.
#pragma once

#include "lib/curves/element_figure.h"

class JoinedOutline {
 public:
  enum class State {
    kTaken,
    kClosed,
    kNothingNew,  // it is part of the outline already, or the user did not like any way to join it
    kNotMet,
    kCrosses,
    kNoArea,  // the picks cannot hold one
  };
  // Whether two elements may become these pieces: 1 yes, 0 offer the next way, anything else none at all.
  using Question = std::function<int(std::span<const PX_ELEMENT>)>;

  State Pick(PX_NODE* element, const PX_ELEMENT& record, DPOINT at, const Question& question);
  bool StepBack();  // false when there was nothing left

  bool IsEmpty() const { return sides_.empty(); }
  std::vector<PX_ELEMENT> Pieces() const;  // in the order of the picks

 private:
  struct Side {
    PX_NODE* element;
    PX_ELEMENT record;
    geometry::ElementFigure figure;
    double pick;                   // places on the figure
    bool isForward = true;         // the outline runs as the figure does
    std::optional<double> from{};  // where it meets the side before
    std::optional<double> to{};    // and the next

    bool IsWhole() const { return from && to; }
    PX_ELEMENT Piece() const;
    bool End(DPOINT joint, bool isNext);
  };
  struct Joint {
    Side before;
    Side after;
    bool isOnBoth;
  };

  static std::vector<Joint> JointsOf(const Side& before, const Side& after);
  State Join(Side& before, Side& after, bool alwaysAsks, const Question& question);
  State Close(const Question& question);
  bool CrossesOthers(std::size_t side) const;

  std::vector<Side> sides_;
};
