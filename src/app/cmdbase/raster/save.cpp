// ラスター保存: writes scanned sheets, as they are in the drawing now, to TIFF files.
#include "app/cmdbase/raster/raster_command.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/message_boxes.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

constexpr const char* kCaption = "ラスター保存"_sj;

class CRasterSave final : public DrawCommand {
 public:
  CRasterSave() : DrawCommand("RASSAVE", {}, {}) {}

 private:
  bool Choose() override { return !isDone_ && HasRasters(kCaption); }
  const char* Prompt() const override { return "保存するラスターを指定してください。(ESC=終了)"_sj; }
  Awaited Awaits() const override { return {PEV_GETELEM, PX_KIND_RASTER}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPick(PX_NODE* element, DPOINT at) override;

  bool isDone_ = false;
};

std::string AskForName() {
  if (!CmdArgText().empty()) return CmdArgText();
  const auto names =
      platform::AskForFiles(kCaption, "ＴＩＦＦ Ｇ４ファイル (*.tif *.TIF)"_sj, platform::FileWish::Save);
  return names.empty() ? std::string() : names.front();
}

bool Write(PX_NODE* raster, const std::string& name) {
  std::int32_t error = 0;
  if (VtRst_CompressRstrData(raster, &error) == 0) return false;
  std::size_t size = 0;
  const void* const file = PXioGetPictureFile(Read(raster).picture, &size);
  platform::FileWriter writer(platform::PathOf(name));
  return writer.Write(file, size) && writer.Commit();
}

void CRasterSave::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const std::string name = AskForName();
  isDone_ = name.empty() || !Write(element, name);
  if (!isDone_) return;
  if (!name.empty()) {
    Warn("ファイルへの書き込みに失敗しました。"_sj, kCaption);
  }
  StartAgain();
}

const Command<CRasterSave> kCommand(kCaption);

}  // namespace
