#include "app/cmdraster/plotter.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryFile>
#include <QTransform>

#include <numbers>

#include "lib/plot/messages.h"
#include "lib/plot/sheet.h"
#include "lib/records/raster_sheet.h"
#include "platform/files.h"
#include "platform/serial_line.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr std::uint32_t kPens = 16;

constexpr struct {
  const char* name;
  int dots;  // between dashes
} kDashed[] = {
    {"破線"_sj, 0}, {"長破線"_sj, 0}, {"疎破線"_sj, 0}, {"一点鎖線"_sj, 1}, {"二点鎖線"_sj, 2},
};

// Of circles whose line type has a number but no dashes; in thinnest lines.
const std::vector<double> kNumbered[] = {
    {}, {3, 3}, {18, 6}, {18, 6}, {18, 6}, {9, 6, 3, 6}, {9, 6, 3, 6}, {9, 3, 3, 3, 3, 3}, {9, 3, 3, 3, 3, 3}};

// What is open from pdrv_setup to pdrv_end.
struct Plot {
  PlotterOutput output = PLOTTER_NONE;
  QFile file;  // or port
  std::optional<plot::PdfSheet> sheet;
  std::string printer;
  std::string pdf;  // the file that gets the sheet; none: the printer
  std::string document;
  platform::JobOptions options;

  platform::Canvas* canvas = nullptr;
  double scale = 1;  // points of the canvas for a unit
  QPointF zero;      // the origin on the canvas
  int up = -1;       // 1: y grows upwards
  QPointF origin;    // in units, what pstart moves there
  PlotterLineType lineTypes[kLineTypes]{};
  bool mirrorsTexts = false;
  bool isStopped = false;  // no more rasters

  QPointF At(double x, double y) const { return zero + scale * QPointF(x - origin.x(), up * (origin.y() - y)); }
};

std::unique_ptr<Plot> current;
bool wasSetUp = false;

std::uint32_t colours[kPens] = {0x000000, 0xFF0000, 0x0000FF, 0xFF00FF, 0x00FF00, 0xFFFF00, 0x00FFFF, 0xFFFFFF,
                                0x3F3F3F, 0x7F0000, 0x00007F, 0x7F007F, 0x007F00, 0x7F7F00, 0x007F7F, 0x7F7F7F};
PX_ELEMENT element{};
double penWidth = 0;
std::string face;
double widthRatio = 1;

platform::Canvas* CanvasNow() { return current != nullptr ? current->canvas : nullptr; }

// ---- what is opened ----

bool Begins(std::string_view text, std::initializer_list<std::string_view> names) {
  return std::ranges::any_of(names, [=](std::string_view name) { return text.starts_with(name); });
}

PlotterOutput OpenPrinter(Plot& plot, bool toFile, const plot::Paper& paper) {
  if (toFile || plot.printer == platform::kPdfFile) {
    const auto files = platform::AskForFiles("PDFファイルの保存"_sj, "PDFファイル (*.pdf)"_sj, platform::FileWish::Save,
                                             platform::AsFileName(plot.document) + ".pdf");
    if (files.empty()) return PLOTTER_NONE;
    plot.pdf = files.front();
  } else if (!platform::FindPrinter(plot.printer)) {
    return PLOTTER_NONE;
  }
  plot.sheet.emplace(paper, plot.document);
  plot.canvas = &plot.sheet->Canvas();
  plot.scale = plot.sheet->Where().perMillimetre;
  plot.zero = plot.sheet->Where().sheet.center();
  plot.up = 1;
  return PLOTTER_PRINTER;
}

bool OpenParallel(QFile& file, int number, std::string_view port) {
  constexpr std::size_t kDigit = 23;  // behind "HPGL2プリンタポート LPT"
  if (number < 1 || number > 3) {
    if (Begins(port, {"HPGL2プリンタポート"_sj, "HPGL2Parallel Port "})) {
      number = port.size() > kDigit ? port[kDigit] - '0' : 0;
    } else if (!Begins(port, {"プリンタポート"_sj, "Parallel Port "})) {
      return false;
    }
  }
  file.setFileName(QStringLiteral("/dev/lp%1").arg(number - 1));
  return file.open(QIODevice::WriteOnly | QIODevice::ExistingOnly);
}

bool OpenSerial(QFile& file, int number, std::string_view port, const platform::SerialLine& line) {
  if ((number < 4 || number > 8) && !Begins(port, {"標準RS-232C"_sj, "拡張RS-232C"_sj, "Serial Port"})) return false;
  const int opened = platform::OpenSerialLine("/dev/ttyS" + std::to_string(number - 4), line);
  return opened >= 0 && file.open(opened, QIODevice::ReadWrite, QFileDevice::AutoCloseHandle);
}

bool HandIn(Plot& plot) {
  if (!plot.pdf.empty()) {
    if (plot.sheet->Write(platform::PathOf(plot.pdf))) return true;
    plot::ShowMessage(80, plot.pdf + "\nに書き込めません。"_sj);
    return false;
  }
  QTemporaryFile passing;
  const bool isOpen = passing.open();
  const std::filesystem::path file = QFile::encodeName(passing.fileName()).toStdString();
  const platform::PrintResult sent = isOpen && plot.sheet->Write(file)
                                         ? platform::PrintPdf(plot.printer, file, plot.document, plot.options)
                                         : platform::PrintResult();
  if (sent.job == 0) plot::ShowMessage(80, sent.reason);
  return sent.job != 0;
}

// ---- pens ----

const PlotterLineType& LineTypeOf(int number) { return current->lineTypes[std::clamp(number, 0, kLineTypes - 1)]; }

// Drawn and blank over one pitch; nothing for a solid line.
std::vector<double> DashesOf(const PlotterLineType& type) {
  const auto* const kind =
      std::ranges::find_if(kDashed, [&](const auto& row) { return platform::FieldText(type.name) == row.name; });
  if (kind == std::end(kDashed)) return {};
  const double gap = (type.pitch - type.dash - kind->dots * type.dot) / (kind->dots + 1);
  if (!(gap > 0)) return {};
  std::vector<double> dashes{type.dash, gap};
  for (int i = 0; i < kind->dots; ++i) dashes.insert(dashes.end(), {type.dot, gap});
  return dashes;
}

// The canvas with that pen, or null. `dashes` are points of the canvas.
platform::Canvas* Take(int pen, std::vector<double> dashes = {}) {
  platform::Canvas* const canvas = CanvasNow();
  if (canvas == nullptr) return nullptr;
  const std::uint32_t colour = colours[static_cast<std::uint32_t>(pen) % kPens];
  canvas->SetPen({.colour = (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF),
                  .width = std::max(penWidth, 0.0) * current->scale,
                  .dashes = std::move(dashes)});
  return canvas;
}

// ---- texts and pictures ----

int DrawCharacter(double x, double y, double height, double angle, int pen, std::string_view character) {
  platform::Canvas* const canvas = Take(pen);
  if (canvas == nullptr) return 0;
  const bool isWide = character.size() > 1;
  const bool isVertical = face.starts_with('@');
  double direction = (current->mirrorsTexts ? -angle : angle) * current->up;
  if (isVertical && isWide) direction += kTurn / 4;  // such a face lies on its side
  const double size = height * current->scale;
  const QPointF right(std::cos(direction), -std::sin(direction));
  const QPointF down(-right.y(), right.x());
  const double before = isVertical && !isWide ? 0.25 : 0.5;  // of a wide cell
  const QPointF corner = current->At(x, y) - right * size * widthRatio * before - down * size / 2;
  canvas->Characters({&corner, 1}, platform::ToQt(character).toStdU16String(),
                     {.name = face,
                      .height = size,
                      .widthRatio = widthRatio,
                      .angle = direction,
                      .bold = (element.text.style & PX_TEXT_BOLD) != 0,
                      .italic = (element.text.style & PX_TEXT_ITALIC) != 0});
  return 1;
}

// As drawings show it. The element lies in points of the canvas, but y grows upwards.
void Draw(const PX_ELEMENT& picture, const QRectF& part) {
  PX_DB drawing;
  PXioCreateDB(&drawing);
  drawing.info->scale = 1;
  const PX_DRAWPARAM look{.background = 0xFFFFFF,
                          .zoom = 1,
                          .visible = {part.left(), -part.top(), part.right(), -part.bottom()},
                          .what = PX_DRAW_RECORDS,
                          .records = &picture,
                          .count = 1};
  plot::DrawPlaced(drawing, look, *current->canvas);
  PXioDeleteDB(&drawing);
}

}  // namespace

// ---- opening and closing ----

int pdrv_setup(int portNumber, const char* port, const char* name, const PlotterLineType* lineTypes, int, int baud,
               int dataBits, int parity, int stopBits, int canPause, platform::WindowId, double width, double height,
               platform::Canvas* canvas, const char* document, const platform::JobOptions* options, int mirrorsTexts,
               int, const void*) {
  current = std::make_unique<Plot>();
  wasSetUp = true;
  Plot& plot = *current;
  if (document != nullptr) plot.document = document;
  plot.mirrorsTexts = mirrorsTexts == 1;
  std::copy_n(lineTypes, kLineTypes, plot.lineTypes);
  for (PlotterLineType& type : plot.lineTypes) {
    if (type.pitch == 0) {
      type.pitch = 0.01;
      type.dash = 0.005;
      type.dot = 0.003;
    }
  }
  const std::string_view where(port);
  if (where.starts_with("DRIVER")) {
    plot.printer = name;
    if (options != nullptr) plot.options = *options;
    plot.output = OpenPrinter(plot, where == "DRIVER_file", {width, height});
  } else if (where == "DISPLAY") {
    plot.canvas = canvas;
    plot.output = PLOTTER_CANVAS;
  } else if (portNumber == 0 || where == "ファイル"_sj || where == "File") {
    plot.file.setFileName(QFile::decodeName(platform::PathOf(name).c_str()));
    if (plot.file.open(QIODevice::WriteOnly)) plot.output = PLOTTER_FILE;
  } else if (OpenParallel(plot.file, portNumber, where)) {
    plot.output = PLOTTER_PARALLEL;
  } else if (OpenSerial(
                 plot.file, portNumber, where,
                 {baud, dataBits, static_cast<platform::SerialLine::Parity>(parity), stopBits > 0, canPause == 1})) {
    plot.output = PLOTTER_SERIAL;
  }
  return plot.output;
}

int pdrv_end(int isStopped) {
  const std::unique_ptr<Plot> plot = std::move(current);
  if (plot == nullptr || plot->output != PLOTTER_PRINTER) return 1;
  if (isStopped != 1) return HandIn(*plot) ? 1 : 0;
  platform::Ask(0, "中止します"_sj, "");
  return 1;
}

void pstepset(double step) {
  if (current != nullptr && current->output == PLOTTER_CANVAS) current->scale = step;
}

void pstart(double, double, int, const void*, int, const void*, double originX, double originY, const void*, int,
            double, int, const std::uint32_t* table, int) {
  if (current != nullptr) current->origin = {originX, originY};
  std::copy_n(table, kPens, colours);
}

void pend(const char*) {
  if (platform::Canvas* const canvas = CanvasNow()) canvas->Flush();
}

platform::Canvas* GetPrinterDC() { return CanvasNow(); }

int PlotOutAbortChk() { return wasSetUp ? 1 : 0; }

// Kind 1 once chose the units of rasters.
int DllModeSet(int kind, int value) { return kind == 1 ? value : kind - 1; }

// ---- lines ----

int pelm(PX_ELEMENT next, double width) {
  element = next;
  penWidth = width;
  return 1;
}

int pline(double x1, double y1, double x2, double y2, int pen, int) {
  platform::Canvas* const canvas = Take(pen);
  if (canvas == nullptr) return 0;
  canvas->Line(current->At(x1, y1), current->At(x2, y2));
  return 1;
}

int parc(double x, double y, double radius, double start, double end, int pen, int lineType, int) {
  if (CanvasNow() == nullptr) return 0;
  double sweep = std::fmod(end - start, kTurn);
  if (sweep <= 0) sweep += kTurn;
  const PlotterLineType& type = LineTypeOf(lineType);
  std::vector<double> dashes = DashesOf(type);
  if (!dashes.empty()) {  // whole ones only; around a circle they are stretched until they meet
    const double length = radius * sweep;
    const bool isCircle = sweep == kTurn;
    const double count = std::trunc((isCircle ? length : length + type.pitch - type.dash) / type.pitch);
    const double pitch = isCircle ? length / count : type.pitch;
    for (double& part : dashes) part *= pitch / type.pitch * current->scale;
    if (count < 1) dashes.clear();
    if (count >= 1) sweep = std::min(sweep, count * pitch / radius);
  }
  Take(pen, std::move(dashes))
      ->Draw({.centre = current->At(x, y),
              .radius = radius * current->scale,
              .start = start * current->up,
              .sweep = sweep * current->up});
  return 1;
}

int pcircle(double x, double y, double radius, int pen, int lineType) {
  if (CanvasNow() == nullptr) return 0;
  if (!DashesOf(LineTypeOf(lineType)).empty()) return parc(x, y, radius, 0, kTurn, pen, lineType, 0);
  std::vector<double> dashes;
  if (lineType > 0 && lineType < static_cast<int>(std::size(kNumbered))) dashes = kNumbered[lineType];
  for (double& part : dashes) part *= CanvasNow()->Thinnest();
  Take(pen, std::move(dashes))->Draw({.centre = current->At(x, y), .radius = radius * current->scale});
  return 1;
}

int ppoint(double, double, double, int, int) __attribute__((alias("pcircle")));

// ---- texts ----

void pcharset(double, double, int, double ratio) {
  face = platform::FieldText(element.text.font);
  widthRatio = ratio;
}

int pchar(double x, double y, double height, double angle, int pen, int character) {
  const char byte = static_cast<char>(character);
  return DrawCharacter(x, y, height, angle, pen, {&byte, 1});
}

int pkanji(double x, double y, double height, double angle, int pen, int character) {
  const char bytes[] = {static_cast<char>(character >> 8), static_cast<char>(character)};
  return DrawCharacter(x, y, height, angle, pen, {bytes, 2});
}

int pcharPV(double, double, double, double, int, int) __attribute__((alias("pchar")));
int pkanjiPV(double, double, double, double, int, int) __attribute__((alias("pkanji")));

// ---- pictures ----

int pBmpWrite(PX_ELEMENT image) {
  if (CanvasNow() == nullptr || image.picture == nullptr) return 1;
  const PX_IMAGE& place = image.image;
  const QRectF area =
      QRectF(current->At(place.corner.x, place.corner.y), current->At(place.oppositeCorner.x, place.oppositeCorner.y))
          .normalized();
  image.image.corner = {area.left(), -area.top(), 0};
  image.image.oppositeCorner = {area.right(), -area.bottom(), 0};
  Draw(image, CanvasNow()->Area());
  return 1;
}

// In bands, so that it can be stopped between them.
int RasterPrint(PX_ELEMENT raster, double drawingScale, DRECT part) {
  constexpr double kBand = 1.5 * (1 << 20);  // bytes of pixels
  if (CanvasNow() == nullptr) return RASTER_NO_CANVAS;
  const RasterSheet sheet(raster.raster, 1);
  if (!(sheet.Width() > 0 && sheet.Height() > 0 && part.left < part.right && part.bottom < part.top)) {
    return RASTER_NO_AREA;
  }
  int columns = 0;
  int rows = 0;
  if (PXioGetRasterPixels(raster.picture, &columns, &rows) == nullptr) return RASTER_NO_PIXELS;
  if (!(drawingScale > 0)) return RASTER_NO_SCALE;

  const double scale = current->scale / drawingScale;
  const QPointF centre = current->At(raster.raster.centre.x, raster.raster.centre.y);
  raster.raster.centre = {centre.x(), -centre.y(), 0};
  raster.raster.angle *= current->up;
  raster.raster.scaleX *= scale;
  raster.raster.scaleY *= scale;
  const QRectF whole = current->canvas->Area();
  const QRectF upright(-sheet.Width() / 2 * scale, -sheet.Height() / 2 * scale, sheet.Width() * scale,
                       sheet.Height() * scale);
  const QRectF seen =
      QTransform().translate(centre.x(), centre.y()).rotateRadians(-raster.raster.angle).mapRect(upright) &
      QRectF(current->At(part.left, part.top), current->At(part.right, part.bottom)).normalized() & whole;
  if (seen.isEmpty()) return RASTER_OUTSIDE;

  const double bands = std::ceil(columns / 8.0 * rows / kBand);
  const double height = seen.height() / bands;
  for (double i = 0; i < bands && CanvasNow() != nullptr && !current->isStopped; ++i) {
    Draw(raster, {seen.left(), seen.top() + i * height, seen.width(), height});
    current->canvas->SetClip(whole);
    QCoreApplication::processEvents();
  }
  return RASTER_DRAWN;
}

int RasterPrev(PX_ELEMENT, double, DRECT) __attribute__((alias("RasterPrint")));

int RasterStop() {
  if (current != nullptr) current->isStopped = true;
  return 1;
}
