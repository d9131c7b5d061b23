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
#include "platform/pixels.h"

namespace platform {

class CharacterPixels;

struct Pen {
  std::uint32_t colour = 0;    // 0xRRGGBB
  double width = 0;            // device pixels; up to 1, on paper up to a tenth of a millimetre, is the thinnest line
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

// The lines of a character whose cell is one wide and one high, y downwards.
using StrokesOfCharacter = const std::vector<std::vector<QPointF>>& (*)(char16_t character);

struct AreaStyle {
  bool evenOdd = true;  // an outline inside another is a hole; otherwise only when it runs the other way
  bool rim = false;     // with a thin line along the outlines, so that nothing is too narrow to be seen
  double opacity = 1;
};

// What is drawn may wait here until the canvas goes or Flush is called.
class EXPORTED Canvas {
 public:
  explicit Canvas(QImage& picture);
  explicit Canvas(
      QPainter& painter);  // of a widget, or of paper or a PDF, where lines, curves and texts stay what they are
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  QRectF Area() const { return area_; }          // the device, or the part of it that is being drawn
  double Thinnest() const { return thinnest_; }  // line that one sees: a pixel, or a tenth of a millimetre of paper
  void SetClip(const QRectF& part);              // nothing outside is touched
  void ClearClip();
  void Flush();

  void SetPen(const Pen& pen);
  void Line(QPointF from, QPointF to);
  void Polyline(std::span<const QPointF> points);  // dashes run on through its corners
  void Draw(const Arc& arc);

  void Fill(std::uint32_t colour);  // the whole area
  // In the pen's colour, like all that follows.
  void FillArea(std::span<const std::vector<QPointF>> outlines, const AreaStyle& style);
  void FillPolygon(std::span<const QPointF> corners);
  void FillDisc(QPointF centre, double radius);
  std::vector<QPointF> PointsOf(const Arc& arc) const;  // for an outline: as dense as one can see here
  void Text(QPointF upperLeft, std::string_view text, const TextFace& face);  // as the face spaces it
  // One character at each place, which is the upper left corner of its cell.
  void Characters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face);

  // The same with characters that are made of lines, in the pen's width; the face gives only their size and direction.
  void StrokedCharacters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face,
                         StrokesOfCharacter strokesOf);

  // A picture, given by three of its corners. Of one in black and white only the set bits appear, in the pen's colour.
  void Picture(const QImage& picture, QPointF upperLeft, QPointF upperRight, QPointF lowerLeft);

 private:
  struct Curve;
  void Begin();
  void SetArea(const QRectF& area);
  void GivePen();                                           // to the painter, before it draws with it
  void AddLine(QPointF from, QPointF to, double distance);  // `distance`: how far along the whole line it begins
  template <class Piece>
  void Walk(const Curve& curve, double from, double to, QPointF start, QPointF end, const Piece& piece) const;
  template <class Piece>
  void Walk(const Arc& arc, const Piece& piece) const;
  bool DrawAsCurve(const Arc& arc);
  void AddDashes(QPointF from, QPointF to, double distance);
  void AddStroke(QPointF from, QPointF to);
  void EndRun();
  void SetFace(const TextFace& face);
  void SetFont();
  void PaintCharacters(QPainter& painter, std::span<const QPointF> places, std::u16string_view characters) const;
  void Thicken(QPainter& painter, const QList<quint32>& glyphs, const QList<QPointF>& positions) const;
  Coverage MakePixels(char16_t character) const;
  bool IsThin() const { return pen_.width <= thinnest_; }
  bool IsPaper() const { return thinnest_ != 1; }

  std::unique_ptr<QPainter> own_;
  QPainter& painter_;
  Pixels pixels_;       // of the picture, where they can be written directly
  double density_ = 1;  // of them for each device point
  double thinnest_ = 1;
  double flatness_ = 0;  // how far a chord may leave its curve
  QRectF device_;
  QRectF area_;
  QRectF reach_;  // the area with what a wide pen brings in from outside
  Pen pen_;
  bool writesPixels_ = false;  // with this pen, which is thin,
  bool writesNarrow_ = false;  // or a few pixels wide
  bool penIsGiven_ = false;
  double period_ = 0;          // of the dashes; 0 is a solid line
  std::vector<QLineF> lines_;  // waiting for their pen to change
  std::vector<QPointF> run_;   // the polyline that is growing

  TextFace face_;
  std::shared_ptr<CharacterPixels> faceInPixels_;
  QFont font_;        // of the face, in whole pixels
  int fontSize_ = 0;  // 0: not asked for yet
  QRawFont rawFont_;
  bool thickens_ = false;  // for bold texts
};

}  // namespace platform
