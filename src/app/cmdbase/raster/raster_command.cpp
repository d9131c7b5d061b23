#include "app/cmdbase/raster/raster_command.h"

#include "platform/ui/message_box.h"

std::vector<PX_NODE*> Rasters() {
  std::vector<PX_NODE*> rasters;
  PX_ELEMENT record;
  for (PX_NODE* node = KoGET_ELEMENT(nullptr, 0, &record); node != nullptr; node = KoGET_ELEMENT(node, 1, &record)) {
    if (record.type == PX_TYPE_RASTER) rasters.push_back(node);
  }
  return rasters;
}

bool HasRasters(const char* commandsCaption) {
  if (VtRst_CHKRSTR() != 0) return true;
  platform::Ask(OwnerWindow(), "この図面にはラスターデータは含まれていません。"_sj, commandsCaption);
  return false;
}

bool RasterCommand::Choose() {
  if (!HasRasters(caption_)) return false;
  const std::vector<PX_NODE*> rasters = Rasters();
  raster_ = rasters.size() == 1 ? rasters.front() : nullptr;
  return true;
}

void RasterCommand::OnUndo() {
  DropFigure();
  const std::vector<PX_NODE*> rasters = Rasters();
  if (std::ranges::find(rasters, raster_) == rasters.end()) StartAgain();
}

void RasterCommand::Turn(double angle) {
  PX_ELEMENT element = Read(raster_);
  PX_RASTER& raster = element.raster;
  raster.angle = geometry::NormalizeAngle(raster.angle + angle);
  raster.sine = std::sin(raster.angle);
  raster.cosine = std::cos(raster.angle);
  Replacement change;
  change.Put(raster_, element);
  change.Commit();
}
