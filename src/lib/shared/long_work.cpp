#include "lib/shared/long_work.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

// Keeps the user's input from the program, and looks for ESC in it.
class EscapeFilter final : public QObject {
 public:
  EscapeFilter() { qApp->installEventFilter(this); }
  bool sawEscape = false;

 private:
  bool eventFilter(QObject* /*receiver*/, QEvent* event) override {
    if (event->type() == QEvent::Close) {
      event->ignore();
      return true;
    }
    if (!event->isInputEvent()) return false;
    const bool isKey = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (isKey && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) sawEscape = true;
    event->accept();  // else it could still be a shortcut
    return true;
  }
};

}  // namespace

LongWork::LongWork() { QApplication::setOverrideCursor(Qt::WaitCursor); }

LongWork::~LongWork() {
  isStopped_ = false;
  IsStopped();  // takes an ESC that came too late, or once more: it is not meant for what follows
  QApplication::restoreOverrideCursor();
}

bool LongWork::IsStopped() {
  using namespace std::chrono_literals;
  const auto now = std::chrono::steady_clock::now();
  if (isStopped_ || now - lastLook_ < 50ms) return isStopped_;
  EscapeFilter filter;
  QApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
  lastLook_ = std::chrono::steady_clock::now();
  return isStopped_ = filter.sawEscape;
}
