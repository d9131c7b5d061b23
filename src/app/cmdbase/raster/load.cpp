// ラスター読込: puts the scanned sheet of a TIFF file into the drawing, by its middle or a corner and at an angle that
// is typed or shown. Started with the name of a file, it lays the sheet on the drawing's own.
#include <numbers>

#include "app/cmdbase/raster/raster_command.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/stored_parameters.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

namespace {

enum Part { ANCHOR = 30, ANGLE_FIXED, ANGLE, MEASURED = 81 };

constexpr PanelPart kPanel[] = {
    {PanelPart::TEXT, 20, "基点"_sj, {6, 0, 4, 1}, {0, 1, 6, 1}},
    {PanelPart::LIST, ANCHOR, "中央,左下,右下,左上,右上"_sj, {0, 0, 6, 1}, {6, 1, 10, 1}},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {19, 0, 6, 1}, {0, 2, 6, 1}},
    {PanelPart::COMBO, ANGLE, "0,30,45,60,90,180,270", {11, 0, 8, 1}, {6, 2, 10, 1}, nullptr, "角度"_sj, kAngleNumber},
    {PanelPart::CHECK, MEASURED, "倍率"_sj, {26, 0, 6, 1}, {0, 3, 6, 1}},
};

constexpr const char* kSection = "RASINF";
constexpr const char* kCaption = "ラスター読込"_sj;

bool OffersMeasuring() { return GetCmdParaInt(kSection, "BAI", 0) != 0; }

class CRasterLoad final : public DrawCommand {
 public:
  CRasterLoad() : DrawCommand(kSection, std::span(kPanel).first(OffersMeasuring() ? 5 : 4), {}) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override;
  bool Choose() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return position_.has_value(); }
  void DropFigure() override { position_.reset(); }
  void StepBack() override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  bool ReadSheet(const std::string& name);
  void LayOnSheet();
  PX_ELEMENT Placed(DPOINT position, double angle) const;
  void Finish(double angle);
  void Append();

  std::string name_;
  std::unique_ptr<PX_PICTURE, decltype([](PX_PICTURE* picture) { PXioFreePicture(picture); })> picture_;
  PX_ELEMENT sheet_{};
  double scale_ = 1;  // of the drawing
  int anchor_ = 0;
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true, .on = 1};
  int isMeasured_ = 0;
  std::optional<DPOINT> position_;
  std::optional<double> shownAngle_;  // where sizes are measured, which comes last
  std::vector<DPOINT> measured_;      // the ends of the width, then of the height
  bool isDone_ = false;
};

std::vector<Parameter> CRasterLoad::Parameters() {
  std::vector<Parameter> parameters{{"HAITI", anchor_, ANCHOR}, {"iangleFg", "danglemode", angle_}};
  if (OffersMeasuring()) parameters.emplace_back(nullptr, isMeasured_, MEASURED);
  return parameters;
}

const char* CRasterLoad::Prompt() const {
  if (shownAngle_) {
    return measured_.size() % 2 == 0 ? "始点の位置を指定してください"_sj : "終点の位置を指定してください"_sj;
  }
  return position_ ? "配置角度を指定してください。(ESC=位置指示)"_sj : "配置点を指定してください。(ESC=終了)"_sj;
}

// ---- the file ----

bool CRasterLoad::Choose() {
  if (isDone_) return false;
  const bool isNamed = CmdArgText().size() >= 4;
  if (isNamed) {
    name_ = CmdArgText();
  } else {
    char folder[257] = "";
    KoGetSysIni("SYSTEM", "ZUMENDIR", folder);
    const auto names = platform::AskForFiles(kCaption, "TIFF G4ファイル (*.tif *.TIF *.tiff);;All Files (*)"_sj,
                                             platform::FileWish::Open, {}, folder);
    if (names.empty()) return false;
    name_ = names.front();
  }
  if (!ReadSheet(name_)) return false;
  if (isNamed) LayOnSheet();
  return !isNamed;
}

bool CRasterLoad::ReadSheet(const std::string& name) {
  const auto say = [](const char* text) {
    platform::Ask(OwnerWindow(), text, kCaption, platform::Icon::Warning);
    return false;
  };
  const std::optional<std::string> file = platform::ReadFile(platform::PathOf(name));
  if (!file) return say("ファイルオープンエラー"_sj);
  picture_.reset(PXioCreatePicture(file->data(), file->size()));
  sheet_.type = PX_TYPE_RASTER;
  sheet_.colour = 7;
  sheet_.raster.rasterColour = 0xFFFFFF;
  sheet_.picture = picture_.get();
  if (VtRst_ExpandRstrData(&sheet_) == 0) return say("ファイル読み取りエラー"_sj);
  sheet_.raster.scaleX = sheet_.raster.scaleY = 1;
  PX_DBHEAD head;
  KoGET_DB_HEAD(&head);
  scale_ = head.scale;
  return true;
}

// ---- placing ----

PX_ELEMENT CRasterLoad::Placed(DPOINT position, double angle) const {
  constexpr geometry::Vector kToMiddle[] = {{0, 0}, {0.5, 0.5}, {-0.5, 0.5}, {0.5, -0.5}, {-0.5, -0.5}};
  PX_ELEMENT sheet = sheet_;
  PX_RASTER& raster = sheet.raster;
  const geometry::Vector way = kToMiddle[anchor_];
  const geometry::Vector toMiddle{way.x * raster.width * raster.scaleX / scale_,
                                  way.y * raster.height * raster.scaleY / scale_};
  raster.centre = geometry::Moved(position, geometry::Turned(toMiddle, angle));
  raster.angle = angle;
  raster.sine = std::sin(angle);
  raster.cosine = std::cos(angle);
  return sheet;
}

double AngleTo(DPOINT from, DPOINT to) { return geometry::NormalizeAngle(std::atan2(to.y - from.y, to.x - from.x)); }

int CRasterLoad::RubberBandProc(DPOINT cursor) {
  if (shownAngle_) return measured_.size() % 2 == 0 ? 0 : ShowRubberBand(MakeLine(measured_.back(), cursor));
  const PX_RASTER raster =
      Placed(position_.value_or(cursor), position_ ? AngleTo(*position_, cursor) : angle_.Or(0)).raster;
  const auto corner = [&](double across, double up) {
    return geometry::Moved(
        raster.centre, geometry::Turned({across * raster.width / scale_, up * raster.height / scale_}, raster.angle));
  };
  const DPOINT corners[] = {corner(-0.5, -0.5), corner(0.5, -0.5), corner(0.5, 0.5), corner(-0.5, 0.5)};
  for (int i = 0; i < 4; ++i) AddRubberElement(MakeLine(corners[i], corners[(i + 1) % 4]));
  return ShowRubberBand(MakeLine(position_.value_or(cursor), cursor));
}

void CRasterLoad::OnPointEvent(DPOINT point) {
  if (shownAngle_) {
    if (measured_.size() % 2 != 0 && geometry::Distance(measured_.back(), point) <= Tolerance()) return;
    measured_.push_back(point);
    if (measured_.size() == 4) Append();
  } else if (position_) {
    Finish(AngleTo(*position_, point));
  } else {
    position_ = point;
    if (angle_.on != 0) Finish(angle_.value);
  }
}

void CRasterLoad::OnPanelEvent(int part, int /*before*/) {
  const double turns = std::ceil(std::abs(angle_.typed) / 360 - 1);  // beyond the first
  if (part == ANGLE && turns > 0) Show(angle_, angle_.typed - std::copysign(360 * turns, angle_.typed));
  if (position_ && !shownAngle_ && (part == ANGLE_FIXED || part == ANGLE) && angle_.on != 0) Finish(angle_.value);
}

void CRasterLoad::StepBack() {
  if (!measured_.empty()) return measured_.pop_back();
  shownAngle_.reset();
  position_.reset();
}

void CRasterLoad::Finish(double angle) {
  shownAngle_ = angle;
  if (isMeasured_ == 0) Append();
}

// The sheet becomes as wide and as high as was measured.
void CRasterLoad::Append() {
  constexpr int kSizesData = 39;
  double sizes[2] = {};
  if (!measured_.empty()) {
    sizes[0] = geometry::Distance(measured_[0], measured_[1]);
    sizes[1] = geometry::Distance(measured_[2], measured_[3]);
    sheet_.raster.scaleX = sizes[0] * scale_ / sheet_.raster.width;
    sheet_.raster.scaleY = sizes[1] * scale_ / sheet_.raster.height;
  }
  PX_ELEMENT sheet = Placed(*position_, *shownAngle_);
  sheet.layer = WithCurrentAttributes(PX_ELEMENT{}).layer;
  Replacement change;
  change.Add(sheet);
  if (change.Commit()) {
    if (!measured_.empty()) {
      char data[256] = {1};  // and the sizes behind what others keep there
      std::memcpy(data + 10, sizes, sizeof sizes);
      PXioSetExtrData(change.Made(), kSizesData, data);
    }
    if (GetCmdParaInt(kSection, "bSaveFname", 0) != 0) KoSET_FTAGSTR(change.Made(), name_.c_str());
  }
  isDone_ = true;
  StartAgain();
}

// From its lower left corner, turned when the sheet stands the other way.
void CRasterLoad::LayOnSheet() {
  PX_DBHEAD head;
  KoGET_DB_HEAD(&head);
  const PX_RASTER& raster = sheet_.raster;
  const bool turns = (head.paperHeight < head.paperWidth) != (raster.width > raster.height);
  const double width = (turns ? raster.height : raster.width) / scale_;
  const double height = (turns ? raster.width : raster.height) / scale_;
  anchor_ = 0;
  position_ = DPOINT{width / 2, height / 2, 0};
  Finish(turns ? std::numbers::pi / 2 : 0);
}

const Command<CRasterLoad> kCommand(kCaption);

}  // namespace
