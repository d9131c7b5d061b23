/*
 * Collects the elements of one dimension in memory, with colours, widths and text style taken from
 * the settings. The constructor takes over the current layer and measures the text, so that a
 * caller can use TextWidth() to decide where things go. The drawing methods then append elements,
 * leaving out lines and arcs without extent, and Elements() hands out a copy for display or
 * commit.
 */
#include "app/cmdbase/dimension/figure.h"

#include "lib/cadapi/cadapi.h"
#include "lib/shared/fonts.h"
#include "platform/text.h"

using namespace geometry;

double ReadingAngle(double angle) {
  constexpr double kQuarter = kFullTurn / 4;
  constexpr double kNothing = 1e-13;
  angle = NormalizeAngle(angle);
  // Directions above 90 and up to 270 degrees are turned by half a turn: 135 becomes 315 and 270
  // becomes 90, while 90 stays. The tolerance keeps an upright line from flipping through
  // rounding.
  if (angle > kQuarter + tolerances.angle && angle <= 3 * kQuarter + tolerances.angle) {
    angle = NormalizeAngle(angle + kFullTurn / 2);
  }
  return angle <= kNothing || angle >= kFullTurn - kNothing ? 0 : angle;
}

DimensionFigure::DimensionFigure(const DimensionSettings& look, double markSize, const std::string& text)
    : look_(look), markSize_(markSize), text_(text) {
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  layer_ = attributes.layer;
  // Needs layer_, which TextElement() writes into the element.
  PX_ELEMENT measured = TextElement();
  textWidth_ = AskAboutFonts(PX_DIC_TEXT_EXTENT, {.text = &measured}).a;
}

PX_ELEMENT DimensionFigure::TextElement() const {
  PX_ELEMENT element{};
  element.type = PX_TYPE_TEXT;
  element.layer = static_cast<std::uint16_t>(layer_);
  PX_TEXT& text = element.text;
  text.colour = static_cast<std::uint16_t>(look_.textColour);
  text.alignment = 1;  // upper left
  text.height = look_.textHeight;
  text.widthRatio = look_.textRatio;
  text.pitch = look_.textPitch;
  text.style = PX_TEXT_HALF_WIDTH;
  platform::CopyText(text.font, look_.font);
  element.characters = text_.c_str();
  return element;
}

// The reference holds until the next element is added, since the vector may then move its
// contents.
PX_ELEMENT& DimensionFigure::Add(PX_TYPE type, int role, int colour, int lineWidth) {
  PX_ELEMENT& element = elements_.emplace_back();
  element.type = type;
  element.subType = static_cast<std::uint16_t>(role);
  element.layer = static_cast<std::uint16_t>(layer_);
  element.colour = static_cast<std::uint16_t>(colour);
  element.lineWidth = static_cast<std::uint8_t>(lineWidth);
  element.startMarkSize = element.endMarkSize = 1;
  return element;
}

void DimensionFigure::SetMarks(PX_ELEMENT& element, int startMark, int endMark) const {
  element.startMark = static_cast<std::uint8_t>(startMark);
  element.endMark = static_cast<std::uint8_t>(endMark);
  if (startMark != 0) element.startMarkSize = markSize_;
  if (endMark != 0) element.endMarkSize = markSize_;
}

bool DimensionFigure::Line(int role, DPOINT from, DPOINT to, int startMark, int endMark) {
  if (geometry::Line(from, to).IsTooShort()) return false;
  PX_ELEMENT& line = Add(PX_TYPE_LINE, role, look_.lineColour, look_.lineWidth);
  line.line = {from, to};
  SetMarks(line, startMark, endMark);
  return true;
}

bool DimensionFigure::Arc(int role, DPOINT centre, double radius, double from, double to, int startMark, int endMark) {
  const double sweep = to - from;
  // Tested before the angles are normalised, because the ends of a full turn would then coincide.
  if (std::abs(sweep) <= tolerances.angle || std::abs(sweep) >= kFullTurn) return false;
  PX_ELEMENT& arc = Add(PX_TYPE_ARC, role, look_.lineColour, look_.lineWidth);
  arc.arc = {.centre = centre, .radius = radius, .startAngle = NormalizeAngle(from), .endAngle = NormalizeAngle(to)};
  SetMarks(arc, startMark, endMark);
  return true;
}

void DimensionFigure::ExtensionLine(int role, DPOINT from, DPOINT to) {
  if (geometry::Line(from, to).IsTooShort()) return;
  Add(PX_TYPE_LINE, role, look_.extensionColour, look_.extensionWidth).line = {from, to};
}

void DimensionFigure::Measured(DPOINT point) {
  constexpr int kUnseen = 0;
  constexpr std::uint8_t kDot = 3;
  Add(PX_TYPE_POINT, 0, kUnseen, 0).point = {.position = point, .marker = kDot, .size = 1};
}

void DimensionFigure::Text(int role, DPOINT onLine, double angle, Side there) {
  // The position is the upper left corner of the text, so it goes back by the part of the width
  // that lies before `onLine`, and up by gap and height. With width 10, gap 1, height 3 and angle
  // 0, MIDDLE at (20, 0) gives (15, 4).
  const double before = there == ENDS ? textWidth_ : there == MIDDLE ? textWidth_ / 2 : 0;
  PX_ELEMENT element = TextElement();
  element.subType = static_cast<std::uint16_t>(role);
  element.text.angle = angle;
  element.text.position = Moved(onLine, Turned({-before, look_.textGap + look_.textHeight}, angle));
  elements_.push_back(element);
}

std::vector<PX_ELEMENT> DimensionFigure::Elements() const {
  std::vector<PX_ELEMENT> elements = elements_;
  for (PX_ELEMENT& element : elements) {
    // A copied figure still has elements that point to the text of the one it was copied from, so
    // the pointers are set anew here.
    if (element.type == PX_TYPE_TEXT) element.characters = text_.c_str();
  }
  return elements;
}
