/*
 * Reads an LHA archive through libarchive and hands its regular files to `take`, name and contents
 * together. A file is gathered in memory first, so `take` does not get one whose data or checksum
 * was found bad. The first fault ends the reading and is returned as text, but files handed over
 * before it are not taken back, so the caller must be able to drop them, as Install does with its
 * new folder.
 */
#include "lha.h"

#include <archive.h>
#include <archive_entry.h>
#include <clocale>
#include <memory>

#include "platform/text.h"

namespace {

// Names become UTF-8 whatever the user's language is.
class Utf8Locale {
 public:
  Utf8Locale() : own_(newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr)), before_(uselocale(own_)) {}
  ~Utf8Locale() {
    // The earlier locale comes back first, as one in use must not be freed.
    uselocale(before_);
    freelocale(own_);
  }
  Utf8Locale(const Utf8Locale&) = delete;
  Utf8Locale& operator=(const Utf8Locale&) = delete;

 private:
  locale_t own_, before_;
};

}  // namespace

std::string ReadArchive(const std::filesystem::path& path,
                        const std::function<void(const std::string&, const std::string&)>& take) {
  const Utf8Locale locale;
  const std::unique_ptr<archive, int (*)(archive*)> file(archive_read_new(), archive_read_free);
  const auto fault = [&] {
    const char* const words = archive_error_string(file.get());
    return std::string(words != nullptr ? words : "?");
  };
  archive_read_support_format_lha(file.get());
  archive_read_set_options(file.get(), "hdrcharset=CP932");
  if (archive_read_open_filename(file.get(), path.c_str(), 1 << 16) != ARCHIVE_OK) return fault();

  archive_entry* entry = nullptr;
  int state = ARCHIVE_OK;
  while ((state = archive_read_next_header(file.get(), &entry)) == ARCHIVE_OK) {
    if (archive_entry_filetype(entry) == AE_IFDIR) continue;
    const char* const name = archive_entry_pathname_utf8(entry);
    if (name == nullptr) return fault();
    if (archive_entry_filetype(entry) != AE_IFREG || archive_entry_hardlink(entry) != nullptr) {
      return platform::FromUtf8(name) + "\nリンクは展開できません。"_sj;
    }
    std::string bytes;
    char part[1 << 16];
    la_ssize_t size = 0;
    while ((size = archive_read_data(file.get(), part, sizeof part)) > 0)
      bytes.append(part, static_cast<std::size_t>(size));
    if (size < 0) return platform::FromUtf8(name) + '\n' + fault();  // also for a wrong checksum
    take(platform::FromUtf8(name), bytes);
  }
  // The loop ends on warnings too, not just at the end of the archive; those count as faults.
  return state == ARCHIVE_EOF ? "" : fault();
}
