// What commands show and ask: prompts, elements and rubber bands.
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/server/pages.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"

namespace {

const char* TextAt(std::intptr_t lParam) { return lParam == 0 ? "" : reinterpret_cast<const char*>(lParam); }

// ---- texts ----

std::intptr_t ShowPromptText(std::intptr_t, std::intptr_t lParam) {
  ShowPrompt(TextAt(lParam));
  return 1;
}

std::intptr_t ShowCount(std::intptr_t, std::intptr_t) {
  ShowElementCount(GetCadWndElementCount());
  return 1;
}

std::intptr_t Log(std::intptr_t wParam, std::intptr_t lParam) {
  return WriteSystemLogText(static_cast<int>(wParam), TextAt(lParam));
}

platform::Answer Question(std::intptr_t lParam, bool mayCancel) {
  static std::optional<QPoint> place;  // where the last one was refused
  const KO_QUESTION_BLOCK& question = BlockAt<KO_QUESTION_BLOCK>(lParam);
  if (question.word != 1) place.reset();
  return AskAtCursor(TextAt(reinterpret_cast<std::intptr_t>(question.text)), mayCancel, place);
}

std::intptr_t AskYesNo(std::intptr_t, std::intptr_t lParam) { return Question(lParam, false) == platform::Answer::Yes; }

std::intptr_t AskYesNoCancel(std::intptr_t, std::intptr_t lParam) {
  const platform::Answer answer = Question(lParam, true);
  if (answer == platform::Answer::Cancel) return 2;
  return answer == platform::Answer::Yes;
}

std::intptr_t GetText(std::intptr_t, std::intptr_t lParam) {
  return reinterpret_cast<std::intptr_t>(GetMessageText(static_cast<int>(lParam)));
}

// ---- elements ----

int PaintElement(const KO_ELEMENT_REQUEST& request, int colour) {
  const PDBINFO* const info = CadWndInfo(CadWndOfId(request.view));
  if (info == nullptr || request.element == nullptr) return 0;
  if (IsPaintedLater(info->Db())) return 1;
  ForEachWindowOn(info->Db(), [&](CCadwinView* view) { PaintElementInView(view, request.element, colour); });
  return 1;
}

std::intptr_t ShowElement(std::intptr_t, std::intptr_t lParam) {
  return PaintElement(BlockAt<KO_ELEMENT_REQUEST>(lParam), -1);
}

std::intptr_t ShowElementInColour(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<KO_ELEMENT_REQUEST>(lParam);
  return PaintElement(request, request.word);
}

std::intptr_t ShowAll(std::intptr_t, std::intptr_t) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view != nullptr && !IsPaintedLater(GetCurrentCadDb(), true)) RepaintDrawing(view);
  return 1;
}

// ---- what hovers ----

std::intptr_t AppendRubber(std::intptr_t, std::intptr_t lParam) {
  AppendRubberElement(*BlockAt<KO_RUB_BLOCK>(lParam).element);
  return 1;
}

std::intptr_t ShowRubberBand(std::intptr_t, std::intptr_t lParam) {
  return UpdateTempDraw(CadWndOfId(BlockAt<KO_RUB_BLOCK>(lParam).view), 0);
}

std::intptr_t MoveMarked(std::intptr_t, std::intptr_t lParam) {
  ShowDragged(BlockAt<const KO_DRAG_BLOCK>(lParam));
  return 1;
}

std::intptr_t GetTemporaryElements(std::intptr_t, std::intptr_t) {
  return reinterpret_cast<std::intptr_t>(TemporaryElements());
}

// ---- windows ----

std::intptr_t GetActiveView(std::intptr_t wParam, std::intptr_t) {
  if (wParam == 0) return IdOf(GetCurrentCadWnd());
  CCadwinView* const view = CadWndOfId(static_cast<platform::WindowId>(wParam));
  if (view == nullptr) return 0;
  SwitchToCadWnd(view);
  return wParam;
}

std::intptr_t GetReach(std::intptr_t, std::intptr_t lParam) {
  if (GetCurrentCadWnd() == nullptr) return 0;
  BlockAt<double>(lParam) = PickReach();
  return 1;
}

std::intptr_t ShowRectangle(std::intptr_t, std::intptr_t lParam) {
  const auto& [corner, opposite] = BlockAt<const KO_RECT_BLOCK>(lParam);
  return ZoomActiveViewToRect({corner.x, corner.y, opposite.x, opposite.y});
}

std::intptr_t RefreshView(std::intptr_t, std::intptr_t) {
  ZoomActiveWndToSheet();
  return 1;
}

std::intptr_t FocusView(std::intptr_t, std::intptr_t) {
  SetViewFocus();
  return 1;
}

std::intptr_t TakesPartsInPixels(std::intptr_t, std::intptr_t) { return 0; }  // in grid units

constexpr Handler kHandlers[] = {
    {KOMSG_DSP_MSG, ShowPromptText},
    {KOMSG_DSP_ELMNUM, ShowCount},
    {KOMSG_GET_MSG, GetText},
    {KOMSG_LOG, Log},
    {KOMSG_YN, AskYesNo},
    {KOMSG_YNC, AskYesNoCancel},
    {KOMSG_DSP_ONE, ShowElement},
    {KOMSG_DSP_ONECOL, ShowElementInColour},
    {KOMSG_DSP_ALL, ShowAll},
    {KOMSG_RUB_APPEND, AppendRubber},
    {KOMSG_RUB_DSPALL, ShowRubberBand},
    {KOMSG_MOVE_WAKU_RUB, MoveMarked},
    {KOMSG_TEMP_DB, WorkTemporaryElements},
    {KOMSG_GET_TEMP_MARK, GetTemporaryElements},
    {KOMSG_GET_ACTIVE_VIEW, GetActiveView},
    {KOMSG_GET_REACH, GetReach},
    {KOMSG_DSP_RECT, ShowRectangle},
    {KOMSG_DSP_REFRESH_VIEW, RefreshView},
    {KOMSG_SET_VIEW_FOCUS, FocusView},
    {KOMSG_QUERY_PANEL_MODE, TakesPartsInPixels},
};

}  // namespace

HandlerTable DisplayHandlers() { return kHandlers; }

platform::WindowId IdOf(const CCadwinView* view) { return view == nullptr ? 0 : view->Id(); }

PX_DB* DrawingIn(platform::WindowId window) {
  const PDBINFO* const info = CadWndInfo(CadWndOfId(window));
  if (info == nullptr || info->Db() == nullptr) return nullptr;
  SyncDbViewTransFlag(*info);
  return info->Db();
}

void ShowChanged(PX_DB* db) {
  if (CCadwinView* const view = FindCadWndByDb(db)) MarkDocumentModified(view);
  if (IsPaintedLater(db, true)) return;
  ForEachWindowOn(db, RepaintDrawing);
}

void ShowEdited(PX_DB* db) {
  if (IsPaintedLater(db)) return;
  std::vector<DRECT> areas;
  if (PXioTakeChangedAreas(db, &areas) == 0) return ShowChanged(db);
  if (CCadwinView* const view = FindCadWndByDb(db)) MarkDocumentModified(view);
  ForEachWindowOn(db, [&](CCadwinView* view) { RepaintAreas(view, areas); });
}

int SpaceOf(const CCadwinView* view) {
  const PDBINFO* const info = CadWndInfo(view);
  return info != nullptr && info->spaceMode == 1 ? 1 : 0;
}

void SetViewFocus() {
  if (CCadwinView* const view = GetCurrentCadWnd(); view != nullptr && !IsPartBeingEdited()) view->setFocus();
}
