/*
 * Lets the user type several characters to reach an entry of a combo box. An event filter on the
 * box and its dropped-down view gathers keys into a prefix and goes to the shortest entry that
 * begins with it. Keys it does not use go on to Qt's own handling.
 */
#include "lib/widgets/typed_entry.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QElapsedTimer>
#include <QKeyEvent>

namespace {

class TypedEntry final : public QObject {
 public:
  explicit TypedEntry(QComboBox& list) : QObject(&list), list_(list) {
    list.installEventFilter(this);
    list.view()->installEventFilter(this);  // while it is dropped down
  }

 private:
  bool eventFilter(QObject* field, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const QString key = static_cast<QKeyEvent*>(event)->text();
    if (key.isEmpty() || !key[0].isPrint() || key[0].isSpace()) return false;
    // A pause longer than the system's typing interval begins a new prefix.
    if (!lastKey_.isValid() || lastKey_.elapsed() > QApplication::keyboardInputInterval()) typed_.clear();
    lastKey_.start();
    typed_ += key;
    const bool isDropped = field != &list_;
    const int now = isDropped ? list_.view()->currentIndex().row() : list_.currentIndex();
    const int found = Shortest();
    // One letter again and again goes from one entry to the next.
    if (found < 0 || (typed_.size() == 1 && Begins(now))) return false;
    if (found == now) return true;
    if (isDropped) {
      list_.view()->setCurrentIndex(list_.model()->index(found, list_.modelColumn()));
    } else {
      list_.setCurrentIndex(found);
      // setCurrentIndex does not emit this, so listeners would miss the choice. In the
      // dropped-down list only the mark moves.
      emit list_.activated(found);
    }
    return true;
  }

  bool Begins(int entry) const { return list_.itemText(entry).startsWith(typed_, Qt::CaseInsensitive); }

  // With "10", "1" and "12", typing 1 finds "1", and a 2 soon after finds "12". Among equal
  // lengths the first wins; -1 means none.
  int Shortest() const {
    int shortest = -1;
    for (int entry = 0; entry < list_.count(); ++entry) {
      const bool isShorter = shortest < 0 || list_.itemText(entry).size() < list_.itemText(shortest).size();
      if (isShorter && Begins(entry)) shortest = entry;
    }
    return shortest;
  }

  QComboBox& list_;
  QString typed_;
  QElapsedTimer lastKey_;
};

}  // namespace

// The list is the filter's parent and deletes it.
void FindTypedEntries(QComboBox& list) { new TypedEntry(list); }
