/*
 * Builds the updated program in a second folder beside the installed one and exchanges the two at
 * the very end. CheckProgram must come first, as Install itself does not look at versions. Install
 * finds the edition, fills a NewFolder with links to the present files, and sends the files of the
 * description, plain or out of archives, through Place and Put. Faults travel as UpdateFailed, and
 * whichever way Install is left, the destructor of NewFolder clears the second folder away.
 */
#include "installer.h"

#include <fcntl.h>
#include <stdio.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fstream>
#include <map>
#include <system_error>

#include "lha.h"
#include "platform/files.h"
#include "platform/text.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kProgram = "NorvoCad";
constexpr const char* kConfirm = "確認"_sj;
constexpr fs::perms kMayRun = fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;

bool Exists(const fs::path& folder, std::string_view name) {
  std::error_code error;
  return fs::exists(platform::PathBelow(folder, name), error);
}

// Programs before this one had other folders.
bool HasIni(const fs::path& program, const UpdateDescription& update, const std::string& ini) {
  std::error_code error;
  if (update.version == "V5.0 L01") return fs::is_directory(program, error) && Exists(program, "emst/07/" + ini);
  return !Exists(program, "KIKAID/Ges/" + ini);
}

std::string Reason(const char* what, const std::error_code& error) {
  return platform::Format("%s\n%s", what, platform::FromUtf8(error.message()).c_str());
}

// ---- the new folder, which grows beside the old one ----

class NewFolder {
 public:
  explicit NewFolder(const fs::path& program) : program_(program), path_(program.string() + ".update") {}
  // Before the exchange this path holds the unfinished copy, after it the old program, so one
  // removal serves both.
  ~NewFolder() {
    std::error_code ignored;
    fs::remove_all(path_, ignored);
  }
  NewFolder(const NewFolder&) = delete;
  NewFolder& operator=(const NewFolder&) = delete;

  void Fill() {
    fs::remove_all(path_);  // what an interrupted run left
    Link(program_, path_);
  }

  // Where a file goes, in any case of letters. No name leads out of the folder.
  fs::path Place(std::string_view name) const {
    const fs::path place = platform::PathBelow(path_, Inside(name));
    // Links were copied from the program as links, and writing through one could reach a place
    // outside. So the parts from the file up to path_ are looked at before folders are created.
    for (fs::path part = place; part != path_; part = part.parent_path()) {
      if (fs::is_symlink(part)) throw UpdateFailed(std::string(name) + "\n不正なファイル名です。"_sj, kConfirm);
    }
    fs::create_directories(place.parent_path());
    return place;
  }

  void TakeThePlaceOfTheOld() {  // at once: whoever starts the program finds the one or the other
    const int parent = open(path_.parent_path().c_str(), O_RDONLY | O_DIRECTORY);
    // The new files must be on the disk before the names change, or a power cut could leave the
    // program's name on unfinished ones. The fsync behind the exchange does the same for the
    // names.
    syncfs(parent);
    const int failed = renameat2(AT_FDCWD, path_.c_str(), AT_FDCWD, program_.c_str(), RENAME_EXCHANGE);
    // Kept at once, because fsync and close may change errno.
    const int error = errno;
    fsync(parent);
    close(parent);
    if (failed != 0) throw std::system_error(error, std::generic_category());
  }

 private:
  static std::string_view Inside(std::string_view name) {
    // Looked at in UTF-8, since in code page 932 the second byte of a character can equal a
    // backslash. Parts are compared whole: "a..b" passes, "a/../b" does not.
    std::string path = platform::ToUtf8(name);
    std::replace(path.begin(), path.end(), '\\', '/');
    const fs::path parts(path);
    const bool leadsOut = parts.empty() || parts.is_absolute() || path.find(':') != std::string::npos ||
                          std::find(parts.begin(), parts.end(), "..") != parts.end();
    if (leadsOut) throw UpdateFailed(std::string(name) + "\n不正なファイル名です。"_sj, kConfirm);
    return name;
  }

  // Hard links cost no room, and a file that is replaced leaves the old one alone.
  static void Link(const fs::path& from, const fs::path& to) {
    fs::create_directory(to, from);
    for (const fs::directory_entry& entry : fs::directory_iterator(from)) {
      const fs::path target = to / entry.path().filename();
      // Asked first, because is_directory follows links, and a linked folder would be walked and
      // copied as a real one.
      if (entry.is_symlink()) {
        fs::copy_symlink(entry.path(), target);
      } else if (entry.is_directory()) {
        Link(entry.path(), target);
      } else {
        std::error_code refused;  // files of others cannot be linked everywhere
        fs::create_hard_link(entry.path(), target, refused);
        if (refused) fs::copy_file(entry.path(), target);
      }
    }
  }

  fs::path program_, path_;
};

void Put(const fs::path& place, const std::string& bytes) {
  platform::FileWriter file(place);
  if (file.Write(bytes.data(), bytes.size()) && file.Commit()) {
    // Only bytes arrive here, no file modes, so programs are known by the ELF signature. The
    // literal is split because the E would otherwise be read as another digit of the number.
    if (bytes.starts_with("\x7F"
                          "ELF"))
      fs::permissions(place, kMayRun, fs::perm_options::add);
    return;
  }
  const std::error_code error(file.Error(), std::generic_category());
  const std::string what = platform::Format("%sの更新に失敗しました。"_sj, platform::NameOf(place.filename()).c_str());
  throw UpdateFailed(Reason(what.c_str(), error), kConfirm);
}

std::string Joined(const std::string& folder, const std::string& name) {
  // These name the program's folder itself. A slash put before the name would make the path
  // absolute, which Inside refuses.
  if (folder.empty() || folder == "\\" || folder == "/") return name;
  return folder + '/' + name;
}

// For edition 4, START.LZH becomes START4.lzh, while DATA.LZH becomes DATA.lzh. Without a dot the
// whole name is the stem.
std::string ArchiveName(const UpdateFile& file, int edition) {
  std::string stem = file.name.substr(0, file.name.rfind('.'));
  if (stem == "START") {  // each edition has its own
    if (edition < 0) throw UpdateFailed("ｼｽﾃﾑ名称が取得できませんでした。"_sj, "更新エラー"_sj);
    stem += std::to_string(edition);
  }
  return stem + ".lzh";
}

// A folder may hold what came on all disks, unless two of them have a file of the same name.
bool HoldsAllDisks(const fs::path& source, const UpdateDescription& update, int edition) {
  std::map<std::string, int> disks;
  return std::all_of(update.files.begin(), update.files.end(), [&](const UpdateFile& file) {
    const std::string name = file.isArchive ? ArchiveName(file, edition) : file.name;
    // emplace keeps the first disk noted for a name: A.DAT on disk 1 and again on disk 2 compares
    // 1 with 2 and gives false.
    return Exists(source, name) && disks.emplace(name, file.disk).first->second == file.disk;
  });
}

}  // namespace

std::string InstalledVersion(const fs::path& program) {
  std::ifstream file(platform::PathBelow(program, "ConfigData.xml"));
  std::string version;
  for (std::string line; std::getline(file, line);) {
    const std::size_t start = line.find("<Version>");
    const std::size_t end = line.find("</Version>");
    // Both tags must be on one line, and the last such line wins. 9 is the length of "<Version>":
    // in "<Version>V6.1</Version>" start is 0 and end is 13, so 4 characters are taken.
    if (start != std::string::npos && end != std::string::npos && end >= start + 9)
      version = line.substr(start + 9, end - start - 9);
  }
  return version;
}

bool Suits(const std::string& update, const std::string& installed) {
  return !installed.empty() && (update == installed || (installed == "V6.1" && (update == "V6.2" || update == "V6.0")));
}

int EditionOf(const fs::path& program, const UpdateDescription& update) {
  std::error_code error;
  std::string icon;
  for (const fs::directory_entry& entry : fs::directory_iterator(program, error)) {
    const std::string name = platform::NameOf(entry.path().filename());
    const bool isIcon =
        name.size() > 4 && platform::EqualIgnoringCase(std::string_view(name).substr(name.size() - 4), ".ico");
    // Folders are listed in no fixed order, so with several icons the greatest name is kept and
    // the answer stays the same.
    if (isIcon && !entry.is_directory()) icon = std::max(icon, name.substr(0, name.find('.')));
  }
  for (int i = 0; i < 15 && !icon.empty(); ++i) {
    // The first key found in the icon's name decides; index 3 gives edition 4.
    if (icon.find(update.editionKeys[i]) != std::string::npos) return i + 1;
  }
  return -1;
}

void CheckProgram(const fs::path& program, const UpdateDescription& update) {
  const bool isKnown = update.ini == "NULL"
                           ? HasIni(program, update, "vemora1.ini") || HasIni(program, update, "tiplenz1.ini")
                           : HasIni(program, update, update.ini);
  if (!isKnown) {
    UpdateFailed failure("インストール先が正しくありません。"_sj, "エラー"_sj);
    failure.wantsOtherFolder = true;
    throw failure;
  }
  UpdateFailed failure("このバージョンへの更新はできません。"_sj, "エラー１"_sj);
  failure.wantsOtherFolder = true;
  if (!Exists(program, kProgram)) throw failure;
  failure.caption = "エラー２"_sj;
  if (!Suits(update.version, InstalledVersion(program))) throw failure;
}

void Install(const UpdateDescription& update, const fs::path& source, const fs::path& program,
             const std::function<bool(int)>& askForDisk) {
  const int edition = EditionOf(program, update);
  try {
    // canonical follows links and drops a slash at the end, behind which ".update" would land
    // inside the program.
    NewFolder folder(fs::canonical(program));
    folder.Fill();
    const bool changesDisks = !HoldsAllDisks(source, update, edition);
    int disk = 1;
    for (const UpdateFile& file : update.files) {
      const std::string name = file.isArchive ? ArchiveName(file, edition) : file.name;
      // Asks only when the disk differs from that of the file before, and not for disk 1: files on
      // disks 1, 2, 2, 3 lead to two requests.
      if (changesDisks && file.disk != 1 && file.disk != disk) {
        do {
          if (!askForDisk(file.disk)) throw UpdateFailed("ｱｯﾌﾟﾃﾞ-ﾄを取消しました。"_sj, kConfirm);
        } while (!Exists(source, name));
      }
      disk = file.disk;
      const fs::path path = platform::PathBelow(source, name);
      if (file.isArchive) {
        const auto put = [&](const std::string& member, const std::string& bytes) {
          Put(folder.Place(Joined(file.folder, member)), bytes);
        };
        const std::string why = ReadArchive(path, put);
        if (!why.empty()) throw UpdateFailed(name + '\n' + why, kConfirm);
      } else {
        const std::optional<std::string> bytes = platform::ReadFile(path);
        if (!bytes) throw UpdateFailed(platform::Format("%sの更新に失敗しました。"_sj, name.c_str()), kConfirm);
        Put(folder.Place(Joined(file.folder, file.name)), *bytes);
      }
    }
    // Until here the program's path leads to the old files, so this must come after the last file.
    folder.TakeThePlaceOfTheOld();
  } catch (const std::system_error& error) {  // also of file systems
    // UpdateFailed is no system_error and passes this by with its own words.
    const std::string what = platform::Format("%sの更新に失敗しました。"_sj, platform::NameOf(program).c_str());
    throw UpdateFailed(Reason(what.c_str(), error.code()), kConfirm);
  }
}
