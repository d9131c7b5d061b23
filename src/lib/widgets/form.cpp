#include <QApplication>
#include <QComboBox>
#include <QEvent>
#include <QLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>

#include "lib/widgets/arrangement.h"
#include "lib/widgets/control.h"
#include "platform/ui/message_box.h"

using rows::Control;
using rows::Row;

namespace {

bool IsField(const Control& control) {
  return control.id != 0 && control.IsOffered() && (control.widget->focusPolicy() & Qt::TabFocus) != 0 &&
         qobject_cast<QPushButton*>(control.widget) == nullptr;
}

void BringToFront(const QWidget* widget) {
  for (QWidget* page = widget->parentWidget(); page != nullptr && !page->isWindow(); page = page->parentWidget()) {
    QWidget* const stack = page->parentWidget();
    auto* const tabs = stack == nullptr ? nullptr : qobject_cast<QTabWidget*>(stack->parentWidget());
    if (tabs != nullptr) tabs->setCurrentWidget(page);
  }
}

std::string Refusal(const Control& control, const rows::Limits& limits) {
  if (*limits.refusal != '\0') return limits.refusal;
  const std::string caption = control.CaptionText();
  return caption.empty() ? "入力した値が正しくありません。"_sj : "「"_sj + caption + "」の値が正しくありません。"_sj;
}

}  // namespace

Form::Form(std::vector<Row> rows) : rows_(std::move(rows)) {
  LayOut(*this, rows_);
  for (const Row& row : rows_) Add(*row);
  for (auto* const list : findChildren<QComboBox*>()) {
    list->setFocusPolicy(Qt::StrongFocus);
    list->installEventFilter(this);
  }
}

Form::~Form() = default;

void Form::Add(Control& control) {
  control.form = this;
  controls_.push_back(&control);
  for (const Row& part : control.parts) Add(*part);
}

// The wheel zooms the drawing, and the cursor may pass over a list meanwhile: it moves only in one that has the focus.
bool Form::eventFilter(QObject* list, QEvent* event) {
  if (event->type() != QEvent::Wheel || static_cast<QWidget*>(list)->hasFocus()) return false;
  event->ignore();
  return true;
}

// ---- showing ----

// The first time only when it is about to be seen: functions of the rows may ask for the window that is made of them.
bool Form::event(QEvent* event) {
  if (event->type() == QEvent::Polish) {
    Refresh();
    Align(rows_);
    // Sizes that were asked for earlier.
    for (QWidget* const part : findChildren<QWidget*>()) part->updateGeometry();
    for (QLayout* const line : findChildren<QLayout*>()) line->invalidate();
    updateGeometry();
  }
  return QWidget::event(event);
}

void Form::Refresh() { Show(true); }

void Form::Show(bool anew) {
  for (Control* const control : controls_) control->Refresh(anew);
}

int Form::Focused() const {
  QWidget* const focus = window()->focusWidget();
  const auto control = std::ranges::find_if(controls_, [&](const Control* row) {
    return row->id != 0 && focus != nullptr && (row->widget == focus || row->widget->isAncestorOf(focus));
  });
  return control == controls_.end() ? 0 : (*control)->id;
}

void Form::Focus(int id) {
  const auto control =
      std::ranges::find_if(controls_, [&](const Control* row) { return id == 0 ? IsField(*row) : row->id == id; });
  if (control == controls_.end()) return;
  QWidget* const widget = (*control)->widget;
  BringToFront(widget);
  if (auto* const edit = qobject_cast<QLineEdit*>(widget)) {  // all of it, from its end, so that its start is seen
    const int length = static_cast<int>(edit->text().size());
    edit->setSelection(length, -length);
  }
  widget->setFocus(Qt::TabFocusReason);  // which selects the text of others
}

// ---- changing ----

void Form::On(int id, std::function<void()> act) { acts_.emplace(id, std::move(act)); }

void Form::Changed(int id, bool anew) {
  Show(false);
  const auto [first, last] = acts_.equal_range(id);
  for (auto act = first; act != last; ++act) act->second();
  if (first != last || anew) Show(anew);
}

bool Form::IsInOrder() {
  for (const Control* const control : controls_) {
    const rows::Limits* const limits = control->Refuses();
    if (limits == nullptr || !control->IsOffered()) continue;
    const std::string title = limits->title != nullptr ? limits->title : platform::FromQt(window()->windowTitle());
    platform::Ask(0, Refusal(*control, *limits), title, platform::Icon::Warning);
    Focus(control->id);
    return false;
  }
  return true;
}

std::function<void()> Form::Keep() const {
  std::vector<std::function<void()>> kept;
  for (const Control* const control : controls_) {
    if (auto putBack = control->Keep()) kept.push_back(std::move(putBack));
  }
  return [kept = std::move(kept)] {
    for (const auto& putBack : kept) putBack();
  };
}

// ---- for scripts and tests ----

Control* Form::Find(int id) const {
  const auto control = std::ranges::find_if(
      controls_, [id](const Control* row) { return row->id == id && id != 0 && row->IsOffered(); });
  if (control != controls_.end()) return *control;
  for (const QWidget* const part : findChildren<QWidget*>()) {
    const auto* const page = dynamic_cast<const Form*>(part);  // of a window that has several
    Control* const found = page != nullptr && page->isVisibleTo(this) ? page->Find(id) : nullptr;
    if (found != nullptr) return found;
  }
  return nullptr;
}

bool Form::Work(int id, std::string_view value) {
  Control* const control = Find(id);
  return control != nullptr && control->Work(value);
}

std::string Form::Shown(int id) const {
  const Control* const control = Find(id);
  return control == nullptr ? std::string() : control->Shown();
}
