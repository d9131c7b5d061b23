#include "lib/shared/crossing_note_command.h"

#include "lib/curves/boxes.h"
#include "lib/shared/drawing_scale.h"

void CrossingNoteCommand::DropFigure() {
  corner_.reset();
  crossed_.reset();
  place_.reset();
}

void CrossingNoteCommand::OnPointEvent(DPOINT point) {
  switch (NextStep()) {
    case CORNER: corner_ = point; return;
    case OPPOSITE: return TakeFrame(point);
    case PLACE: place_ = point; return;
    case SIDE: {
      Change change;
      change.Add(GroupOf(NoteAt(*place_, point)));
      change.Commit();
      return DropFigure();
    }
  }
}

void CrossingNoteCommand::TakeFrame(DPOINT opposite) {
  const DPOINT corner = *corner_;
  if (std::fabs(opposite.x - corner.x) < Tolerance() || std::fabs(opposite.y - corner.y) < Tolerance()) return;
  crossed_ = CrossLines(LinesIn(geometry::Around(corner, opposite)), corner, opposite);
  if (!crossed_) return DropFigure();
  for (const NoteCrossing& crossing : crossed_->crossings) Hold(crossing.group);
  const std::optional<NoteTexts> texts = ChooseTexts(*crossed_);
  if (!texts) return DropFigure();
  texts_ = *texts;
}

std::vector<ElementTree> CrossingNoteCommand::NoteAt(DPOINT place, std::optional<DPOINT> side) const {
  return MakeCrossingNote(*crossed_, texts_, Style(), place, side, DrawingScale());
}

int CrossingNoteCommand::RubberBandProc(DPOINT cursor) {
  if (!corner_) return 0;
  if (!crossed_) return ShowRubberFrame(*corner_, cursor);
  ShowTree({.members = place_ ? NoteAt(*place_, cursor) : NoteAt(cursor)});
  KoRUB_DSPALL(0);
  return 1;
}
