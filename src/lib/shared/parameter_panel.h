// The panel of a command: its parts and menu rows as tables, shown in either style, and the values that it shows and
// remembers from one run to the next. Whoever has such values derives from it.
#pragma once

#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/remembered_values.h"
#include "lib/shared/settings_file.h"

// ---- tables ----

struct Place {  // in columns, of which there are 16, and rows
  int x, y, w, h;
};

// PanelPart::numberMode
inline constexpr int kWholeNumber = 3;
inline constexpr int kAngleNumber = 4;
inline constexpr int kNumberFromZero = 5;
inline constexpr int kPositiveNumber = 6;  // 0 is none, and shows as an empty field
inline constexpr int kJapaneseText = 7;

struct PanelPart {
  enum Kind { PUSH, RADIO, CHECK, LIST, EDIT, COMBO, TEXT };
  Kind kind;
  int id;               // from 1 on
  const char* caption;  // RADIO, LIST and COMBO: the entries, separated by commas; null asks Entries() for them
  Place place;          // in the narrow panel; the wide one has three rows beside the next three
  // Only of parts that take a number:
  const char* historyKey = nullptr;   // names the history of what was typed
  const char* numberTitle = nullptr;  // of the dialog that asks for it
  int numberMode = 0;
  bool floats = false;  // in a long field over the drawing
};

// A row of the right-button menu. It does what the part does: a RADIO takes the value, a CHECK is turned over.
struct MenuRow {
  int id;  // from 21 on, above those of the parts: both are reported alike
  const char* text;
  int part;
  int value = 0;
};
inline constexpr MenuRow kSeparator{-1, nullptr, 0};

// ---- values ----

// A check box and the edit or combo beside it, which hold a length, an angle or a factor fast.
struct FixedValue {
  int check;  // 0 for none: the value always holds, and a wrong number leaves it as it was
  int edit;
  bool angle = false;  // typed in degrees; `value` is in radians
  bool any = false;    // 0 and less count, too, and a wrong number becomes 0; otherwise they are cleared away
  double least = -std::numeric_limits<double>::infinity();  // of any
  double most = 0;                                          // of what is typed; 0: MaximumValue()
  int on = check == 0;
  const char* word = nullptr;  // stands in the field while the value is free, and frees it: "指示"
  double typed = 0;            // as the panel shows it
  double value = 0;            // follows what is typed

  double Or(double free) const { return on ? value : free; }
};

// What a value is, and from where to where it goes. Only for those that no part of the panel tells about.
struct InWords {
  const char* caption;
  double least = 0, most = 1;
};

// A value and the keys under which it is remembered. What it holds at first is the factory value. One that is bound to
// a part shows there, and takes what the user gives the part.
struct Parameter {  // without a key it is not remembered
  Parameter(const char* key, int& value, int part = 0, int first = 0)
      : key(key), integer(&value), part(part), first(first) {}
  Parameter(const char* key, double& value, int part = 0) : key(key), real(&value), part(part) {}
  Parameter(const char* key, int& value, InWords words) : key(key), integer(&value), words(words) {}
  Parameter(const char* key, double& value, InWords words) : key(key), real(&value), words(words) {}
  Parameter(const char* key, std::string& text, int part = 0) : key(key), text(&text), part(part) {}  // of a list
  Parameter(const char* onKey, const char* key, FixedValue& value, const char* typedKey = nullptr)
      : key(key), onKey(onKey), typedKey(typedKey), fixed(&value) {}

  const char* key;
  const char* onKey = nullptr;
  const char* typedKey = nullptr;  // of an angle in degrees; its `key` holds radians then
  int* integer = nullptr;
  double* real = nullptr;
  std::string* text = nullptr;
  FixedValue* fixed = nullptr;
  int part = 0;
  int first = 0;  // what the first entry of the part stands for
  std::optional<InWords> words = {};
};

// ---- the panel ----

class ParameterPanel {
 protected:
  // The parameters are stored in that section of the file.
  ParameterPanel(const char* section, std::span<const PanelPart> parts, std::span<const MenuRow> menu,
                 SettingsFile file = {})
      : section_(section), parts_(parts), menu_(menu), file_(std::move(file)) {}
  ~ParameterPanel() = default;  // the box goes with the panel

  virtual std::vector<Parameter> Parameters() { return {}; }
  virtual std::vector<std::string> Entries(int /*part*/) { return {}; }  // known only when the panel is made
  // Whether a number may stand that was typed into this part; otherwise it keeps what it had.
  virtual bool Takes(int /*part*/, double /*typed*/) const { return true; }

  void LoadParameters();
  virtual void SaveParameters();  // who keeps more than these adds it
  std::vector<RememberedValue> Remembered();
  // The title is never shown, but users' colour files name panels by it.
  void ShowPanel(const char* title = nullptr);  // null: the usual one, or that which it had
  // Shows these parts, in place of others where it has any.
  void ChangePanel(std::span<const PanelPart> parts, const char* title = nullptr);
  void ClosePanel();

  // What the user did, with the part or with the menu row that repeats it. The values that are bound to it have it
  // already.
  struct Worked {
    int part;
    int before;  // what the part's value was, of a RADIO, CHECK or LIST
  };
  Worked TakeEvent(int id, int value);

  int GetValue(int id) const;  // state of a check box, index of a radio button or list entry, whole number of an edit
  void SetValue(int id, int value);
  std::string GetText(int id) const;  // of an edit or combo box
  void SetText(int id, const char* text);
  void ShowEntry(int id, std::string& text);  // in its list, which tells the text where it has no such entry
  double ShowNumber(int id, double value);    // returns the value as it is displayed
  void Enable(int id, bool on);
  void Focus(int id) { BoxOf(PartOf(id)).SetFocus(id); }

  void Show(FixedValue& value, double typed);  // as if the user had typed it
  void Fix(FixedValue& value);                 // takes the number in its field; without a usable one the value is free
  void Free(FixedValue& value);                // its check box goes off

  double Tolerance() const { return tolerance_; }   // what is no greater counts as 0
  double MaximumValue() const { return maximum_; }  // of what users may type

 private:
  const PanelPart& PartOf(int id) const;
  bool IsChoice(int id, int value) const;
  NxApi_AppPanel& BoxOf(const PanelPart& part) const { return part.floats ? floating_ : box_; }
  bool MayType(const FixedValue& value, double typed) const;
  void MakePart(const PanelPart& part, const Place& place);
  void Show(const Parameter& parameter);
  void ShowMenu() const;

  const char* section_;
  std::span<const PanelPart> parts_;
  std::span<const MenuRow> menu_;
  SettingsFile file_;
  const char* title_ = "TEST PBOX";
  mutable NxApi_AppPanel box_;
  mutable NxApi_AppPanel floating_;
  double tolerance_ = 1e-8;
  double maximum_ = 0;
};
