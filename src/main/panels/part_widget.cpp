/*
 * Makes the screen widgets of a panel box and keeps them in step with their parts.
 * BuildPartWidgets picks a maker by kind, and the new widget enters itself in the part's shownBy,
 * so the same part can stand in the docked box and in the right-button menu at once. Report
 * redraws them through ShowPart, then posts the event for the command.
 */
#include "main/panels/part_widget.h"

#include <QEvent>
#include <QPainter>

#include "lib/widgets/panel_look.h"
#include "main/panels/inline_input.h"
#include "main/panels/panels.h"
#include "main/server/server.h"

PartWidget::PartWidget(BoxPart& part, QWidget* parent) : QWidget(parent), part_(part) {
  setObjectName(QStringLiteral("part%1").arg(part.id));
  part.shownBy.emplace_back(this);
}

// The command learns what was typed before what is pressed now.
bool PartWidget::event(QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress) AcceptInlineInput();
  return QWidget::event(event);
}

QColor PartWidget::TextColour(const QColor& usual) const {
  return part_.textColour < 0 ? usual : StyleColour(part_.textColour);
}

void PartWidget::Report(PBOX_EV kind, std::int32_t value) {
  ShowPart(part_);
  PostPartEvent(PEV_PBOX, kind, part_.id, value);
  // Last, for this widget may sit in that menu: its window is deleted only after control is back
  // in the event loop.
  CloseRightPopupMenu();
}

void ShowPart(const BoxPart& part) {
  for (const QPointer<PartWidget>& widget : part.shownBy) {
    if (widget != nullptr) widget->Refresh();
  }
}

void BuildPartWidgets(PanelBox& box, QWidget* parent) {
  constexpr int kTitle = 15;  // pixels
  using Maker = PartWidget* (*)(BoxPart&, QWidget*);
  constexpr Maker kMakers[] = {MakePushPart, MakeRadioPart, MakeCheckPart, MakeListPart,
                               MakeEditPart, MakeTextPart,  MakeComboPart};  // by PartKind
  for (BoxPart& part : box.parts) {
    // Copies in a closed menu leave null pointers behind, which would pile up with every opening.
    std::erase_if(part.shownBy, [](const auto& widget) { return widget == nullptr; });
    PartWidget* const widget = kMakers[static_cast<std::size_t>(part.kind)](part, parent);
    // Places count from above the title: y 20 becomes 5.
    widget->setGeometry(part.place.translated(0, -kTitle));
    widget->show();
  }
}

namespace {

class TextPart final : public PartWidget {
 public:
  using PartWidget::PartWidget;
  bool Work(std::string_view) override { return false; }

 private:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), PanelColour());
    painter.setFont(PanelFont(12));
    painter.setPen(TextColour(palette().color(QPalette::ButtonText)));
    PaintCaption(painter, rect(), Part().text);
  }
};

}  // namespace

PartWidget* MakeTextPart(BoxPart& part, QWidget* parent) { return new TextPart(part, parent); }
