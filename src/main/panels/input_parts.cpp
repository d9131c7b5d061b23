// Parts that take a typed text: edits, and combos with a list of texts beside.
#include <QKeyEvent>
#include <QListWidget>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>

#include "lib/widgets/calculator.h"
#include "lib/widgets/panel_look.h"
#include "main/panels/inline_input.h"
#include "main/panels/panels.h"
#include "main/panels/part_widget.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/view.h"

namespace {

// Shows and changes one string of its part, the one text_ points to; that lets ComboPart reuse it
// for comboText. New text from any source goes through Accept, and what the user entered goes
// through Take before that.
class EditPart : public PartWidget {
 public:
  EditPart(BoxPart& part, QWidget* parent) : EditPart(part, parent, &BoxPart::text, PBOX_EV_EDIT, 256) {}

  bool Work(std::string_view value) override {
    // Drops a field that is still open, so that its text cannot replace this value later. The
    // value skips Take and therefore does not enter the history.
    ForgetInlineInput();
    Accept(std::string(value));
    return true;
  }

  void OpenInput() override {
    if (!Part().enabled) return;
    // With the calculator switched on in the setup, modes that have one use it in place of the
    // field. Leaving it without a number changes nothing and reports nothing.
    if (GetCadSystem().setup.bDspNumDlgFg != 0 && HasCalculator(Part().numberMode)) {
      if (const auto number = RunCalculator(window(), Part().numberMode, Part().numberTitle)) Take(*number);
      return GiveFocusToView();
    }
    // Modes 1 to 6 are typed as numbers; 0 and 7 are typed as text.
    OpenInlineInput(this, TextArea().adjusted(1, 1, 0, 0), Part().*text_,
                    Part().numberMode > 0 && Part().numberMode < 7,
                    [this](const std::optional<std::string>& typed) { typed.has_value() ? Take(*typed) : Cancel(); });
  }

 protected:
  EditPart(BoxPart& part, QWidget* parent, std::string BoxPart::*text, PBOX_EV event, std::size_t most)
      : PartWidget(part, parent), text_(text), event_(event), most_(most) {}

  // Both the painted text and the open field keep to this area.
  virtual QRect TextArea() const { return rect(); }

  // The text is cut to its limit in bytes and stored before the report, so that a command which
  // then asks for the part's text gets the new one.
  void Accept(std::string text) {
    text.resize(platform::WholeLength(text, most_));
    Part().*text_ = std::move(text);
    Report(event_);
  }

  void Take(const std::string& text) {  // what the user entered himself is offered again
    AddInputHistory(text, Part().historyKey);
    Accept(text);
  }

  void mousePressEvent(QMouseEvent* event) override {
    event->button() == Qt::LeftButton ? OpenInput() : event->ignore();
  }

  void contextMenuEvent(QContextMenuEvent* event) override {
    const std::vector<std::string> texts = InputHistory(Part().historyKey);
    if (!Part().enabled || texts.empty()) return;
    // Ends an open field as ESC does, so that what is half typed is not accepted beside the picked
    // text.
    CancelInlineInput();
    QMenu menu(this);
    for (const std::string& text : texts) menu.addAction(platform::ToQt(text));
    if (const QAction* const picked = menu.exec(event->globalPos())) Take(platform::FromQt(picked->text()));
  }

  void paintEvent(QPaintEvent*) override {
    const BoxPart& part = Part();
    QPainter painter(this);
    // Painted in layers: the face, then the part's own colour 3 pixels inside the edge, then for a
    // disabled part a pattern of the disabled face over that colour, which keeps it recognisable.
    painter.fillRect(rect(), part.enabled ? QColor(Qt::white) : kDisabledFace.colours[0]);
    if (part.backColour >= 0) painter.fillRect(rect().adjusted(3, 3, -3, -3), StyleColour(part.backColour));
    if (part.backColour >= 0 && !part.enabled) {
      painter.fillRect(rect(), QBrush(kDisabledFace.colours[0], Qt::Dense4Pattern));
    }
    painter.setPen(QColor(105, 105, 105));  // sunken: dark above, light below
    painter.drawPolyline(QPolygon{{0, height() - 1}, {0, 0}, {width() - 1, 0}});
    painter.setPen(QColor(200, 208, 216));
    painter.drawPolyline(QPolygon{{width() - 1, 0}, {width() - 1, height() - 1}, {0, height() - 1}});
    painter.setFont(PanelFont(14));
    constexpr QColor kTold(90, 90, 90);  // commands show results where nobody can type
    painter.setPen(part.enabled ? TextColour(palette().color(QPalette::ButtonText)) : kTold);
    painter.drawText(TextArea().adjusted(4, 0, -2, 0), Qt::TextSingleLine | Qt::AlignVCenter,
                     platform::ToQt(part.*text_));
  }

 private:
  void Cancel() {
    // Only a plain edit tells the command about ESC; for a combo it passes silently.
    if (event_ == PBOX_EV_EDIT) PostPartEvent(PEV_EBOX_ESC, PBOX_EV_EDIT, Part().id, 0);
  }

  std::string BoxPart::*text_;
  PBOX_EV event_;
  std::size_t most_;  // bytes
};

// Lies below its combo until an entry is taken. Closes by ESC, the right button and a click beside it, as all that pops
// up does but lists.
class EntryList final : public QListWidget {
 public:
  explicit EntryList(QWidget* combo) : QListWidget(combo) {
    setWindowFlag(Qt::Popup);
    // The list deletes itself on closing, and OpenList makes a new one each time.
    setAttribute(Qt::WA_DeleteOnClose);
    setFont(PanelFont(14));
  }

 private:
  void keyPressEvent(QKeyEvent* event) override {
    if (event->matches(QKeySequence::Cancel)) {
      // ESC closes without a choice. Space takes the current entry by sending the same signal as
      // an activation, so the handler in OpenList serves both.
      close();
    } else if (event->key() == Qt::Key_Space && currentItem() != nullptr) {
      emit itemActivated(currentItem());
    } else {
      QListWidget::keyPressEvent(event);
    }
  }

  bool event(QEvent* event) override {
    // The position is relative to the list, so a press outside its rectangle is one beside it.
    // close() returns true, and the press then counts as handled.
    const bool isBeside = event->type() == QEvent::MouseButtonPress &&
                          !rect().contains(static_cast<QMouseEvent*>(event)->position().toPoint());
    return isBeside ? close() : QListWidget::event(event);
  }
  void contextMenuEvent(QContextMenuEvent*) override { close(); }
};

// In the part of a combo, text holds the entries and comboText what is chosen or typed; the base
// class works on the latter, with a limit of 255 bytes.
class ComboPart final : public EditPart {
 public:
  ComboPart(BoxPart& part, QWidget* parent) : EditPart(part, parent, &BoxPart::comboText, PBOX_EV_COMBO, 255) {}

 private:
  static constexpr int kButtonWidth = 18;

  QRect TextArea() const override { return rect().adjusted(0, 0, -kButtonWidth, 0); }

  void mousePressEvent(QMouseEvent* event) override {
    // The last 18 pixels are the button: in a combo 100 wide they start at x = 82. Other presses,
    // and those on a disabled combo, are left to the base class.
    if (event->button() == Qt::LeftButton && Part().enabled && event->position().x() >= width() - kButtonWidth) {
      OpenList();
    } else {
      EditPart::mousePressEvent(event);
    }
  }

  void OpenList() {
    auto* const list = new EntryList(this);
    for (const std::string& entry : PartEntries(Part())) list->addItem(platform::ToQt(entry));
    const auto take = [this, list](QListWidgetItem* item) {
      // The text is copied before the list closes, since the item belongs to the list. Take comes
      // last, so that the list is closed by the time the command hears of the choice.
      const std::string text = platform::FromQt(item->text());
      list->close();
      Take(text);
    };
    QObject::connect(list, &QListWidget::itemClicked, this, take);
    QObject::connect(list, &QListWidget::itemActivated, this, take);

    constexpr int kHeight = 200;
    const QPoint corner = mapToGlobal(QPoint(0, height()));
    // Below the combo the list shrinks to the room there, down to 70 pixels; with less it opens
    // above at full height. If the screen ends at 1079 and a combo 24 high ends at 1030, room is
    // 49 and the list starts at 1030 - 24 - 200 = 806.
    const int room = screen()->availableGeometry().bottom() - corner.y();
    const bool above = room < 70;
    list->setGeometry(corner.x(), above ? corner.y() - height() - kHeight : corner.y(), width(),
                      above ? kHeight : std::min(kHeight, room));
    list->show();
    list->setFocus();
  }

  void paintEvent(QPaintEvent* event) override {
    EditPart::paintEvent(event);
    QPainter painter(this);
    // Leaves one pixel free above, below and at the right for the sunken edge that the base class
    // has painted.
    const QRect button(width() - kButtonWidth, 1, kButtonWidth - 1, height() - 2);
    PaintButtonFace(painter, button, Part().enabled ? kNormalFace : kDisabledFace);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Part().enabled ? kCaptionColour : QColor(Qt::gray));
    const QPointF centre = QRectF(button).center();
    painter.drawPolygon(QPolygonF{centre + QPointF(-4, -2), centre + QPointF(4, -2), centre + QPointF(0, 3)});
  }
};

}  // namespace

PartWidget* MakeEditPart(BoxPart& part, QWidget* parent) { return new EditPart(part, parent); }
PartWidget* MakeComboPart(BoxPart& part, QWidget* parent) { return new ComboPart(part, parent); }
