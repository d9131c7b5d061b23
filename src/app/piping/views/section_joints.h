// What stands where pipes meet, as it is seen from one side.
#pragma once

#include <span>

#include "app/piping/views/section_part.h"
#include "lib/piping/fittings.h"

struct PipeInView {  // from where pipes meet
  const Pipe* pipe = nullptr;
  DPOINT way{};       // of length 1; z: towards the viewer
  double hidden = 0;  // so much of it lies below the joint
};

class SectionJoints {
 public:
  SectionJoints(const Network& network, int form, const PipingSettings& settings)
      : network_(network), form_(form), settings_(settings) {}

  // `joint` is what stands there in the plan; null: nothing. `storey` counts the places above each other at which its
  // pipes meet. Nothing: the pipes simply go on.
  std::optional<SectionPart> Draw(PX_NODE* joint, std::size_t storey, DPOINT at, std::span<PipeInView> pipes) const;
  // What closes a pipe's end there. Without members: nothing of it shows.
  SectionPart DrawEnd(const Pipe& part, DPOINT at, const PipeInView& pipe) const;

 private:
  struct Figure {
    std::vector<ElementTree> lines;
    std::vector<DPOINT> ports;
  };
  struct OwnSide {
    PartDrawing drawing;
    bool isMirrored;
  };
  std::optional<OwnSide> OpenOwnSide(const Junction& joint) const;
  std::optional<Figure> OwnView(const Junction& joint, std::size_t storey, DPOINT at,
                                std::span<PipeInView> pipes) const;
  std::vector<FittingArm> ArmsOfFitting(const Junction& joint, std::span<const PipeInView> pipes) const;

  const Network& network_;
  const int form_;
  const PipingSettings& settings_;
  const PipingMasters masters_;
};
