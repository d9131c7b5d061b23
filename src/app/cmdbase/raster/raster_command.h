// For commands that work on one scanned sheet: the only one of the drawing, or the one that the user picks.
#pragma once

#include "lib/curves/curves.h"
#include "lib/shared/draw_command.h"

std::vector<PX_NODE*> Rasters();               // of the active drawing
PX_NODE* OnlyRaster();                         // null: there are others, or it is locked
double ScanScale();                            // from the drawing to the paper, on which scans have their size
bool HasRasters(const char* commandsCaption);  // says so where there are none

inline const Awaited kUnlockedRaster{PEV_GETELEM | PEV_LOCKLAYER, PX_KIND_RASTER};

class RasterCommand : public DrawCommand {
 protected:
  RasterCommand(const char* caption, const char* pickPrompt, std::span<const PanelPart> parts)
      : DrawCommand(caption, parts, {}), caption_(caption), pickPrompt_(pickPrompt) {}

  virtual const char* WorkPrompt() const = 0;
  virtual Awaited WorkAwaits() const { return {}; }

  bool Choose() override;
  const char* Prompt() const final { return raster_ == nullptr ? pickPrompt_ : WorkPrompt(); }
  Awaited Awaits() const final { return raster_ == nullptr ? kUnlockedRaster : WorkAwaits(); }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPick(PX_NODE* element, DPOINT /*at*/) override { Take(element); }
  void OnUndo() override;

  bool IsHere() const;      // in the active drawing
  void Turn(double angle);  // about its middle

  PX_NODE* raster_ = nullptr;
  platform::WindowId view_ = 0;  // where it was chosen

 private:
  void Take(PX_NODE* raster);

  const char* const caption_;
  const char* const pickPrompt_;
};
