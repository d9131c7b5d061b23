// A panel box: the parameters of a running command, as data. The widgets that show it are built from it, and the same
// part may be shown twice: by the panel and by the menu of the right mouse button.
#pragma once

#include <QPointer>
#include <QWidget>

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

class PartWidget;

enum class PartKind { Push, Radio, Check, List, Edit, Text, Combo };

struct BoxPart {
  PartKind kind;
  int id;
  QRect place;
  std::string text;        // the caption, the text of an edit, or the entries of a radio row, list or combo
  std::string comboText;   // what a combo holds
  std::int32_t value = 0;  // the chosen entry; 1 for a check that is on
  bool enabled = true;
  int textColour = -1;  // numbers of the drawing styles; -1 is the usual look
  int backColour = -1;
  bool starsAreWide = true;  // entries of a list that begin with "***" widen its drop-down
  std::string historyKey;
  std::int32_t numberMode = 0;  // 7: text, typed with the input method on; others ask for a kind of number
  std::string numberTitle;

  std::vector<QPointer<PartWidget>> shownBy;
};

struct PanelBox {
  bool taken = false;
  std::string title;
  std::deque<BoxPart> parts;  // widgets keep references
  QPointer<QWidget> window;   // the floating one
};

BoxPart* FindPart(PanelBox& box, int id);
std::vector<std::string> PartEntries(const BoxPart& part);
void ShowPart(const BoxPart& part);  // again, wherever it is shown

// Makes the widgets of all parts. Commands leave room for a title above them, which no box has.
void BuildPartWidgets(PanelBox& box, QWidget* parent);
