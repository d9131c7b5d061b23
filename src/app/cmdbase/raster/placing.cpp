/*
 * Takes a picture from the derived command and turns it into one raster element of the drawing.
 * Choose expands the picture into sheet_, then either lays it on the drawing's sheet by itself or
 * leaves the position and angle to points and the panel. Both ways meet in Finish, which fixes the
 * angle and calls Append, or first waits for four measured points. Until then sheet_ stays a
 * template: Placed makes a copy with centre and angle, for the preview as well as for the final
 * element.
 */
#include "app/cmdbase/raster/placing.h"

#include <numbers>

#include "app/cmdbase/raster/raster_command.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/settings_file.h"

namespace {

enum Part { ANCHOR = 30, ANGLE_FIXED, ANGLE, MEASURED = 81 };

constexpr PanelPart kPanel[] = {
    {PanelPart::TEXT, 20, "基点"_sj, {0, 1, 6, 1}},
    {PanelPart::LIST, ANCHOR, "中央,左下,右下,左上,右上"_sj, {6, 1, 10, 1}},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {0, 2, 6, 1}},
    {PanelPart::COMBO, ANGLE, "0,30,45,60,90,180,270", {6, 2, 10, 1}, nullptr, "角度"_sj, kAngleNumber},
    {PanelPart::CHECK, MEASURED, "倍率"_sj, {0, 3, 6, 1}},
};

constexpr const char* kSection = "RASINF";

int isMeasured = 0;  // until the program ends

bool OffersMeasuring() { return SettingsFile().GetInt(kSection, "BAI", 0) != 0; }

}  // namespace

// Without the setting the last part, the box for measuring, is cut off the panel, so it must stay
// last in kPanel. Parameters leaves it out on the same condition.
PlaceRaster::PlaceRaster()
    : DrawCommand(kSection, std::span(kPanel).first(OffersMeasuring() ? 5 : 4), {}),
      place_{{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true, .on = 1}} {}

std::vector<Parameter> PlaceRaster::Parameters() {
  std::vector<Parameter> parameters{{"HAITI", anchor_, ANCHOR}, {"iangleFg", "danglemode", place_.angle}};
  if (OffersMeasuring()) parameters.emplace_back(nullptr, isMeasured, MEASURED);
  return parameters;
}

const char* PlaceRaster::Prompt() const {
  if (shownAngle_) {
    return measured_.size() % 2 == 0 ? "始点の位置を指定してください"_sj : "終点の位置を指定してください"_sj;
  }
  return place_.point ? "配置角度を指定してください。(ESC=位置指示)"_sj : "配置点を指定してください。(ESC=終了)"_sj;
}

bool PlaceRaster::Choose() {
  // Append has placed the sheet and started the command again; this ends it instead of fetching
  // another picture.
  if (isDone_) return false;
  picture_ = GetPicture();
  if (!picture_) return false;
  sheet_.type = PX_TYPE_RASTER;
  sheet_.colour = 7;
  sheet_.raster.rasterColour = 0xFFFFFF;
  // sheet_ only points to the picture, which picture_ owns and has to keep until the element is in
  // the drawing.
  sheet_.picture = picture_.get();
  if (VtRst_ExpandRstrData(&sheet_) == 0) {
    const bool hasColours = PXioIsBlackAndWhite(picture_.get()) == 0;
    Warn(hasColours ? "モノクロデータではありません。"_sj : "ファイル読み取りエラー"_sj, "ラスター読込"_sj);
    return false;
  }
  // The sheet keeps the size of the scan unless Append sets measured scales. Placed multiplies by
  // these, so they must be set before it is called.
  sheet_.raster.scaleX = sheet_.raster.scaleY = 1;
  if (!LiesOnSheet()) return true;
  LayOnSheet();
  return false;
}

// ---- placing ----

PX_ELEMENT PlaceRaster::Placed(DPOINT position, double angle) const {
  // In the order of the choices of ANCHOR, the way from the anchor to the middle in parts of the
  // size. For the lower left corner of a sheet 200 wide and 100 high in the drawing it is (100,
  // 50); turned by 90 degrees, the centre lies at (-50, 100) from the position.
  constexpr geometry::Vector kToMiddle[] = {{0, 0}, {0.5, 0.5}, {-0.5, 0.5}, {0.5, -0.5}, {-0.5, -0.5}};
  PX_ELEMENT sheet = sheet_;
  PX_RASTER& raster = sheet.raster;
  const geometry::Vector way = kToMiddle[anchor_];
  const double scale = ScanScale();
  const geometry::Vector toMiddle{way.x * raster.width * raster.scaleX / scale,
                                  way.y * raster.height * raster.scaleY / scale};
  raster.centre = geometry::Moved(position, geometry::Turned(toMiddle, angle));
  raster.angle = angle;
  raster.sine = std::sin(angle);
  raster.cosine = std::cos(angle);
  return sheet;
}

int PlaceRaster::RubberBandProc(DPOINT cursor) {
  // With an odd number of points a distance is open, and its line follows the cursor. Between
  // width and height there is nothing to show.
  if (shownAngle_) return measured_.size() % 2 == 0 ? 0 : ShowRubberBand(MakeLine(measured_.back(), cursor));
  const PX_RASTER raster = Placed(place_.PointFor(cursor), place_.AngleFor(cursor)).raster;
  const double scale = ScanScale();
  const auto corner = [&](double across, double up) {
    return geometry::Moved(raster.centre,
                           geometry::Turned({across * raster.width / scale, up * raster.height / scale}, raster.angle));
  };
  const DPOINT corners[] = {corner(-0.5, -0.5), corner(0.5, -0.5), corner(0.5, 0.5), corner(-0.5, 0.5)};
  for (int i = 0; i < 4; ++i) AddRubberElement(MakeLine(corners[i], corners[(i + 1) % 4]));
  return ShowRubberBand(MakeLine(place_.PointFor(cursor), cursor));
}

void PlaceRaster::OnPointEvent(DPOINT point) {
  if (shownAngle_) {
    // An end on top of its start would give the sheet no width or height. The start of the height
    // may lie anywhere, even on the end of the width.
    if (measured_.size() % 2 != 0 && geometry::Distance(measured_.back(), point) <= Tolerance()) return;
    measured_.push_back(point);
    if (measured_.size() == 4) Append();
    return;
  }
  const double angle = place_.AngleFor(point);
  // Remembered before the position is set: with a fixed angle the first point finishes, otherwise
  // it takes a second one that shows the angle.
  const bool isShown = place_.point.has_value();
  if (!isShown) place_.point = point;
  if (isShown || place_.angle.on != 0) Finish(angle);
}

void PlaceRaster::OnPanelEvent(int part, int /*before*/) {
  FixedValue& angle = place_.angle;
  // Whole turns to take off: 400 gives 1 and becomes 40, -725 gives 2 and becomes -5, while 360
  // gives 0 and stays.
  const double turns = std::ceil(std::abs(angle.typed) / 360 - 1);  // beyond the first
  if (part == ANGLE && turns > 0) Show(angle, angle.typed - std::copysign(360 * turns, angle.typed));
  if (place_.point && !shownAngle_ && (part == ANGLE_FIXED || part == ANGLE) && angle.on != 0) Finish(angle.value);
}

void PlaceRaster::DropFigure() {
  measured_.clear();
  shownAngle_.reset();
  place_.point.reset();
}

// Measured points go one at a time; with none left, position and angle go together.
void PlaceRaster::StepBack() { measured_.empty() ? DropFigure() : measured_.pop_back(); }

void PlaceRaster::Finish(double angle) {
  // From here on prompt, rubber band and points deal with measuring, as they go by whether this is
  // set.
  shownAngle_ = angle;
  if (isMeasured == 0 || LiesOnSheet()) Append();
}

// The sheet becomes as wide and as high as was measured.
void PlaceRaster::Append() {
  constexpr int kSizesData = 39;
  double sizes[2] = {};
  if (!measured_.empty()) {
    sizes[0] = geometry::Distance(measured_[0], measured_[1]);
    sizes[1] = geometry::Distance(measured_[2], measured_[3]);
    // Placed divides by the same scale again: a measured 400 at a scan scale of 10 and a width of
    // 2000 gives 2, and 2000 * 2 / 10 is 400. This has to come before Placed, whose centre depends
    // on it.
    sheet_.raster.scaleX = sizes[0] * ScanScale() / sheet_.raster.width;
    sheet_.raster.scaleY = sizes[1] * ScanScale() / sheet_.raster.height;
  }
  PX_ELEMENT sheet = Placed(*place_.point, *shownAngle_);
  sheet.layer = WithCurrentAttributes(PX_ELEMENT{}).layer;
  Replacement change;
  change.Add(sheet);
  if (change.Commit()) {
    if (!measured_.empty()) {
      char data[256] = {1};  // and the sizes behind what others keep there
      std::memcpy(data + 10, sizes, sizeof sizes);
      PXioSetExtrData(change.Made(), kSizesData, data);
    }
    OnPlaced(change.Made());
  }
  isDone_ = true;
  StartAgain();
}

// In its lower left corner, turned when the sheet stands the other way.
void PlaceRaster::LayOnSheet() {
  const PX_DBHEAD head = DrawingHead();
  const PX_RASTER& raster = sheet_.raster;
  // True when one is wider than high and the other is not: paper of 420 by 297 and a scan of 2000
  // by 3000 need a quarter turn, which swaps width and height.
  const bool turns = (head.paperHeight < head.paperWidth) != (raster.width > raster.height);
  const double width = (turns ? raster.height : raster.width) / ScanScale();
  const double height = (turns ? raster.width : raster.height) / ScanScale();
  const bool isCentred = head.originAtCorner == 0;
  anchor_ = 0;
  // Anchor 0 is the middle, so this is where the middle goes. With a width of 200 on a drawing 420
  // wide, x is -110 if the origin is in the centre, which puts the left edge at -210, and 100 if
  // it is in the corner.
  place_.point =
      DPOINT{(width - (isCentred ? head.drawingWidth : 0)) / 2, (height - (isCentred ? head.drawingHeight : 0)) / 2, 0};
  Finish(turns ? std::numbers::pi / 2 : 0);
}
