// The kit for commands that draw figures from points. It starts and ends the command, builds its panel and menu from
// tables, keeps its stored parameters, waits for events and hands them on. A command adds the tables, the functions
// that DrawCommand leaves open, and RubberBandProc. CDrawCircle is the one to read first.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "lib/shared/geometry.h"
#include "lib/shared/plugin_frame.h"

// ---- tables ----

struct Place {  // in columns and rows of the panel
  double x, y, w, h;
};

// PanelPart::numberMode
inline constexpr int kAngleNumber = 4;
inline constexpr int kPositiveNumber = 6;  // 0 is none, and shows as an empty field

struct PanelPart {
  enum Kind { RADIO, CHECK, LIST, EDIT, COMBO, TEXT };
  Kind kind;
  int id;               // from 1 on
  const char* caption;  // RADIO, LIST and COMBO: the entries, separated by commas
  Place appPlace;       // for MakeAppPanel: wide and low
  Place boxPlace;       // for MakePanelBox, the usual one: narrow and tall, in whole numbers
  // Only of parts that take a number:
  const char* historyKey = nullptr;   // names the history of what was typed
  const char* numberTitle = nullptr;  // of the dialog that asks for it
  int numberMode = 0;
};

// A row of the right-button menu. It does what the part does: a RADIO takes the value, a CHECK is turned over.
struct MenuRow {
  int id;  // from 21 on, above those of the parts: both are reported alike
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
  int part;  // 0 for none
};

// ---- the command ----

class DrawCommand : public CCmdBase {
 public:
  void Execute() final;
  void MakePanelBox() final;
  void MakeAppPanel() final;

 protected:
  // The parameters are stored in the section.
  DrawCommand(const char* section, std::span<const PanelPart> parts, std::span<const MenuRow> menu)
      : section_(section), parts_(parts), menu_(menu) {}

  virtual std::vector<Parameter> Parameters() = 0;
  virtual void OnPanelMade() {}                        // derives the working values from what was loaded
  virtual const char* Prompt() const = 0;              // what the user is asked for now
  virtual bool FigureBegun() const = 0;                // whether points were given that ESC can take back
  virtual void DropFigure() = 0;                       // forgets them
  virtual void OnUndo() { DropFigure(); }              // after an undo or redo
  virtual void OnPointEvent(DPOINT point) = 0;         // the user gave a point
  virtual void OnPanelEvent(int part, int value) = 0;  // the user worked a part, or the menu row that repeats it

  // ---- figures ----

  bool AppendFigure(PX_ELEMENT figure) const;          // with the current attributes; false when it was refused
  void AddRubberElement(PX_ELEMENT figure) const;      // shows with the next ShowRubberBand
  int ShowRubberBand(const PX_ELEMENT& figure) const;  // returns 1, as RubberBandProc then does

  // ---- the panel ----

  int GetValue(int id) const;  // state of a check box, index of a radio button or list entry
  void SetValue(int id, int value) const;
  std::string GetText(int id) const;  // of an edit or combo box
  void SetText(int id, const char* text) const;
  double ShowNumber(int id, double value) const;  // returns the value as it is displayed

  // The number in an edit or combo box, displayed anew. One that counts as 0, or beyond `most`, is cleared away.
  std::optional<double> TakePositive(int id, double most) const;

  double Tolerance() const { return tolerance_; }   // what is no greater counts as 0
  double MaximumValue() const { return maximum_; }  // of what users may type

 private:
  const PanelPart& PartOf(int id) const;
  int Box() const { return static_cast<int>(panel_.GetHPBOX()); }
  void LoadCmdPara();
  void SaveCmdPara();
  void InputLoop();
  void ReadLayersAndSetMask();
  void HandlePanelEvent(int id, int value);
  void FinishPanel();
  void MakeMenu() const;

  const char* section_;
  std::span<const PanelPart> parts_;
  std::span<const MenuRow> menu_;
  PX_LAYERINFO layers_;  // of the current page
  double tolerance_ = 1e-8;
  double maximum_ = 0;
};
