// Places parts from a list, with a note beside each: freely, on walls and pipes, in the fields of a frame. A command
// adds its panel, its groups, what a part becomes in the drawing, and tasks of its own.
#pragma once

#include "lib/parts/part_choice.h"
#include "lib/parts/placing_steps.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/selection_panel.h"

namespace placing {
enum Part {  // of the panel; a command has more
  CHOOSE = 1,
  NAME,
  NOTE_CAPTION,
  NOTE,
  SCALE_CAPTION,
  SCALE,
  ANGLE_CAPTION,
  ANGLE,
  METHOD,
  ACROSS_CAPTION,
  DOWN_CAPTION,
  ACROSS,
  DOWN,
  BASE_CAPTION,
  BASE_POINT,
  OFFSET_ON = 35,
  OFFSET,
  MOVE_NOTES,
  FREELY = 101,  // and the other methods of the menu
  ON_WALL,
  IN_FIELDS,
  IN_MIDDLE,
};
}  // namespace placing

struct PlacingWords {
  const char* panel;  // its title
  const char *wall, *pipe, *reference, *way, *corner, *opposite, *place, *angle;
  const char* note;
  const char *from, *to;  // of notes that are moved
};

class PlacingCommand : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) override;

 protected:
  enum Task { PLACING, NOTING, SIZING, MOVING_NOTES, OWN_TASK };  // of clicks

  // `registers` is the id of the command that makes new parts.
  PlacingCommand(const char* section, SettingsFile file, PartChoice choice, const PlacingWords& words, int registers);

  // ---- what a command adds ----
  virtual std::string Begin() = 0;  // the group that its argument names; empty: the last one
  virtual bool OpenGroup(const std::string& name) { return choice_.Open(name); }
  virtual void Keep() = 0;  // what the group remembers
  virtual std::vector<PanelPart> Panel() const = 0;
  virtual std::unique_ptr<PartWindow> MakeWindow(PartWindow::Answers answers) = 0;
  virtual std::vector<int> Methods() const;  // in the order of their list
  virtual PartDrawing OpenShape() = 0;       // of the chosen part; none without one
  virtual std::vector<DPOINT> BasePoints() const = 0;
  virtual ElementTree PartAt(const PlacedSpot& spot) const = 0;
  virtual std::vector<PX_NODE*> Store(std::span<const ElementTree> parts) = 0;  // empty: refused
  virtual PX_ELEMENT NoteAt(DPOINT at) const = 0;                               // saying note_
  virtual void OnPlaced(std::span<PX_NODE* const> /*parts*/) {}

  // ---- what it may do more in ----
  std::vector<Parameter> Parameters() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  void DropFigure() override;
  void OnPointEvent(DPOINT point) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;
  virtual void ShowMethod();

  void TakeChoice();  // another part was chosen, or another look
  void ShowChoice();
  void RenewShape();
  void Place(DPOINT last);

  PartChoice choice_;
  PartDrawing shape_;
  std::vector<DPOINT> bases_;  // where it can be held
  PlacingSteps steps_;
  std::string note_;
  double scale_ = 1;
  double degrees_ = 0;
  int basePoint_ = 0;
  int noteLayer_ = -1;  // from 1 on; -1: that of the part
  int keepsWall_ = 0;   // for the next one
  int task_ = PLACING;
  std::unique_ptr<PartWindow> window_;

 private:
  bool Choose() final;
  void MakePanel() final;
  bool FigureBegun() const final { return task_ != PLACING || steps_.IsBegun(); }
  void StepBack() final;
  void OnUndo() final;
  void OnAttributes() final { RenewShape(); }

  bool OpenOrWarn(const std::string& name);
  void AddNote(DPOINT at);
  void EndNote();
  void TakeFrame(DPOINT opposite);
  void MoveNotes(DPOINT to);
  std::vector<PX_ELEMENT> MovedNotes(DPOINT to) const;
  void TakeScale();
  void TakeAngle();
  void TakeCount(int part, int& count);

  const PlacingWords& words_;
  const int registers_;
  std::vector<PanelPart> panel_;
  QPoint windowPlace_;
  std::string section_ = "DEFAULT";
  int keepsNote_ = 1;  // 0: each part's name becomes the note
  int selectionOptions_ = KO_SELECT_INSIDE;
  PX_NODE* noted_ = nullptr;    // what waits for its note
  std::optional<DPOINT> from_;  // where notes are moved from, or a frame begins
};
