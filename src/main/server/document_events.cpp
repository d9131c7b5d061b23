// Commands that plug-ins may register for what becomes of a drawing: they save it in place of the program, or learn
// that the last one is closed.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

constexpr int kSave = 6200;
constexpr int kSaveAtEnd = 6201;
constexpr int kAllClosed = 6202;
constexpr int kCalled = 6203;

bool hadEventAtEnd = false;

int Run(int command) { return static_cast<int>(platform::Send(GetMainFrameWnd(), {KOMSG_RUN_SYSCMD, command})); }

}  // namespace

int RunDocumentEventCmd(const PDBINFO* document, int event) {
  hadEventAtEnd = IsProgramClosing() && (hadEventAtEnd || event != DOCUMENT_ALL_CLOSED);
  switch (event) {
    case DOCUMENT_SAVE: return Run(hadEventAtEnd ? kSaveAtEnd : kSave);
    case DOCUMENT_RENAMED:
      if (document == nullptr) return 0;
      document->file->savedByCommand = false;
      return 1;
    case DOCUMENT_ALL_CLOSED:
      return hadEventAtEnd && !GetCadSystem().commands.GetCmdModule(kAllClosed).empty() ? Run(kAllClosed) : 1;
    case DOCUMENT_CALLED: platform::Send(GetMainFrameWnd(), {KOMSG_FRAME_TO_TOP}); return Run(kCalled);
    default: return 1;
  }
}
