/*
 * Lays out and shows the menu of the right mouse button. Rows are placed as they are added: x_ and
 * y_ hold the next free place, and Add moves on to a new column when the screen's height is used
 * up. AddPanelCopy has to come before the rows and AddSnapButtons after them; ShowAt then takes
 * the size from what was placed. A picked command goes through Pick, which closes the window and
 * posts the number, and as closing deletes the window, it serves for one opening.
 */
#include "main/panels/right_menu_window.h"

#include <qdrawutil.h>
#include <QAbstractButton>
#include <QApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include "lib/widgets/panel_look.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/window/window.h"

namespace {

constexpr int kRowHeight = 14;
constexpr int kSeparatorHeight = 8;
constexpr int kCharacterWidth = 8;
constexpr int kLeastHeight = 215;  // of the lines between columns

void PaintSunkenLine(QPainter& painter, QPoint from, QPoint to, QPoint step) {
  painter.setPen(Qt::gray);
  painter.drawLine(from, to);
  painter.setPen(Qt::white);
  painter.drawLine(from + step, to + step);
}

// The row that calls this still lives when the closing returns, as its deletion waits for the
// event loop.
void Pick(int command) {
  CloseRightPopupMenu();
  PostCommand(command);
}

// Opens beside a row, and goes when the mouse comes to another one.
class SubMenu final : public QMenu {
 public:
  SubMenu(const std::vector<RightMenuRow>& rows, QWidget* row) : QMenu(row) {
    setAttribute(Qt::WA_DeleteOnClose);
    for (const RightMenuRow& one : rows) addAction(platform::ToQt(one.text))->setData(one.command);
    connect(this, &QMenu::triggered, [](const QAction* picked) { Pick(picked->data().toInt()); });
  }

 private:
  // An open pop-up gets the mouse moves meant for the rows below it, so it must look for itself
  // what is under the cursor. Its own row keeps it open; a sibling, which has the same parent,
  // closes it.
  void mouseMoveEvent(QMouseEvent* event) override {
    const QWidget* const under = QApplication::widgetAt(event->globalPosition().toPoint());
    const bool isOnOther = under != nullptr && under != parent() && under->parent() == parent()->parent();
    isOnOther ? static_cast<void>(close()) : QMenu::mouseMoveEvent(event);
  }
};

class Row final : public QAbstractButton {
 public:
  Row(const RightMenuRow& row, std::vector<RightMenuRow> subMenu, QWidget* menu)
      : QAbstractButton(menu), row_(row), subMenu_(std::move(subMenu)) {
    setText(platform::ToQt(row.text));
    setFocusPolicy(Qt::NoFocus);
    // Separators and plain headings are disabled and so cannot be picked; a heading with a
    // sub-menu is not.
    setEnabled(row.kind == RightMenuRowKind::Item || !subMenu_.empty());
    // Repaints on enter and leave, which the highlight in paintEvent depends on.
    setAttribute(Qt::WA_Hover);
    if (isEnabled())
      connect(this, &QAbstractButton::clicked, [this] { subMenu_.empty() ? Pick(row_.command) : Open(); });
  }

 private:
  // The right button picks a row, too. It may have opened the menu, and be let go over a row that nobody meant.
  void mousePressEvent(QMouseEvent* event) override {
    rightPress_ = event->button() == Qt::RightButton;
    QAbstractButton::mousePressEvent(event);
  }
  void mouseReleaseEvent(QMouseEvent* event) override {
    // The mark is cleared whatever happens, and sliding off the row before letting go calls the
    // pick off.
    const bool picks = std::exchange(rightPress_, false) && rect().contains(event->position().toPoint());
    picks ? click() : QAbstractButton::mouseReleaseEvent(event);
  }

  void enterEvent(QEnterEvent* event) override {
    QAbstractButton::enterEvent(event);
    if (!subMenu_.empty()) Open();
  }

  void Open() { (new SubMenu(subMenu_, this))->popup(mapToGlobal(QPoint(width(), 0))); }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    if (row_.kind == RightMenuRowKind::Separator) {
      const int middle = height() / 2 - 1;
      return PaintSunkenLine(painter, {0, middle}, {width(), middle}, {0, 1});
    }
    const bool chosen = isEnabled() && underMouse();
    if (chosen) painter.fillRect(rect(), palette().highlight());
    painter.setFont(PanelFont(12));
    // Headings without a sub-menu are disabled rows; naming the active group keeps them from being
    // drawn grey.
    painter.setPen(palette().color(QPalette::Active, chosen ? QPalette::HighlightedText : QPalette::WindowText));
    PaintCaption(painter, rect(), row_.text);
    if (row_.kind == RightMenuRowKind::Heading) {
      // In a row of 100 by 14 the tip lies at 97, 7 and the back corners at 93, 4 and 93, 10.
      const QPointF tip(width() - 3, height() / 2.0);
      painter.setRenderHint(QPainter::Antialiasing);
      painter.setBrush(Qt::black);
      painter.drawPolygon(QPolygonF{tip, tip + QPointF(-4, -3), tip + QPointF(-4, 3)});
    }
  }

  RightMenuRow row_;
  std::vector<RightMenuRow> subMenu_;
  bool rightPress_ = false;
};

struct Snap {
  const char* caption;
  int command;
  int bit;
};

constexpr Snap kSnaps[] = {
    {"端点"_sj, 3410, KO_SNAP_END},       {"交点"_sj, 3411, KO_SNAP_CROSSING}, {"中点"_sj, 3404, KO_SNAP_MIDDLE},
    {"任意"_sj, 3405, KO_SNAP_ANY_POINT}, {"円心"_sj, 3418, KO_SNAP_CENTRE},   {"線上"_sj, 3412, KO_SNAP_ON_LINE},
};

// The other look of these buttons, which the settings offer: tabs below a black bar.
void PaintTab(QPainter& painter, const QRect& area, const QPalette& colours, bool on) {
  constexpr int kBar = 3;
  constexpr std::size_t kPressed = 2;  // of the button colours
  const std::string& pressed = GetCadSystem().config.SystemColor.COLOR_BTN_ATTR[kPressed].Bkgnd;
  const QBrush face = on ? QBrush(QColor::fromRgb(ParseColorText(pressed))) : colours.button();
  qDrawShadePanel(&painter, area.adjusted(0, kBar, 0, 0), colours, on, 1, &face);
  painter.fillRect(QRect(area.topLeft(), QSize(area.width(), kBar)), Qt::black);
  if (on) painter.fillRect(area.left() + 1, area.top() + 1, area.width() - 2, 1, colours.highlight());
}

class SnapButton final : public QAbstractButton {
 public:
  SnapButton(const Snap& snap, QWidget* menu) : QAbstractButton(menu), snap_(snap) {
    setObjectName(QStringLiteral("cmd%1").arg(snap.command));
    setText(platform::ToQt(snap.caption));
    setFocusPolicy(Qt::NoFocus);
    // Goes past Pick, so several modes can be switched in one opening.
    connect(this, &QAbstractButton::clicked, [bit = snap.bit] { ToggleSnapMode(bit); });
  }

 private:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const bool on = (SnapModes() & snap_.bit) != 0;
    const bool isTab = GetCadSystem().config.PANEL_BUTTON_TYPE == 1;
    isTab ? PaintTab(painter, rect(), palette(), on)
          : PaintButtonFace(painter, rect(), on ? kPressedFace : kNormalFace);
    painter.setFont(isTab ? PanelFont(height() - 5) : ButtonFont(height()));
    painter.setPen(kCaptionColour);
    PaintCaption(painter, rect().adjusted(0, isTab ? 4 : 0, 0, 0), snap_.caption);
  }

  Snap snap_;
};

}  // namespace

RightMenuWindow::RightMenuWindow(QWidget* owner) : QWidget(owner, Qt::Popup) {
  setAttribute(Qt::WA_DeleteOnClose);
  setObjectName(QStringLiteral("RightMenu"));
}

void RightMenuWindow::AddPanelCopy(PanelBox& box) {
  BuildPartWidgets(box, this);
  // Nothing else is in the window yet, so this measures the parts alone. Parts that reach to 150
  // leave the first column at the least place, 197, with the line at 194.
  const QRect parts = childrenRect();
  bottom_ = std::max(kLeastHeight, parts.bottom() + 6);
  x_ = std::max(197, parts.right() + 3);
  columnLines_.push_back(x_ - 3);
}

void RightMenuWindow::AddSubMenu(const char* caption, std::vector<RightMenuRow> rows) {
  Add({RightMenuRowKind::Heading, caption}, std::move(rows));
}

void RightMenuWindow::Add(const RightMenuRow& row, std::vector<RightMenuRow> subMenu) {
  const bool separator = row.kind == RightMenuRowKind::Separator;
  // Drops separators at the head of a column and behind another one, so callers may end each group
  // with one without looking at what follows.
  if (separator && (column_.empty() || endsWithSeparator_)) return;
  endsWithSeparator_ = separator;
  const QSize room = (parentWidget() != nullptr ? parentWidget() : this)->screen()->availableSize();
  if (y_ + kRowHeight > room.height()) StartColumn();
  if (x_ > room.width()) return;  // nobody could reach it
  auto* const widget = new Row(row, std::move(subMenu), this);
  // Bytes are counted, not characters: a two-byte character gets 16 pixels. Rows already in the
  // column are widened below, so that it has one width.
  columnWidth_ = std::max(columnWidth_, kCharacterWidth * static_cast<int>(row.text.size()));
  widget->setGeometry(x_, y_, columnWidth_, separator ? kSeparatorHeight - 1 : kRowHeight);
  column_.push_back(widget);
  for (QWidget* const other : column_) other->resize(columnWidth_, other->height());
  y_ += separator ? kSeparatorHeight : kRowHeight;
  bottom_ = std::max(bottom_, y_);
}

// From x_ 2 and a width of 80, the line goes to 84 and the next column begins at 87.
void RightMenuWindow::StartColumn() {
  columnLines_.push_back(x_ + columnWidth_ + 2);
  x_ += columnWidth_ + 5;
  y_ = kTop;
  columnWidth_ = 0;
  column_.clear();
}

void RightMenuWindow::AddSnapButtons() {
  constexpr int kInLine = 3;
  constexpr QSize kSize(41, 19);
  for (int i = 0; i < static_cast<int>(std::size(kSnaps)); ++i) {
    auto* const button = new SnapButton(kSnaps[i], this);
    // Three to a line: the fourth button begins the second line, 20 pixels lower.
    button->setGeometry({{x_ + i % kInLine * kSize.width(), y_ + i / kInLine * (kSize.height() + 1)}, kSize});
  }
  columnWidth_ = std::max(columnWidth_, kInLine * kSize.width());
  for (QWidget* const row : column_) row->resize(columnWidth_, row->height());
  bottom_ = std::max(bottom_, y_ + 2 * (kSize.height() + 1));
}

void RightMenuWindow::ShowAt(QPoint cursor) {
  resize(x_ + columnWidth_ + (columnWidth_ == 0 ? 0 : 5), bottom_ + 4);
  const QRect area = (parentWidget() != nullptr ? parentWidget() : this)->screen()->availableGeometry();
  // A menu wider than the screen would put the upper limit below the lower, which std::clamp
  // forbids; it then starts at the left edge.
  const int left = std::clamp(cursor.x() - width() / 2, area.left(), std::max(area.right() + 1 - width(), area.left()));
  // With the screen's last line at 1079 and a height of 300, a cursor at 900 would bring the end
  // to 1198, so the menu moves up to 773. One taller than the screen is held at its upper edge.
  const int top = cursor.y() - 2 + height() > area.bottom() ? area.bottom() - height() - 6 : cursor.y() - 2;
  move(left, std::max(top, area.top()));
  show();
}

void RightMenuWindow::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.fillRect(rect(), PanelColour());
  painter.setPen(Qt::gray);
  painter.drawRect(rect().adjusted(0, 0, -1, -1));
  for (const int x : columnLines_) PaintSunkenLine(painter, {x, 2}, {x, height() - 3}, {1, 0});
}
