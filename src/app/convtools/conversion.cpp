#include "app/convtools/conversion.h"

#include <memory>

#include "app/convtools/exchange_plugin.h"
#include "lib/shared/settings_file.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"

namespace {

void Say(const std::string& what) { platform::Ask(0, what, "エラー"_sj, platform::Icon::Error); }

class Drawing {
 public:
  Drawing() {
    if (PXioCreateDB(&database_) != 0) PXioUndoFgSet(&database_, 0);
  }
  ~Drawing() { PXioDeleteDB(&database_); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
  PX_DB* get() { return &database_; }
  bool IsThere() const { return database_.store != nullptr; }

 private:
  PX_DB database_;
};

int Write(const std::string& path, PX_DB* drawing, std::string& notes) {
  const std::string kind = KindOf(path);
  std::int32_t status = 0;
  if (kind == "KCF") return PXioSaveFileOfVTX(path.c_str(), drawing, &status) == 1 ? 0 : -1;
  if (kind == "DXF" || kind == "DWG") return RunIn("dwgio.dll", "/C:SaveDwg " + path, drawing);
  if (kind == "JWW") return RunIn("jwwio.dll", "/C:JWW保存 "_sj + path, drawing, &notes);
  if (kind == "SFC") return RunIn("sxfio.dll", "/C:SXF保存 "_sj + path, drawing, &notes);
  if (kind == "PDF") return RunIn("baseio.dll", "/C:PDF保存 "_sj + path, drawing);
  return -1;
}

bool ReadOwn(const std::string& path, PX_DB* drawing) {
  std::int32_t status = 0;
  if (PXioLoadFileOfVTX(path.c_str(), drawing, &status) == 1) return true;
  Say(platform::Format("%s ファイルが読み込めません。"_sj, path.c_str()));
  return false;
}

// A file for each page, or for the first alone.
int ConvertPages(const std::string& source, const std::string& target, std::string& notes) {
  const SettingsFile settings("convtools.ini");
  const bool takesAll = std::atoi(settings.Get("System", "PdfPaging", "0").c_str()) != 0;
  const std::string behind = settings.Get("System", "PdfPagingPrefix", "_page");
  int result = -1;
  for (int page = 0, pages = 1; page < pages; ++page) {
    Drawing drawing;
    const std::string which = page > 0 ? " /PG:" + std::to_string(page) : "";
    const int count = RunIn("baseio.dll", "/C:PDF読込 "_sj + source + which, drawing.get());
    if (count < 1) return -1;
    if (takesAll) pages = count;
    const std::string ending = target.substr(target.rfind('.'));
    result = Write(page == 0 ? target : WithEnding(target, behind + std::to_string(page + 1) + ending), drawing.get(),
                   notes);
    if (result < 0) break;
  }
  return result;
}

}  // namespace

std::string KindOf(std::string_view path) {
  const QString name = platform::ToQt(path);
  return platform::FromQt(name.mid(name.lastIndexOf(u'.') + 1).toUpper());
}

std::string WithEnding(std::string_view path, std::string_view ending) {
  const QString name = platform::ToQt(path);
  const qsizetype dot = name.lastIndexOf(u'.');
  return platform::FromQt(dot > name.lastIndexOf(u'/') ? name.left(dot) : name).append(ending);
}

std::string NameIn(std::string_view path) {
  const QString name = platform::ToQt(path);
  return platform::FromQt(name.mid(name.lastIndexOf(u'/') + 1));
}

bool IsThere(const std::string& path) {
  std::error_code error;
  return std::filesystem::exists(platform::PathOf(path), error);
}

bool Convert(const std::string& source, const std::string& target, std::string& notes) {
  const std::string kind = KindOf(source);
  if (kind == "PDF") return ConvertPages(source, target, notes) == 0;
  Drawing drawing;
  if (!drawing.IsThere()) {
    Say("CADデータベースを構築できません"_sj);
    return false;
  }
  const bool isRead = kind == "KCF"   ? ReadOwn(source, drawing.get())
                      : kind == "DXF" ? RunIn("dwgio.dll", "/C:LoadDxf " + source, drawing.get()) == 0
                                      : false;
  return isRead && Write(target, drawing.get(), notes) == 0;
}
