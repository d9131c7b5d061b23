#include "app/cmdarch/terms/label.h"

#include "app/cmdarch/shapes.h"
#include "lib/curves/element_figure.h"
#include "lib/records/roles.h"
#include "lib/shared/figures.h"
#include "lib/shared/fonts.h"

using namespace geometry;

namespace {

constexpr int kUnderline = 3;
constexpr int kCircle = 5;

// Where it first meets the decoration.
DPOINT EndOf(const PX_ELEMENT& leader, std::span<const ElementTree> decoration) {
  DPOINT end = leader.line.end;
  for (const ElementTree& piece : decoration) {
    if (!HasFigure(piece.element.type)) continue;
    for (const ElementCrossing& crossing : CrossElements(ElementFigure(leader), ElementFigure(piece.element))) {
      const bool isNearer = Distance(crossing.point, leader.line.start) < Distance(end, leader.line.start);
      if (crossing.IsOnBoth() && isNearer) end = crossing.point;
    }
  }
  return end;
}

}  // namespace

ElementTree LabelAt(std::span<const DPOINT> way, bool isLeft, const std::string& term, const TermSet& set,
                    const Decoration& decoration, const LabelStyle& style, double drawingScale) {
  const Look look{.layer = set.layer < 0 ? -1 : set.layer + 1, .colour = set.lineColour};
  TextLook textLook = style.text;
  textLook.height /= drawingScale;
  textLook.pitch /= drawingScale;
  ElementTree text = MakeText(term.empty() ? " " : term, {}, Anchor::kUpperLeft, 0, textLook);
  if (style.isVertical) text.element.text.style |= PX_TEXT_VERTICAL;
  text.element = WithLook(text.element, look);
  text.element.colour = static_cast<std::uint16_t>(term.empty() ? 0 : set.textColour);
  const PX_ELEMENT measured = text.Record();
  const PX_DICPARAM extent = AskAboutFonts(PX_DIC_TEXT_EXTENT, {.text = &measured});
  const double length = style.isVertical ? extent.b : extent.a;
  const double height = style.isVertical ? extent.a : extent.b;

  // The decoration, as it lies around a text that hangs from the origin.
  const ShapeParameters parameters{
      {'A', length}, {'B', height}, {'C', 0.1 * height}, {'D', style.underline > 0 ? style.underline / 2 : length}};
  const DPOINT held = decoration.shape.Position(parameters, set.hasLeader ? 2 : 1);
  std::vector<ElementTree> around = MembersOf(decoration.shape, parameters, look);
  for (ElementTree& piece : around) {
    piece.element.colour = static_cast<std::uint16_t>(set.lineColour);
    if (piece.element.type == PX_TYPE_CIRCLE) {
      piece.element.circle.radius = style.radius > 0 ? style.radius : std::fmax(length, height) / std::numbers::sqrt2;
    }
  }

  // Both move to where the label hangs.
  const DPOINT end = way.back();
  DPOINT corner = Moved(end, {-held.x, -held.y});
  Placement placement = Moving(held, end);
  if (isLeft) {
    placement.scaleX = -1;
    corner.x = end.x + held.x - length;
  } else if (style.isVertical) {  // from above its right side
    placement = Moving(held, Moved(end, {2 * held.y + height, 0}), -std::numbers::pi / 2);
    corner = Moved(end, {held.y, held.x});
  }
  for (ElementTree& piece : around) Place(piece, placement);
  text.element.text.position = corner;

  std::vector<ElementTree> leader;
  for (std::size_t i = 1; i < way.size(); ++i) {
    PX_ELEMENT line = WithLook(MakeLine(way[i - 1], way[i]), look);
    if (i + 1 == way.size() && decoration.encloses) line.line.end = EndOf(line, around);
    if (i == 1 && set.startMark != 0) {
      line.startMark = static_cast<std::uint8_t>(set.startMark);
      line.startMarkSize = style.markSize;
    }
    leader.push_back({.element = line});
  }
  ElementTree group;
  const bool isBalloon = decoration.number == kCircle;
  if (style.isGrouped && !leader.empty() && (isBalloon || decoration.number == kUnderline)) {
    isBalloon ? MakeDimension(group.element, PX_ROLE_BALLOON, PX_DIMENSION_BALLOON)
              : MakeDimension(group.element, PX_ROLE_LABEL, PX_DIMENSION_LABEL);
    std::uint16_t number = 1000;
    for (ElementTree& line : leader) line.element.subType = number++;
    for (ElementTree& piece : around) piece.element.subType = isBalloon ? 0 : number;
  }
  std::vector<ElementTree>& members = group.members;
  members = std::move(around);
  members.push_back(std::move(text));
  if (!leader.empty()) {  // its last line comes last
    members.push_back(std::move(leader.back()));
    members.insert(members.begin(), leader.begin(), std::prev(leader.end()));
  }
  group.element.page = static_cast<decltype(group.element.page)>(set.page);
  for (ElementTree& member : members) member.element.page = group.element.page;
  return group;
}
