// Puts a scanned sheet into the drawing, by its middle or a corner and at an angle that is typed or shown. It may
// become as large as two distances that the user measures.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/placing.h"

class PlaceRaster : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) final;

 protected:
  PlaceRaster();

  virtual HeldPicture GetPicture() = 0;               // from a TIFF file; null: cancelled, or the user was told why
  virtual bool LiesOnSheet() const { return false; }  // on the drawing's own, without asking
  virtual void OnPlaced(PX_NODE* /*raster*/) const {}

 private:
  std::vector<Parameter> Parameters() final;
  bool Choose() final;
  const char* Prompt() const final;
  bool FigureBegun() const final { return place_.point.has_value(); }
  void DropFigure() final;
  void StepBack() final;
  void OnPointEvent(DPOINT point) final;
  void OnPanelEvent(int part, int before) final;

  void LayOnSheet();
  PX_ELEMENT Placed(DPOINT position, double angle) const;
  void Finish(double angle);
  void Append();

  HeldPicture picture_;
  PX_ELEMENT sheet_{};
  int anchor_ = 0;
  Placing place_;
  std::optional<double> shownAngle_;  // where sizes are measured, which comes last
  std::vector<DPOINT> measured_;      // the ends of the width, then of the height
  bool isDone_ = false;
};
