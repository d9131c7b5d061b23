// Pages, spaces, and the scale between what a command gives and what the drawing keeps.
#include "lib/cadapi/transport.h"

namespace {

// The operation goes in the first argument and the block by reference, so that a caller can read
// back what the message left in it.
template <class Result = int>
Result SendPage(KO_PAGE operation, KO_PAGE_BLOCK& block) {
  return Send<Result>(KOMSG_PAGE, operation, &block);
}

// Lets a block be written in braces at the call. Inside, block has a name and is an lvalue, so the
// call goes to the template above and not back to this overload.
int SendPage(KO_PAGE operation, KO_PAGE_BLOCK&& block) { return SendPage(operation, block); }

}  // namespace

// ---- the page tree ----

int KoGetCurrentPage() { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_CURRENT); }
int KoSetCurrentPage(int page) { return SendPage(KOMSG_PAGE_SET_CURRENT, {.page = page}); }
int KoUsePage(int page) { return Send(KOMSG_PAGE, KOMSG_PAGE_USE, page); }
int KoAddPage(int page, int parent) { return SendPage(KOMSG_PAGE_ADD, {.page = page, .parent = parent}); }
int KoGetPageLv(int page) { return SendPage(KOMSG_PAGE_GET_LEVEL, {.page = page}); }
int KoGetNextPageID(int page) { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_NEXT_ID, page); }
int KoGetUpPageID(int page) { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_UP_ID, page); }

int KoGetDownNextPage(int parent, int page) {
  return SendPage(KOMSG_PAGE_GET_DOWNNEXT, {.page = page, .parent = parent});
}

// ---- a page ----

int KoGET_DB_PAGELAY(int page, PX_LAYERINFO* layers) {
  return SendPage(KOMSG_PAGE_GET_LAY, {.page = page, .buffer = layers});
}

int KoSET_DB_PAGELAY(int page, const PX_LAYERINFO* layers) {
  return SendPage(KOMSG_PAGE_SET_LAY, {.page = page, .buffer = const_cast<PX_LAYERINFO*>(layers)});  // only read
}

int KoGET_DB_PAGEHEAD(int page, PX_DBHEAD* head) {
  return SendPage(KOMSG_PAGE_GET_HEAD, {.page = page, .buffer = head});
}

int KoSET_DB_PAGEHEAD(int page, const PX_DBHEAD* head) {
  return SendPage(KOMSG_PAGE_SET_HEAD, {.page = page, .buffer = const_cast<PX_DBHEAD*>(head)});
}

int KoSET_MARKPAGE(PX_MARK* mark, int page) { return SendPage(KOMSG_PAGE_SET_MARK, {.page = page, .mark = mark}); }
int KoGetPageSpace(int page) { return SendPage(KOMSG_PAGE_GET_PAGESPACE, {.page = page}); }
int KoChkExtrZumenPage(int page) { return SendPage(KOMSG_PAGE_CHK_EXTR, {.page = page}); }
int KoLAYER_CHK(PX_BITS<kLayers>* used) { return Send(KOMSG_LAYER_CHK, 0, used); }
// KoLAYER_CHK sends 0 for a check without a page, so pages are shifted by one: page 0 goes as 1
// and page 3 as 4.
int KoLAYER_PAGECHK(int page, PX_BITS<kLayers>* used) { return Send(KOMSG_LAYER_CHK, page + 1, used); }

// Scale and angle go as the caller's pointers, but the origin sits in the block by value and has
// to be copied back. It is also read, so it needs a value before the call.
int KoGetPageTrans(int page, DPOINT* origin, double* scale, double* angle) {
  KO_PAGE_BLOCK block{.page = page, .scale = scale, .angle = angle, .origin = *origin};
  const int answer = SendPage(KOMSG_PAGE_GET_TRANS, block);
  *origin = block.origin;
  return answer;
}

int KoSetPageTrans(int page, DPOINT origin, double* scale, double* angle) {
  return SendPage(KOMSG_PAGE_SET_TRANS, {.page = page, .scale = scale, .angle = angle, .origin = origin});
}

namespace {

using PageBits = PX_BITS<512> PX_PAGE_STATE::*;

// Gives 1 only if the state could be read and the bit of the page is set. The member pointer picks
// one of the state's sets, so display and detection share this code.
int HasBit(PageBits bits, int page) {
  PX_PAGE_STATE state{};
  return SendPage(KOMSG_PAGE_GET_BITS, {.buffer = &state}) != 0 && (state.*bits).Has(page);
}

// The message writes the whole state, so it is read first and only one bit changed; starting from
// an empty state would clear the other pages and the other set. Only the value 1 sets the bit: 0
// clears it, and so does 2. The answer is 1 in either case, also when the state could not be read.
int SetBit(PageBits bits, int page, int value) {
  PX_PAGE_STATE state{};
  if (SendPage(KOMSG_PAGE_GET_BITS, {.buffer = &state}) == 0) return 1;
  (state.*bits).Set(page, value == 1);
  SendPage(KOMSG_PAGE_SET_BITS, {.buffer = &state});
  return 1;
}

}  // namespace

int KoGetPageDspBit(int page) { return HasBit(&PX_PAGE_STATE::display, page); }
int KoGetPageDetBit(int page) { return HasBit(&PX_PAGE_STATE::detect, page); }
int KoSetPageDspBit(int page, int value) { return SetBit(&PX_PAGE_STATE::display, page, value); }
int KoSetPageDetBit(int page, int value) { return SetBit(&PX_PAGE_STATE::detect, page, value); }

// ---- what the window shows ----

int KoGetSpace() { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_SPACE); }
int KoDspPaper() { return Send(KOMSG_PAGE, KOMSG_PAGE_DSP_PAPER); }
int KoDspModel() { return Send(KOMSG_PAGE, KOMSG_PAGE_DSP_MODEL); }
int KoDspView(PX_NODE* viewport) { return SendPage(KOMSG_PAGE_DSP_VIEW, {.element = viewport}); }
int KoSetCurrentWnd(platform::WindowId view) { return Send(KOMSG_PAGE, KOMSG_PAGE_SET_CURRENT_WND, view); }
int KoSetTransFg(int on) { return Send(KOMSG_PAGE, KOMSG_PAGE_SET_TRANSFG, on); }

// The first viewport comes back in the block, whose element starts out null, and is passed on
// whatever the count is.
int KoCountViewPort(PX_NODE** first) {
  KO_PAGE_BLOCK block{};
  const int count = SendPage(KOMSG_PAGE_COUNT_VIEWPORT, block);
  *first = block.element;
  return count;
}

// The rectangle holds x and y only, so each point keeps the z it came with. The corners are also
// sent along, and come back unchanged where the message leaves the block alone.
int KoGetDspRect(int space, DPOINT* corner, DPOINT* oppositeCorner) {
  KO_PAGE_BLOCK block{.page = space, .rectangle = {corner->x, corner->y, oppositeCorner->x, oppositeCorner->y}};
  const int answer = SendPage(KOMSG_PAGE_GET_DSPRECT, block);
  *corner = {block.rectangle.left, block.rectangle.top, corner->z};
  *oppositeCorner = {block.rectangle.right, block.rectangle.bottom, oppositeCorner->z};
  return answer;
}

int KoSetDspRect(int space, const DPOINT* corner, const DPOINT* oppositeCorner) {
  return SendPage(KOMSG_PAGE_SET_DSPRECT,
                  {.page = space, .rectangle = {corner->x, corner->y, oppositeCorner->x, oppositeCorner->y}});
}

// ---- where new elements lie ----

int KoPageAuto() { return elementRules.automaticPage = true; }
// Assigning false yields false, which the negation turns into 1, so switching off answers the same
// as switching on. KoMAKE_FGRP reads both rules when it places a header.
int KoPageManual() { return !(elementRules.automaticPage = false); }
int KoSpaceAuto() { return elementRules.automaticSpace = true; }
int KoSpaceManual() { return !(elementRules.automaticSpace = false); }

// ---- the input scale ----

int KoInputScaleModeOn() { return Send(KOMSG_INPUT_SCALE, KO_SCALE_ON); }
int KoInputScaleModeOff() { return Send(KOMSG_INPUT_SCALE, KO_SCALE_OFF); }
int KoInputScaleModeChk() { return Send(KOMSG_INPUT_SCALE, KO_SCALE_IS_ON); }
int KoInputScaleModeSleep() { return Send(KOMSG_INPUT_SCALE, KO_SCALE_SUSPEND); }
int KoInputScaleModeWakeup() { return Send(KOMSG_INPUT_SCALE, KO_SCALE_RESUME); }

double KoGetInputScaleInp2Db() {
  // Stays 0 if the message fills nothing in, so a caller who divides by the factor must allow for
  // 0.
  double factor = 0;
  Send(KOMSG_INPUT_SCALE, KO_SCALE_INPUT_TO_DB, &factor);
  return factor;
}

double KoGetInputScaleDb2Inp() {
  double factor = 0;
  Send(KOMSG_INPUT_SCALE, KO_SCALE_DB_TO_INPUT, &factor);
  return factor;
}

// Converts in place; a second call on the same point would apply the scale again, which is why
// callers such as KoSET_COPYPARA_EX convert a copy.
int KoCalcPosInputScaleInp2Db(DPOINT* point) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_POINT_TO_DB, point); }
int KoCalcPosInputScaleDb2Inp(DPOINT* point) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_POINT_TO_INPUT, point); }
int KoCalcElmInputScaleInp2Db(PX_ELEMENT* element) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_DB, element); }
int KoCalcElmInputScaleDb2Inp(PX_ELEMENT* element) {
  return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_INPUT, element);
}

// The view is named by the caller, so the element no longer fits alone in the last argument and
// goes in a block with it.
int KoCalcElmInputScaleInp2DbByWnd(platform::WindowId view, PX_ELEMENT* element) {
  KO_SCALE_BLOCK block{view, element};
  return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_DB_OF, &block);
}

int KoCalcElmInputScaleDb2InpByWnd(platform::WindowId view, PX_ELEMENT* element) {
  KO_SCALE_BLOCK block{view, element};
  return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_INPUT_OF, &block);
}

int KoEnableDrawScale(int on) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_ENABLE, on); }
