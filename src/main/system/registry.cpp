/*
 * Keeps the table of commands read from a definition file and loads the library that carries each
 * one out. ReadRegistry fills the table, and the lookups then go by id or name. For loading, a
 * command line is built and split into library and arguments. Libraries on the fixed list are
 * loaded once and stay; any other belongs to one run. Each successful load must be paired with one
 * FreeCmdLibrary, innermost first.
 */
#include <charconv>
#include <numeric>

#include "main/system/csv.h"
#include "main/system/def_file.h"
#include "main/system/system.h"
#include "platform/modules.h"
#include "platform/ui/message_box.h"

namespace {

struct FreeLibrary {
  void operator()(void* library) const { platform::FreeModule(library); }
};
using Library = std::unique_ptr<void, FreeLibrary>;

// The libraries that stay loaded once a command has needed them; any other is loaded for one command.
constexpr const char* kKeptLibraries[] = {
    "cmdbase.dll", "cmdraster.dll", "cmdprint.dll", "cmdarch.dll", "cmdelec.dll", "cmdmech.dll",   "cmdwater.dll",
    "cmdacad.dll", "baseio.dll",    "jwwio.dll",    "sxfio.dll",   "dwgio.dll",   "convtools.dll",
};

struct CCmdInfo {
  std::string caption;
  std::string name;  // behind "/C:"
  std::uint16_t id = 0;
  std::string module;  // the library, which arguments may follow
  std::string folder;  // below the program's, for a library that is not kept
  int slot = -1;       // in kKeptLibraries
};

int ToNumber(std::string_view text) {
  int number = 0;
  // What is no number or does not fit leaves 0.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

int SlotOf(std::string_view module) {
  // Compares the beginning, since arguments may follow the name. Upper and lower case differ here.
  const auto kept = std::ranges::find_if(kKeptLibraries, [&](const char* name) { return module.starts_with(name); });
  return kept == std::end(kKeptLibraries) ? -1 : static_cast<int>(kept - kKeptLibraries);
}

// "線分;２点を結ぶ線,5001,cmdbase.dll"
CCmdInfo ReadCommand(std::string_view row, const std::string& folder) {
  std::vector<std::string> columns = CCsvParser(row).fields;
  // A short row gets empty columns, so the three accesses below stay in range.
  columns.resize(std::max<std::size_t>(columns.size(), 3));
  const std::string& title = columns[0];
  // The example row gives the name 線分 and the caption ２点を結ぶ線; without a semicolon the whole title
  // serves as both.
  const std::size_t semicolon = title.find(';');
  return {.caption = semicolon == title.npos ? title : title.substr(semicolon + 1),
          .name = title.substr(0, semicolon),
          .id = static_cast<std::uint16_t>(ToNumber(columns[1])),
          .module = columns[2],
          .folder = folder,
          .slot = SlotOf(columns[2])};
}

// Every library lies in the program's folder or below, so its name is all that counts.
std::string BelowProgram(std::string folder) {
  constexpr std::string_view kProgram = "%EXECDIR%";
  if (folder.starts_with(kProgram)) folder.erase(0, kProgram.size());
  // When nothing but separators is left, find_first_not_of gives npos, and the limit then erases
  // the whole text.
  folder.erase(0, std::min(folder.find_first_not_of("\\/"), folder.size()));
  return folder;
}

void SplitCmdLine(std::string_view line, std::string& module, std::string& arguments) {
  constexpr std::string_view kExtension = ".dll";
  std::size_t end = 0;
  while (end < line.size() && !platform::EqualIgnoringCase(line.substr(end, kExtension.size()), kExtension)) ++end;
  // Without the extension the whole line is the module.
  end = std::min(end + kExtension.size(), line.size());
  module = line.substr(0, end);
  // "cmdbase.dll /C:線分" gives the arguments "/C:線分". Text that follows the extension without a
  // space gives none.
  const std::size_t rest = line.find_first_not_of(" \t", end);
  arguments = rest == line.npos || rest == end ? std::string_view() : line.substr(rest);
}

}  // namespace

struct CCadAppCmd::Contents {
  std::vector<CCmdInfo> commands;  // in the order of the file; of several with one id the first counts
  std::vector<int> readOnlyIds;
  std::array<Library, std::size(kKeptLibraries)> kept;
  std::vector<Library> running;  // one for each command that runs, the innermost last; null for a kept library

  const CCmdInfo* Find(int id) const {
    // Cut to 16 bits like the stored ids, so larger numbers wrap round in the same way.
    const auto found = std::ranges::find(commands, static_cast<std::uint16_t>(id), &CCmdInfo::id);
    return found == commands.end() ? nullptr : &*found;
  }
};

CCadAppCmd::CCadAppCmd() : contents_(std::make_unique<Contents>()) {}
// Defined here, where Contents is complete, as unique_ptr needs that to delete it.
CCadAppCmd::~CCadAppCmd() = default;

// Adds to what is there already: after a second file, the earlier entry for an id still counts. A
// file that fails to load gives a message and -1 and changes nothing.
int CCadAppCmd::ReadRegistry(const std::filesystem::path& path) {
  const CDefFile file(path);
  if (!file.IsLoaded()) {
    platform::Ask(0, file.ErrorText(), "エラー"_sj, platform::Icon::Warning);
    return -1;
  }
  if (const std::string ids = file.GetValue("ReadOnlyCmd", "id"); !ids.empty()) {
    for (const std::string& id : CCsvParser(ids).fields) contents_->readOnlyIds.push_back(ToNumber(id));
  }
  for (const std::string& name : file.GetChildNames("CmdGroup")) {
    const std::string group = "CmdGroup/" + name;
    const std::string folder = BelowProgram(file.GetValue(group, "dir"));
    for (const std::string& row : file.GetValueList(group + "/data", "item")) {
      contents_->commands.push_back(ReadCommand(row, folder));
    }
  }
  return 0;
}

// Gives -1 for an unknown id and leaves line as it was, 0 for a library that is not kept, 1 for a
// kept one.
int CCadAppCmd::GetCmdLine(int id, std::string& line, int* slot) const {
  const CCmdInfo* const command = contents_->Find(id);
  if (slot != nullptr) *slot = command == nullptr ? -1 : command->slot;
  if (command == nullptr) return -1;
  if (command->slot < 0) {
    line = command->folder + command->module;
    return 0;
  }
  line = command->module;
  // A row without a name argument gets one: "cmdbase.dll" of the example becomes "cmdbase.dll
  // /C:線分".
  if (line.find("/C:") == line.npos && line.find("/c:") == line.npos) line += " /C:" + command->name;
  return 1;
}

std::string CCadAppCmd::GetCmdModule(int id) const {
  std::string line, module, arguments;
  if (GetCmdLine(id, line) >= 0) SplitCmdLine(line, module, arguments);
  return module;
}

bool CCadAppCmd::HasCmdModule(int id) const {
  const std::string module = GetCmdModule(id);
  return !module.empty() && platform::HasModule(module);
}

void* CCadAppCmd::LoadCmdLibrary(int id, std::string& module, std::string& arguments) {
  std::string line;
  int slot = -1;
  module.clear();
  if (GetCmdLine(id, line, &slot) < 0) return nullptr;
  SplitCmdLine(line, module, arguments);
  Library own;
  // A reference, so the load below fills either the kept slot, for good, or own, which frees the
  // library unless it is handed on.
  Library& library = slot < 0 ? own : contents_->kept[static_cast<std::size_t>(slot)];
  if (library == nullptr) library.reset(platform::LoadModule(module));
  void* const handle = library.get();
  // A kept library adds a null entry, so that FreeCmdLibrary can drop one for each run without
  // asking which kind it was. A failed load adds nothing and must not be followed by a free.
  if (handle != nullptr) contents_->running.push_back(std::move(own));
  return handle;
}

void CCadAppCmd::FreeCmdLibrary() {
  if (!contents_->running.empty()) contents_->running.pop_back();
}

bool CCadAppCmd::IsReadOnlyCmd(int id) const {
  const std::vector<int>& ids = contents_->readOnlyIds;
  // An empty list lets every id through.
  return ids.empty() || std::ranges::find(ids, id) != ids.end();
}

std::string CCadAppCmd::GetCmdCaption(int id) const {
  const CCmdInfo* const command = contents_->Find(id);
  return command == nullptr ? std::string() : command->caption;
}

std::string CCadAppCmd::GetCmdName(int id) const {
  const CCmdInfo* const command = contents_->Find(id);
  return command == nullptr ? std::string() : command->name;
}

std::vector<int> CCadAppCmd::GetCmdIds() const {
  std::vector<int> ids;
  for (const CCmdInfo& command : contents_->commands) ids.push_back(command.id);
  return ids;
}

int CCadAppCmd::FindCmdByText(std::string_view commandName) const {
  const auto found = std::ranges::find(contents_->commands, commandName, &CCmdInfo::name);
  // 0 stands for no such name; of equal names the first counts.
  return found == contents_->commands.end() ? 0 : found->id;
}
