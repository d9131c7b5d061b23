#include "lib/widgets/control.h"

#include <QAbstractButton>
#include <QLineEdit>

namespace rows {

namespace {

bool Hold(const std::vector<If>& conditions) {
  return std::ranges::all_of(conditions, [](const If& condition) { return condition(); });
}

}  // namespace

QLabel* NewLabel() {
  auto* const label = new QLabel;
  label->setTextFormat(Qt::PlainText);
  return label;
}

EditableBox::EditableBox() {
  setEditable(true);
  setInsertPolicy(QComboBox::NoInsert);
  setCompleter(nullptr);
  setMinimumWidth(1);  // without entries it would ask for more than its column is wide, and lose its arrow
}

void EditableBox::Offer(std::vector<std::string> entries) {
  if (offered_ == entries) return;
  offered_ = std::move(entries);
  const QString typed = lineEdit()->text();
  clear();
  for (const std::string& entry : offered_) addItem(platform::ToQt(entry));
  lineEdit()->setText(typed);
}

void EditableBox::FindTyped() {
  const int index = findText(lineEdit()->text(), Qt::MatchExactly | Qt::MatchCaseSensitive);
  const QSignalBlocker nobodyChose(this);
  if (index >= 0 && index != currentIndex()) setCurrentIndex(index);
}

Control::Control(int id, QWidget* widget, Caption caption)
    : id(id), widget(widget), caption_(std::move(caption)), label_(qobject_cast<QLabel*>(widget)) {
  if (widget != nullptr && id != 0) widget->setObjectName(QString::number(id));
  if (label_ != nullptr || caption_.IsNone() || qobject_cast<QAbstractButton*>(widget) != nullptr) return;
  label_ = NewLabel();
  label_->setBuddy(widget);
}

std::vector<QWidget*> Control::Pieces() const {
  if (label_ == nullptr || label_ == widget) return {widget};
  return {label_, widget};
}

void Control::Refresh(bool anew) {
  if (!caption_.IsNone()) {
    const QString text = platform::ToQt(caption_());
    if (auto* const button = qobject_cast<QAbstractButton*>(widget)) button->setText(text);
    if (label_ != nullptr) label_->setText(text);
  }
  if (!visible.empty()) SetVisible(isVisible_ = Hold(visible));
  if (!enabled.empty()) {
    const bool isEnabled = Hold(enabled);
    for (QWidget* piece : Pieces()) piece->setEnabled(isEnabled);
  }
  Show(anew);
}

bool Control::Work(std::string_view value) {
  auto* const button = qobject_cast<QAbstractButton*>(widget);
  if (button == nullptr) return false;
  if (button->isCheckable() && value != "on" && value != "off") return false;
  if (button->isCheckable() && button->isChecked() == (value == "on")) return true;
  button->setFocus();
  button->click();
  return true;
}

std::string Control::Shown() const {
  const auto* const button = qobject_cast<const QAbstractButton*>(widget);
  if (button == nullptr || !button->isCheckable()) return CaptionText();
  return button->isChecked() ? "on" : "off";
}

void Control::SetVisible(bool isVisible) {
  for (QWidget* piece : Pieces()) piece->setVisible(isVisible);
}

}  // namespace rows
