// Pages, spaces, and the scale between what a command gives and what the drawing keeps.
#include "lib/cadapi/transport.h"

int KoGetCurrentPage() { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_CURRENT); }
int KoGetSpace() { return Send(KOMSG_PAGE, KOMSG_PAGE_GET_SPACE); }

int KoPageAuto() { return elementRules.automaticPage = true; }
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
  double factor = 0;
  Send(KOMSG_INPUT_SCALE, KO_SCALE_INPUT_TO_DB, &factor);
  return factor;
}

double KoGetInputScaleDb2Inp() {
  double factor = 0;
  Send(KOMSG_INPUT_SCALE, KO_SCALE_DB_TO_INPUT, &factor);
  return factor;
}

int KoCalcPosInputScaleInp2Db(DPOINT* point) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_POINT_TO_DB, point); }
int KoCalcPosInputScaleDb2Inp(DPOINT* point) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_POINT_TO_INPUT, point); }
int KoCalcElmInputScaleInp2Db(PX_ELEMENT* element) { return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_DB, element); }
int KoCalcElmInputScaleDb2Inp(PX_ELEMENT* element) {
  return Send(KOMSG_INPUT_SCALE, KO_SCALE_ELEMENT_TO_INPUT, element);
}
