#include "platform/modules.h"

#include <dlfcn.h>

#include <QFile>
#include <QStandardPaths>

#include "platform/text.h"

namespace platform {

std::filesystem::path ProgramFolder() {
  static const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  return folder;
}

std::filesystem::path UserFolder() {
  const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
  const std::filesystem::path folder = std::filesystem::path(QFile::encodeName(data).toStdString()) / "QV" / "NorvoCad";
  std::error_code ignored;  // who writes there notices
  std::filesystem::create_directories(folder, ignored);
  return folder;
}

void* LoadModule(std::string_view name) {
  std::string file = ToUtf8(name);
  std::replace(file.begin(), file.end(), '\\', '/');
  const std::filesystem::path module = std::filesystem::path(file).replace_extension(".so").lexically_normal();
  if (module.is_absolute() || *module.begin() == "..") return nullptr;
  return dlopen((ProgramFolder() / module).c_str(), RTLD_LAZY | RTLD_LOCAL);
}

void FreeModule(void* module) {
  if (module != nullptr) dlclose(module);
}

void* FindFunction(void* module, const char* name) { return module == nullptr ? nullptr : dlsym(module, name); }

}  // namespace platform
