#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QMainWindow>
#include <QPushButton>
#include <QScreen>
#include <QVBoxLayout>

#include "lib/widgets/control.h"

namespace {

constexpr int kTitleBarButtons = 100;

std::vector<Dialog*> shown;           // the last one is in front
std::map<QString, QPoint> lastPlace;  // of the windows that were closed, by their captions

QWidget* ProgramWindow() {
  for (QWidget* const window : QApplication::topLevelWidgets()) {
    if (window->isVisible() && qobject_cast<QMainWindow*>(window) != nullptr) return window;
  }
  return nullptr;
}

// What a window that has to be answered opens over. While the program starts none is active yet.
QWidget* WindowInFront() {
  QWidget* const active = QApplication::activeWindow();
  return active != nullptr ? active : ProgramWindow();
}

bool IsTypedInto(const QWidget* field) { return field != nullptr && field->testAttribute(Qt::WA_InputMethodEnabled); }

}  // namespace

QRect OnScreen(const QWidget& window, QRect place) {
  // It will have the same frame as the window that it belongs to.
  const QWidget& framed = window.parentWidget() != nullptr ? *window.parentWidget()->window() : window;
  const QRect inner = framed.geometry();
  const QRect outer = framed.frameGeometry();
  const QScreen* const chosen = QGuiApplication::screenAt(place.center());  // the user may have put it on another one
  const QRect room = (chosen != nullptr ? chosen : framed.screen())
                         ->availableGeometry()
                         .adjusted(inner.left() - outer.left(), inner.top() - outer.top(),
                                   inner.right() - outer.right(), inner.bottom() - outer.bottom());
  place.setSize(place.size().boundedTo(room.size()));
  place.moveLeft(std::clamp(place.left(), room.left(), room.right() + 1 - place.width()));
  place.moveTop(std::clamp(place.top(), room.top(), room.bottom() + 1 - place.height()));
  return place;
}

class Dialog::Window final : public QDialog {
 public:
  Window(Dialog& dialog, const QString& caption) : dialog_(dialog) {
    setWindowTitle(caption);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addStrut(fontMetrics().horizontalAdvance(caption) + kTitleBarButtons);
    layout->addWidget(&dialog);
    dialog.setSizePolicy(QSizePolicy::Preferred, dialog.sizePolicy().verticalPolicy());  // also a column of buttons
    const bool grows = (dialog.layout()->expandingDirections() & Qt::Vertical) != 0;
    if (!grows) layout->setSizeConstraint(QLayout::SetFixedSize);
  }

  ~Window() override {
    std::erase(shown, &dialog_);
    dialog_.setParent(nullptr);  // the dialog owns this window, not the other way round
  }

  void setVisible(bool isVisible) override {
    if (isVisible == this->isVisible()) return;
    std::erase(shown, &dialog_);
    if (isVisible) {
      shown.push_back(&dialog_);
      if (place_ == nullptr && parentWidget() != nullptr) {
        if (!testAttribute(Qt::WA_Resized)) {
          adjustSize();  // which leaves a third of the screen free, whatever rows need
          resize(width(), sizeHint().height());
        }
        const auto last = lastPlace.find(windowTitle());
        QRect place(last != lastPlace.end() ? last->second : QPoint(), size());
        if (last == lastPlace.end()) place.moveCenter(parentWidget()->geometry().center());
        setGeometry(OnScreen(*this, place));
      }
    } else {
      lastPlace[windowTitle()] = geometry().topLeft();  // pos() counts a frame that a new window does not have yet
    }
    QDialog::setVisible(isVisible);
  }

  void Keep(QPoint& place) { place_ = &place; }

 private:
  void moveEvent(QMoveEvent*) override {
    if (place_ == nullptr || !isVisible() || parentWidget() == nullptr) return;
    *place_ = geometry().topLeft() - parentWidget()->geometry().topLeft();  // without frames, as in OpenAt
  }

  // It knows how much room its rows need once they are seen, and more may appear later. A size that the user gives it
  // is his own matter.
  void resizeEvent(QResizeEvent* event) override {
    QDialog::resizeEvent(event);
    if (isVisible() && !event->spontaneous()) setGeometry(OnScreen(*this, geometry()));
  }

  // Enter presses the button that has the focus, or OK. What else nobody types into a window beside the program is for
  // that, but for Enter and Escape where the window does more than stand by.
  void keyPressEvent(QKeyEvent* event) override {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    auto* button = qobject_cast<QPushButton*>(focusWidget());
    if (button == nullptr) button = findChild<QPushButton*>(QString::number(rows::kOk));
    if (isEnter && button != nullptr) return button->click();
    const bool isBeside = !isModal() && parentWidget() != nullptr && !IsTypedInto(focusWidget());
    if (isBeside && (place_ != nullptr || !(isEnter || event->matches(QKeySequence::Cancel)))) {
      QApplication::sendEvent(parentWidget(), event);
    } else if (!isEnter) {
      QDialog::keyPressEvent(event);
    }
  }

  // Escape and the button in the title bar.
  void reject() override {
    if (!dialog_.Work(rows::kCancel, {})) dialog_.Changed(rows::kCancel, false);
  }

  Dialog& dialog_;
  QPoint* place_ = nullptr;
};

Dialog::Dialog(std::string_view caption, std::vector<rows::Row> rows)
    : Form(std::move(rows)), window_(new Window(*this, platform::ToQt(caption))) {
  On(rows::kOk, [this] {
    if (IsInOrder() && (!mayClose_ || mayClose_())) End(rows::kOk);
  });
  On(rows::kCancel, [this] { End(rows::kCancel); });
}

Dialog::~Dialog() { delete window_; }

void Dialog::Accepts(std::function<bool()> mayClose) { mayClose_ = std::move(mayClose); }

int Dialog::Run() {
  const auto putBack = Keep();
  Prepare(WindowInFront());
  const int result = window_->exec();
  if (result == rows::kCancel) putBack();
  return result;
}

int Dialog::RunAt(QPoint& place) {
  const QString title = window_->windowTitle();
  if (place.x() >= 0) lastPlace[title] = place;
  const int result = Run();
  place = lastPlace[title];
  return result;
}

void Dialog::Open() {
  Prepare(ProgramWindow());
  window_->show();
}

void Dialog::OpenAt(QPoint& place, bool isLow) {
  constexpr QPoint kMargin(24, 48);
  window_->setAttribute(Qt::WA_ShowWithoutActivating);
  for (QWidget* const part : window_->findChildren<QWidget*>()) {  // a click there leaves the keys to the program, too
    if (!IsTypedInto(part)) part->setFocusPolicy(Qt::NoFocus);
  }
  Prepare(ProgramWindow());
  window_->adjustSize();
  window_->show();  // only then it knows how much room its rows need
  if (const QWidget* const program = window_->parentWidget()) {
    const QSize least = window_->minimumSizeHint();
    const QSize size =
        isLow ? QSize(std::max(window_->width(), least.width()), least.height()) : window_->size().expandedTo(least);
    const QPoint corner = program->geometry().topLeft();
    if (place.isNull()) place = program->rect().bottomRight() - QPoint(size.width(), size.height()) - kMargin;
    window_->setGeometry(OnScreen(*window_, QRect(corner + place, size)));
    window_->Keep(place);
  }
}

void Dialog::Prepare(QWidget* owner) {
  if (owner != window_) window_->setParent(owner, window_->windowFlags());
  testAttribute(Qt::WA_WState_Polished) ? Refresh() : ensurePolished();
  Focus(0);
}

void Dialog::End(int result) { window_->done(result); }

Dialog* Dialog::Front() {
  const QWidget* const modal = QApplication::activeModalWidget();
  return !shown.empty() && (modal == nullptr || modal == shown.back()->window_) ? shown.back() : nullptr;
}
