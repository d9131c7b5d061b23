// Push buttons, check buttons and rows of radio buttons.
#include <QMouseEvent>
#include <QPainter>

#include "lib/widgets/panel_look.h"
#include "main/panels/part_widget.h"
#include "main/view/view.h"

namespace {

// Also the colour of a check button that is on, not only of a push button held down.
const QColor kPressed(255, 222, 0);
const QColor kChosenRadio(255, 168, 0);

// The base of the three kinds of button. It filters the mouse, so that Press comes only from a
// left click on an enabled part or from the derived class itself.
class ButtonPart : public PartWidget {
 public:
  using PartWidget::PartWidget;

 protected:
  // Disabled outranks chosen, and chosen outranks the part's own colour. A negative backColour
  // means the normal face.
  void PaintFace(QPainter& painter, const QRect& area, std::string_view caption, bool chosen,
                 const QColor& chosenColour) {
    const BoxPart& part = Part();
    const FaceColours usual = part.backColour < 0 ? kNormalFace : FaceColours::Plain(StyleColour(part.backColour));
    PaintButtonFace(painter, area, !part.enabled ? kDisabledFace : chosen ? FaceColours::Plain(chosenColour) : usual);
    painter.setFont(ButtonFont(area.height()));
    painter.setPen(part.enabled ? TextColour(kCaptionColour) : QColor(Qt::gray));
    PaintCaption(painter, area.adjusted(2, 0, -2, 0), caption);
  }

  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() != Qt::LeftButton) {
      event->ignore();  // the panel's
    } else if (Part().enabled) {
      // A left click on a disabled part is neither ignored nor acted on, so it ends here and does
      // not reach the panel.
      Press(event->position().toPoint());
    }
  }
  virtual void Press(QPoint position) = 0;
};

class PushPart final : public ButtonPart {
 public:
  using ButtonPart::ButtonPart;
  bool Work(std::string_view) override {
    Click();
    return true;
  }

 private:
  void Press(QPoint) override { SetPressed(true); }
  // Only a press on the enabled button sets pressed_, so a release without one does nothing.
  void mouseReleaseEvent(QMouseEvent* event) override {  // also outside: the button keeps the mouse
    if (pressed_ && event->button() == Qt::LeftButton) Click();
  }
  // The button is drawn up again and the focus handed back before the report goes out, so its own
  // state is settled by then.
  void Click() {
    SetPressed(false);
    GiveFocusToView();
    Report(PBOX_EV_PUSH);
  }
  void SetPressed(bool pressed) {
    pressed_ = pressed;
    update();
  }
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    PaintFace(painter, rect(), Part().text, pressed_, kPressed);
  }

  bool pressed_ = false;
};

class CheckPart final : public ButtonPart {
 public:
  using ButtonPart::ButtonPart;
  // Press toggles, so it may run only when the state differs. With a value of 1, "off" sets 0 and
  // reports, while "on" changes and reports nothing but still succeeds.
  bool Work(std::string_view value) override {
    if (value != "on" && value != "off") return false;
    if ((Part().value != 0) != (value == "on")) Press({});
    return true;
  }

 private:
  void Press(QPoint) override {
    Part().value = Part().value == 0 ? 1 : 0;
    Report(PBOX_EV_CHECK, Part().value);
  }
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    PaintFace(painter, rect(), Part().text, Part().value != 0, kPressed);
  }
};

class RadioPart final : public ButtonPart {
 public:
  using ButtonPart::ButtonPart;
  // Takes the first entry whose caption matches exactly. Unlike a check button, it reports even
  // when that entry was chosen already.
  bool Work(std::string_view value) override {
    const std::vector<std::string> captions = PartEntries(Part());
    const auto found = std::find(captions.begin(), captions.end(), value);
    if (found == captions.end()) return false;
    Choose(static_cast<std::int32_t>(found - captions.begin()));
    return true;
  }

 private:
  // One pixel of each share is left as a gap: a width of 100 with 3 cells gives 33 - 1 = 32. The
  // minimum of 1 lets Press divide by it.
  int CellWidth(std::size_t cells) const { return std::max(width() / static_cast<int>(cells) - 1, 1); }
  void Choose(std::int32_t index) {
    Part().value = index;
    Report(PBOX_EV_RADIO, index);
  }
  void Press(QPoint position) override {
    const std::size_t cells = PartEntries(Part()).size();
    const int index = cells < 2 ? 0 : position.x() / CellWidth(cells);
    // The rounding leaves pixels at the right edge beyond the last index: with cells of 32, x = 99
    // gives 3, which becomes 2.
    Choose(std::clamp(index, 0, static_cast<int>(cells) - 1));
  }
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const std::vector<std::string> captions = PartEntries(Part());
    const int cell = CellWidth(captions.size());
    for (int i = 0; i < static_cast<int>(captions.size()); ++i) {
      // Cells of 32 start at 0, 33 and 66. A value that is no index leaves all of them unchosen.
      PaintFace(painter, {i * (cell + 1), 0, cell, height()}, captions[static_cast<std::size_t>(i)], i == Part().value,
                kChosenRadio);
    }
  }
};

}  // namespace

PartWidget* MakePushPart(BoxPart& part, QWidget* parent) { return new PushPart(part, parent); }
PartWidget* MakeRadioPart(BoxPart& part, QWidget* parent) { return new RadioPart(part, parent); }
PartWidget* MakeCheckPart(BoxPart& part, QWidget* parent) { return new CheckPart(part, parent); }
