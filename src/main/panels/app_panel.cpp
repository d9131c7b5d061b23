#include "main/panels/app_panel.h"

#include <QDockWidget>
#include <QMainWindow>
#include <QMenu>
#include <QMouseEvent>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

#include "lib/widgets/panel_look.h"
#include "main/panels/panels.h"
#include "main/system/system.h"
#include "main/window/window.h"

namespace {

class AppPanel final : public QScrollArea, public platform::MessageTarget {
 public:
  explicit AppPanel(QWidget* parent) : QScrollArea(parent) {
    setObjectName(QStringLiteral("AppPanel"));
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    FillWithPanelColour(this);
  }

  void Show(PanelBox& box) {
    auto* const page = new QWidget;
    FillWithPanelColour(page);
    BuildPartWidgets(box, page);
    page->resize(page->childrenRect().right() + 3, page->childrenRect().bottom() + 5);
    setWidget(page);
    box_ = &box;
    updateGeometry();
    for (QDockWidget* const other : OnSamePlace()) {
      if (!other->visibleRegion().isEmpty()) covered_ = other;
    }
    if (covered_ != nullptr) parentWidget()->raise();
  }

  void Empty() {
    delete takeWidget();
    verticalScrollBar()->setRange(0, 0);  // of itself it would stay
    box_ = nullptr;
    updateGeometry();
    if (OnSamePlace().contains(covered_)) covered_->raise();
    covered_ = nullptr;
  }

  PanelBox* Box() const { return box_; }
  std::intptr_t OnMessage(const platform::Message&) override { return 0; }  // that it is there is all that others ask

  QSize sizeHint() const override { return minimumSizeHint().expandedTo({200, 60}); }
  // The whole box, unless it is so large that the drawing or the panel below needs the room more.
  QSize minimumSizeHint() const override {
    const bool isNarrow = GetCadSystem().config.Menu.AppPanelType == 1;
    const int others = isNarrow ? 476 : 660;  // pixels above and below it
    const int tallest = std::clamp(screen()->availableGeometry().height() - others, 100, 376);
    constexpr int kUsual = 88;  // as all wide panels, so that the drawing below stays in its place
    const QSize empty(100, isNarrow ? 60 : std::min(kUsual, tallest));
    if (widget() == nullptr) return empty;
    return widget()->size().boundedTo({240, tallest}).expandedTo(empty);
  }

 private:
  // Panels that the user dropped on this one, or this one on them: only one of them is seen.
  QList<QDockWidget*> OnSamePlace() const {
    auto* const dock = qobject_cast<QDockWidget*>(parentWidget());
    const auto* const window = qobject_cast<QMainWindow*>(MainFrameWidget());
    return dock != nullptr && window != nullptr ? window->tabifiedDockWidgets(dock) : QList<QDockWidget*>();
  }

  PanelBox* box_ = nullptr;
  QPointer<QDockWidget> covered_;  // the one that was seen before a command needed this one
};

QPointer<AppPanel> appPanel;

// A box that is too tall for the panel: a small window that the user can move inside the main window.
class FloatingBox final : public QFrame {
 public:
  explicit FloatingBox(QWidget* parent) : QFrame(parent) {
    setFrameStyle(Panel | Raised);
    setLineWidth(2);
    FillWithPanelColour(this);
  }

 private:
  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) grip_ = event->position().toPoint();
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    if ((event->buttons() & Qt::LeftButton) == 0) return;
    const QRect moved(mapToParent(event->position().toPoint()) - grip_, size());
    if (parentWidget()->rect().adjusted(-5, 0, 5, 0).contains(moved)) move(moved.topLeft());
  }

  void contextMenuEvent(QContextMenuEvent* event) override {
    auto* const menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->addAction(platform::ToQt(GetMessageText(5180)), [] { platform::Post(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); });
    menu->popup(event->globalPos());
  }

  QPoint grip_;
};

}  // namespace

QWidget* CreateAppPanel(QWidget* parent) { return appPanel = new AppPanel(parent); }

bool ShowInAppPanel(PanelBox& box) {
  if (appPanel == nullptr) return false;
  appPanel->Show(box);
  return true;
}

PanelBox* BoxInAppPanel() { return appPanel == nullptr ? nullptr : appPanel->Box(); }

void EmptyAppPanel() { appPanel->Empty(); }

void ShowFloating(PanelBox& box, QSize size) {
  QWidget* const frame = MainFrameWidget();
  const auto* const window = qobject_cast<QMainWindow*>(frame);
  const QPoint drawing = window == nullptr || window->centralWidget() == nullptr
                             ? QPoint()
                             : window->centralWidget()->mapTo(frame, QPoint());
  box.window = new FloatingBox(frame);
  BuildPartWidgets(box, box.window);
  box.window->setGeometry({drawing + QPoint(10, 18), size});
  box.window->show();
  box.window->raise();
}
