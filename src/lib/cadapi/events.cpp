// Waiting for the user, and the rubber band that the command draws meanwhile.
#include "lib/cadapi/transport.h"

namespace {

// KoGET_EVENT sets it before and after a wait, and the rubber blocks built here carry it, so it is
// 0 until the first wait.
platform::WindowId rubberView = 0;  // the view that the command waits in
// Kept between calls of KoGET_EVENT: one without PEV_CALLBACK leaves it alone, one with it
// replaces it, even by null.
KO_RUBBER_PROC rubberBand = nullptr;

constexpr std::uint16_t kRubberColour = 3;

PX_ELEMENT RubberElement(PX_TYPE type) {
  PX_ELEMENT element{};
  element.type = type;
  element.colour = kRubberColour;
  return element;
}

// The element comes by value, so converting it to the drawing's scale changes this copy and not
// the caller's.
std::intptr_t AppendRubber(PX_ELEMENT element, int word = 0) {
  KoCalcElmInputScaleInp2Db(&element);
  KO_RUB_BLOCK block{.view = rubberView, .word = word, .element = &element};
  return Send<std::intptr_t>(KOMSG_RUB_APPEND, 0, &block);
}

PX_ELEMENT RubberLine(DPOINT start, DPOINT end) {
  PX_ELEMENT element = RubberElement(PX_TYPE_LINE);
  element.line = {start, end};
  return element;
}

}  // namespace

// With PEV_CALLBACK, the codes PEV_VIEW_ACTIVE and PEV_RUBBER stay inside the loop, where each
// calls the rubber band, if there is one, with the event's point; another code ends the wait.
// Without it the first event is returned, whatever it is.
int KoGET_EVENT(KO_EVENT_BLOCK* event) {
  Send(KOMSG_DSP_ELMNUM);
  const bool feedback = (event->mask & PEV_CALLBACK) != 0;
  if (feedback) rubberBand = event->rubberBand;
  Send(KOMSG_EVENT_CLEAR);
  Send(KOMSG_EVENT_ADDMASK, 0, event->mask);
  Send(KOMSG_BREAK_UNDO);
  // Needed although the loop sets it too: without PEV_CALLBACK the function returns before it gets
  // that far.
  rubberView = ActiveView();
  for (;;) {
    const int code = Send(KOMSG_WAIT_EVENT, 0, event);
    if (!feedback) return code;
    rubberView = ActiveView();  // the cursor may have moved into another one
    if (code != PEV_VIEW_ACTIVE && code != PEV_RUBBER) return code;
    if (rubberBand != nullptr) rubberBand(event->point, 0);
  }
}

std::intptr_t KoRUB_LINE(DPOINT start, DPOINT end) { return AppendRubber(RubberLine(start, end)); }

// Differs from KoRUB_LINE only in the colour, of which the low 16 bits are kept.
std::intptr_t KoRUB_INFLINE(DPOINT start, DPOINT end, int colour) {
  PX_ELEMENT element = RubberLine(start, end);
  element.colour = static_cast<std::uint16_t>(colour);
  return AppendRubber(element);
}

// Four bytes in one number, lowest first: 0x02010503 gives line type 3, line width 5, start mark 1
// and end mark 2.
std::intptr_t KoRUB_LINEATTR(DPOINT start, DPOINT end, std::uint32_t attributes) {
  PX_ELEMENT element = RubberLine(start, end);
  element.lineType = static_cast<std::uint8_t>(attributes);
  element.lineWidth = static_cast<std::uint8_t>(attributes >> 8);
  element.startMark = static_cast<std::uint8_t>(attributes >> 16);
  element.endMark = static_cast<std::uint8_t>(attributes >> 24);
  return AppendRubber(element);
}

std::intptr_t KoRUB_LINEADD(int word, DPOINT start, DPOINT end) { return AppendRubber(RubberLine(start, end), word); }

std::intptr_t KoRUB_CIRC(DPOINT centre, double radius) {
  PX_ELEMENT element = RubberElement(PX_TYPE_CIRCLE);
  element.circle = {centre, radius};
  return AppendRubber(element);
}

std::intptr_t KoRUB_ARC(DPOINT centre, double radius, double startAngle, double endAngle) {
  PX_ELEMENT element = RubberElement(PX_TYPE_ARC);
  element.arc = {centre, radius, startAngle, endAngle};
  return AppendRubber(element);
}

std::intptr_t KoRUB_CHAR(DPOINT position, const char* text, int, double angle, double pitch, double height,
                         double widthRatio, int flags, int alignment) {
  PX_ELEMENT element = RubberElement(PX_TYPE_TEXT);
  SetText(element, position, text, angle, pitch, height, widthRatio, flags, alignment);
  return AppendRubber(element);
}

std::intptr_t KoRUB_ELEM(const PX_ELEMENT* element) { return KoRUB_ADDELEM(0, element); }

// Page and mark sizes are set on a copy, so the caller's element stays as it was.
std::intptr_t KoRUB_ADDELEM(int word, const PX_ELEMENT* element) {
  PX_ELEMENT copy = *element;
  copy.page = 0;
  SetMarkSizes(copy);
  return AppendRubber(copy, word);
}

// Goes to the view of the last wait, which need not be the active one by now.
int KoRUB_DSPALL(int word) {
  KO_RUB_BLOCK block{.view = rubberView, .word = word};
  return Send(KOMSG_RUB_DSPALL, 0, &block);
}

// The marked elements hang on the cursor, turned and scaled.
int KoMoveWakuRub(DPOINT source, DPOINT target, double angle, double scale, int mode, PX_MARK* mark) {
  // Only the points are converted; angle and scale go out as given.
  KoCalcPosInputScaleInp2Db(&source);
  KoCalcPosInputScaleInp2Db(&target);
  KO_DRAG_BLOCK block{rubberView, mark, source, target, angle, scale, mode};
  return Send(KOMSG_MOVE_WAKU_RUB, 0, &block);
}
