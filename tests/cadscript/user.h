// The hands of the user: mouse, keys, panel, menus and the answers to dialogs.
#pragma once

#include <Qt>

#include <string>

#include "lib/records/geometry_types.h"

class QWidget;

// Points are drawing units; the cursor goes there first.
void MoveTo(DPOINT point);
void Click(DPOINT point, Qt::MouseButton button, Qt::KeyboardModifiers modifiers);
void Drag(DPOINT from, DPOINT to);

bool PressKeys(const std::string& keys);  // as Qt names them: "Escape", "Ctrl+Z"
void StopNextWork();                      // ESC, as soon as a command works longer than a moment
bool IsWorkToStop();                      // it has not come yet
bool PressPart(int id);                   // of the panel, with the mouse; false without it
void TypeText(const std::string& text);

bool PickRightMenuRow(const std::string& text);  // of the right-button menu of the running command
bool PickBarRow(const std::string& text);        // of the menu bar

struct DialogAnswer {
  std::string button;
  std::string value;  // "ID=VALUE …"
};
QWidget* FrontDialog();  // also one beside the program; null without any
std::string DialogText(const QWidget* dialog);
bool AnswerDialog(QWidget* dialog, const DialogAnswer& answer);  // false: it has no such button or field
