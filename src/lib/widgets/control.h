// What a row is inside: its widgets, how they show its variable, and how they change it.
#pragma once

#include <QComboBox>
#include <QLabel>

#include "lib/widgets/widgets.h"

namespace rows {

inline constexpr int kOk = 1;
inline constexpr int kCancel = 2;

class Control {
 public:
  explicit Control(int id, QWidget* widget, Caption caption = {});
  virtual ~Control() = default;

  virtual std::vector<QWidget*> Pieces() const;  // from left to right
  virtual void Show(bool) {}                     // what the variable holds; `true`: over a refused text, too
  virtual std::function<void()> Keep() const { return {}; }  // gives what puts its present value back
  virtual const Limits* Refuses() const { return nullptr; }  // what stands there now
  virtual bool Work(std::string_view value);                 // as the user would; here for all kinds of buttons
  virtual std::string Shown() const;

  void Refresh(bool anew);
  bool IsOffered() const { return isVisible_ && widget->isEnabled(); }
  std::string CaptionText() const { return caption_(); }

  const int id;
  QWidget* const widget;  // null when it only arranges its parts
  Form* form = nullptr;
  std::vector<Row> parts;
  std::vector<If> enabled, visible;

 protected:
  virtual void SetVisible(bool isVisible);
  void Changed(bool anew = false) { form->Changed(id, anew); }  // `anew` as for Show

 private:
  Caption caption_;
  QLabel* label_;  // on the left; a note's is its widget
  bool isVisible_ = true;
};

QLabel* NewLabel();  // that shows texts as they are

// A field with a list of what one may take instead of typing.
class EditableBox final : public QComboBox {
 public:
  EditableBox();
  void Offer(std::vector<std::string> entries);
  const std::vector<std::string>& Offered() const { return offered_; }

 private:
  // The list, the arrow keys and the wheel go on from what stands in the field.
  void showPopup() override { return FindTyped(), QComboBox::showPopup(); }
  void keyPressEvent(QKeyEvent* event) override { return FindTyped(), QComboBox::keyPressEvent(event); }
  void wheelEvent(QWheelEvent* event) override { return FindTyped(), QComboBox::wheelEvent(event); }
  void FindTyped();

  std::vector<std::string> offered_;
};

// A list or a text that asks for the height of so many lines.
template <class Widget>
class OfLines final : public Widget {
 public:
  explicit OfLines(int lines) : lines_(lines) {}

  QSize sizeHint() const override {
    constexpr int kPadding = 10;
    int line = this->fontMetrics().lineSpacing();
    if constexpr (requires { this->sizeHintForRow(0); }) line = std::max(line, this->sizeHintForRow(0));  // of a list
    return {Widget::sizeHint().width(), lines_ * line + kPadding};
  }
  QSize minimumSizeHint() const override { return {Widget::minimumSizeHint().width(), sizeHint().height()}; }

 private:
  const int lines_;
};

template <class T>
std::function<void()> Keeping(T& value) {
  return [&value, old = value] { value = old; };
}

}  // namespace rows
