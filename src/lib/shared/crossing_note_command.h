// The steps of commands that write one note for all that runs through a frame: two corners, the texts, the end of the
// leader, and the side on which the texts stand.
#pragma once

#include "lib/shared/crossing_note.h"
#include "lib/shared/draw_command.h"

class CrossingNoteCommand : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) override;

 protected:
  using DrawCommand::DrawCommand;

  virtual std::vector<NotedLine> LinesIn(const DRECT& area) const = 0;
  virtual std::optional<NoteTexts> ChooseTexts(const CrossingLine& crossed) = 0;  // nothing: cancelled
  virtual NoteStyle Style() const = 0;
  virtual ElementTree GroupOf(std::vector<ElementTree> members) const { return {.members = std::move(members)}; }

  enum Step { CORNER, OPPOSITE, PLACE, SIDE };
  Step NextStep() const { return !corner_ ? CORNER : !crossed_ ? OPPOSITE : !place_ ? PLACE : SIDE; }
  bool FigureBegun() const override { return corner_.has_value(); }
  void DropFigure() override;
  void OnPointEvent(DPOINT point) override;

 private:
  void TakeFrame(DPOINT opposite);
  std::vector<ElementTree> NoteAt(DPOINT place, std::optional<DPOINT> side = {}) const;

  std::optional<DPOINT> corner_;
  std::optional<CrossingLine> crossed_;
  std::optional<DPOINT> place_;
  NoteTexts texts_;
};
