// A command whose story is told by the test that starts it, and drawings that it reads.
#include "platform/export.h"
#include "platform/messages.h"

struct PX_DB;

// Of the test program.
extern "C" void RunTestCommand(const char* text);
extern "C" void LoadTestDrawing(const char* path, PX_DB* db);

extern "C" EXPORTED int StartCmd(platform::WindowId, const char* text) {
  RunTestCommand(text);
  return 0;
}

extern "C" EXPORTED int LoadingDB(platform::WindowId, const char* path, PX_DB* db) {
  LoadTestDrawing(path, db);
  return 1;
}
