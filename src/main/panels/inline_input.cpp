#include "main/panels/inline_input.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>

#include "main/panels/panel_look.h"
#include "main/panels/panels.h"
#include "platform/ui/message_box.h"

namespace {

using Done = std::function<void(const std::optional<std::string>&)>;

class InlineInput final : public QLineEdit {
 public:
  InlineInput(QWidget* part, Done done) : QLineEdit(part), done_(std::move(done)) {}

  void Close(const std::optional<std::string>& text, bool report = true) {
    deleteLater();
    hide();
    GiveFocusToView();
    if (report) std::exchange(done_, {})(text);
  }

 private:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::ShortcutOverride) event->accept();  // while typing no key is a command
    return QLineEdit::event(event);
  }

  void keyPressEvent(QKeyEvent* event) override {
    switch (event->key()) {
      case Qt::Key_Return:
      case Qt::Key_Enter: return platform::IsUsable(text()) ? Close(platform::FromQt(text())) : setFocus();
      case Qt::Key_Escape: return Close(std::nullopt);
      default: QLineEdit::keyPressEvent(event);
    }
  }

  Done done_;
};

QPointer<InlineInput> openInput;

}  // namespace

void OpenInlineInput(QWidget* part, const QRect& area, const std::string& text, bool japanese, Done done) {
  if (openInput != nullptr) openInput->Close(std::nullopt, false);
  openInput = new InlineInput(part, std::move(done));
  openInput->setObjectName(QStringLiteral("input"));
  openInput->setGeometry(area);
  openInput->setFont(PanelFont(14));
  openInput->setMaxLength(256);
  openInput->setInputMethodHints(japanese ? Qt::ImhNone : Qt::ImhPreferLatin);
  openInput->setText(platform::ToQt(text));
  openInput->selectAll();
  openInput->show();
  openInput->setFocus();
}

bool IsPartBeingEdited() { return openInput != nullptr && openInput->hasFocus(); }
