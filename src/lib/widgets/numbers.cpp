// Rows for numbers. What is typed is taken at each key when the limits allow it; what nobody typed into stays exact.
#include <QEvent>
#include <QLineEdit>

#include "lib/widgets/control.h"
#include "lib/widgets/latin_input.h"
#include "platform/number_text.h"

namespace rows {

namespace {

// Nine digits, and of large numbers five decimals: a length to less than its hundredth of a thousandth.
std::string TextOf(double value) {
  const int whole = value == 0 ? 0 : static_cast<int>(std::floor(std::log10(std::abs(value)))) + 1;
  return platform::FormatDoubleText(value, std::clamp(9 - whole, 5, 15), true);
}

std::string TextOf(int value) { return std::to_string(value); }

std::optional<double> Read(const QString& text, double) {
  const qsizetype slash = text.indexOf(u'/');
  bool isNumber = false;
  double value = text.left(slash).toDouble(&isNumber);
  if (slash >= 0 && isNumber) value /= text.mid(slash + 1).toDouble(&isNumber);
  return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

std::optional<int> Read(const QString& text, int) {
  bool isNumber = false;
  const int value = text.toInt(&isNumber);
  return isNumber ? std::optional(value) : std::nullopt;
}

// A double click takes a number with its sign and denominator, where a text has words.
class ByDoubleClick final : public QObject {
 public:
  explicit ByDoubleClick(QLineEdit* edit) : QObject(edit) { edit->installEventFilter(this); }

 private:
  bool eventFilter(QObject* edit, QEvent* event) override {
    if (event->type() != QEvent::MouseButtonDblClick) return false;
    static_cast<QLineEdit*>(edit)->selectAll();
    return true;
  }
};

template <class T>
class NumberRow : public Control {
 public:
  NumberRow(int id, Caption caption, T& value, Limits limits, QWidget* widget, QLineEdit* edit)
      : Control(id, widget, std::move(caption)), edit_(edit), value_(value), limits_(limits) {
    QObject::connect(edit, &QLineEdit::textEdited, [this] { Take(); });
    QObject::connect(edit, &QLineEdit::editingFinished, [this] { Tidy(); });
    new ByDoubleClick(edit);
    TypePlainly(*edit);
  }

  void Show(bool anew) override {
    if (shown_ == value_ && !(anew && isRefused_)) return;  // stands as it was typed
    shown_ = value_;
    isRefused_ = false;
    Tidy();
  }

  std::function<void()> Keep() const override { return Keeping(value_); }
  const Limits* Refuses() const override { return isRefused_ ? &limits_ : nullptr; }

  bool Work(std::string_view text) override {
    edit_->setText(platform::ToQt(text));
    Take();
    return true;
  }

  std::string Shown() const override { return platform::FromQt(edit_->text()); }

 protected:
  void Take() {
    const QString text = platform::ToQt(platform::PlainNumber(platform::FromQt(edit_->text())));
    auto typed = Read(text, T{});
    if (typed && limits_.isBelowOne && *typed > 1 && !text.contains(u'/')) typed = 1 / *typed;
    isRefused_ = !typed || *typed < limits_.least || *typed > limits_.most;
    shown_ = value_ = isRefused_ ? settled_ : *typed;  // a refused 150 does not leave 15 behind
    Changed();
  }

  virtual std::string Format(T value) const {
    return limits_.decimals < 0 ? TextOf(value)
                                : platform::Format("%.*f", limits_.decimals, static_cast<double>(value));
  }

  QLineEdit* const edit_;

 private:
  void Tidy() {
    if (isRefused_) return;
    settled_ = value_;
    edit_->setText(platform::ToQt(Format(value_)));
    edit_->setCursorPosition(0);  // of a long one the first digits count
  }

  T& value_;
  const Limits limits_;
  std::optional<T> shown_;  // what the text stands for
  T settled_{};             // before the typing began
  bool isRefused_ = false;
};

template <class T>
Row MakeNumberRow(int id, Caption caption, T& value, Limits limits) {
  constexpr int kShownDigits = 8;
  auto* const edit = new QLineEdit;
  edit->setMinimumWidth(kShownDigits * edit->fontMetrics().averageCharWidth());
  return std::make_shared<NumberRow<T>>(id, std::move(caption), value, limits, edit, edit);
}

class ComboRow final : public NumberRow<double> {
 public:
  ComboRow(int id, Caption caption, double& value, Entries entries, Limits limits, EditableBox* box)
      : NumberRow(id, std::move(caption), value, limits, box, box->lineEdit()),
        box_(box),
        entries_(std::move(entries)) {
    QObject::connect(box, &QComboBox::activated, [this] { Take(); });
  }

  void Show(bool anew) override {
    box_->Offer(entries_());
    NumberRow::Show(anew);
  }

 private:
  // As the entries have it: a scale stays "1/50".
  std::string Format(double value) const override {
    const std::string text = TextOf(value);
    for (const std::string& entry : box_->Offered()) {
      const auto number = Read(platform::ToQt(entry), value);
      if (number && TextOf(*number) == text) return entry;
    }
    const bool areScales =
        std::ranges::any_of(box_->Offered(), [](const std::string& entry) { return entry.starts_with("1/"); });
    if (!areScales || value <= 0 || value >= 1) return NumberRow::Format(value);
    constexpr std::size_t kLongest = 6;  // of what still reads well: "1/33.3"
    const std::string denominator = TextOf(1 / value);
    return denominator.size() <= kLongest ? "1/" + denominator : text;
  }

  EditableBox* const box_;
  const Entries entries_;
};

}  // namespace

Row Number(int id, Caption caption, double& value, Limits limits) {
  return MakeNumberRow(id, std::move(caption), value, limits);
}

Row Whole(int id, Caption caption, int& value, Limits limits) {
  return MakeNumberRow(id, std::move(caption), value, limits);
}

Row Combo(int id, Caption caption, double& value, Entries entries, Limits limits) {
  return std::make_shared<ComboRow>(id, std::move(caption), value, std::move(entries), limits, new EditableBox);
}

}  // namespace rows
