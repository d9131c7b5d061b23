// Points by numbers: where one is, or how far it lies from the one that was clicked.
#include <QScrollBar>
#include <QSignalBlocker>

#include "lib/widgets/calculator.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/window/window.h"
#include "platform/number_text.h"

using namespace rows;

namespace {

constexpr int kX = 1300;
constexpr int kY = 1301;

// Kept in input scale. Both the window and TakeOffset write it, and ToggleOffsets sets it back to
// zero.
DPOINT typed;          // the last time
int onlyThisTime = 1;  // the next points are as they are clicked again
bool addsOffsets = false;

// Moves a number roughly.
class Slider final : public QScrollBar {
 public:
  // Holds a reference to the number, so that number has to outlive the slider.
  explicit Slider(double& value) : QScrollBar(Qt::Horizontal), value_(value) {
    constexpr int kMost = 2500;
    setRange(-kMost, kMost);
    setPageStep(10);
  }

  QSize sizeHint() const override { return {160, QScrollBar::sizeHint().height()}; }

  // The blocked signal matters: setValue would otherwise reach the handler of Follow, which writes
  // the slider's whole number back, and a typed 12.7 would become 12. The clamp keeps the cast
  // within int; the bar then stops at its own range, so 9000 stands at 2500 while the number stays
  // 9000.
  void Show() {
    const QSignalBlocker quiet(this);
    setValue(static_cast<int>(std::clamp(value_, -1e6, 1e6)));
  }

  void Follow(Dialog& window) {
    connect(this, &QScrollBar::valueChanged, this, [this, &window](int value) {
      value_ = value;
      window.Refresh();
    });
  }

 private:
  double& value_;
};

bool AskForNumbers(bool asOffset) {
  // A copy is edited, and typed takes it over after OK, so cancelling keeps the numbers of the
  // last time.
  DPOINT point = typed;
  Slider slideX(point.x);
  Slider slideY(point.y);
  const auto line = [](int id, const char* caption, double& value, int calculator, const char* title, Slider& slider) {
    const Row number = Number(id, caption, value);
    return Beside({number, Reckon(calculator, number, title), Own(0, slider, [&slider] { slider.Show(); })});
  };
  Dialog window(asOffset ? "仮点入力"_sj : "座標入力"_sj,
                {line(kX, asOffset ? "X方向オフセット"_sj : "X 座標"_sj, point.x, 1001, "X の入力"_sj, slideX),
                 line(kY, asOffset ? "Y方向オフセット"_sj : "Y 座標"_sj, point.y, 1002, "Y の入力"_sj, slideY),
                 Visible([=] { return asOffset; }, Check(1100, "今回のみ"_sj, onlyThisTime)), OkCancel()});
  slideX.Follow(window);
  slideY.Follow(window);
  window.Accepts([&] {
    if (window.Focused() != kX) return true;
    window.Focus(kY);  // Enter leads on from X
    return false;
  });
  if (window.Run() != 1) return false;
  typed = point;
  return true;
}

}  // namespace

bool AddsOffsets() { return addsOffsets; }

void ToggleOffsets() {
  // Can be switched on only while a command is busy, but switched off at any time.
  addsOffsets = !addsOffsets && IsCmdBusy();
  typed = {};
  RefreshToolPanel();
}

bool AddOffset(DPOINT& point) {
  if (!addsOffsets || !AskForNumbers(true)) return false;
  // The numbers are in input scale and the point is not, so they are converted first.
  const DPOINT offset = FromInputScale(GetCurrentCadWnd(), typed);
  point.x += offset.x;
  point.y += offset.y;
  // Cleared before the panel is refreshed, which thus shows the new state.
  if (onlyThisTime != 0) addsOffsets = false;
  RefreshToolPanel();
  return true;
}

void TakeOffset(int part) {
  constexpr int kPartX = 333;
  constexpr int kPartY = 444;
  // Reads the panel's text into typed, which the window then offers. A part that shows nothing is
  // read as empty text.
  if (!addsOffsets || (part != kPartX && part != kPartY)) return;
  (part == kPartX ? typed.x : typed.y) = platform::ReadNumber(ShownByPart(part).value_or(ShownPart{}).text);
}

void EnterPoint() {
  AcceptInlineInput();  // the command learns what was typed before the point
  if (AskForNumbers(false)) PostPoint(FromInputScale(GetCurrentCadWnd(), typed));
}
