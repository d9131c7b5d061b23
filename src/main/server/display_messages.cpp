// What commands show and ask: prompts, elements, highlights and rubber bands.
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "platform/ui/message_box.h"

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

platform::Answer Question(std::intptr_t lParam, platform::Buttons buttons) {
  return platform::Ask(GetMainFrameWnd(),
                       TextAt(reinterpret_cast<std::intptr_t>(BlockAt<KO_QUESTION_BLOCK>(lParam).text)),
                       GetCadSystem().config.TT, platform::Icon::Question, buttons);
}

std::intptr_t AskYesNo(std::intptr_t, std::intptr_t lParam) {
  return Question(lParam, platform::Buttons::YesNo) == platform::Answer::Yes;
}

std::intptr_t AskYesNoCancel(std::intptr_t, std::intptr_t lParam) {
  const platform::Answer answer = Question(lParam, platform::Buttons::YesNoCancel);
  if (answer == platform::Answer::Cancel) return 2;
  return answer == platform::Answer::Yes;
}

// ---- elements ----

int PaintElement(const KO_ELEMENT_REQUEST& request, int colour) {
  const PDBINFO* const info = CadWndInfo(CadWndOfId(request.view));
  if (info == nullptr || request.element == nullptr) return 0;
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
  if (CCadwinView* const view = GetCurrentCadWnd()) RepaintDrawing(view);
  return 1;
}

// ---- highlights ----

// An element's highlight is part of how the drawing is painted, so the kept pictures hold it.
int Highlight(PX_NODE* element, bool on) {
  PX_DB* const db = GetCurrentCadDb();
  if (element == nullptr || db == nullptr) return 0;
  PXioSetDisplayState(element, on, 0);
  if (on) db->highlighted = 1;
  ForEachWindowOn(db, [&](CCadwinView* view) { PaintElementInView(view, element, -1); });
  return 1;
}

std::intptr_t HighlightElement(std::intptr_t, std::intptr_t lParam) {
  return Highlight(reinterpret_cast<PX_NODE*>(lParam), true);
}

std::intptr_t UnhighlightElement(std::intptr_t, std::intptr_t lParam) {
  return Highlight(reinterpret_cast<PX_NODE*>(lParam), false);
}

std::intptr_t ClearHighlights(std::intptr_t, std::intptr_t lParam) {
  const PDBINFO* const info =
      CadWndInfo(lParam == 0 ? GetCurrentCadWnd() : CadWndOfId(static_cast<platform::WindowId>(lParam)));
  if (info == nullptr || info->Db() == nullptr) return 0;
  ClearAllHighlights(info->Db());
  return 1;
}

// ---- rubber bands ----

std::intptr_t AppendRubber(std::intptr_t, std::intptr_t lParam) {
  AppendRubberElement(*BlockAt<KO_RUB_BLOCK>(lParam).element);
  return 1;
}

std::intptr_t ShowRubberBand(std::intptr_t, std::intptr_t lParam) {
  return UpdateTempDraw(CadWndOfId(BlockAt<KO_RUB_BLOCK>(lParam).view), 0);
}

// ---- windows ----

std::intptr_t GetActiveView(std::intptr_t wParam, std::intptr_t) {
  if (wParam == 0) return IdOf(GetCurrentCadWnd());
  CCadwinView* const view = CadWndOfId(static_cast<platform::WindowId>(wParam));
  if (view == nullptr) return 0;
  SwitchToCadWnd(view);
  return wParam;
}

std::intptr_t GetZoom(std::intptr_t, std::intptr_t lParam) {
  PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr) return 0;
  BlockAt<double>(lParam) = info->View().scale;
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
    {KOMSG_LOG, Log},
    {KOMSG_YN, AskYesNo},
    {KOMSG_YNC, AskYesNoCancel},
    {KOMSG_DSP_ONE, ShowElement},
    {KOMSG_DSP_ONECOL, ShowElementInColour},
    {KOMSG_DSP_ALL, ShowAll},
    {KOMSG_DSP_HILIGHT_ON, HighlightElement},
    {KOMSG_DSP_HILIGHT_OFF, UnhighlightElement},
    {KOMSG_DSP_HILIGHT_CLEAR, ClearHighlights},
    {KOMSG_RUB_APPEND, AppendRubber},
    {KOMSG_RUB_DSPALL, ShowRubberBand},
    {KOMSG_GET_ACTIVE_VIEW, GetActiveView},
    {KOMSG_GET_ZOOM, GetZoom},
    {KOMSG_SET_VIEW_FOCUS, FocusView},
    {KOMSG_QUERY_PANEL_MODE, TakesPartsInPixels},
};

}  // namespace

HandlerTable DisplayHandlers() { return kHandlers; }

platform::WindowId IdOf(const CCadwinView* view) { return view == nullptr ? 0 : view->Id(); }

int SpaceOf(const CCadwinView* view) {
  const PDBINFO* const info = CadWndInfo(view);
  return info != nullptr && info->spaceMode == 1 ? 1 : 0;
}

void SetViewFocus() {
  if (CCadwinView* const view = GetCurrentCadWnd(); view != nullptr && !IsPartBeingEdited()) view->setFocus();
}

void ClearAllHighlights(PX_DB* db) {
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, db); node != nullptr;
       node = PXioReadElement(node, 1, &element, db)) {
    PXioSetDisplayState(node, 0, 0);
  }
  db->highlighted = 0;
  ForEachWindowOn(db, RepaintDrawing);
}
