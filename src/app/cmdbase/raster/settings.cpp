// ラスター設定: the resolution of a scanned sheet, which makes its size on paper, its colour, and the file it came
// from.
#include "app/cmdbase/raster/raster_command.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/file_dialog.h"

using namespace rows;

namespace {

class CRasterSet final : public RasterCommand {
 public:
  CRasterSet() : RasterCommand("ラスター設定"_sj, "情報を表示するラスターを選択してください"_sj, {}) {}

 private:
  bool Choose() override;
  const char* WorkPrompt() const override { return ""; }
  void OnPick(PX_NODE* element, DPOINT at) override;

  void SetUp() const;

  bool isDone_ = false;
};

bool CRasterSet::Choose() {
  if (isDone_ || !RasterCommand::Choose()) return false;
  if (raster_ != nullptr) SetUp();
  return raster_ == nullptr;
}

void CRasterSet::OnPick(PX_NODE* element, DPOINT /*at*/) {
  raster_ = element;
  SetUp();
  isDone_ = true;
  StartAgain();
}

// Colours of rasters have red in their lowest byte.
std::uint32_t RasterColour(int colour) {
  const std::uint32_t value = KoGetAtSysColor(colour);
  return (value & 0xFF) << 16 | (value & 0xFF00) | (value >> 16 & 0xFF);
}

void CRasterSet::SetUp() const {
  constexpr double kInch = 25.4;
  PX_ELEMENT element = Read(raster_);
  PX_RASTER& raster = element.raster;
  const std::uint32_t units = std::max(std::uint32_t{raster.resolutionX.units}, std::uint32_t{1});
  constexpr int kPerCentimetre = 3;
  const double ratio = raster.resolutionUnit == kPerCentimetre ? kInch / 10 : 1;
  const int resolutionBefore = static_cast<int>(std::lround(ratio * raster.resolutionX.pixels / units));
  int resolution = resolutionBefore;
  const int colourBefore = element.colour;
  int colour = colourBefore;
  char pathBefore[256] = "";
  KoGET_FTAGSTR(raster_, pathBefore);
  std::string path = pathBefore;
  const auto browse = [&] {
    const auto names = platform::AskForFiles("参照"_sj, "TIFFファイル (*.tif *.TIF)"_sj, platform::FileWish::Open);
    if (!names.empty()) path = names.front().substr(0, platform::WholeLength(names.front(), 255));
  };
  Dialog window(
      "ラスターの設定"_sj,
      {Beside({Note("データサイズ(dot)"_sj), Note(platform::Format("横 %d 縦 %d"_sj, raster.pixelWidth, raster.rows))}),
       Whole(1472, "解像度"_sj, resolution, {.least = 1, .most = 100000}), Colour(301, "表示色"_sj, colour),
       Beside({Text(1473, "パス"_sj, path, 255), Button(1400, "参照"_sj, browse)}), OkCancel()});
  if (window.Run() != 1) return;
  if (resolution != resolutionBefore) {  // otherwise both directions keep theirs
    raster.resolutionX = raster.resolutionY = {static_cast<std::uint32_t>(resolution), 1};
    raster.resolutionUnit = 2;  // inches
    raster.width = raster.pixelWidth * kInch / resolution;
    raster.height = raster.rows * kInch / resolution;
  }
  if (colour != colourBefore) {
    element.colour = static_cast<std::uint16_t>(colour);
    raster.rasterColour = RasterColour(colour);
  }
  Replacement change;
  if (resolution != resolutionBefore || colour != colourBefore) change.Put(raster_, element);
  if (change.Commit() && path != pathBefore) KoSET_FTAGSTR(raster_, path.c_str());
}

const Command<CRasterSet> kCommand("ラスター設定"_sj);

}  // namespace
