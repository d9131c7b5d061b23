/*
 * Runs the single field in which the panels take typed text. OpenInlineInput lays it over a part
 * and keeps a callback in it; Close calls that with the text or with nothing, while
 * ForgetInlineInput drops the field without a call. openInput points to the open field and is null
 * when there is none, and opening a field accepts the one before it.
 */
#include "main/panels/inline_input.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>

#include "lib/widgets/latin_input.h"
#include "lib/widgets/panel_look.h"
#include "main/panels/panels.h"
#include "main/view/view.h"
#include "platform/ui/message_box.h"

namespace {

using Done = std::function<void(const std::optional<std::string>&)>;

class InlineInput final : public QLineEdit {
 public:
  InlineInput(QWidget* part, Done done) : QLineEdit(part), done_(std::move(done)) {}

  void Close(const std::optional<std::string>& text);

 private:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::ShortcutOverride) event->accept();  // while typing no key is a command
    return QLineEdit::event(event);
  }

  void keyPressEvent(QKeyEvent* event) override {
    switch (event->key()) {
      case Qt::Key_Return:
      // Text that is not usable leaves the field open with the focus in it, and the callback is
      // not called.
      case Qt::Key_Enter: return platform::IsUsable(text()) ? Close(platform::FromQt(text())) : setFocus();
      case Qt::Key_Escape: return Close(std::nullopt);
      default: QLineEdit::keyPressEvent(event);
    }
  }

  void focusOutEvent(QFocusEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override { event->ignore(); }  // the part has one

  Done done_;
};

QPointer<InlineInput> openInput;

// The order matters. With openInput cleared first, focusOutEvent does not take the focus back when
// it goes to the view. The callback comes last, so that it may open the next field. deleteLater
// keeps this object alive until then, also when a key event of its own led here.
void InlineInput::Close(const std::optional<std::string>& text) {
  openInput.clear();
  deleteLater();
  GiveFocusToView();
  hide();
  done_(text);
}

// What the user has typed is not lost by a click beside it.
void InlineInput::focusOutEvent(QFocusEvent* event) {
  QLineEdit::focusOutEvent(event);
  const Qt::FocusReason reason = event->reason();
  const bool goesAstray =
      reason == Qt::MouseFocusReason || reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason;
  // Other reasons, such as a change of the active window, let the focus go. After Close openInput
  // is no longer this field, so it does not hold on to the focus.
  if (goesAstray && openInput == this) setFocus();
}

}  // namespace

void OpenInlineInput(QWidget* part, const QRect& area, const std::string& text, bool isNumber, Done done) {
  // The callback of a field still open runs here, before the new field exists.
  AcceptInlineInput();
  openInput = new InlineInput(part, std::move(done));
  openInput->setObjectName(QStringLiteral("input"));
  openInput->setGeometry(area);
  openInput->setFont(PanelFont(14));
  openInput->setMaxLength(256);
  if (isNumber) TypePlainly(*openInput);
  openInput->setText(platform::ToQt(text));
  openInput->selectAll();
  openInput->show();
  openInput->setFocus();
}

void AcceptInlineInput() {
  if (openInput == nullptr) return;
  QGuiApplication::inputMethod()->commit();  // what is still being composed
  openInput->Close(platform::FromQt(openInput->text()));
}

void ForgetInlineInput() {
  if (openInput == nullptr) return;
  openInput->hide();
  openInput->deleteLater();
  openInput.clear();
  GiveFocusToView();
}

void CancelInlineInput() {
  if (openInput != nullptr) openInput->Close(std::nullopt);
}

// Also while another window stands in front: when that is closed, the input has the keys again.
bool IsPartBeingEdited() { return openInput != nullptr && openInput->window()->focusWidget() == openInput; }
