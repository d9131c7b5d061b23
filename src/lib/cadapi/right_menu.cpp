// The menu of the right mouse button.
#include "lib/cadapi/transport.h"

namespace {

enum Kind { kItem = 1, kSeparator = 2, kColumnBreak = 4 };

// The block takes the text first and the id last, unlike the parameters here. Separators and
// column breaks go out with id 0 and a null text.
int Add(Kind kind, int id = 0, const char* text = nullptr) {
  KO_RMENU_ITEM_BLOCK item{text, kind, id};
  return Send(KOMSG_RMENU_ADD, 0, &item);
}

}  // namespace

int KoRMENU_INIT() { return Send(KOMSG_RMENU_INIT); }
int KoRMENU_ADDSTRING(int id, const char* text) { return Add(kItem, id, text); }
int KoRMENU_SEPARATOR() { return Add(kSeparator); }
int KoRMENU_BREAK() { return Add(kColumnBreak); }
int KoRMENU_MODE_ON() { return Send(KOMSG_RMENU_MODE, 0, 1); }
int KoRMENU_MODE_OFF() { return KoRMENU_MODE_ON(); }
int KoRMENU_SETMSK(int mask) { return Send(KOMSG_RMENU_SETMSK, 0, mask); }
// Any nonzero value is sent as 1, so -1 and 5 both switch it on.
int KoRMENU_RET(int on) { return Send(KOMSG_RMENU_RET, 0, on != 0); }
