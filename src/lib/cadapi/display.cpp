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

int KoYN(const char* text, int, int word) {
  KO_QUESTION_BLOCK question{text, word};
  return Send(KOMSG_YN, 0, &question);
}

const char* KoGetMsgDB(int number) { return Send<const char*>(KOMSG_GET_MSG, 0, number); }

int KoYNC(const char* text, int, int word) {
  KO_QUESTION_BLOCK question{text, word};
  return Send(KOMSG_YNC, 0, &question);
}
