// A drawing and the scanned sheet of the same name that lies beside it: where the user wants it, they open together.
#include "main/files/drawing_files.h"
#include "main/files/files.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/system/user_ini.h"
#include "main/window/window.h"
#include "platform/ui/message_box.h"

namespace {

bool IsLinkLoadEnabled() { return UserIni("dwgin.ini", kSettingsData).GetInt("TIFF", "LINKLOAD", 0) != 0; }

// The file of the same name with another extension; empty when there is none.
std::string FileBeside(const std::string& name, const char* extension) {
  const std::filesystem::path file =
      platform::PathOf(platform::NameOf(platform::PathOf(name).replace_extension(extension)));
  std::error_code error;
  return std::filesystem::is_regular_file(file, error) ? platform::NameOf(file) : "";
}

bool WantsBoth(const char* question) {
  return platform::Ask(GetMainFrameWnd(), question, GetMessageText(7281), platform::Icon::Question,
                       platform::Buttons::YesNo) == platform::Answer::Yes;
}

}  // namespace

int LoadLinkedImage(const std::string& drawing, bool asks) {
  constexpr int kLoadScan = 7800;
  const std::string scan = IsLinkLoadEnabled() ? FileBeside(drawing, "tif") : "";
  if (scan.empty()) return 1;
  if (asks && !WantsBoth("この図面にはイメージデータが存在します。\n同時に読み込みますか？"_sj)) return 1;
  return RunPluginCmd(kLoadScan, scan);
}

std::optional<int> OpenLinkedDrawing(const std::string& scan) {
  const std::string drawing = IsLinkLoadEnabled() ? FileBeside(scan, "dwg") : "";
  if (drawing.empty()) return {};
  if (!WantsBoth(GetMessageText(7212))) return 0;
  if (OpenWithPlugin(drawing, *FindDrawingFormat(drawing), false) == 0) return 0;
  return LoadLinkedImage(drawing, false);
}
