// The kit for commands that draw figures from points. It starts and ends the command, builds its panel and menu from
// tables, keeps its stored parameters, waits for events and hands them on. A command tells only its own story:
//
//   Parameters      what it remembers from run to run, and in which part of the panel it shows
//   StepPrompt      what the user is asked for now
//   FigureBegun     whether points were given that ESC can take back
//   DropFigure      forgets them
//   OnPointEvent    the user gave a point
//   OnPanelEvent    the user worked a part of the panel, or the row of the menu that repeats it
//   RubberBandProc  the cursor moved
//
// CDrawLine is the one to read first.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "lib/shared/geometry.h"
#include "lib/shared/plugin_frame.h"

// ---- tables ----

struct Place {  // columns and rows of the panel
  double x, y, w, h;
};

inline constexpr int kAngleNumber = 4;  // what a part's number is: PanelPart::numberMode
inline constexpr int kLengthNumber = 6;

struct PanelPart {
  enum Kind { RADIO, CHECK, LIST, EDIT, COMBO, TEXT };
  Kind kind;
  int id;
  const char* caption;  // RADIO, LIST and COMBO: the entries, separated by commas
  Place place;          // in the panel class's style
  Place boxPlace;       // in the panel box's style, whole numbers
  // Only of parts that take a number:
  const char* key = nullptr;          // names the history of what was typed
  const char* numberTitle = nullptr;  // of the dialog that asks for it
  int numberMode = 0;
};

// A row of the right-button menu. It does what the part does: a RADIO takes the value, a CHECK is turned over.
struct MenuRow {
  int id;  // from 21 on
  const char* text;
  int part;
  int value = 0;
};
inline constexpr MenuRow kSeparator{-1, nullptr, 0};

// A value that the command remembers under a key. One that is bound to a part shows there at the start, and what the
// part shows at the end is remembered.
struct Parameter {
  Parameter(const char* key, int& value, int defaultValue, int part = 0)
      : key(key), integer(&value), defaultValue(defaultValue), part(part) {}
  Parameter(const char* key, double& value, double defaultValue, int part = 0)
      : key(key), real(&value), defaultValue(defaultValue), part(part) {}

  const char* key;
  int* integer = nullptr;
  double* real = nullptr;
  double defaultValue;
  int part;
};

struct CommandStory {
  const char* section;  // of the stored parameters
  std::span<const PanelPart> panel;
  std::span<const MenuRow> menu;
};

// ---- the command ----

class DrawCommand : public CCmdBase {
 public:
  void Execute() final;
  void MakePanelBox() final;
  void MakeAppPanel() final;

 protected:
  explicit DrawCommand(const CommandStory& story) : story_(story) {}

  virtual std::vector<Parameter> Parameters() = 0;
  virtual void OnPanelMade() {}  // derives the working values from what was loaded
  virtual const char* StepPrompt() const = 0;
  virtual bool FigureBegun() const = 0;
  virtual void DropFigure() = 0;
  virtual void OnUndo() { DropFigure(); }  // after an undo or redo
  virtual void OnPointEvent(DPOINT point) = 0;
  virtual void OnPanelEvent(int part, int value) = 0;

  // ---- figures ----

  bool AppendFigure(PX_ELEMENT figure) const;          // with the current attributes; false when it was refused
  void AddRubberElement(PX_ELEMENT figure) const;      // shows with the next ShowRubberBand
  int ShowRubberBand(const PX_ELEMENT& figure) const;  // 1

  // ---- the panel ----

  int GetPart(int id) const;  // state of a check box, index of a radio button or list entry
  void SetPart(int id, int value) const;
  std::string GetText(int id) const;  // of an edit or combo box
  void SetText(int id, const char* text) const;
  double ShowNumber(int id, double value) const;  // returns the value as it is displayed

  // The length in an edit or combo box, displayed anew. One that counts as none, or beyond `most`, is cleared away.
  std::optional<double> TakeLength(int id, double most) const;

  double Tolerance() const { return tolerance_; }  // lengths up to it count as none
  double MaximumValue() const { return maximum_; }

 private:
  const PanelPart& PartOf(int id) const;
  void LoadCmdPara();
  void SaveCmdPara();
  void InputLoop();
  void ReadLayersAndSetMask();
  void ShowStepPrompt() const;
  void HandlePanelEvent(int part, int value);
  void FinishPanel();
  void MakeMenu() const;

  CommandStory story_;
  PX_LAYERINFO layers_;  // of the current page
  double tolerance_ = 1e-8;
  double maximum_ = 0;
};
