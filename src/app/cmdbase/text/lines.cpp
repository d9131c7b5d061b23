// 文字列複: several lines, typed in a window, stand below each other, or beside each other from right to left.
#include "app/cmdbase/text/lines_input.h"
#include "app/cmdbase/text/text_command.h"
#include "lib/shared/geometry.h"
#include "platform/number_text.h"

namespace {

// Keeps the typed lines and makes them into one text element each. The rubber band and the final
// figure both come from LayOut, so what is shown at the cursor is what a point appends.
class CDrawTextMulti final : public TextCommand {
 public:
  CDrawTextMulti() : TextCommand(LINES) {}
  int RubberBandProc(DPOINT cursor) override { return ShowRubberBand(LayOut(cursor)); }

 private:
  std::vector<Parameter> Parameters() override;
  bool Choose() override;
  void OnPanelMade() override;
  void OnPanelEvent(int part, int before) override;
  void OnPointEvent(DPOINT point) override;
  void OnUndo() override { StartAgain(); }

  std::vector<PX_ELEMENT> LayOut(DPOINT base) const;

  std::vector<std::string> lines_;
  double linePitch_ = 4.5;  // millimetres on the paper
};

std::vector<Parameter> CDrawTextMulti::Parameters() {
  std::vector<Parameter> parameters = TextCommand::Parameters();
  parameters.emplace_back("GYOUKANKAKU", linePitch_, InWords{"行間隔 (0:高さの1.5倍)"_sj, 0, 99999});
  return parameters;
}

bool CDrawTextMulti::Choose() {
  if (alignment_ > 9) alignment_ = 3;  // only single texts have the others
  return AskForLines(lines_);
}

void CDrawTextMulti::OnPanelMade() {
  TextCommand::OnPanelMade();
  // A pitch of 0 stands for one and a half times the height, so a height of 3 gives 4.5.
  if (std::abs(linePitch_) < 1e-8) linePitch_ = 1.5 * Style().height;
  linePitch_ = ShowNumber(LINE_PITCH, linePitch_);
}

// What is typed below 0 is a multiple of the character's size across the lines.
void CDrawTextMulti::OnPanelEvent(int part, int before) {
  TextCommand::OnPanelEvent(part, before);
  if (part != LINE_PITCH) return;
  const TextStyle style = Style();
  double typed = platform::ReadNumber(GetText(LINE_PITCH));
  // With height 3 and ratio 0.8, typing -2 gives 6 for horizontal lines and 4.8 for vertical ones.
  if (typed < 0) typed *= -style.height * (style.vertical ? style.widthRatio : 1);
  // Other input leaves the old pitch, which the next line puts back into the panel.
  if (typed > Tolerance() && typed <= MaximumValue()) linePitch_ = typed;
  linePitch_ = ShowNumber(LINE_PITCH, linePitch_);
}

void CDrawTextMulti::OnPointEvent(DPOINT point) {
  AppendFigure(LayOut(point));
  StartAgain();
}

// The elements point to the characters in lines_, so they must be used before the lines change.
std::vector<PX_ELEMENT> CDrawTextMulti::LayOut(DPOINT base) const {
  const TextStyle style = Style();
  const double pitch = linePitch_ / DrawingScale();
  const double extent = static_cast<double>(std::ssize(lines_) - 1) * pitch;
  const int column = (style.alignment - 1) / 3;  // 0 to 2 from the left
  const int row = (style.alignment - 1) % 3;     // from above
  // The first line is shifted so that the whole block is aligned to the base point. Three
  // horizontal lines with a pitch of 4 have an extent of 8: aligned below they stand at +8, +4 and
  // 0, in the middle at +4, 0 and -4.
  DPOINT place = base;
  (style.vertical ? place.x : place.y) += extent * (style.vertical ? 2 - column : row) / 2;

  std::vector<PX_ELEMENT> texts;
  for (const std::string& line : lines_) {
    // A copy is turned about the base, as place itself has to go on in unturned steps.
    DPOINT turned = place;
    KoPointRotScl(&turned, base, style.angle, 1);
    // An empty line makes no element but still takes up its pitch.
    if (!line.empty()) texts.push_back(NewText(style, turned, line.c_str()));
    (style.vertical ? place.x : place.y) -= pitch;
  }
  return texts;
}

const Command<CDrawTextMulti> kCommand("文字列複"_sj);

}  // namespace
