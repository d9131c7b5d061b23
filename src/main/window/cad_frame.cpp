#include "main/window/cad_frame.h"
#include "main/files/files.h"

#include <QApplication>
#include <QCloseEvent>
#include <QGridLayout>
#include <QScrollBar>
#include <QStyle>
#include <QTimer>

#include <set>

#include "main/panels/panels.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/view_commands.h"
#include "main/window/main_frame.h"
#include "main/window/selection_lock.h"
#include "main/window/window_table.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kRetryMilliseconds = 20;  // until a running command has returned
constexpr int kChangedQuestion = 5001;

// True when the document may go: saved, unchanged, or given up by the user.
bool AskToSave(CCadwinView* view) {
  if (!view->document.modified) return true;
  SwitchToCadWnd(view);  // the user sees what is asked about
  const char* const moved = view->document.file->passages > 0
                                ? "\n他の図面から移動した要素があります。保存しないと、その要素は失われます。"_sj
                                : "";
  const std::string text = platform::Format("%s\n\n%s%s\n\n%s", platform::FromQt(FrameOf(view)->windowTitle()).c_str(),
                                            GetMessageText(kChangedQuestion), moved,
                                            "[はい]----保存する\n[いいえ]--保存しない\n[ｷｬﾝｾﾙ]--終了しない"_sj);
  switch (platform::Ask(GetMainFrameWnd(), text, GetCadSystem().config.TT, platform::Icon::Question,
                        platform::Buttons::YesNoCancel)) {
    case platform::Answer::Yes: return SaveDrawingFileAs(view, 1) == 1 && !view->document.file->isPartial;
    case platform::Answer::No: return true;
    default: return false;
  }
}

// A drawing has no end: the bar stands in the middle and moves the view by hundredths of the window. Where it ends, its
// arrows still move the view.
class ViewScrollBar final : public QScrollBar {
 public:
  ViewScrollBar(Qt::Orientation orientation, CCadwinView* view) : QScrollBar(orientation) {
    setRange(0, 100);
    setSingleStep(3);
    setPageStep(10);
    setFocusPolicy(Qt::NoFocus);
    connect(this, &QScrollBar::actionTriggered, view, [this, view](int action) {
      const bool isUpright = this->orientation() == Qt::Vertical;
      if (const int way = sliderPosition() - value(); way != 0) {
        const QSizeF step = QSizeF(view->size()) / 100;
        PanCadWndByPixels(view, isUpright ? QPointF(0, -way * step.height()) : QPointF(-way * step.width(), 0));
      } else if (action == SliderSingleStepAdd) {
        PanCadWndStep(view, isUpright ? Scroll::Down : Scroll::Right);
      } else if (action == SliderSingleStepSub) {
        PanCadWndStep(view, isUpright ? Scroll::Up : Scroll::Left);
      }
    });
  }
};

}  // namespace

CCadwinFrame::CCadwinFrame(CCadwinView* view)
    : view_(view), bars_{new ViewScrollBar(Qt::Horizontal, view), new ViewScrollBar(Qt::Vertical, view)} {
  auto* const pane = new QWidget;
  auto* const places = new QGridLayout(pane);
  places->setContentsMargins({});
  places->setSpacing(0);
  places->addWidget(view, 0, 0);
  places->addWidget(bars_[0], 1, 0);
  places->addWidget(bars_[1], 0, 1);
  pane->setFocusProxy(view);
  setWidget(pane);
  ShowScrollBars(true);
  CentreScrollBars();
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(style()->standardIcon(QStyle::SP_FileIcon));
}

void CCadwinFrame::ShowScrollBars(bool on) {
  for (QScrollBar* bar : bars_) bar->setVisible(on && GetCadSystem().setup.bScTestBtn == 0);
}

void CCadwinFrame::CentreScrollBars() {
  for (QScrollBar* bar : bars_) bar->setValue((bar->minimum() + bar->maximum()) / 2);
}

// While a figure is begun in another drawing, a click on the frame does not even maximise this one.
bool CCadwinFrame::event(QEvent* event) {
  const QEvent::Type type = event->type();
  const bool isClick =
      type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick || type == QEvent::ContextMenu;
  return (isClick && !MayActivate(view_)) || QMdiSubWindow::event(event);
}

namespace {

// A window that stands open works on the drawing in front, too.
bool IsAnswerDue() { return QApplication::activeModalWidget() != nullptr; }

int waitingActions = 0;

template <class IsBusy>
void ActAfter(IsBusy isBusy, QObject* context, std::function<void()> action) {
  if (!isBusy()) return action();
  std::shared_ptr<void> waits(&++waitingActions, [](void*) { --waitingActions; });  // also where `context` goes
  QTimer::singleShot(kRetryMilliseconds, context,
                     [=, waits = std::move(waits), action = std::move(action)] { ActAfter(isBusy, context, action); });
}

}  // namespace

bool HasWaitingActions() { return waitingActions > 0; }

void WhenAnswered(QObject* context, std::function<void()> action) { ActAfter(IsAnswerDue, context, std::move(action)); }

void WhenIdle(QObject* context, std::function<void()> action) {
  ActAfter([] { return IsAnswerDue() || IsCmdBusy(); }, context, std::move(action));
}

void AfterCommand(QObject* context, std::function<void()> action) {
  const auto isBusy = [] {
    if (IsCmdBusy()) platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
    return IsAnswerDue() || IsCmdBusy();
  };
  ActAfter(isBusy, context, std::move(action));
}

void CCadwinFrame::closeEvent(QCloseEvent* event) {
  event->ignore();
  if (closing_) return;
  closing_ = true;
  if (!IsCmdBusy() && !IsSharedDocument(view_) && !AskToSave(view_)) {
    closing_ = false;
    return;
  }
  if (IsCmdBusy()) {  // it may work on this drawing, and may have begun while the question stood
    AfterCommand(this, [this] {
      closing_ = false;
      close();
    });
    return;
  }
  TheMainFrame()->documents.NoteState();  // the next one comes as this is
  ExitCadWnd(view_);
  RunCloseHook(view_->Id());
  PXioClearDustMemory();
  WriteSystemLog(2, "[            ] : Close Ok");
  event->accept();
}

// Whoever cancels keeps all windows: the questions come first.
bool CloseAllDocuments() {
  std::vector<CCadwinView*> asked;
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) asked.push_back(view);
  std::set<int> documents;
  std::erase_if(asked, [&](const CCadwinView* view) { return !documents.insert(view->document.documentId).second; });
  if (!std::ranges::all_of(asked, AskToSave)) return false;
  for (const CCadwinView* view : asked) SetDocumentModified(view, false);  // what is not saved is given up
  while (CCadwinView* const view = GetCurrentCadWnd()) {
    if (CloseCadWnd(view) == 0) return false;
  }
  return true;
}

int CloseCadWnd(CCadwinView* view) { return view != nullptr && FrameOf(view)->close() ? 1 : 0; }

CCadwinFrame* FrameOf(const CCadwinView* view) {
  // A drawing window is never without its frame, but while that is built.
  return view->parentWidget() == nullptr ? nullptr : static_cast<CCadwinFrame*>(view->parentWidget()->parentWidget());
}

void OnDocumentActivated(QMdiSubWindow* window) {
  auto* const frame = dynamic_cast<CCadwinFrame*>(window);
  if (frame == nullptr || IsPartBeingEdited()) return;
  if (!MayActivate(frame->View())) return;
  SyncDbViewTransFlag(frame->View()->document);
  frame->View()->setFocus();
  ShowElementCount(GetCadWndElementCount(frame->View()));
  RefreshToolPanel();
  SyncInputScale();
  PostEvent(PEV_INFO);  // the command that runs works in this drawing now
}
