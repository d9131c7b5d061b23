// A command whose story is told by the test that starts it.
#include "platform/export.h"
#include "platform/messages.h"

extern "C" void RunTestCommand(const char* text);  // of the test program

extern "C" EXPORTED int StartCmd(platform::WindowId, const char* text) {
  RunTestCommand(text);
  return 0;
}
