// Rows for texts. What the variable could not hold is refused while it is typed: a character outside the code page, or
// one byte too many.
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSignalBlocker>
#include <QValidator>

#include "lib/widgets/control.h"

namespace rows {

namespace {

// The limit counts bytes after conversion, not characters: 5 bytes hold two characters of two
// bytes each, but not three.
bool Fits(const QString& text, std::size_t mostBytes) {
  return platform::FromQt(text).size() <= mostBytes && platform::FindOutsider(text).isEmpty();
}

// Keeps a text field and a string in step. Derived rows put text into their widget in Write and
// pass what the user typed to Take, which alone changes the string.
class TextRow : public Control {
 public:
  TextRow(int id, Caption caption, std::string& value, std::size_t mostBytes, QWidget* widget)
      : Control(id, widget, std::move(caption)), mostBytes_(mostBytes), value_(value) {}

  void Show(bool anew) override {
    // An unchanged value leaves the field alone, so the cursor does not jump while someone types.
    // A refused text differs from the value and is replaced only with `anew`. At first shown_ is
    // empty, so even an empty value is written.
    if (shown_ == value_ && !(anew && isRefused_)) return;
    shown_ = value_;
    isRefused_ = false;
    Write(platform::ToQt(value_));
  }

  std::function<void()> Keep() const override { return Keeping(value_); }

  const Limits* Refuses() const override {
    static constexpr Limits kTooLong{.refusal = "文字が長すぎるか、使えない文字があります。"_sj};
    return isRefused_ ? &kTooLong : nullptr;
  }

  bool Work(std::string_view text) override {
    const QString typed = platform::ToQt(text);
    if (!Fits(typed, mostBytes_)) return false;
    // Write does not report back as typing would, so Take has to follow to store the text.
    Write(typed);
    Take(typed);
    return true;
  }

  std::string Shown() const override { return shown_.value_or(""); }

 protected:
  virtual void Write(const QString& text) = 0;

  void Take(const QString& typed) {
    isRefused_ = !Fits(typed, mostBytes_);  // only a text that was so from the start
    // A refused text leaves the value at its last good state. Setting shown_ along with it keeps
    // the next Show from writing the same text again.
    if (!isRefused_) shown_ = value_ = platform::FromQt(typed);
    Changed();
  }

  const std::size_t mostBytes_;

 private:
  // Belongs to the caller and has to outlive the row.
  std::string& value_;
  std::optional<std::string> shown_;
  bool isRefused_ = false;
};

class OneLine : public TextRow {
 public:
  OneLine(int id, Caption caption, std::string& value, std::size_t mostBytes, QWidget* widget, QLineEdit* edit)
      : TextRow(id, std::move(caption), value, mostBytes, widget), edit_(edit) {
    edit->setValidator(new Validator(edit, mostBytes));
    constexpr std::size_t kShownBytes = 24;  // longer texts move along in their field
    // A limit of 8 bytes asks for 8 average characters of width, one of 100 for only 24.
    widget->setMinimumWidth(edit->fontMetrics().averageCharWidth() *
                            static_cast<int>(std::min(mostBytes, kShownBytes)));
    // This signal comes only from the user's editing, so the setText in Write does not lead back
    // to Take.
    QObject::connect(edit, &QLineEdit::textEdited, [this](const QString& text) { Take(text); });
  }

 private:
  class Validator final : public QValidator {
   public:
    Validator(QObject* parent, std::size_t mostBytes) : QValidator(parent), mostBytes_(mostBytes) {}
    // Invalid makes the field drop the keystroke. There is no state in between, because a text
    // that does not fit cannot be mended by typing more.
    State validate(QString& text, int&) const override { return Fits(text, mostBytes_) ? Acceptable : Invalid; }

   private:
    const std::size_t mostBytes_;
  };

  void Write(const QString& text) override {
    edit_->setText(text);
    // Shows the beginning of a long text instead of its end.
    edit_->setCursorPosition(0);
  }

  QLineEdit* const edit_;
};

class ComboTextRow final : public OneLine {
 public:
  ComboTextRow(int id, Caption caption, std::string& value, std::size_t mostBytes, Entries entries, EditableBox* box)
      : OneLine(id, std::move(caption), value, mostBytes, box, box->lineEdit()),
        box_(box),
        entries_(std::move(entries)) {
    // Picking an entry sets the text without textEdited, so it needs a path of its own to Take.
    QObject::connect(box, &QComboBox::activated, [this] { Take(box_->currentText()); });
  }

  void Show(bool anew) override {
    // The offers are renewed on every Show, even when the text itself stays.
    box_->Offer(entries_());
    OneLine::Show(anew);
  }

 private:
  EditableBox* const box_;
  const Entries entries_;
};

// This widget takes no validator, so a text that does not fit is undone after the fact by writing
// back the last one.
class ManyLines final : public TextRow {
 public:
  ManyLines(int id, Caption caption, std::string& value, std::size_t mostBytes, QPlainTextEdit* edit)
      : TextRow(id, std::move(caption), value, mostBytes, edit), edit_(edit) {
    edit->setTabChangesFocus(true);
    QObject::connect(edit, &QPlainTextEdit::textChanged, [this] { OnTyped(); });
  }

 private:
  void Write(const QString& text) override {
    // Here setPlainText does emit textChanged, which would run OnTyped in the middle of the write.
    const QSignalBlocker quiet(edit_);
    edit_->setPlainText(text);
    last_ = edit_->toPlainText();
  }

  void OnTyped() {
    const QString typed = edit_->toPlainText();
    // Undoes only a step from fitting to not fitting. A text too long from the start can thus
    // still be shortened bit by bit, and counts as refused until it fits.
    if (!Fits(typed, mostBytes_) && Fits(last_, mostBytes_)) {
      // Puts the cursor back to where it was before the typing. With a limit of 4, an x typed into
      // "abcd" after the b gives "abxcd" and cursor 3, so 3 - (5 - 4) = 2.
      const qsizetype place = edit_->textCursor().position() - (typed.size() - last_.size());
      // Passes a copy, because Write assigns to last_ while it still holds the reference to its
      // argument.
      Write(QString(last_));
      QTextCursor cursor = edit_->textCursor();
      cursor.setPosition(static_cast<int>(std::clamp<qsizetype>(place, 0, last_.size())));
      edit_->setTextCursor(cursor);
      return;
    }
    last_ = typed;
    Take(typed);
  }

  QPlainTextEdit* const edit_;
  QString last_;
};

}  // namespace

Row Text(int id, Caption caption, std::string& value, std::size_t mostBytes, int lines) {
  if (lines > 1) {
    return std::make_shared<ManyLines>(id, std::move(caption), value, mostBytes, new OfLines<QPlainTextEdit>(lines));
  }
  auto* const edit = new QLineEdit;
  return std::make_shared<OneLine>(id, std::move(caption), value, mostBytes, edit, edit);
}

Row ComboText(int id, Caption caption, std::string& value, std::size_t mostBytes, Entries entries) {
  return std::make_shared<ComboTextRow>(id, std::move(caption), value, mostBytes, std::move(entries), new EditableBox);
}

}  // namespace rows
