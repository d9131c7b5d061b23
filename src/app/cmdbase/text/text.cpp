// 文字列: the text of the panel goes to each point that is given.
#include "app/cmdbase/text/text_command.h"

namespace {

// Holds the typed text in text_, since the elements only point to its characters. While it is
// empty there is no rubber band and a point appends nothing.
class CDrawText final : public TextCommand {
 public:
  CDrawText() : TextCommand(ONE_LINE) {}
  int RubberBandProc(DPOINT cursor) override {
    return text_.empty() ? 0 : ShowRubberBand(NewText(Style(), cursor, text_.c_str()));
  }

 private:
  void OnPanelMade() override;
  void OnPanelEvent(int part, int before) override;
  void OnPointEvent(DPOINT point) override {
    if (!text_.empty()) AppendFigure(NewText(Style(), point, text_.c_str()));
  }

  std::string text_;
};

void CDrawText::OnPanelMade() {
  // The common part goes first, so that the slant and the attributes are set before typing begins.
  TextCommand::OnPanelMade();
  Focus(TEXT);
}

void CDrawText::OnPanelEvent(int part, int before) {
  TextCommand::OnPanelEvent(part, before);
  if (part == TEXT) text_ = GetText(TEXT);
}

const Command<CDrawText> kCommand("文字列"_sj);

}  // namespace
