// A drawing on a sheet of paper. PDF, preview and raster ask here where it comes to lie, so that they cannot differ.
#pragma once

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>
#include <QRectF>

#include <filesystem>
#include <optional>
#include <string>

#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"

namespace plot {

struct Paper {  // millimetres, as it lies before the reader
  double width = 0;
  double height = 0;
  double left = 0, top = 0, right = 0, bottom = 0;  // what the printer cannot reach
};

// What is drawn on. Its points run downwards from the upper left corner of the sheet.
struct Device {
  QRectF sheet;
  QRectF printable;
  double perMillimetre;
};
Device DeviceOf(const Paper& paper, double perMillimetre);

struct Placement {                 // in drawing units
  std::optional<DRECT> range;      // what lies outside is left out
  std::optional<DPOINT> centre;    // lies in the middle of the paper; otherwise the middle of the drawing's sheet
  double scale = 0;                // millimetres of paper for a unit; 0 fits the range, or the drawing's sheet
  bool centresRange = false;       // at a given scale; what is fitted always lies in the middle
  bool fitsPrintableArea = false;  // instead of the whole paper
};

// As one sees the drawing: through a viewport it has that one's scale.
double PaperScale(const PX_DB& drawing);  // millimetres of paper for a unit
DRECT SeenSheet(const PX_DB& drawing);

// `look` tells how the drawing is drawn; where, what of it and on which ground is added here.
PX_DRAWPARAM Place(const PX_DRAWPARAM& look, const PX_DB& drawing, const Device& device, const Placement& placement);
bool ShowsNothing(const PX_DRAWPARAM& param);  // the range lies beside the paper
int DrawPlaced(PX_DB& drawing, const PX_DRAWPARAM& param, platform::Canvas& canvas);

// Sheets that become a PDF; one, until another is begun.
class PdfSheet {
 public:
  PdfSheet(const Paper& paper, std::string_view title);

  platform::Canvas& Canvas() { return *canvas_; }
  const Device& Where() const { return device_; }
  void NextPage() { writer_.newPage(); }
  void End();                                     // packs what was drawn, which may take a while
  bool Write(const std::filesystem::path& file);  // the file appears, or is replaced, only when it is whole

 private:
  QBuffer pdf_;
  QPdfWriter writer_{&pdf_};
  Device device_;
  QPainter painter_;
  std::optional<platform::Canvas> canvas_;
};

enum class Result { Done, Stopped, OutsidePaper, NotWritten };

// The file appears, or is replaced, only when all is drawn and written.
Result WritePdf(PX_DB& drawing, const PX_DRAWPARAM& look, const Paper& paper, const Placement& placement,
                const std::filesystem::path& file);

// What the PDF shows; the longer side of the paper has `size` pixels.
QSize PreviewSize(const Paper& paper, int size);
Result DrawPreview(PX_DB& drawing, const PX_DRAWPARAM& look, const Paper& paper, const Placement& placement, int size,
                   QImage& picture);

}  // namespace plot
