/*
 * Draws command buttons from four bitmaps and lets the mouse or the space bar work them. Painting
 * joins a start piece with as many end pieces as the width needs and lays the caption over them.
 * Mouse and keyboard each keep a flag from press to release, and a completed press sends the
 * command to the parent widget. The pressed look follows ShowPressed or the held space bar, not
 * the mouse.
 */
#include "main/panels/command_button.h"

#include <QBitmap>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include "lib/widgets/panel_look.h"
#include "main/system/system.h"
#include "platform/messages.h"

namespace {

// The values index the images, so their order must match the files 001.bmp to 004.bmp.
enum Frame { kLeft, kLeftPressed, kRightEnd, kRightEndPressed };

const QPixmap& FrameImage(int frame) {
  static const std::vector<QPixmap> images = [] {
    std::vector<QPixmap> loaded;
    for (int number = 1; number <= 4; ++number) {
      const std::string name = platform::Format("%03d.bmp", number);
      QPixmap image(QString::fromStdString((GetExeDir() / "Images" / "Button1" / name).string()));
      // White pixels become transparent. An image that fails to load still takes its place in the
      // list, so that the later ones keep their index.
      if (!image.isNull()) image.setMask(image.createMaskFromColor(Qt::white));
      loaded.push_back(std::move(image));
    }
    return loaded;
  }();
  return images[static_cast<std::size_t>(frame)];
}

}  // namespace

void PaintCommandButton(QPainter& painter, const QRect& area, std::string_view caption, bool pressed) {
  constexpr int kWidth = CommandButton::kWidth;
  const QPixmap& start = FrameImage(pressed ? kLeftPressed : kLeft);
  const QPixmap& end = FrameImage(pressed ? kRightEndPressed : kRightEnd);
  if (area.width() < kWidth) {  // half of each, so that both ends stay round
    const int half = area.width() / 2;
    const int rest = area.width() - half;
    // An odd width gives the extra pixel to the end: 41 splits into 20 and 21. The end is cut from
    // the right side of its image.
    painter.drawPixmap(area.left(), area.top(), start, 0, 0, half, -1);
    painter.drawPixmap(area.left() + half, area.top(), end, kWidth - rest, 0, rest, -1);
  } else {
    painter.drawPixmap(area.topLeft(), start);
    constexpr int kStep = kWidth - 8;  // hides the rounded end of the part before
    for (int x = kStep; x < area.width() - kWidth; x += kStep) painter.drawPixmap(area.left() + x, area.top(), end);
    if (area.width() > kWidth) {  // the last part leaves the rounded start free
      // For a width of kWidth + 5 this gives kWidth - 8 instead of 5, and only the rightmost 13
      // columns of the end are drawn.
      const int last = std::max(area.width() - kWidth, kStep);
      const int rest = area.width() - last;
      painter.drawPixmap(area.left() + last, area.top(), end, kWidth - rest, 0, rest, -1);
    }
  }

  const QRect room = area.adjusted(4, 0, -4, 0);
  QFont font = ButtonFont(area.height());
  const int width = QFontMetrics(font).horizontalAdvance(platform::ToQt(caption));
  // A caption of 120 pixels in a room of 90 is narrowed to 75 percent. It never goes below 50,
  // however long the text.
  if (width > room.width()) font.setStretch(std::max(50, 100 * room.width() / width));
  painter.setFont(font);
  painter.setPen(kCaptionColour);
  PaintCaption(painter, room, caption);
}

CommandButton::CommandButton(std::string caption, int command, std::string_view toolTip, QWidget* panel)
    : QWidget(panel), caption_(std::move(caption)), command_(command) {
  setObjectName(QStringLiteral("cmd%1").arg(command));
  setToolTip(platform::ToQt(toolTip));
}

// Each byte beyond the eighth adds 8 pixels, so 11 bytes need kWidth + 24. Bytes count here, not
// characters.
int CommandButton::NaturalWidth() const {
  constexpr int kBytesThatFit = 8;
  return kWidth + 8 * std::max(static_cast<int>(caption_.size()) - kBytesThatFit, 0);
}

void CommandButton::ShowPressed(bool pressed) {
  pressed_ = pressed;
  update();
}

// Calls the panel directly instead of posting, so its answer to the command runs before this
// returns. A parent that takes no messages is passed over.
void CommandButton::Press() {
  auto* const panel = dynamic_cast<platform::MessageTarget*>(parentWidget());
  if (panel != nullptr) panel->OnMessage({KOMSG_FRAME_PANEL_NOTIFY, command_});
}

bool CommandButton::event(QEvent* event) {
  const bool isUnwanted = event->type() == QEvent::ToolTip && GetCadSystem().setup.bToolHlp == 0;
  // Returning true marks the tool tip event as handled, so QWidget never shows the tip.
  return isUnwanted || QWidget::event(event);
}

void CommandButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  PaintCommandButton(painter, rect(), caption_, pressed_ || spaceDown_);
  if (hasFocus()) {
    painter.setPen(QColor(127, 127, 127));
    // drawRect reaches one pixel further right and down than the rectangle's size, hence 6 there
    // for a margin of 5.
    painter.drawRect(rect().adjusted(5, 5, -6, -6));
  }
}

void CommandButton::mousePressEvent(QMouseEvent* event) { mouseDown_ |= event->button() == Qt::LeftButton; }

void CommandButton::mouseReleaseEvent(QMouseEvent* event) {
  // The flag is cleared even when the release is outside, but the release of another button leaves
  // it alone.
  if (event->button() != Qt::LeftButton || !std::exchange(mouseDown_, false)) return;
  if (rect().contains(event->position().toPoint())) Press();
}

void CommandButton::leaveEvent(QEvent*) { mouseDown_ = false; }

void CommandButton::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Space) return QWidget::keyPressEvent(event);
  spaceDown_ = true;
  update();
}

void CommandButton::keyReleaseEvent(QKeyEvent* event) {
  // A held key sends repeated releases, which would otherwise run the command again and again.
  if (event->isAutoRepeat() || !std::exchange(spaceDown_, false)) return;
  update();
  Press();
}
