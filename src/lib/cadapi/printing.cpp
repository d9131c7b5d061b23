// Printing on behalf of another command.
#include "lib/cadapi/transport.h"
#include "platform/ini.h"
#include "platform/modules.h"

// The parameters go to the printing plug-in through plotapi.ini and its result comes back through
// STOPFG; the answer is 1 only if that reads 0 afterwards.
int KoPrint(int hasCentre, int hasRange, int hasScale, DPOINT centre, DRECT range, double scale) {
  constexpr int kPrint = 5300;
  const char* const name = Send<const char*>(KOMSG_SYS_QUERY, KO_QUERY_PLUGIN, kPrint);
  // Owns the module until the function returns, so start stays callable and every way out releases
  // it.
  const std::shared_ptr<void> module(name == nullptr ? nullptr : platform::LoadModule(name), platform::FreeModule);
  const auto start = module == nullptr ? nullptr
                                       : reinterpret_cast<int (*)(platform::WindowId, const char*)>(
                                             platform::FindFunction(module.get(), "StartCmd"));
  if (start == nullptr) return 0;

  platform::IniFile file(platform::UserFolder() / "plotapi.ini");
  const auto write = [&](const char* key, const std::string& value) { return file.Set("SYSTEM", key, value); };
  // With 17 significant digits a double can be read back exactly.
  const auto writeReal = [&](const char* key, double value) { return write(key, platform::Format("%.17g", value)); };
  const bool isWritten = write("B1", std::to_string(hasCentre)) && write("B2", std::to_string(hasRange)) &&
                         write("B3", std::to_string(hasScale)) && writeReal("DP_X", centre.x) &&
                         writeReal("DP_Y", centre.y) && writeReal("DRECT_LEFT", range.left) &&
                         writeReal("DRECT_RIGHT", range.right) && writeReal("DRECT_TOP", range.top) &&
                         writeReal("DRECT_BOTTOM", range.bottom) && writeReal("SCALE", scale);
  if (!isWritten) return 0;

  // Set before the start, or a 0 left by an earlier print would pass for success.
  KoCmdParaSet("PLOTAPI", "STOPFG", "1");  // the plug-in clears it when the drawing is printed
  // The plug-in may set a main window and module of its own; the caller's come back at the end.
  const KeptCaller caller;
  start(MainWindow(), "/C:印刷 /API"_sj);
  char stopped[257] = "";
  // The default 1 makes a missing value count as not printed.
  KoCmdParaGet("PLOTAPI", "STOPFG", "1", stopped);
  return std::strcmp(stopped, "0") == 0 ? 1 : 0;
}
