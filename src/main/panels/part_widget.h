// What all parts of a panel box have in common on the screen.
#pragma once

#include <QWidget>

#include <string_view>

#include "lib/cadapi/protocol.h"
#include "main/panels/panel_box.h"

class PartWidget : public QWidget {
 public:
  PartWidget(BoxPart& part, QWidget* parent);

  virtual void Refresh() { update(); }            // the part has changed
  virtual bool Work(std::string_view value) = 0;  // as a user does; false when the part has no such value
  virtual void OpenInput() {}                     // as a click does, where there is something to type

 protected:
  bool event(QEvent* event) override;
  BoxPart& Part() const { return part_; }
  QColor TextColour(const QColor& usual) const;
  void Report(PBOX_EV kind, std::int32_t value = 0);  // tells the waiting command, and closes the right-button menu

 private:
  BoxPart& part_;
};

// The kinds of parts.
PartWidget* MakePushPart(BoxPart& part, QWidget* parent);
PartWidget* MakeRadioPart(BoxPart& part, QWidget* parent);
PartWidget* MakeCheckPart(BoxPart& part, QWidget* parent);
PartWidget* MakeListPart(BoxPart& part, QWidget* parent);
PartWidget* MakeEditPart(BoxPart& part, QWidget* parent);
PartWidget* MakeTextPart(BoxPart& part, QWidget* parent);
PartWidget* MakeComboPart(BoxPart& part, QWidget* parent);
