// Rows that hold no variable.
#include <QPointer>
#include <QPushButton>
#include <QTabWidget>
#include <QTreeWidget>

#include "lib/widgets/control.h"

namespace rows {

namespace {

class WideButton final : public QPushButton {
 public:
  QSize sizeHint() const override { return QPushButton::sizeHint().expandedTo({80, 0}); }
};

class ButtonRow final : public Control {
 public:
  ButtonRow(int id, Caption caption, std::function<void()> press, QPushButton* button)
      : Control(id, button, std::move(caption)), press_(std::move(press)) {
    button->setAutoDefault(false);
    button->setDefault(id == kOk);
    QObject::connect(button, &QPushButton::clicked, [this] {
      if (press_) press_();
      Changed(this->id != kOk);  // which looks for refused texts itself
    });
  }

 private:
  const std::function<void()> press_;
};

// The widget belongs to who made the window.
class OwnRow final : public Control {
 public:
  OwnRow(int id, QWidget& widget, std::function<void()> show)
      : Control(id, &widget), show_(std::move(show)), alive_(&widget) {}
  ~OwnRow() override {
    if (alive_ != nullptr) alive_->setParent(nullptr);
  }

  void Show(bool) override {
    if (show_) show_();
  }

  // Chooses an entry of a tree and opens it, or a tab. Others may have the property "worked", which takes the text.
  bool Work(std::string_view value) override {
    const QString text = platform::ToQt(value);
    if (auto* const tree = qobject_cast<QTreeWidget*>(widget)) {
      const auto found = tree->findItems(text, Qt::MatchExactly | Qt::MatchRecursive);
      if (found.empty()) return false;
      tree->setCurrentItem(found.front());
      found.front()->setExpanded(true);
      return true;
    }
    if (widget->property("worked").isValid()) {
      widget->setProperty("worked", text);
      return true;
    }
    auto* const tabs = qobject_cast<QTabWidget*>(widget);
    for (int i = 0; tabs != nullptr && i < tabs->count(); ++i) {
      if (tabs->tabText(i) != text) continue;
      tabs->setCurrentIndex(i);
      return true;
    }
    return Control::Work(value);
  }

 private:
  const std::function<void()> show_;
  const QPointer<QWidget> alive_;
};

}  // namespace

Row Button(int id, Caption caption, std::function<void()> press) {
  return std::make_shared<ButtonRow>(id, std::move(caption), std::move(press), new WideButton);
}

Row UpDown(int id, int& chosen, Live<int> count, std::function<void(int, int)> swap) {
  const auto move = [&chosen, count, swap](int by) {
    const int other = chosen + by;
    if (chosen < 0 || other < 0 || other >= count()) return;
    swap(chosen, other);
    chosen = other;
  };
  return Box(nullptr, {Button(id, "上"_sj, [move] { move(-1); }), Button(id + 1, "下"_sj, [move] { move(1); })});
}

Row OkCancel(const char* ok, const char* cancel) {
  std::vector<Row> buttons;
  if (ok != nullptr) buttons.push_back(Button(kOk, ok));
  if (cancel != nullptr) buttons.push_back(Button(kCancel, cancel));
  return Beside(std::move(buttons));
}

Row Note(Caption caption) { return std::make_shared<Control>(0, NewLabel(), std::move(caption)); }

Row Own(int id, QWidget& widget, std::function<void()> show) {
  return std::make_shared<OwnRow>(id, widget, std::move(show));
}

}  // namespace rows
