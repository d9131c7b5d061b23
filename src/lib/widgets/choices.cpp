// Boxes to check, and buttons of which one holds.
#include <QButtonGroup>
#include <QCheckBox>
#include <QRadioButton>

#include "lib/widgets/control.h"

namespace rows {

namespace {

class CheckRow final : public Control {
 public:
  CheckRow(int id, Caption caption, int& value, int bit, QCheckBox* box)
      : Control(id, box, std::move(caption)), box_(box), value_(value), bit_(bit) {
    QObject::connect(box, &QCheckBox::clicked, [this](bool on) {
      value_ = on ? value_ | bit_ : value_ & ~bit_;
      Changed();
    });
  }

  void Show(bool) override { box_->setChecked((value_ & bit_) != 0); }
  std::function<void()> Keep() const override { return Keeping(value_); }

 private:
  QCheckBox* const box_;
  int& value_;
  const int bit_;
};

class RadioRow final : public Control {
 public:
  RadioRow(int id, Caption caption, int& value, int meaning, QRadioButton* button)
      : Control(id, button, std::move(caption)), button_(button), value_(value), meaning_(meaning) {
    QObject::connect(button, &QRadioButton::clicked, [this] {
      value_ = meaning_;
      Changed();
    });
  }

  void Show(bool) override {
    if (button_->group() == nullptr) JoinGroup();
    QButtonGroup* const group = button_->group();
    const bool holds = value_ == meaning_;
    group->setExclusive(holds);  // otherwise it could not stand without any
    button_->setChecked(holds);
    group->setExclusive(true);
    if (!holds) return;
    for (QAbstractButton* const each : group->buttons()) {  // Tab goes to the one that holds
      each->setFocusPolicy(each == button_ ? Qt::StrongFocus : Qt::ClickFocus);
    }
  }

  std::function<void()> Keep() const override { return Keeping(value_); }

 private:
  // The buttons of one variable are a group, wherever they stand: the arrow keys walk through it.
  void JoinGroup() {
    const QString name = QString::number(reinterpret_cast<std::uintptr_t>(&value_));
    auto* group = form->findChild<QButtonGroup*>(name, Qt::FindDirectChildrenOnly);
    if (group == nullptr) {
      group = new QButtonGroup(form);
      group->setObjectName(name);
    }
    if (group->checkedButton() != nullptr) button_->setFocusPolicy(Qt::ClickFocus);
    group->addButton(button_);
  }

  QRadioButton* const button_;
  int& value_;
  const int meaning_;
};

}  // namespace

Row Check(int id, Caption caption, int& value, int bit) {
  return std::make_shared<CheckRow>(id, std::move(caption), value, bit, new QCheckBox);
}

Row Radio(int id, Caption caption, int& value, int meaning) {
  return std::make_shared<RadioRow>(id, std::move(caption), value, meaning, new QRadioButton);
}

}  // namespace rows
