// ﾋﾞｭｰ空間: shows the model through one of the frames on the paper. With several, one is clicked.
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"

namespace {

class CEditDispView final : public DrawCommand {
 public:
  CEditDispView() : DrawCommand("", {}, {}) {}

 private:
  bool Choose() override;
  const char* Prompt() const override { return "表示するレイアウト枠を指定してください。(ESC=終了)"_sj; }
  Awaited Awaits() const override { return {PEV_GETELEM, PX_KIND_VIEWPORT}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPick(PX_NODE* frame, DPOINT at) override;

  bool isShown_ = false;
};

// False: there is nothing to pick.
bool CEditDispView::Choose() {
  if (isShown_) return false;
  KoDspPaper();
  PX_NODE* frame = nullptr;
  const int count = KoCountViewPort(&frame);
  if (count == 0) Say("レイアウト枠は存在しません。"_sj, "ViewPort");
  if (count == 1) KoDspView(frame);
  return count > 1;
}

void CEditDispView::OnPick(PX_NODE* frame, DPOINT /*at*/) {
  isShown_ = KoDspView(frame) != 0;
  if (isShown_) StartAgain();
}

const Command<CEditDispView> kCommand("ﾋﾞｭｰ空間"_sj);

}  // namespace
