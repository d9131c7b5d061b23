// ラスター読込: puts the scanned sheet of a TIFF file into the drawing. Started with the name of a file, it lays the
// sheet on the drawing's own.
#include "app/cmdbase/raster/placing.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/settings_file.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

constexpr const char* kCaption = "ラスター読込"_sj;

class CRasterLoad final : public PlaceRaster {
 private:
  HeldPicture GetPicture() override;
  bool LiesOnSheet() const override { return CmdArgText().size() >= 4; }  // the name of a file
  void OnPlaced(PX_NODE* raster) const override {
    if (SettingsFile().GetInt("RASINF", "bSaveFname", 0) != 0) KoSET_FTAGSTR(raster, name_.c_str());
  }

  std::string name_;
};

HeldPicture CRasterLoad::GetPicture() {
  if (LiesOnSheet()) {
    name_ = CmdArgText();
  } else {
    char folder[257] = "";
    KoGetSysIni("SYSTEM", "ZUMENDIR", folder);
    const auto names = platform::AskForFiles(kCaption, "TIFF G4ファイル (*.tif *.TIF *.tiff);;All Files (*)"_sj,
                                             platform::FileWish::Open, {}, folder);
    if (names.empty()) return nullptr;
    name_ = names.front();
  }
  const std::optional<std::string> file = platform::ReadFile(platform::PathOf(name_));
  if (file) return HeldPicture(PXioCreatePicture(file->data(), file->size()));
  Warn("ファイルオープンエラー"_sj, kCaption);
  return nullptr;
}

const Command<CRasterLoad> kCommand(kCaption);

}  // namespace
