// The commands for keys and menus that move the view and the keyboard cursor.
#include "main/view/view_commands.h"

#include "main/server/input_wait.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/view/cad_view.h"
#include "main/view/grid.h"
#include "main/view/key_cursor.h"
#include "main/view/side_views.h"
#include "main/window/main_frame.h"

namespace {

double Typed() { return TypedNumber().value_or(0); }

void Repaint() { RepaintDrawing(GetCurrentCadWnd()); }
bool HasView() { return GetCurrentCadWnd() != nullptr; }

template <Space space>
void Show() {
  ShowSpace(GetCurrentCadWnd(), space);
}

template <Space space>
bool Shows() {
  return HasView() && GetCurrentCadWnd()->document.spaceMode == space;
}

// ---- arrows ----

bool jumps = false;  // the next arrow leads the keyboard cursor to the next element

template <Towards direction, Scroll scroll>
void Arrow() {
  if (std::exchange(jumps, false)) {
    KeyCursorJump(direction);
  } else if (IsKeyCursorMode()) {
    MoveKeyCursor(direction, Typed());
  } else {
    PanCadWndStep(GetCurrentCadWnd(), scroll);
  }
}

template <Towards direction>
void MoveByTyped() {
  MoveKeyCursor(direction, Typed());
}

template <Towards direction>
void MoveByPixel() {
  MoveKeyCursor(direction, GetCadWndUnitsPerPixel());
}

template <Scroll direction>
void Pan() {
  PanCadWndStep(GetCurrentCadWnd(), direction);
}

template <int mode>
void SnapKeyCursor() {
  DPOINT cursor{};
  if (GetCursorWorldPoint(cursor) == 0) return;
  if (const auto found = SnapPoint(cursor, mode)) SetKeyCursorPoint(found->point);
}

void CentreOnCursor() {
  DPOINT cursor{};
  if (GetCursorWorldPoint(cursor) != 0) CentreActiveView(cursor);
}

// By a button: the mouse is not in the drawing then.
void ToggleKeyCursorInMiddle() {
  const CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr) return;
  IsKeyCursorMode() ? LeaveKeyCursorMode() : SetKeyCursorPoint(ToWorld(view, view->rect().center()));
}

void ClickAtKeyCursor() {
  EnterKeyCursorMode();
  PostEvent(PEV_LDOWN);
}

// A command that asks for a layer among them goes a step back instead, and takes them away itself.
void ToggleTiles() {
  CCadwinView* const view = GetCurrentCadWnd();
  const bool isAsked = view->ShowsTiles() && IsAnyoneWaiting() && (EventState().acceptMask & PEV_LAYER_TILE) != 0;
  isAsked ? PostEvent(PEV_ESC) : view->ToggleTiles();
}

constexpr OwnCommand kViewCommands[] = {
    {1204, [] { ZoomActiveWndToSheet(); }, HasView},
    {1225, ToggleOverview, HasView, IsOverviewShown},
    {1230, ToggleTiles, HasView, [] { return HasView() && GetCurrentCadWnd()->ShowsTiles(); }},
    {1234, ToggleMagnifier, HasView, IsMagnifierShown},
    {1314, Repaint, HasView},
    {1315, Repaint, HasView},
    {1316, Repaint, HasView},
    {1317, Repaint, HasView},
    {1333, ShowPreviousView, HasView},
    {1334, ShowAllElements, HasView},
    {3000, ToggleKeyCursorMode, HasView, IsKeyCursorMode},
    {3001, Arrow<Towards::Up, Scroll::Up>},
    {3002, Arrow<Towards::Down, Scroll::Down>},
    {3003, Arrow<Towards::Left, Scroll::Left>},
    {3004, Arrow<Towards::Right, Scroll::Right>},
    {3005, MoveByTyped<Towards::Up>},
    {3006, MoveByTyped<Towards::Down>},
    {3007, MoveByTyped<Towards::Left>},
    {3008, MoveByTyped<Towards::Right>},
    {3009, MoveByPixel<Towards::Up>},
    {3010, MoveByPixel<Towards::Down>},
    {3011, MoveByPixel<Towards::Left>},
    {3012, MoveByPixel<Towards::Right>},
    {3013, [] { SetKeyCursorPoint({}); }},
    {3014, SnapKeyCursor<KO_SNAP_END>},
    {3015, SnapKeyCursor<KO_SNAP_CROSSING>},
    {3016, SnapKeyCursor<KO_SNAP_MIDDLE>},
    {3017, [] { TheMainFrame()->statusBar.ClearTypedInput(); }},
    {3020, ClickAtKeyCursor},
    {3037, [] { SetKeyCursorStep(Typed()); }},
    {3038, [] { ZoomActiveWndToSheet(); }, HasView},
    {3039, CentreOnCursor},
    {3040, [] { ZoomOutActiveView(true, std::trunc(Typed())); }, HasView},
    {3041, Repaint, HasView},
    {3043, [] { ZoomInActiveView(true, std::trunc(Typed())); }, HasView},
    {3047, ToggleOverview, HasView, IsOverviewShown},
    {3049, ToggleMagnifier, HasView, IsMagnifierShown},
    {3050, Pan<Scroll::Left>},
    {3051, Pan<Scroll::Right>},
    {3052, Pan<Scroll::Up>},
    {3053, Pan<Scroll::Down>},
    {3054, [] { jumps = true; }},
    {3406, ToggleKeyCursorInMiddle, HasView, IsKeyCursorMode},
    {4039, [] { RunNamed(0, "", "SPACE_PAPER", Show<kPaperSpace>); }, HasView, Shows<kPaperSpace>},
    {4040, [] { RunNamed(0, "", "SPACE_MODEL", Show<kModelSpace>); }, HasView, Shows<kModelSpace>},
};

}  // namespace

CommandTable ViewCommands() { return kViewCommands; }
