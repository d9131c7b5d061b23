#include "lib/shared/long_work.h"

#include <QApplication>
#include <QKeyEvent>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/notice.h"
#include "platform/format_text.h"
#include "platform/text.h"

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

LongWork::LongWork(std::string doing) : doing_(std::move(doing)) {
  QApplication::setOverrideCursor(Qt::WaitCursor);
  Look();
}

LongWork::~LongWork() {
  if (isStopped_) Notice(takesBack_ ? "中止しました。図面は元のままです。"_sj : "中止しました。"_sj);
  isStopped_ = false;
  LongWork::IsStopped();  // takes an ESC that came too late, or once more: it is not meant for what follows
  if (!doing_.empty()) KoDSP_MSG("");  // a window that tells the result may come before the next prompt
  QApplication::restoreOverrideCursor();
}

bool LongWork::IsStopped() {
  using namespace std::chrono_literals;
  if (!isStopped_ && std::chrono::steady_clock::now() - lastLook_ >= 50ms) Look();
  return isStopped_;
}

void LongWork::Look() {
  if (!doing_.empty()) {
    const std::string share = share_ > 0 ? platform::Format("（%.0f%%）"_sj, share_ * 100) : "";
    KoDSP_MSG((doing_ + share + " ESC=中止"_sj).c_str());
  }
  EscapeFilter filter;
  QApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
  lastLook_ = std::chrono::steady_clock::now();
  isStopped_ = filter.sawEscape;
}
