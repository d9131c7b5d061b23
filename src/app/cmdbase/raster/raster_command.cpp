/*
 * Finds scanned sheets by walking the elements of the active drawing, and ties a command to one of
 * them. Choose takes the only unlocked sheet; otherwise raster_ stays null until a pick supplies
 * it through Take.
 */
#include "app/cmdbase/raster/raster_command.h"

#include "lib/drawdb/drawdb.h"
#include "lib/shared/message_boxes.h"

std::vector<PX_NODE*> Rasters() {
  std::vector<PX_NODE*> rasters;
  PX_ELEMENT record;
  for (PX_NODE* node = KoGET_ELEMENT(nullptr, 0, &record); node != nullptr; node = KoGET_ELEMENT(node, 1, &record)) {
    if (record.type == PX_TYPE_RASTER) rasters.push_back(node);
  }
  return rasters;
}

PX_NODE* OnlyRaster() {
  const std::vector<PX_NODE*> rasters = Rasters();
  return rasters.size() == 1 && NxIsLockLayer(rasters.front(), KoGET_NOWDB()) == 0 ? rasters.front() : nullptr;
}

double ScanScale() { return KoGET_NOWDB()->info->scale / KoGetInputScaleDb2Inp(); }

bool HasRasters(const char* commandsCaption) {
  if (VtRst_CHKRSTR() != 0) return true;
  Say("この図面にはラスターデータは含まれていません。"_sj, commandsCaption);
  return false;
}

bool RasterCommand::Choose() {
  if (!HasRasters(caption_)) return false;
  Take(OnlyRaster());
  return true;
}

void RasterCommand::Take(PX_NODE* raster) {
  raster_ = raster;
  view_ = KoGetActiveCadWnd();
}

void RasterCommand::OnUndo() {
  DropFigure();
  if (!IsHere()) StartAgain();
}

bool RasterCommand::IsHere() const {
  const std::vector<PX_NODE*> rasters = Rasters();
  // Compares addresses without reading raster_, which may be gone after an undo or belong to
  // another drawing.
  return std::ranges::find(rasters, raster_) != rasters.end();
}

void RasterCommand::Turn(double angle) {
  PX_ELEMENT element = Read(raster_);
  PX_RASTER& raster = element.raster;
  raster.angle = geometry::NormalizeAngle(raster.angle + angle);
  // Sine and cosine are stored beside the angle and must change with it.
  raster.sine = std::sin(raster.angle);
  raster.cosine = std::cos(raster.angle);
  Replacement change;
  change.Put(raster_, element);
  change.Commit();
}
