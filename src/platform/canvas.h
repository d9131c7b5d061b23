// The surface on which everything is drawn: a drawing, what hovers over it, the pictures in panels. Places are device
// points, y downwards; they may lie anywhere, only what is visible reaches the device.
#pragma once

#include <QFont>
#include <QImage>
#include <QLineF>
#include <QPainter>
#include <QPointF>
#include <QRawFont>
#include <QRectF>

#include <cstdint>
#include <memory>
#include <numbers>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

struct Pen {
  std::uint32_t colour = 0;    // 0xRRGGBB
  double width = 0;            // device pixels; up to 1 is the thinnest line
  std::vector<double> dashes;  // device pixels, drawn and blank in turn; none is a solid line
  bool flatEnds = false;       // otherwise a wide line ends round
};

// A piece of a circle or an ellipse. Angles are radians, anticlockwise as one sees them.
struct Arc {
  QPointF centre;
  double radius = 0;
  double radiusAcross = radius;
  double tilt = 0;                      // direction of `radius`
  double start = 0;                     // from there, as if it were a circle that was then squeezed
  double sweep = 2 * std::numbers::pi;  // below 0 clockwise; dashes begin at the start
};

struct TextFace {
  std::string name;       // as texts name it, "ＭＳ ゴシック"
  double height = 0;      // device pixels, of a character's cell
  double widthRatio = 1;  // of the cell to the face's own
  double angle = 0;       // of the line of text; radians, anticlockwise
  bool bold = false;
  bool italic = false;

  bool operator==(const TextFace&) const = default;
};

// What is drawn may wait here until the canvas goes or Flush is called.
class EXPORTED Canvas {
 public:
  explicit Canvas(QImage& picture);
  explicit Canvas(QPainter& painter);  // of a widget or of paper; left as it was
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  QRectF Area() const { return area_; }  // the device, or the part of it that is being drawn
  void SetClip(const QRectF& part);      // nothing outside is touched
  void ClearClip();
  void Flush();

  void SetPen(const Pen& pen);
  void Line(QPointF from, QPointF to);
  void Polyline(std::span<const QPointF> points);  // dashes run on through its corners
  void Draw(const Arc& arc);

  void Fill(std::uint32_t colour);                     // the whole area
  void FillPolygon(std::span<const QPointF> corners);  // in the pen's colour, like the two below
  void FillDisc(QPointF centre, double radius);
  void Text(QPointF upperLeft, std::string_view text, const TextFace& face);  // as the face spaces it
  // One character at each place, which is the upper left corner of its cell.
  void Characters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face);

 private:
  struct Curve;
  void Begin();
  void SetArea(const QRectF& area);
  void AddLine(QPointF from, QPointF to, double distance);  // `distance`: how far along the whole line it begins
  void AddCurve(const Curve& curve, double from, double to, QPointF start, QPointF end, double& distance);
  void AddDashes(QPointF from, QPointF to, double distance);
  void AddStroke(QPointF from, QPointF to);
  void EndRun();
  void SetFace(const TextFace& face);
  bool IsThin() const { return pen_.width <= 1; }

  std::unique_ptr<QPainter> own_;
  QPainter& painter_;
  QRectF device_;
  QRectF area_;
  QRectF reach_;  // the area with what a wide pen brings in from outside
  Pen pen_;
  double period_ = 0;          // of the dashes; 0 is a solid line
  std::vector<QLineF> lines_;  // waiting for their pen to change
  std::vector<QPointF> run_;   // the polyline that is growing

  TextFace face_;
  QFont font_;  // of the face, in whole pixels
  int fontSize_ = 0;
  QRawFont rawFont_;
};

}  // namespace platform
