#include "platform/ui/message_box.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>

#include "platform/text.h"

namespace platform {

namespace {

struct Choice {
  Answer answer;
  const char* text;
  QMessageBox::ButtonRole role;
};

constexpr Choice kChoices[] = {
    {Answer::Ok, "OK"_sj, QMessageBox::AcceptRole},
    {Answer::Yes, "はい(&Y)"_sj, QMessageBox::YesRole},
    {Answer::No, "いいえ(&N)"_sj, QMessageBox::NoRole},
    {Answer::Cancel, "キャンセル"_sj, QMessageBox::RejectRole},
};

bool Offers(Buttons buttons, Answer answer) {
  switch (answer) {
    case Answer::Ok: return buttons == Buttons::Ok || buttons == Buttons::OkCancel;
    case Answer::Cancel: return buttons == Buttons::OkCancel || buttons == Buttons::YesNoCancel;
    case Answer::Yes:
    case Answer::No: return buttons == Buttons::YesNo || buttons == Buttons::YesNoCancel;
  }
  return false;
}

QMessageBox::Icon QtIcon(Icon icon) {
  switch (icon) {
    case Icon::None: return QMessageBox::NoIcon;
    case Icon::Information: return QMessageBox::Information;
    case Icon::Question: return QMessageBox::Question;
    case Icon::Warning: return QMessageBox::Warning;
    case Icon::Error: return QMessageBox::Critical;
  }
  return QMessageBox::NoIcon;
}

Answer Ask(WindowId owner, const QString& text, std::string_view caption, Icon icon, Buttons buttons) {
  auto* parent = dynamic_cast<QWidget*>(FindTarget(owner));
  QMessageBox box(QtIcon(icon), ToQt(caption), text, QMessageBox::NoButton,
                  parent != nullptr ? parent : QApplication::activeWindow());
  box.setTextFormat(Qt::PlainText);
  QAbstractButton* last = nullptr;
  for (const Choice& choice : kChoices) {
    if (!Offers(buttons, choice.answer)) continue;
    last = box.addButton(ToQt(choice.text), choice.role);
    last->setObjectName(QString::number(static_cast<int>(choice.answer)));
  }
  box.setEscapeButton(last);  // the last one offered is the one that changes least
  box.exec();
  const QAbstractButton* const clicked = box.clickedButton() != nullptr ? box.clickedButton() : last;
  return static_cast<Answer>(clicked->objectName().toInt());
}

}  // namespace

Answer Ask(WindowId owner, std::string_view text, std::string_view caption, Icon icon, Buttons buttons) {
  return Ask(owner, ToQt(text), caption, icon, buttons);
}

bool IsUsable(const QString& text) {
  const QString outsider = FindOutsider(text);
  if (outsider.isEmpty()) return true;
  Ask(0, ToQt("「%1」は、このシステムでは使えない文字です。"_sj).arg(outsider), "文字"_sj, Icon::Warning, Buttons::Ok);
  return false;
}

}  // namespace platform
