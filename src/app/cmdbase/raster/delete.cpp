// ラスター削除: takes scanned sheets out of the drawing. The only one goes after a question.
#include "app/cmdbase/raster/raster_command.h"
#include "lib/shared/message_boxes.h"

namespace {

constexpr const char* kCaption = "ラスター削除"_sj;

class CRasterDel final : public DrawCommand {
 public:
  CRasterDel() : DrawCommand("RASDEL", {}, {}) {}

 private:
  bool Choose() override;
  const char* Prompt() const override { return "削除を行うラスターを選択してください。(ESC=終了)"_sj; }
  Awaited Awaits() const override { return kUnlockedRaster; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  // A picked sheet goes at once. The pick is the user's choice, while in Choose the program has
  // chosen the sheet.
  void OnPick(PX_NODE* element, DPOINT /*at*/) override { KoDEL_ELEMENT(element, 0); }
};

bool CRasterDel::Choose() {
  if (!HasRasters(kCaption)) return false;
  PX_NODE* const only = OnlyRaster();
  // Null also stands for a single sheet on a locked layer, so the command goes on to the pick
  // without a question, as it does with several sheets.
  if (only == nullptr) return true;
  if (Confirms("この図面のラスターデータを削除してもいいですか？"_sj, kCaption, platform::Buttons::OkCancel))
    KoDEL_ELEMENT(only, 0);
  return false;
}

const Command<CRasterDel> kCommand(kCaption);

}  // namespace
