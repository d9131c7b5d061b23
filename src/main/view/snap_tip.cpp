#include "main/view/snap_tip.h"

#include <QCursor>
#include <QPointer>

#include "main/window/window.h"
#include "platform/fonts.h"

namespace {

constexpr const char* kTexts[] = {"", "端点"_sj, "交点"_sj, "線上"_sj, "中点"_sj, "中心"_sj};
constexpr int kCheckPeriod = 800;  // milliseconds
constexpr int kSamePlace = 2;      // pixels

QPointer<CSnapWin> shown;

}  // namespace

CSnapWin::CSnapWin(QPoint anchor)
    : QLabel(MainFrameWidget(), Qt::ToolTip | Qt::WindowDoesNotAcceptFocus), anchor_(anchor) {
  setAttribute(Qt::WA_ShowWithoutActivating);
  setAttribute(Qt::WA_DeleteOnClose);
  setFrameStyle(QFrame::Box | QFrame::Plain);
  setMargin(1);
  setMouseTracking(true);
  setFont(platform::FontOf("ＭＳ ゴシック"_sj, 14));
  startTimer(kCheckPeriod);
}

void CSnapWin::ShowSnapKind(SnapKind kind) {
  delete shown;
  if (kind == SnapKind::None) return;
  const QPoint anchor = QCursor::pos();
  shown = new CSnapWin(anchor);
  shown->setText(platform::ToQt(kTexts[static_cast<int>(kind)]));
  const QSize size = shown->sizeHint().expandedTo({37, 20});
  const QPoint corner = anchor + QPoint(8, -8 - size.height());
  shown->setGeometry({{std::max(corner.x(), 0), std::max(corner.y(), 0)}, size});
  shown->show();
}

void CSnapWin::CheckCursor() {
  const QPoint way = QCursor::pos() - anchor_;
  if (std::max(std::abs(way.x()), std::abs(way.y())) > kSamePlace) close();
}

void CSnapWin::timerEvent(QTimerEvent* /*event*/) { CheckCursor(); }

void CSnapWin::mouseMoveEvent(QMouseEvent* /*event*/) { CheckCursor(); }
