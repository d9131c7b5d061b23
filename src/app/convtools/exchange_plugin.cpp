#include "app/convtools/exchange_plugin.h"

#include <memory>

#include "lib/shared/plugin_frame.h"
#include "platform/modules.h"

int RunIn(const char* plugin, const std::string& command, PX_DB* drawing, std::string* notes) {
  const std::unique_ptr<void, void (*)(void*)> module(platform::LoadModule(plugin), platform::FreeModule);
  if (module == nullptr) return -1;
  const auto entry = [&](const char* name) { return platform::FindFunction(module.get(), name); };
  const auto start = reinterpret_cast<int (*)(const char* product)>(entry("StartProduct"));
  const auto run = reinterpret_cast<int (*)(platform::WindowId, const char*, PX_DB*)>(entry("StartCmdEx"));
  const auto end = reinterpret_cast<int (*)()>(entry("EndProduct"));
  if (start == nullptr || run == nullptr) return -1;
  start(nullptr);
  const int result = run(OwnerWindow(), command.c_str(), drawing);
  const auto notesOfSaving = reinterpret_cast<const char* (*)()>(entry("NotesOfSaving"));
  if (notes != nullptr && notesOfSaving != nullptr) *notes += notesOfSaving();
  if (end != nullptr) end();
  return result;
}
