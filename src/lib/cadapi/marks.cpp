// Marks, the searches that fill them, and what is done with all their elements at once.
#include "lib/cadapi/transport.h"

// ---- marks ----

PX_MARK* KoMARK_MAKE() { return VtExtrMakeMark(Send<PX_DB*>(KOMSG_GET_ACTIVE_DB)); }
PX_MARK* VtExtrMakeMark(PX_DB* db) { return Send<PX_MARK*>(KOMSG_MARK_MAKE, 0, db); }
int KoMARK_FREE(PX_MARK* mark) { return Send(KOMSG_MARK_FREE, 0, mark); }
int KoCOUNT_MARKINDEX(PX_MARK* mark) { return Send(KOMSG_MARK_GETNUM, 0, mark); }
PX_MARK* KoGET_SYSTEMMARK() { return Send<PX_MARK*>(KOMSG_GET_SYSTEMMARK); }

namespace {

// Mark and element travel together in one block, because a message has a single pointer argument
// for its data.
template <class Result>
Result SendMark(KOMSG message, PX_MARK* mark, PX_NODE* element) {
  KO_MARK_BLOCK block{mark, element};
  return Send<Result>(message, 0, &block);
}

}  // namespace

int KoMARK_CHECK(PX_MARK* mark, PX_NODE* element) { return SendMark<int>(KOMSG_MARK_CHECK, mark, element); }
int KoSET_MARKINDEX(PX_MARK* mark, PX_NODE* element) { return SendMark<int>(KOMSG_MARK_SET, mark, element); }
int KoDEL_MARKINDEX(PX_MARK* mark, PX_NODE* element) { return SendMark<int>(KOMSG_MARK_DEL, mark, element); }

PX_NODE* KoGET_MARKINDEX(PX_MARK* mark, PX_NODE* element) {
  return SendMark<PX_NODE*>(KOMSG_MARK_GETNEXT, mark, element);
}

// The element is the one found last; null asks for the first, as KoMAKE_FGRP does.
PX_NODE* KoGET_MARKEXTR(PX_MARK* mark, PX_NODE* element) {
  return SendMark<PX_NODE*>(KOMSG_MARK_GETEXTNEXT, mark, element);
}

// ---- searching ----

PX_MARK* KoSERCH_EW(const DRECT* rectangle) {
  // Without a rectangle the message carries no frame, so there is nothing to convert.
  if (rectangle == nullptr) return Send<PX_MARK*>(KOMSG_SERCH_WAKU);
  // A copy, because the conversion changes the corners in place and the caller's rectangle is
  // const.
  DRECT frame = *rectangle;
  ConvertCorners(frame, KoCalcPosInputScaleInp2Db);
  return Send<PX_MARK*>(KOMSG_SERCH_WAKU, 0, &frame);
}

PX_MARK* KoSERCH_TAGSTR(const char* key, const char* value) {
  // The casts only fit the block's fields, which are not const.
  KO_LINK_BLOCK block{.view = ActiveView(), .key = const_cast<char*>(key), .value = const_cast<char*>(value)};
  return Send<PX_MARK*>(KOMSG_SERCH_TAGSTR, 0, &block);
}

PX_NODE* KoSERCH_TAGELM(PX_NODE* element, int) { return Send<PX_NODE*>(KOMSG_SERCH_TAGELM, 0, element); }
// The same message as for a single element; the first argument, 1 instead of 0, says that a header
// is meant.
PX_NODE* KoSERCH_TAGFGRP(PX_NODE* header, int) { return Send<PX_NODE*>(KOMSG_SERCH_TAGELM, 1, header); }

// ---- copying, moving and deleting what is marked ----

int KoSET_COPYPARA(double scale, double angle, DPOINT source, DPOINT target) {
  // The points go on unconverted: KoSET_COPYPARA_EX converts them, and doing it here too would
  // apply the input scale twice.
  return KoSET_COPYPARA_EX(scale, scale, angle, source, target);
}

int KoSET_COPYPARA_EX(double scale, double scaleY, double angle, DPOINT source, DPOINT target) {
  KoCalcPosInputScaleInp2Db(&source);
  KoCalcPosInputScaleInp2Db(&target);
  KO_COPY_BLOCK block{scale, scaleY, angle, source, target};
  return Send(KOMSG_SET_COPYPARA, 0, &block);
}

// Carries the mark alone; the scale, the angle and the two points are sent separately with
// KoSET_COPYPARA.
PX_MARK* KoCOPY_ELMS(PX_MARK* mark) { return Send<PX_MARK*>(KOMSG_COPY_ELMS, 0, mark); }
PX_MARK* KoMOVE_ELMS(PX_MARK* mark) { return Send<PX_MARK*>(KOMSG_MOVE_ELMS, 0, mark); }
// Only the layer is chosen here; page and space are passed as -1.
PX_MARK* KoLAYCOPY_ELMS(PX_MARK* mark, int layer) { return KoPAGECOPY_ELMS(mark, layer, -1, -1); }
PX_MARK* KoLAYMOVE_ELMS(PX_MARK* mark, int layer) { return KoPAGEMOVE_ELMS(mark, layer, -1, -1); }

PX_MARK* KoPAGECOPY_ELMS(PX_MARK* mark, int layer, int page, int paperSpace) {
  KO_LAYPAGE_BLOCK block{mark, layer, page, paperSpace};
  return Send<PX_MARK*>(KOMSG_LAYPAGE_COPY_ELMS, 0, &block);
}

PX_MARK* KoPAGEMOVE_ELMS(PX_MARK* mark, int layer, int page, int paperSpace) {
  KO_LAYPAGE_BLOCK block{mark, layer, page, paperSpace};
  return Send<PX_MARK*>(KOMSG_LAYPAGE_MOVE_ELMS, 0, &block);
}

PX_MARK* KoTRANS_ELMS(PX_MARK* mark, PX_DB* db) {
  // The db travels as a number in the first argument, since the mark already takes the pointer.
  return Send<PX_MARK*>(KOMSG_TRANS_ELMS, reinterpret_cast<std::intptr_t>(db), mark);
}

int KoDEL_ELMS(PX_MARK* mark) { return Send(KOMSG_DEL_ELMS, 0, mark); }
