/*
 * Holds the main window, the resource module and the settings that the main program hands over,
 * and passes requests about commands, files and the active view on as messages. KoSetPara2 sets
 * window and module together, Kolib_InitCadApi the window alone. Code that lets another command
 * run keeps a KeptCaller on the stack, which saves both values and restores them when it goes out
 * of scope.
 */
#include "lib/cadapi/transport.h"

namespace {

platform::WindowId mainWindow = 0;
const ConfigData* settings = nullptr;
void* resourceModule = nullptr;

}  // namespace

platform::WindowId MainWindow() { return mainWindow; }

KeptCaller::KeptCaller() : window_(mainWindow), module_(resourceModule) {}
KeptCaller::~KeptCaller() {
  mainWindow = window_;
  resourceModule = module_;
}

// ---- the library and the main program ----

int KoSetPara2(platform::WindowId window, const KO_SYSPARA_TABLE* table) {
  mainWindow = window;
  resourceModule = table->module;
  return 1;
}

int Kolib_InitCadApi(platform::WindowId window) {
  mainWindow = window;
  return 1;
}

const ConfigData* Kolib_SetTheConfigDataPtr(const ConfigData* config) { return settings = config; }

platform::WindowId KoGetActiveCadWnd() { return Send(KOMSG_GET_ACTIVE_VIEW); }
platform::WindowId KoSetActiveCadWnd(platform::WindowId view) { return Send(KOMSG_GET_ACTIVE_VIEW, view); }

// ---- commands ----

int KoExitCmd() { return Send(KOMSG_EXIT_CMD); }
int KoCmdChange(int permission) { return Send(KOMSG_CMD_CHANGE, 0, permission); }

int KoUSE3D(int on) {
  Send(KOMSG_USE3D, on != 0);
  return 1;
}

// ---- the program's title and its drawings ----

int KoGetCadTitle(int, char* title) {
  title[0] = '\0';
  char stored[257] = {};
  const int answer = KoGetSysIni("SYSTEM", "TT", stored);
  // The title ends at the first space: "Name 12" gives "Name". The copy is bounded by the size of
  // stored, so title must have room for 257 characters.
  if (answer == 1)
    platform::CopyText(title, sizeof stored, std::string_view(stored).substr(0, std::strcspn(stored, " ")));
  return answer;
}

int KoLanguage() { return Send(KOMSG_LANGUAGE); }

int KoOpenFile(const char* path) {
  KO_CONFIG_BLOCK block{.text = path};
  return Send(KOMSG_OPEN_FILE, 0, &block);
}

int KoCloseFile(const char* path) {
  KO_CONFIG_BLOCK block{.text = path};
  return Send(KOMSG_CLOSE_FILE, 0, &block);
}

int KoCompulsionSave(const char* path) { return Send(KOMSG_COMPULSION_SAVE, 0, path); }
int KoSetActiveFileName(const char* name) { return Send(KOMSG_ACTIVE_FILENAME, 1, name); }
int KoGetActiveFileName(char* name) { return Send(KOMSG_ACTIVE_FILENAME, 0, name); }

double KoGetCursorArea() {
  double reach = 0;
  // The reach comes in drawing units and is turned into input units; an answer of 0 gives 0.
  return Send(KOMSG_GET_REACH, 0, &reach) != 0 ? reach * KoGetInputScaleDb2Inp() : 0;
}
