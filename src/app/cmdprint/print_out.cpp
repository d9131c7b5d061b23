// 印刷: the drawing, or a part of it, on paper or as a PDF file.
#include "app/cmdprint/print_run.h"
#include "lib/plot/messages.h"
#include "lib/plot/request.h"
#include "lib/shared/parameter_panel.h"
#include "lib/shared/plugin_frame.h"

namespace {

// Runs the print command as a round between a window and picking on the drawing. Execute reads the
// set-up, locks the drawing and then carries out what AskWhatToPrint returns, asking again until
// the wish is to leave; an argument can stand in for the first question or, as a request, for the
// whole dialogue. PickRange and PickOrigin put their results in the shared PrintRun, from which
// the output takes its placement. ScalePanel lets the ratio change while an origin is picked, and
// RubberBandProc outlines the range or the sheet at the cursor.
class ScalePanel final : private ParameterPanel {
 public:
  enum Part { SETTINGS = 1, CAPTION, SCALE };

  explicit ScalePanel(PrintRun& run) : ParameterPanel("PLOT", parts_, {}), run_(run) {
    // The twenty entries become one list with commas between them, the form in which the combo box
    // takes its choices.
    for (std::size_t i = 0; i < 20; ++i) scales_ += (i == 0 ? "" : ",") + run.environment.Text("OUT_SCALE", i);
    // The caption is only a pointer into scales_, so that string must not change while the panel
    // is open.
    parts_[2].caption = scales_.c_str();
    ShowPanel();
    ShowScale();
  }
  ~ScalePanel() { ClosePanel(); }

  void Answer(const KO_EVENT_BLOCK& event) {
    const int part = TakeEvent(event.partId, event.partValue).part;
    if (part == SETTINGS) ChangeSettings(run_);
    if (part == SCALE) {
      if (const auto ratio = Read(GetText(SCALE))) run_.ratio = *ratio;
      // Shown again in either case: "1/50" turns into "0.02000", and a text that was refused gives
      // way to the ratio still in force.
      ShowScale();
    }
  }

 private:
  void ShowScale() { SetText(SCALE, platform::Format("%.5f", run_.ratio).c_str()); }

  // "0.5" or "1/50"; nothing for anything else.
  static std::optional<double> Read(const std::string& text) {
    // Checked before strtod, which would also take signs, blanks, exponents and "inf".
    if (text.empty() || text.size() > 20 || text.find_first_not_of("0123456789./") != text.npos) return std::nullopt;
    char* end = nullptr;
    double ratio = std::strtod(text.c_str(), &end);
    if (*end == '/') {
      const char* const divisor = end + 1;
      // For "1/50" the first number stops at the slash with 1, and the second makes it 0.02. "1/"
      // has no divisor and is refused here; "1/0" becomes infinite and "1/2/3" leaves a rest, so
      // both fail the last test.
      ratio /= std::strtod(divisor, &end);
      if (end == divisor) return std::nullopt;
    }
    return *end == '\0' && ratio > 0 && std::isfinite(ratio) ? std::optional(ratio) : std::nullopt;
  }

  PrintRun& run_;
  std::string scales_;
  PanelPart parts_[3] = {
      {PanelPart::PUSH, SETTINGS, "環境設定"_sj, {0, 0, 8, 1}},
      {PanelPart::TEXT, CAPTION, "倍率"_sj, {0, 1, 4, 1}},
      {PanelPart::COMBO, SCALE, "", {4, 1, 12, 1}, nullptr, "倍率"_sj, kPositiveNumber},
  };
};

class CPrintOut final : public CCmdBase {
 public:
  void Execute() override;
  int RubberBandProc(DPOINT cursor) override;

 private:
  bool Prepare();  // false when something keeps the command from printing, which it has said
  void LogSetUp();
  void PrintAsAsked();
  bool PickRange();  // false ends the command
  bool PickOrigin();
  int Wait(KO_EVENT_BLOCK& event, std::uint32_t mask, const char* prompt);
  DRECT SheetAround(DPOINT centre) const;

  std::unique_ptr<PrintRun> run_;
  // The first corner of a range, set only while PickRange waits for the second. RubberBandProc
  // tells by it whether to draw a range or a sheet.
  std::optional<DPOINT> corner_;
};

const Command<CPrintOut> kCommand("印刷"_sj);

void CPrintOut::Execute() {
  PX_DB* const drawing = KoGET_NOWDB();
  if (drawing == nullptr) return;
  run_ = std::make_unique<PrintRun>(*drawing);
  // Comes before the lock and the change of input mode, so that leaving here has nothing to undo.
  if (!Prepare()) return;
  KoInputScaleModeOff();  // points are drawing units
  KoInputScaleModeSleep();
  KoLOCK_DB();
  // A shared_ptr calls its deleter even when it holds null, so this runs on each return below. It
  // undoes the lock and the sleep of the scale mode.
  const std::shared_ptr<void> atEnd(nullptr, [this](void*) {
    run_->Log().Line("--------------------[終了]----------------------"_sj);
    KoUNLOCK_DB();
    KoInputScaleModeWakeup();
  });

  const std::string& argument = CmdArgText();
  if (argument == plot::kRequest) return PrintAsAsked();
  Wish wish = argument == "/AREAFIRST" ? Wish::Range : argument == "/POINTSET" ? Wish::Origin : AskWhatToPrint(*run_);
  // With the scale given instead of fitted, PickOrigin opens the scale panel and can show the
  // sheet.
  if (argument == "/POINTSET") run_->fits = 0;
  for (; wish != Wish::Leave; wish = AskWhatToPrint(*run_)) {
    // False from either pick ends the command; true leads back to the window with the new values.
    if (wish == Wish::Range && !PickRange()) return;
    if (wish == Wish::Origin && !PickOrigin()) return;
    if (wish == Wish::SetUp) {
      ChooseSetUp(*run_);
      LogSetUp();
    }
  }
}

bool CPrintOut::Prepare() {
  ReadSetUps(*run_);
  // With five set-ups a stored number of 6 ends up here. It has to be caught before ReadSetUp,
  // which makes file names from the number, and before the window, which uses it as an index.
  if (run_->number > static_cast<int>(run_->setUps.size())) {
    plot::ShowMessage(340);
    run_->number = 1;  // the next start finds it in order
    WriteSetUps(*run_);
    return false;
  }
  ReadSetUp(*run_);
  LogSetUp();
  const PX_DBHEAD& info = *run_->drawing.info;
  if (info.paperWidth > 0 && info.paperHeight > 0 && info.scale > 0) return true;
  run_->Log().Error("ERROR!:用紙サイズ異常"_sj);
  plot::ShowMessage(330);
  return false;
}

void CPrintOut::LogSetUp() {
  const plot::Log log = run_->Log();
  log.Line("------------------[PLOTOUT]---------------------");
  log.Line(platform::Format("ﾌﾟﾛｯﾀ番号: %d"_sj, run_->number));
  log.Drawing(*run_->drawing.info);
}

void CPrintOut::PrintAsAsked() {
  const plot::Request request = plot::ReadRequest();
  // Only what the request contains replaces the values of the fresh run; the rest keeps its
  // defaults. A ratio also switches fitting off, as Placement would otherwise ignore it.
  if (request.centre) {
    run_->hasOrigin = 1;
    run_->origin = *request.centre;
  }
  if (request.range) {
    run_->hasRange = 1;
    run_->range = *request.range;
  }
  if (request.ratio) {
    run_->fits = 0;
    run_->ratio = *request.ratio;
  }
  plot::AnswerRequest(Print(*run_));
}

// ---- picking on the drawing ----

int CPrintOut::Wait(KO_EVENT_BLOCK& event, std::uint32_t mask, const char* prompt) {
  // The fields are filled in anew for each wait, since the callers use one event block for the
  // whole pick.
  event.mask = mask;
  event.reserved[0] = 0x0F;
  event.snapMask = 0xFF;
  event.rubberBand = RubberBandCallback;
  KoDSP_MSG(prompt);
  return KoGET_EVENT(&event);
}

bool CPrintOut::PickRange() {
  KO_EVENT_BLOCK event{};
  // However the pick ends, the corner is forgotten; otherwise a later PickOrigin would draw a
  // range from it instead of the sheet.
  const std::shared_ptr<void> atEnd(nullptr, [this](void*) { corner_.reset(); });
  for (;;) {
    const int happened =
        corner_ ? Wait(event, PEV_ESC | PEV_GETPOS | PEV_CALLBACK, "終点の位置を指定してください。(ESC=始点指示)"_sj)
                : Wait(event, PEV_ESC | PEV_GETPOS, "始点の位置を指定してください。(ESC=取消)"_sj);
    if (happened == 0) return false;
    if (happened == PEV_ESC) {
      return corner_.has_value();  // the range is what it was before
    } else if (happened == PEV_GETPOS && !corner_) {
      corner_ = event.point;
    } else if (happened == PEV_GETPOS && event.point.x != corner_->x && event.point.y != corner_->y) {
      // The corners may be picked in any order: (10, 50) and (40, 20) give left 10, top 50, right
      // 40, bottom 20.
      const auto [left, right] = std::minmax(corner_->x, event.point.x);
      const auto [bottom, top] = std::minmax(corner_->y, event.point.y);
      run_->range = {left, top, right, bottom};
      run_->hasRange = 1;
      return true;
    }
  }
}

bool CPrintOut::PickOrigin() {
  KO_EVENT_BLOCK event{};
  std::optional<ScalePanel> panel;
  if (run_->fits == 0) panel.emplace(*run_);
  // The outline of the sheet follows the cursor only when there is a panel, because its size
  // depends on a given scale.
  const std::uint32_t mask = PEV_ESC | PEV_GETPOS | (panel ? PEV_CALLBACK | PEV_PBOX : 0);
  for (;;) {
    switch (Wait(event, mask, "中心の位置を指定してください。(ESC=取消)"_sj)) {
      case 0:
      case PEV_ESC: return false;
      case PEV_PBOX: panel->Answer(event); break;
      case PEV_GETPOS:
        run_->hasOrigin = 1;
        run_->origin = event.point;
        // At a given scale the origin also decides what part is printed: the piece of the drawing
        // that the paper holds around that point. This replaces a range picked earlier.
        if (panel) {
          run_->hasRange = 1;
          run_->range = SheetAround(event.point);
        }
        return true;
      default: break;
    }
  }
}

// What of the drawing the paper holds at the given scale.
DRECT CPrintOut::SheetAround(DPOINT centre) const {
  const plot::Paper paper = run_->Paper();
  // Paper of 420 × 297 at ratio 1 and a PaperScale of 0.02 covers 21000 × 14850 drawing units.
  const double scale = run_->ratio * plot::PaperScale(run_->drawing);
  const double width = paper.width / scale;
  const double height = paper.height / scale;
  return {centre.x - width / 2, centre.y + height / 2, centre.x + width / 2, centre.y - height / 2};
}

int CPrintOut::RubberBandProc(DPOINT cursor) {
  // The range is drawn from the raw corner to the cursor without sorting the sides, as the outline
  // is the same either way.
  const DRECT r = corner_ ? DRECT{corner_->x, corner_->y, cursor.x, cursor.y} : SheetAround(cursor);
  const DPOINT corners[] = {{r.left, r.top, 0}, {r.right, r.top, 0}, {r.right, r.bottom, 0}, {r.left, r.bottom, 0}};
  // The remainder closes the outline: the fourth line runs from corner 3 back to corner 0.
  for (std::size_t i = 0; i < 4; ++i) KoRUB_LINEADD(0, corners[i], corners[(i + 1) % 4]);
  KoRUB_DSPALL(0);
  return 1;
}

}  // namespace
