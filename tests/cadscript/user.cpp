#include "cadscript/user.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFileDialog>
#include <QKeyEvent>
#include <QKeySequence>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QTest>

#include "main/panels/panels.h"
#include "main/view/cad_view.h"
#include "main/window/window.h"
#include "platform/text.h"

namespace {

void SendMouse(QEvent::Type type, DPOINT point, Qt::MouseButton button, Qt::MouseButtons buttons,
               Qt::KeyboardModifiers modifiers = {}) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  const QPointF position = ToPixel(view, point);
  QMouseEvent event(type, position, view->mapToGlobal(position), button, buttons, modifiers);
  QApplication::sendEvent(view, &event);
}

// A caption as the user reads it, without the mark of its shortcut key.
QString Caption(QString text) {
  text.remove(QRegularExpression(QStringLiteral("\\(&.\\)")));
  return text.remove(u'&');
}

}  // namespace

void MoveTo(DPOINT point) { SendMouse(QEvent::MouseMove, point, Qt::NoButton, Qt::NoButton); }

void Click(DPOINT point, Qt::MouseButton button, Qt::KeyboardModifiers modifiers) {
  MoveTo(point);
  SendMouse(QEvent::MouseButtonPress, point, button, button, modifiers);
  SendMouse(QEvent::MouseButtonRelease, point, button, Qt::NoButton, modifiers);
}

void Drag(DPOINT from, DPOINT to) {
  MoveTo(from);
  SendMouse(QEvent::MouseButtonPress, from, Qt::LeftButton, Qt::LeftButton);
  SendMouse(QEvent::MouseMove, to, Qt::NoButton, Qt::LeftButton);
  SendMouse(QEvent::MouseButtonRelease, to, Qt::LeftButton, Qt::NoButton);
}

bool PressKeys(const std::string& keys) {
  const QKeySequence sequence = QKeySequence::fromString(QString::fromStdString(keys));
  if (sequence.isEmpty() || sequence[0].key() == Qt::Key_unknown) return false;
  QWidget* const focus = QApplication::focusWidget();
  QTest::keyClick(focus != nullptr ? focus : MainFrameWidget(), sequence[0].key(), sequence[0].keyboardModifiers());
  return true;
}

void TypeText(const std::string& text) {
  QWidget* const focus = QApplication::focusWidget();
  for (const QChar character : QString::fromStdString(text)) {
    QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, QString(character));
    QApplication::sendEvent(focus != nullptr ? focus : MainFrameWidget(), &press);
  }
}

bool PickRightMenuRow(const std::string& text) {
  CCadwinView* const view = GetCurrentCadWnd();
  ShowRightClickMenu(view, view->mouse, true);
  return PickMenuRow(platform::FromUtf8(text));
}

std::string DialogText(const QWidget* dialog) {
  std::string text = dialog->windowTitle().toStdString();
  if (const auto* box = dynamic_cast<const QMessageBox*>(dialog)) text += ": " + box->text().toStdString();
  return text;
}

bool AnswerDialog(QWidget* dialog, const DialogAnswer& answer) {
  if (auto* files = dynamic_cast<QFileDialog*>(dialog); files != nullptr && !answer.value.empty()) {
    files->selectFile(QString::fromStdString(answer.value));
  }
  for (auto* button : dialog->findChildren<QAbstractButton*>()) {
    if (Caption(button->text()).toStdString() != answer.button) continue;
    button->click();
    return true;
  }
  return false;
}
