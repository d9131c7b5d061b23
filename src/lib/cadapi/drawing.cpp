// The active drawing: attributes, layers, tolerances, undo and lock.
#include "lib/cadapi/transport.h"

int KoGET_SYS_ATR(KO_SYS_ATR* attributes) { return Send(KOMSG_GET_SYS_ATR, 0, attributes); }
int KoSET_SYS_ATR(const KO_SYS_ATR* attributes) { return Send(KOMSG_SET_SYS_ATR, 1, attributes); }

// ---- the information block and the layers ----

namespace {

void ScaleHead(PX_DBHEAD& head, double factor) {  // of the input scale; 0 without a main window
  if (factor == 0) return;
  head.drawingWidth /= factor;
  head.drawingHeight /= factor;
  head.scale /= factor;
}

}  // namespace

namespace {

// Of the viewport through which the user sees the model: what is measured on paper comes out as large as elsewhere.
double SeenScale() {
  constexpr int kViewport = 2;
  DPOINT origin{};
  double scale = 1;
  double angle = 0;
  return KoGetSpace() == kViewport && KoGetPageTrans(0, &origin, &scale, &angle) != 0 && scale > 0 ? scale : 1;
}

}  // namespace

int KoGET_DB_HEAD(PX_DBHEAD* head) {
  const int answer = Send(KOMSG_GET_DB_HEAD, 0, head);
  if (answer == 0) return answer;
  ScaleHead(*head, KoGetInputScaleDb2Inp());
  head->scale *= SeenScale();
  return answer;
}

int KoSET_DB_HEAD(const PX_DBHEAD* head) {
  PX_DBHEAD copy = *head;  // converted back, so that a head that was read can be written again
  ScaleHead(copy, KoGetInputScaleInp2Db());
  copy.scale /= SeenScale();
  return Send(KOMSG_SET_DB_HEAD, 0, &copy);
}

int KoGET_DB_LAY(PX_LAYERINFO* layers) { return Send(KOMSG_GET_DB_LAY, 0, layers); }
int KoSET_DB_LAY(const PX_LAYERINFO* layers) { return Send(KOMSG_SET_DB_LAY, 0, layers); }

int KoGetLayName(int layer, char* name, char* shortText) {
  KO_LAYNAME_BLOCK block{layer, name, shortText};
  return Send(KOMSG_GET_LAYNAME, 0, &block);
}

int KoSetLayName(int layer, const char* name, const char* shortText) {
  KO_LAYNAME_BLOCK block{layer, const_cast<char*>(name), const_cast<char*>(shortText)};  // only read
  return Send(KOMSG_SET_LAYNAME, 0, &block);
}

const char* KoLayNamePtr(int layer) {
  KO_LAYNAME_BLOCK block{.layer = layer};
  return Send<const char*>(KOMSG_GET_LAYNAME, 1, &block);
}

int KoLayerMoveFg(int on) { return Send(KOMSG_LAYER_MOVE_FG, 0, on); }
int KoGetClipRect(DRECT* rectangle) { return Send(KOMSG_GET_CLIP_RECT, 1, rectangle); }

// ---- numbers ----

namespace {

int Calculation(KO_CALC_BLOCK block, KOMSG message = KOMSG_CALC_PARAM) {
  block.view = ActiveView();
  return Send(message, 0, &block);
}

}  // namespace

int KoGetEPS(double* value) { return Calculation({.selector = KO_CALC_GET_EPS, .realResult = value}); }
int KoGetEPSANGLE(double* value) { return Calculation({.selector = KO_CALC_GET_EPS_ANGLE, .realResult = value}); }
int KoGetMaxVal(double* value) { return Calculation({.selector = KO_CALC_GET_MAX, .realResult = value}); }
int KoSetEPS(double value) { return Calculation({.selector = KO_CALC_SET_EPS, .real = value}); }
int KoSetEPSANGLE(double value) { return Calculation({.selector = KO_CALC_SET_EPS_ANGLE, .real = value}); }
int KoSetMaxVal(double value) { return Calculation({.selector = KO_CALC_SET_MAX, .real = value}); }
int KoGetDigit(std::int32_t* digits) { return Calculation({.selector = KO_CALC_GET_DIGIT, .integerResult = digits}); }
int KoSetDigit(int digits) { return Calculation({.selector = KO_CALC_SET_DIGIT, .integer = digits}); }
int KoGetZero() { return Calculation({.selector = KO_CALC_GET_ZERO}); }
int KoSetZero(int suppress) { return Calculation({.selector = KO_CALC_SET_ZERO, .integer = suppress}); }

int KoSetZumenFg(int modified) { return Calculation({.integer = modified}, KOMSG_SET_ZUMEN_FG); }
int KoLayerSplit(int on) { return Calculation({.integer = on}, KOMSG_LAYER_SPLIT); }

// ---- searching ----

int KoSET_SERCHMASK(const PX_SEARCH* mask) { return Send(KOMSG_SET_SERCHMASK, 0, mask); }
int KoGET_SERCHMASK(PX_SEARCH* mask) { return Send(KOMSG_GET_SERCHMASK, 0, mask); }

int KoSET_SERCHMASK_EX(int what, std::intptr_t value) { return Send(KOMSG_SET_SERCHMASK, what, value); }
int KoGET_SERCHMASK_EX(int what, void* value) { return Send(KOMSG_GET_SERCHMASK, what, value); }

// ---- undo ----

int KoBEGIN_CHANGE() { return Send(KOMSG_BEGIN_CHANGE); }
int KoEND_CHANGE(int stands) { return Send(KOMSG_END_CHANGE, 0, stands); }
int KoBREAK_UNDO() { return Send(KOMSG_BREAK_UNDO); }
int KoSTART_UNDO() { return Send(KOMSG_START_UNDO); }
int KoSTOP_UNDO() { return Send(KOMSG_STOP_UNDO); }
int KoSLEEP_UNDO() { return Send(KOMSG_SLEEP_UNDO, 0, 1); }
int KoWAKEUP_UNDO() { return Send(KOMSG_SLEEP_UNDO, 0, 0); }
int KoUNDOKEY(int on) { return Send(KOMSG_UNDOKEY, 1, on); }
int KoCLEAR_UNDO(PX_DB* db) { return Send(KOMSG_CLEAR_UNDO, 0, db); }

// ---- the drawing itself ----

PX_DB* KoMAKE_DB() { return Send<PX_DB*>(KOMSG_MAKE_DB); }
int KoINIT_DB(PX_DB* db) { return Send(KOMSG_INIT_DB, 0, db); }
int KoDEL_DB(PX_DB* db) { return Send(KOMSG_DEL_DB, 0, db); }
int KoLOCK_DB() { return Send(KOMSG_LOCK_DB); }
int KoUNLOCK_DB() { return Send(KOMSG_UNLOCK_DB); }
PX_DB* KoGET_NOWDB() { return Send<PX_DB*>(KOMSG_GET_NOWDB, 0, ActiveView()); }
int KoGET_NUM() { return Send(KOMSG_GET_NUM); }
