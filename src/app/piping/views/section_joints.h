// What stands where pipes meet, as it is seen from one side.
#pragma once

#include <span>

#include "lib/piping/fittings.h"

struct PipeInView {  // from where pipes meet
  const Pipe* pipe = nullptr;
  DPOINT way{};       // of length 1; z: towards the viewer
  double hidden = 0;  // so much of it lies below the joint
};

struct JointInView {
  ElementTree group;
  std::vector<Barrel> barrels;
};

class SectionJoints {
 public:
  SectionJoints(const Network& network, int form, const PipingSettings& settings)
      : network_(network), form_(form), settings_(settings) {}

  // `joint` is what stands there in the plan; null: nothing. `storey` counts the places above each other at which its
  // pipes meet. Nothing: the pipes simply go on.
  std::optional<JointInView> Draw(PX_NODE* joint, std::size_t storey, DPOINT at, std::span<PipeInView> pipes) const;

 private:
  struct Figure {
    std::vector<ElementTree> lines;
    std::vector<DPOINT> ports;
  };
  std::optional<Figure> OwnView(const Junction& joint, std::size_t storey, DPOINT at,
                                std::span<PipeInView> pipes) const;
  std::vector<FittingArm> ArmsOfFitting(const Junction& joint, std::span<const PipeInView> pipes) const;

  const Network& network_;
  const int form_;
  const PipingSettings& settings_;
  const PipingMasters masters_;
};
