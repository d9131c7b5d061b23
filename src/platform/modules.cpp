#include "platform/modules.h"

#include <dlfcn.h>

#include <QFile>
#include <QStandardPaths>

#include "platform/files.h"

namespace platform {

namespace {

std::filesystem::path PathOfModule(std::string_view name) {  // empty outside the program's folder
  const std::string library = std::string(name.substr(0, name.rfind('.'))) + ".so";
  const std::filesystem::path path = PathBelow(ProgramFolder(), library).lexically_normal();
  return *path.lexically_relative(ProgramFolder()).begin() == ".." ? std::filesystem::path() : path;
}

}  // namespace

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
  const std::filesystem::path path = PathOfModule(name);
  if (path.empty()) return nullptr;
  void* const module = dlopen(path.c_str(), RTLD_LAZY | RTLD_LOCAL);
  if (module == nullptr) qWarning("%s", dlerror());
  return module;
}

bool HasModule(std::string_view name) {
  std::error_code error;
  return std::filesystem::is_regular_file(PathOfModule(name), error);
}

void FreeModule(void* module) {
  if (module != nullptr) dlclose(module);
}

void* FindFunction(void* module, const char* name) { return module == nullptr ? nullptr : dlsym(module, name); }

}  // namespace platform
