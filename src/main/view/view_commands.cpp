// The commands for keys and menus that move the view, the keyboard cursor and the current attributes.
#include "main/view/view_commands.h"

#include "main/server/server.h"
#include "main/view/cad_view.h"
#include "main/view/grid.h"
#include "main/view/key_cursor.h"
#include "main/window/main_frame.h"

namespace {

// What the user has typed before the key; 0 without it.
double TypedNumber() { return std::atof(TheMainFrame()->statusBar.TypedInput().c_str()); }
bool HasTyped() { return !TheMainFrame()->statusBar.TypedInput().empty(); }

void Repaint() { RepaintDrawing(GetCurrentCadWnd()); }
bool HasView() { return GetCurrentCadWnd() != nullptr; }

// ---- arrows ----

bool jumps = false;  // the next arrow leads the keyboard cursor to the next element

template <Towards direction, Scroll scroll>
void Arrow() {
  if (std::exchange(jumps, false)) {
    KeyCursorJump(direction);
  } else if (IsKeyCursorMode()) {
    MoveKeyCursor(direction, TypedNumber());
  } else {
    PanCadWndStep(GetCurrentCadWnd(), scroll);
  }
}

template <Towards direction>
void MoveByTyped() {
  MoveKeyCursor(direction, TypedNumber());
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

void ClickAtKeyCursor() {
  EnterKeyCursorMode();
  PostEvent(PEV_LDOWN);
}

// ---- current attributes ----

template <class Change>
void ChangeAttributes(Change change) {
  PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr) return;
  change(info->attributes);
  PostEvent(PEV_INFO);  // the running command reads them again
}

struct Attribute {
  std::int32_t KO_SYS_ATR::*member;
  int first, last;  // behind which it begins anew
};
constexpr Attribute kColour{&KO_SYS_ATR::colour, 1, 256};
constexpr Attribute kLineType{&KO_SYS_ATR::lineType, 0, 31};
constexpr Attribute kLineWidth{&KO_SYS_ATR::lineWidth, 0, 15};

void Set(KO_SYS_ATR& attributes, const Attribute& attribute, int value) {
  attributes.*attribute.member = value > attribute.last    ? attribute.first
                                 : value < attribute.first ? attribute.last
                                                           : value;
}

template <const Attribute& attribute, int by>
void Step() {
  ChangeAttributes([](KO_SYS_ATR& now) { Set(now, attribute, now.*attribute.member + by); });
}

template <const Attribute& attribute>
void Type() {
  if (HasTyped()) ChangeAttributes([](KO_SYS_ATR& now) { Set(now, attribute, static_cast<int>(TypedNumber())); });
}

void TypeTextHeight() {
  if (TypedNumber() > 0) ChangeAttributes([](KO_SYS_ATR& now) { now.text.height = TypedNumber(); });
}

void TypeTextPitch() {
  ChangeAttributes([](KO_SYS_ATR& now) { now.text.pitch = TypedNumber(); });
}

void TypeTextWidth() {
  constexpr double kWidest = 10;
  const double ratio = TypedNumber();
  if (ratio > 0 && ratio <= kWidest) ChangeAttributes([=](KO_SYS_ATR& now) { now.text.widthRatio = ratio; });
}

void TypeLayer() {
  constexpr double kLast = 255;
  const double layer = TypedNumber();
  if (!HasTyped() || layer < 0 || layer > kLast) return;
  ChangeAttributes([=](KO_SYS_ATR& now) { now.layer = static_cast<std::uint16_t>(layer); });
}

constexpr OwnCommand kViewCommands[] = {
    {1204, Repaint, HasView},
    {1230,
     [] {
       if (HasView()) GetCurrentCadWnd()->ToggleTiles();
     },
     HasView},
    {1314, Repaint, HasView},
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
    {3023, Step<kColour, 1>},
    {3024, Step<kLineType, 1>},
    {3025, Step<kLineWidth, 1>},
    {3027, Step<kColour, -1>},
    {3028, Step<kLineType, -1>},
    {3029, Step<kLineWidth, -1>},
    {3031, Type<kColour>},
    {3032, Type<kLineType>},
    {3033, Type<kLineWidth>},
    {3036, TypeTextHeight},
    {3037, [] { SetKeyCursorStep(TypedNumber()); }},
    {3038, [] { ZoomActiveWndToSheet(); }, HasView},
    {3039, CentreOnCursor},
    {3040, [] { ZoomOutActiveView(true, std::trunc(TypedNumber())); }, HasView},
    {3041, Repaint, HasView},
    {3043, [] { ZoomInActiveView(true, std::trunc(TypedNumber())); }, HasView},
    {3044, TypeTextPitch},
    {3045, TypeTextWidth},
    {3046, TypeLayer},
    {3050, Pan<Scroll::Left>},
    {3051, Pan<Scroll::Right>},
    {3052, Pan<Scroll::Up>},
    {3053, Pan<Scroll::Down>},
    {3054, [] { jumps = true; }},
    {3406, ToggleKeyCursorMode, HasView, IsKeyCursorMode},
};

}  // namespace

CommandTable ViewCommands() { return kViewCommands; }
