/*
 * Paints a button in the panel faces by its state; it keeps only the pointer to its caption, so
 * the text must outlive the button.
 */
#include "main/panels/tool_button.h"

#include <QPainter>

#include "lib/widgets/panel_look.h"

ToolButton::ToolButton(const char* caption) : caption_(caption) {
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void ToolButton::SetCaption(const char* caption) {
  caption_ = caption;
  update();
}

QSize ToolButton::sizeHint() const { return {56, 23}; }

void ToolButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  // Disabled wins: such a button hides that it is on.
  PaintButtonFace(painter, rect(), !isEnabled() ? kDisabledFace : isChecked() || isDown() ? kPressedFace : kNormalFace);
  painter.setFont(ButtonFont(height()));
  painter.setPen(isEnabled() ? kCaptionColour : QColor(Qt::gray));
  PaintCaption(painter, rect().adjusted(2, 0, -2, 0), caption_);
}
