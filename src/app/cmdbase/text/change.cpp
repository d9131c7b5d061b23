// 文字変更: a text that is picked, also in a group, stands in the panel to be typed anew.
#include "lib/shared/draw_command.h"

namespace {

enum Part { TEXT = 7 };

constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, TEXT, "", {0, 0, 68, 1}, "STR_STR", "", kJapaneseText, true},
};

class CEditModText final : public DrawCommand {
 public:
  CEditModText() : DrawCommand("", kPanel, {}) {}
  int RubberBandProc(DPOINT) override { return 0; }

 private:
  const char* Prompt() const override {
    return picked_ == nullptr ? "変更する文字を指定してください。(ESC=取消)"_sj
                              : "文字列を入力してください。(ESC=文字列指定)"_sj;
  }
  Awaited Awaits() const override {
    if (picked_ != nullptr) return {.events = 0};
    return {PEV_GETELEM | PEV_GRPFIND | PEV_LOCKLAYER, PX_KIND_TEXT};
  }
  bool FigureBegun() const override { return picked_ != nullptr; }
  void DropFigure() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  PX_NODE* picked_ = nullptr;
};

void CEditModText::DropFigure() {
  picked_ = nullptr;
  SetText(TEXT, "");
}

void CEditModText::OnPick(PX_NODE* element, DPOINT /*at*/) {
  picked_ = element;
  Hold(element);
  SetText(TEXT, Read(element).characters);
  Focus(TEXT);
}

void CEditModText::OnPanelEvent(int /*part*/, int /*before*/) {
  const std::string typed = GetText(TEXT);
  if (picked_ != nullptr && !typed.empty()) {  // nobody would find an empty one again
    PX_ELEMENT text = Read(picked_);
    text.characters = typed.c_str();
    Replacement change;
    change.Put(picked_, text);
    if (!change.Commit()) return;
  }
  DropFigure();
}

const Command<CEditModText> kCommand("文字変更"_sj);

}  // namespace
