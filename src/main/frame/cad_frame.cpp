#include "main/frame/cad_frame.h"

#include <QCloseEvent>

#include "main/frame/cad_view.h"
#include "main/frame/main_frame.h"
#include "main/frame/selection_lock.h"
#include "main/frame/window_table.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kRetryMilliseconds = 20;  // until a running command has returned
constexpr int kChangedQuestion = 5001;

// True when the document may go: saved, unchanged, or given up by the user.
bool AskToSave(CCadwinView* view) {
  if (!NeedsSavePrompt(view)) return true;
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
  retryClose_.setSingleShot(true);
  connect(&retryClose_, &QTimer::timeout, this, [this] { close(); });
}

void CCadwinFrame::closeEvent(QCloseEvent* event) {
  event->ignore();
  if (IsCmdBusy()) {
    // The command may still work on this drawing. However long it takes to end, the document waits for it.
    platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
    retryClose_.start(kRetryMilliseconds);
    return;
  }
  if (!AskToSave(view_)) return;
  ExitCadWnd(view_);
  PXioClearDustMemory();
  WriteSystemLog(2, "[            ] : Close Ok");
  event->accept();
}

bool CloseAllDocuments() {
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
  PostEvent(PEV_VIEW_ACTIVE);
}
