// Taking steps back and doing them again.
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/server/pages.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

// Runs undo and redo for the current drawing, and for other drawings whose steps are tied to it by
// moved elements. UndoLastStep and RedoNextStep enter Step, which lets MayStep collect the
// drawings that must go along or refuse, then has StepIn carry out and repaint each one and posts
// the event. NotePassage fills the shared list of passages that MayStep and StepIn consult.
// BreakUndoStep closes the running step, and flags in the session decide whether steps are
// recorded, joined or may be taken back.
int RecordedSteps() { return GetCadSystem().setup.iUndoCount; }  // 0 none, below 0 all

// ---- elements that went from one drawing to another ----

struct Passage {
  int left;  // the step that took them out of their drawing
  int came;  // the one that brought them into the other
  // StepIn keeps this up to date; MayStep asks it when an arrival is to be undone and the other
  // drawing cannot step along.
  bool isLeftUndone = false;
};
std::vector<Passage> passages;

// Sees only drawings that are open in a window; the first match wins, and null means none.
template <class Is>
PX_DB* FindDrawing(Is is) {
  PX_DB* found = nullptr;
  ForEachWindow([&](const CCadwinView*, const PDBINFO& info) {
    if (found == nullptr && is(info.Db())) found = info.Db();
  });
  return found;
}

// Both steps go together where they are the next ones of their drawings. Alone none may take away the only copy.
bool MayStep(int id, bool redo, std::vector<PX_DB*>& drawings) {
  for (const Passage& passage : passages) {
    if (passage.left != id && passage.came != id) continue;
    const int other = passage.left == id ? passage.came : passage.left;
    // Redoing the departure or undoing the arrival removes the elements from this drawing. With
    // left 7 and came 12, undoing 12 takes them away, while undoing 7 brings them back.
    const bool takesAway = redo == (passage.left == id);
    // The partner joins only if it is the very next step of its drawing in the same direction.
    // Several passages may lead to the same drawing, which must still step just once.
    if (PX_DB* const next = FindDrawing([&](const PX_DB* db) { return PXioGetStepId(db, redo) == other; })) {
      if (std::ranges::find(drawings, next) == drawings.end()) drawings.push_back(next);
    } else if (takesAway) {
      // Without a partner to step along, the elements must already exist on the other side: for
      // redo the arrival is done in an open drawing, for undo the departure has been taken back.
      const bool isThere = redo
                               ? FindDrawing([&](const PX_DB* db) { return PXioIsStepDone(db, other) != 0; }) != nullptr
                               : passage.isLeftUndone;
      if (!isThere) return false;
    }
  }
  return true;
}

// Who closes the drawing without saving hears of them.
void CountPassage(const PX_DB* to, int change) {
  int& count = CadWndInfo(FindCadWndByDb(to))->file->passages;
  count = std::max(count + change, 0);
}

void StepIn(PX_DB* db, bool redo) {
  std::vector<DRECT> changed;
  // Areas, id and scale are read before the step runs, because afterwards the database answers for
  // the step that follows.
  const bool isKnown = PXioGetStepAreas(db, redo, &changed) != 0;
  const int id = PXioGetStepId(db, redo);
  for (Passage& passage : passages) {
    if (passage.left == id) passage.isLeftUndone = !redo;
    if (passage.came == id) CountPassage(db, redo ? 1 : -1);
  }
  const double scale = db->info->scale;
  redo ? PXioRedoStep(db) : PXioUndoStep(db);
  FollowNewScale(scale, db);
  ForEachWindowOn(db, RefreshCadWndTitle);
  MarkDocumentModified(FindCadWndByDb(db));  // the file on the disk no longer shows the same
  // Without known areas the whole drawing is repainted.
  ForEachWindowOn(db, [&](CCadwinView* view) { isKnown ? RepaintAreas(view, changed) : RepaintDrawing(view); });
}

// Returns 0 only when there is no current drawing. A locked key, an empty history and a refusal
// all give 1.
int Step(int (*isPossible)(const PX_DB*), std::uint32_t event) {
  if (!Session().undoKey) return 1;
  EraseRubberBand();
  PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr) return 0;
  if (isPossible(db) == 0) {
    Beep();
    return 1;
  }
  const bool redo = event == PEV_REDO;
  std::vector<PX_DB*> drawings{db};
  if (!MayStep(PXioGetStepId(db, redo), redo, drawings)) {
    platform::Ask(GetMainFrameWnd(),
                  "他の図面との間で移動した要素があります。\nここだけで元に戻すと、その要素が失われます。\n\n"
                  "もう一方の図面で先に元に戻すか、不要な要素は消去してください。"_sj,
                  GetCadSystem().config.TT, platform::Icon::Warning);
    return 1;
  }
  // Permission covers the whole list beforehand, so a refusal leaves every drawing as it was.
  for (PX_DB* const each : drawings) StepIn(each, redo);
  ShowElementCount(PXioGetElmNum(db));
  RefreshToolPanel();  // a layer may have its name again
  PostEvent(event);
  return 1;
}

// ---- messages ----

std::intptr_t Undo(std::intptr_t, std::intptr_t) { return UndoLastStep(); }
std::intptr_t Redo(std::intptr_t, std::intptr_t) { return RedoNextStep(); }
std::intptr_t BreakUndo(std::intptr_t, std::intptr_t) { return BreakUndoStep(); }

std::intptr_t ClearUndo(std::intptr_t, std::intptr_t lParam) {
  // The message may carry the address of a drawing; 0 stands for the current one.
  PX_DB* const db = lParam == 0 ? GetCurrentCadDb() : reinterpret_cast<PX_DB*>(lParam);
  return db == nullptr ? 1 : PXioClearUndoElement(db);
}

std::intptr_t SetUndoKey(std::intptr_t wParam, std::intptr_t lParam) {
  if (wParam != 1) return 0;
  Session().undoKey = lParam != 0;
  return 1;
}

std::intptr_t SleepUndo(std::intptr_t, std::intptr_t lParam) {
  // While this is set BreakUndoStep returns at once, so the work of several commands ends up in
  // one step.
  Session().joinsUndoSteps = lParam != 0;
  return 1;
}

// Long work records nothing; what was recorded before would no longer fit.
std::intptr_t StopUndo(std::intptr_t, std::intptr_t) {
  // Refused while the drawing is in the middle of a change, before any state is touched.
  if (PXioIsChanging(GetCurrentCadDb()) != 0) return 0;
  PXioFastAccessOn();
  Session().recordsUndo = false;
  if (PX_DB* const db = GetCurrentCadDb()) {
    PXioClearUndoElement(db);
    RecordUndo(db, false);
  }
  return 1;
}

std::intptr_t StartUndo(std::intptr_t, std::intptr_t) {
  Session().recordsUndo = true;
  PXioFastAccessOff();
  if (PX_DB* const db = GetCurrentCadDb()) RecordUndo(db, true);
  return 1;
}

constexpr Handler kHandlers[] = {
    {KOMSG_UNDO, Undo},
    {KOMSG_REDO, Redo},
    {KOMSG_BREAK_UNDO, BreakUndo},
    {KOMSG_CLEAR_UNDO, ClearUndo},
    {KOMSG_UNDOKEY, SetUndoKey},
    {KOMSG_SLEEP_UNDO, SleepUndo},
    {KOMSG_STOP_UNDO, StopUndo},
    {KOMSG_START_UNDO, StartUndo},
};

}  // namespace

HandlerTable UndoHandlers() { return kHandlers; }

// A step count of 0 in the settings wins over a request to record.
void RecordUndo(PX_DB* db, bool on) { PXioUndoFgSet(db, on && RecordedSteps() != 0); }

void NotePassage(const PX_DB* from, const PX_DB* to) {
  // Both ids belong to the steps that an undo would take back next.
  const Passage passage{PXioGetStepId(from, 0), PXioGetStepId(to, 0)};
  const bool isKnown = std::ranges::any_of(
      passages, [&](const Passage& each) { return each.left == passage.left && each.came == passage.came; });
  // Several elements that move within the same two steps make one passage and are counted once.
  if (isKnown) return;
  CountPassage(to, 1);
  // An arrival with id 0 is counted, but not kept for later steps to match.
  if (passage.came != 0) passages.push_back(passage);
}

int UndoLastStep() { return Step(PXioIsUndo, PEV_UNDO); }

int RedoNextStep() { return Step(PXioIsRedo, PEV_REDO); }

// In all drawings: a command may have changed more than the one in front.
int BreakUndoStep() {
  if (!Session().recordsUndo || Session().joinsUndoSteps) return 1;
  const int steps = RecordedSteps();
  ForEachWindow([steps](const CCadwinView*, const PDBINFO& info) {
    // A drawing in the middle of a change keeps its step open.
    if (PXioIsChanging(info.Db()) != 0) return;
    PXioMakUndoPass(info.Db());
    // A count of 10 is handed on as the limit, 0 empties the history, and -1 runs neither call, so
    // nothing is dropped here.
    if (steps > 0) PXioCheckUndo(steps, info.Db());
    if (steps == 0) PXioClearUndoElement(info.Db());
  });
  return 1;
}

bool CanUndo() {
  const PX_DB* const db = GetCurrentCadDb();
  return db != nullptr && PXioIsUndo(db) != 0;
}

bool CanRedo() {
  const PX_DB* const db = GetCurrentCadDb();
  return db != nullptr && PXioIsRedo(db) != 0;
}
