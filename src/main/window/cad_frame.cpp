#include "main/window/cad_frame.h"
#include "main/files/files.h"

#include <QCloseEvent>
#include <QStyle>
#include <QTimer>

#include <set>

#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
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
  const std::string text = platform::Format("%s\n\n%s\n\n%s", platform::FromQt(FrameOf(view)->windowTitle()).c_str(),
                                            GetMessageText(kChangedQuestion),
                                            "[はい]----保存する\n[いいえ]--保存しない\n[ｷｬﾝｾﾙ]--終了しない"_sj);
  switch (platform::Ask(GetMainFrameWnd(), text, GetCadSystem().config.TT, platform::Icon::Question,
                        platform::Buttons::YesNoCancel)) {
    case platform::Answer::Yes: return SaveDrawingFileAs(view, 1) == 1;
    case platform::Answer::No: return true;
    default: return false;
  }
}

}  // namespace

CCadwinFrame::CCadwinFrame(CCadwinView* view) : view_(view) {
  setWidget(view);
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowIcon(style()->standardIcon(QStyle::SP_FileIcon));
}

// While a figure is begun in another drawing, a click on the frame does not even maximise this one.
bool CCadwinFrame::event(QEvent* event) {
  const QEvent::Type type = event->type();
  const bool isClick =
      type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick || type == QEvent::ContextMenu;
  return (isClick && !MayActivate(view_)) || QMdiSubWindow::event(event);
}

void AfterCommand(QObject* context, std::function<void()> action) {
  if (!IsCmdBusy()) {
    action();
    return;
  }
  platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
  QTimer::singleShot(kRetryMilliseconds, context,
                     [context, action = std::move(action)] { AfterCommand(context, action); });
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
  return static_cast<CCadwinFrame*>(view->parentWidget());  // a drawing window is never without its frame
}

void OnDocumentActivated(QMdiSubWindow* window) {
  auto* const frame = dynamic_cast<CCadwinFrame*>(window);
  if (frame == nullptr || IsPartBeingEdited()) return;
  if (!MayActivate(frame->View())) return;
  frame->View()->setFocus();
  ShowElementCount(GetCadWndElementCount(frame->View()));
  RefreshToolPanel();
  SyncInputScale();
  PostEvent(PEV_VIEW_ACTIVE);
}
