// What other programs call besides StartCmd. Lists and previews need no windows of a class of their own.
#include "lib/cadapi/cadapi.h"

extern "C" {

EXPORTED int VtWIRX_INIT(void* /*module*/, platform::WindowId /*owner*/) { return 1; }
EXPORTED int VtWIRX_EXIT(void* /*module*/) { return 1; }

}  // extern "C"
