// A page with all below it hangs on the cursor until it was given its origin and its angle. The main program asks for
// that beside its window about pages, which then comes back.
#include "lib/shared/draw_command.h"
#include "lib/shared/placing.h"
#include "platform/number_text.h"

namespace {

enum Part { SCALE_CAPTION = 1, SCALE, ANGLE_FIXED, ANGLE };

constexpr PanelPart kPanel[] = {
    {PanelPart::TEXT, SCALE_CAPTION, "倍率"_sj, {0, 0, 6, 1}},
    {PanelPart::EDIT, SCALE, "", {6, 0, 10, 1}, "PageTran", "倍率の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {0, 1, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {6, 1, 10, 1}, "PageTran", "角度の入力"_sj, kAngleNumber},
};

struct PagePlace {
  DPOINT origin;
  double scale;
  double angle;
};

void MarkWithAllBelow(PX_MARK* mark, int page) {
  KoSET_MARKPAGE(mark, page);
  for (int below = 0; (below = KoGetDownNextPage(page, below)) != 0;) MarkWithAllBelow(mark, below);
}

class CPlacePage final : public DrawCommand {
 public:
  CPlacePage(int page, const PagePlace& before)
      : DrawCommand("PageTran", kPanel, {}), page_(page), before_(before), result_(before), scale_(before.scale) {
    place_.angle.typed = before.angle * 180 / std::numbers::pi;
    place_.angle.value = before.angle;
  }
  int RubberBandProc(DPOINT cursor) override;

  bool IsAnswered() const { return isAnswered_; }  // the user placed it, or left it where it was
  const PagePlace& Result() const { return result_; }

 private:
  std::vector<Parameter> Parameters() override { return {{nullptr, nullptr, place_.angle}}; }
  bool Choose() override;
  void OnPanelMade() override { ShowNumber(SCALE, scale_); }  // untouched it stays exact
  const char* Prompt() const override {
    return place_.point ? "角度点を指定してください。(ESC=配置点)"_sj : "配置点を指定してください。(ESC=ダイアログ)"_sj;
  }
  bool FigureBegun() const override { return true; }  // it hangs there from the start
  void DropFigure() override { place_.point.reset(); }
  void StepBack() override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;
  void End();

  const int page_;
  const PagePlace before_;
  PagePlace result_;
  double scale_;
  Mark elements_;
  Placing place_{{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true}};
  bool isAnswered_ = false;
};

bool CPlacePage::Choose() {
  if (isAnswered_) return false;
  KoDspModel();
  elements_.reset(KoMARK_MAKE());
  MarkWithAllBelow(elements_.get(), page_);
  return true;
}

int CPlacePage::RubberBandProc(DPOINT cursor) {
  const DPOINT origin = place_.PointFor(cursor);
  const double angle = place_.AngleFor(cursor);
  for (const geometry::Vector way : {geometry::Direction(angle), geometry::Left(geometry::Direction(angle))}) {
    PX_ELEMENT axis = MakeLine(origin, geometry::Moved(origin, way * 100));
    axis.endMark = kEndless;
    AddRubberElement(axis);
  }
  ShowRubberBand();
  return KoMoveWakuRub(before_.origin, origin, angle - before_.angle, scale_ / before_.scale, 0, elements_.get());
}

void CPlacePage::OnPointEvent(DPOINT point) {
  if (!place_.point) {
    place_.point = point;
    return;
  }
  result_ = {*place_.point, scale_, place_.AngleFor(point)};
  End();
}

void CPlacePage::OnPanelEvent(int part, int /*before*/) {
  if (part != SCALE) return;
  scale_ = ShowNumber(SCALE, platform::ReadNumber(GetText(SCALE)));
  if (!(scale_ > 0 && scale_ <= MaximumValue())) scale_ = ShowNumber(SCALE, 1);
}

void CPlacePage::StepBack() { place_.point ? place_.point.reset() : End(); }

void CPlacePage::End() {
  isAnswered_ = true;
  StartAgain();
}

}  // namespace

// 1: the three values are those that the user gave, or left alone; 0: he went on to something else.
extern "C" EXPORTED int GetPageTran(platform::WindowId owner, int page, double* angle, double* scale, DPOINT* origin) {
  ServeOwner(owner);
  CPlacePage command(page < 0 ? KoGetCurrentPage() : page, {*origin, *scale > 0 ? *scale : 1, *angle});
  KoInputScaleModeSleep();  // pages lie in drawing units
  RunCommand(command);
  KoInputScaleModeWakeup();
  if (!command.IsAnswered()) return 0;
  const PagePlace& place = command.Result();
  *angle = place.angle;
  *scale = place.scale;
  *origin = {place.origin.x, place.origin.y, origin->z};
  return 1;
}
