// A short question beside the cursor. The pointer stands on its first button, and goes back when it is answered.
#include <QCursor>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QPushButton>
#include <QScreen>
#include <QTimer>

#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/system/system.h"
#include "main/window/window.h"

using namespace rows;
using platform::Answer;

namespace {

constexpr int kYes = 6;
constexpr int kNo = 1001;
constexpr int kCancel = 2;

// Where there is room for the window, a little off the cursor.
QPoint PlaceBeside(QPoint cursor, QSize size) {
  constexpr int kAside = 50;
  const QScreen* screen = QGuiApplication::screenAt(cursor);
  if (screen == nullptr) screen = QGuiApplication::primaryScreen();
  const QRect room = screen->availableGeometry();
  const bool fits = cursor.x() + kAside + size.width() <= room.right();
  return {fits ? cursor.x() + kAside : std::max(cursor.x() - kAside - size.width(), room.left()),
          std::clamp(cursor.y() - kAside, room.top(), std::max(room.bottom() - size.height(), room.top()))};
}

class Placing final : public QObject {
 public:
  Placing(Dialog& question, std::optional<QPoint>& place)
      : question_(question), window_(question.window()), place_(place) {
    constexpr std::pair<int, QRgb> kLooks[] = {{kYes, 0xFFA0C8F0}, {kNo, 0xFFFDAFC9}, {kCancel, 0xFFEEE3B6}};
    for (const auto& [id, colour] : kLooks) {
      if (QPushButton* const button = Find(id)) button->setPalette(QPalette(QColor(colour)));
    }
    window_->installEventFilter(this);
    Find(kYes)->installEventFilter(this);
  }

 private:
  QPushButton* Find(int id) const { return window_->findChild<QPushButton*>(QString::number(id)); }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (object == window_ && event->type() == QEvent::Show) {
      if (!place_) place_ = PlaceBeside(QCursor::pos(), window_->sizeHint());
      window_->move(*place_);
      QTimer::singleShot(0, window_, [first = Find(kYes)] {
        first->setFocus();  // for desktops that leave the pointer where it is
        QCursor::setPos(first->mapToGlobal(first->rect().center()));
      });
    }
    // Where one button is enough, the right one of the mouse says no.
    const bool isNo = object != window_ && event->type() == QEvent::MouseButtonRelease && Find(kNo) == nullptr &&
                      static_cast<QMouseEvent*>(event)->button() == Qt::RightButton;
    if (isNo) question_.End(kNo);
    return isNo;
  }

  Dialog& question_;
  QWidget* const window_;
  std::optional<QPoint>& place_;
};

}  // namespace

Answer AskAtCursor(std::string_view question, bool mayCancel, std::optional<QPoint>& place) {
  const CCadSystem& system = GetCadSystem();
  const std::string prompt = CurrentPrompt();
  const QPoint cursor = QCursor::pos();
  const bool oneButton = mayCancel && system.config.YNCMSG != 0;
  std::vector<Row> buttons{Button(kYes, oneButton ? "Yes/No" : "Yes")};
  if (!oneButton) buttons.push_back(Button(kNo, "No"));
  if (mayCancel) buttons.push_back(Button(kCancel, "ｷｬﾝｾﾙ"_sj));
  Dialog window(system.config.YESNOMSG.empty() ? "確認 ?"_sj : system.config.YESNOMSG, {Beside(buttons)});
  for (const int id : {kYes, kNo}) window.On(id, [&window, id] { window.End(id); });
  const Placing placing(window, place);
  ShowPrompt(question);
  const int answer = window.Run();
  ShowPrompt(prompt);
  QCursor::setPos(cursor);
  if (answer != kNo) place.reset();  // the next question after a No comes up where this one was
  return answer == kYes ? Answer::Yes : answer == kNo || !mayCancel ? Answer::No : Answer::Cancel;
}
