// Taking steps back and doing them again.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

int RecordedSteps() { return GetCadSystem().setup.iUndoCount; }  // 0 none, below 0 all

int Step(int (*isPossible)(const PX_DB*), int (*step)(PX_DB*), std::uint32_t event) {
  if (!Session().undoKey) return 1;
  EraseRubberBand();
  PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr) return 0;
  if (isPossible(db) == 0) {
    Beep();
    return 1;
  }
  DRECT changed;
  const bool isKnown = PXioGetStepArea(db, event == PEV_REDO, &changed) != 0;
  step(db);
  MarkDocumentModified();  // the file on the disk no longer shows the same
  ForEachWindowOn(db, [&](CCadwinView* view) { isKnown ? RepaintArea(view, changed) : RepaintDrawing(view); });
  ShowElementCount(PXioGetElmNum(db));
  PostEvent(event);
  return 1;
}

// ---- messages ----

std::intptr_t Undo(std::intptr_t, std::intptr_t) { return UndoLastStep(); }
std::intptr_t Redo(std::intptr_t, std::intptr_t) { return RedoNextStep(); }
std::intptr_t BreakUndo(std::intptr_t, std::intptr_t) { return BreakUndoStep(); }

std::intptr_t ClearUndo(std::intptr_t, std::intptr_t lParam) {
  PX_DB* const db = lParam == 0 ? GetCurrentCadDb() : reinterpret_cast<PX_DB*>(lParam);
  return db == nullptr ? 1 : PXioClearUndoElement(db);
}

std::intptr_t SetUndoKey(std::intptr_t wParam, std::intptr_t lParam) {
  if (wParam != 1) return 0;
  Session().undoKey = lParam != 0;
  return 1;
}

std::intptr_t SleepUndo(std::intptr_t, std::intptr_t lParam) {
  Session().joinsUndoSteps = lParam != 0;
  return 1;
}

// Long work records nothing; what was recorded before would no longer fit.
std::intptr_t StopUndo(std::intptr_t, std::intptr_t) {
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

void RecordUndo(PX_DB* db, bool on) { PXioUndoFgSet(db, on && RecordedSteps() != 0); }

int UndoLastStep() { return Step(PXioIsUndo, PXioUndoStep, PEV_UNDO); }

int RedoNextStep() { return Step(PXioIsRedo, PXioRedoStep, PEV_REDO); }

int BreakUndoStep() {
  PX_DB* const db = GetCurrentCadDb();
  if (db == nullptr || PXioIsChanging(db) != 0 || !Session().recordsUndo || Session().joinsUndoSteps) return 1;
  PXioMakUndoPass(db);
  const int steps = RecordedSteps();
  if (steps > 0) PXioCheckUndo(steps, db);
  if (steps == 0) PXioClearUndoElement(db);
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
