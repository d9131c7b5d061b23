#include "app/piping/views/view_notes.h"

#include "lib/curves/angles.h"

using namespace geometry;

std::string NoteOf(const piping::PipeData& pipe, double length, bool isRiser, const ViewNotes& notes) {
  std::string note;
  const auto add = [&](std::string_view text) {
    if (!note.empty() && !text.empty()) note += ' ';
    note += text;
  };
  if ((isRiser ? notes.tellsKindOfRisers : notes.tellsKind) == 1) {
    add(platform::FieldText(pipe.kind));
    add(platform::FieldText(pipe.size));
    if (pipe.insulation[0] != '\0') {
      add(platform::FieldText(pipe.insulation));
      add(platform::FieldText(pipe.insulationSize));
    }
  }
  if ((isRiser ? notes.tellsLengthOfRisers : notes.tellsLength) == 1) add(platform::Format("%.1f", Metres(length)));
  return note;
}

std::optional<ElementTree> NoteAlong(const PX_ELEMENT& line, const std::string& text, const ViewNotes& notes,
                                     double drawingScale) {
  const Line along(line.line.start, line.line.end);
  if (text.empty() || along.IsTooShort()) return {};
  double angle = NormalizeAngle(AngleOf(along.direction));
  if (angle >= std::numbers::pi / 2 + tolerances.length && angle <= 1.5 * std::numbers::pi) angle -= std::numbers::pi;
  // On a short line the letters stand closer, so that they keep clear of the next one's.
  const auto letters = static_cast<double>(text.size());
  const double room = (along.length * drawingScale - notes.height) / letters - notes.height / 2 * notes.widthRatio;
  ElementTree note{.tag = piping::kFirstTextTag, .text = text};
  note.element.type = PX_TYPE_TEXT;
  note.element.layer = line.layer;
  note.element.text = {.colour = static_cast<std::uint16_t>(notes.colour),
                       .alignment = 5,
                       .angle = NormalizeAngle(angle),
                       .height = notes.height / drawingScale,
                       .widthRatio = notes.widthRatio,
                       .pitch = std::clamp(room, 0.0, notes.pitch) / drawingScale,
                       .style = PX_TEXT_HALF_WIDTH,
                       .position = Moved(along.At(along.length / 2),
                                         Left(Direction(angle)) * ((notes.height / 2 + notes.gap) / drawingScale))};
  platform::CopyText(note.element.text.font, notes.font);
  return note;
}
