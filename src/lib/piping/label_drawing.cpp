#include "lib/piping/label_drawing.h"

#include "lib/shared/figures.h"
#include "lib/shared/fonts.h"

using namespace geometry;

PipeLabel KeptOn(std::span<const PX_ELEMENT> way, PipeLabel label) {
  const DPOINT base = label.Base();
  std::optional<Vector> by;
  for (const PX_ELEMENT& piece : way) {
    const Line line(piece.line.start, piece.line.end);
    if (piece.type != PX_TYPE_LINE || line.IsTooShort()) continue;
    if (line.Holds(line.Along(base))) return label;
    by = line.direction * (line.length / 2 - line.Along(base));  // it stays as far beside it
  }
  if (!by) return label;
  for (DPOINT* const place : {&label.anchor, &label.bend, &label.places[0], &label.places[1]}) {
    *place = Moved(*place, *by);
  }
  return label;
}

namespace {

constexpr double kBeyond = 1;  // of the underline, on paper

double UnderlineOf(const PipeLabel& label, double drawingScale) {
  double width = 0;
  for (const std::string& text : label.texts) {
    PX_ELEMENT measured = label.style;
    measured.characters = text.c_str();
    if (!text.empty()) width = std::max(width, AskAboutFonts(PX_DIC_TEXT_EXTENT, {.text = &measured}).a);
  }
  return width + 2 * kBeyond / drawingScale;
}

bool IsToLeft(const PipeLabel& label) { return label.places[label.texts[0].empty() ? 1 : 0].x < label.bend.x; }

}  // namespace

void LeadFromOwnSide(PipeLabel& label, double drawingScale) {
  const double bend = label.bend.x;
  const double length = UnderlineOf(label, drawingScale);
  const double end = IsToLeft(label) ? bend - length : bend + length;
  if ((label.anchor.x - end) * (end - bend) <= 0) return;
  label.bend.x = end;
  label.places[0].x = label.places[1].x = bend;
}

std::vector<ElementTree> DrawnLabel(const PipeLabel& label, double drawingScale) {
  constexpr double kBeside = 0.5;  // the underline, on paper
  constexpr std::uint8_t kFromItsTop = 1, kByItsMiddle = 5;
  std::vector<ElementTree> parts;
  const auto addLine = [&](DPOINT start, DPOINT end) {
    PX_ELEMENT line = MakeLine(start, end);
    line.layer = label.style.layer;
    line.colour = static_cast<std::uint16_t>(label.leaderColour);
    parts.push_back({.element = line, .tag = piping::kLabelLineTag});
  };
  double angle = label.angle;
  DPOINT places[2] = {label.places[0], label.places[1]};
  if (label.hasLeader) {
    const double aside = kBeside / drawingScale;
    const double length = UnderlineOf(label, drawingScale);
    const bool isToLeft = IsToLeft(label);
    const double left = isToLeft ? label.bend.x - length : label.bend.x;
    addLine(label.anchor, label.bend);
    addLine(label.bend, {isToLeft ? left : left + length, label.bend.y, 0});
    places[0] = {left + kBeyond / drawingScale, label.bend.y + aside + label.style.text.height, 0};
    places[1] = {left + kBeyond / drawingScale, label.bend.y - aside, 0};
    angle = 0;
  } else {  // so that it can be read
    const bool standsOnHead = angle < 0 || angle >= std::numbers::pi / 2 + tolerances.length;
    if (standsOnHead && angle <= 1.5 * std::numbers::pi) angle += std::numbers::pi;
    angle = NormalizeAngle(angle);
  }
  for (const int line : {0, 1}) {
    if (label.texts[line].empty()) continue;
    ElementTree text{.element = label.style, .tag = piping::kFirstTextTag + line, .text = label.texts[line]};
    text.element.text.alignment = label.hasLeader ? kFromItsTop : kByItsMiddle;
    text.element.text.position = places[line];
    text.element.text.angle = angle;
    parts.push_back(std::move(text));
  }
  return parts;
}
