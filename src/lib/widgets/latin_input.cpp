#include "lib/widgets/latin_input.h"

#include <QComboBox>
#include <QInputMethodQueryEvent>
#include <QWidget>

namespace {

class Refusal final : public QObject {
 public:
  explicit Refusal(QWidget* field) : QObject(field) { field->installEventFilter(this); }

 private:
  bool eventFilter(QObject* /*field*/, QEvent* event) override {
    if (event->type() != QEvent::InputMethodQuery) return false;
    static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
    return true;
  }
};

}  // namespace

void TypePlainly(QWidget& field) {
  new Refusal(&field);
  if (auto* const box = qobject_cast<QComboBox*>(field.parentWidget())) new Refusal(box);  // it has the focus
}
