// What the user sees and is asked.
#include "lib/cadapi/transport.h"

int KoDSP_MSG(const char* text) { return Send(KOMSG_DSP_MSG, 0, text); }

int KoDSP_ONE(PX_NODE* element, int word) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .word = word};
  return Send(KOMSG_DSP_ONE, 0, &request);
}

int KoDSP_ONECOL(PX_NODE* element, int colour) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .word = colour};
  return Send(KOMSG_DSP_ONECOL, 0, &request);
}

int KoDSP_ALL() { return Send(KOMSG_DSP_ALL); }
int KoDSP_HILIGHT_ON(PX_NODE* element) { return Send(KOMSG_DSP_HILIGHT_ON, 0, element); }
int KoDSP_HILIGHT_OFF(PX_NODE* element) { return Send(KOMSG_DSP_HILIGHT_OFF, 0, element); }
int KoDSP_HILIGHT_CLEAR() { return Send(KOMSG_DSP_HILIGHT_CLEAR); }

int KoDSP_MARKCOL(PX_MARK* mark, int colour) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .mark = mark, .word = colour};
  return Send(KOMSG_DSP_MARKCOL, 0, &request);
}

int KoDSP_RECT(DPOINT corner, DPOINT oppositeCorner) {
  KO_RECT_BLOCK block{corner, oppositeCorner};
  KoCalcPosInputScaleInp2Db(&block.corner);
  KoCalcPosInputScaleInp2Db(&block.oppositeCorner);
  return Send(KOMSG_DSP_RECT, 0, &block);
}

int KoTransRectByDRect(int word, DRECT* rectangle) {
  ConvertCorners(*rectangle, KoCalcPosInputScaleInp2Db);
  KO_TRANS_RECT_BLOCK block{ActiveView(), word, rectangle};
  return Send(KOMSG_TRANS_RECT, 0, &block);
}

int KoDispLayout(int on) {
  if (on != 0 && on != 1) return 0;
  return Send(on == 1 ? KOMSG_LAYOUT_ON : KOMSG_LAYOUT_OFF);
}

// ---- colours ----

int KoGetSysColor(std::uint32_t* colours) { return Send(KOMSG_GET_SYSCOLOR, 0, colours); }
int KoGetDrawColor(std::uint32_t* colours) { return Send(KOMSG_GET_SYSCOLOR, 100, colours); }
std::uint32_t KoGetAtSysColor(int colour) { return Send<std::uint32_t>(KOMSG_GET_AT_SYSCOLOR, 0, colour); }

// ---- highlights ----

int KoDSP_HILIGHT_MON(PX_MARK* mark) {
  Send(KOMSG_HILIGHT_MARKFLAG, 1, mark);
  return Send(KOMSG_DSP_HILIGHT_MON, 0, mark);
}

int KoDSP_HILIGHT_MOFF(PX_MARK* mark) {
  Send(KOMSG_HILIGHT_MARKFLAG, 0, mark);
  return Send(KOMSG_DSP_HILIGHT_MOFF, 0, mark);
}

int KoGET_HILIGHT_COLOR() {
  const int code = Send(KOMSG_HILIGHT_COL, 1);
  if (code == KO_HIGHLIGHT_OWN) return -1;
  return code > KO_HIGHLIGHT_BLINKS ? code - KO_HIGHLIGHT_BLINKS : code;
}

int KoSET_HILIGHT_COL(int colour, int blink) {
  if (colour == -2) colour = KoGET_HILIGHT_COLOR();
  const int code = colour == -1 ? KO_HIGHLIGHT_OWN : colour == 0 || blink == 0 ? colour : colour + KO_HIGHLIGHT_BLINKS;
  return Send(KOMSG_HILIGHT_COL, 0, code);
}

int KoSET_HILIGHT_BLINK(int blink) { return KoSET_HILIGHT_COL(-2, blink); }

// ---- the drawing on a canvas of the caller ----

namespace {

int Draw(KOMSG message, std::intptr_t what, KO_CANVAS_BLOCK block, DRECT visible) {
  ConvertCorners(visible, KoCalcPosInputScaleInp2Db);
  block.view = ActiveView();
  block.visible = &visible;
  return Send(message, what, &block);
}

}  // namespace

int KoEXTRDSP_HDC(platform::Canvas* canvas, PX_DB* drawing, DRECT visible, int left, int top, int right, int bottom) {
  return Draw(KOMSG_EXTRDSP_HDC, 0, {.canvas = canvas, .drawing = drawing, .place = {left, top, right, bottom}},
              visible);
}

int KoEXTRDSPONE_HDC(platform::Canvas* canvas, PX_DB* drawing, PX_NODE* element, DRECT visible, int left, int top,
                     int right, int bottom) {
  return Draw(KOMSG_EXTRDSPONE_HDC, 0,
              {.canvas = canvas, .drawing = drawing, .element = element, .place = {left, top, right, bottom}}, visible);
}

int KoEXTRDSPRST_HDC(platform::Canvas* canvas, PX_DB* drawing, DRECT visible, int left, int top, int right,
                     int bottom) {
  return Draw(KOMSG_EXTRDSPONE_HDC, 1, {.canvas = canvas, .drawing = drawing, .place = {left, top, right, bottom}},
              visible);
}

// ---- questions ----

int KoYN(const char* text, int, int word) {
  KO_QUESTION_BLOCK question{text, word};
  return Send(KOMSG_YN, 0, &question);
}

int KoYNC(const char* text, int, int word) {
  KO_QUESTION_BLOCK question{text, word};
  return Send(KOMSG_YNC, 0, &question);
}
