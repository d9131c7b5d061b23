// What 文字列 and 文字列複 have in common: how the text looks, as the panel shows it and both remember it. The
// attributes of the drawing in front keep step with it.
#pragma once

#include "app/cmdbase/text/new_text.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/fonts.h"

enum TextPart {
  VERTICAL = 1,
  ANGLE = 3,
  ALIGNMENT = 5,
  TEXT = 7,  // of 文字列
  PITCH = 9,
  HEIGHT = 11,
  RATIO = 13,
  FONT = 15,
  ITALIC = 16,
  LINE_PITCH = 17,  // of 文字列複, and so is the next
  ITALIC_OF_LINES = 18,
};

class TextCommand : public DrawCommand {
 protected:
  enum Kind { ONE_LINE, LINES };
  explicit TextCommand(Kind kind);

  std::vector<Parameter> Parameters() override;
  void OnPanelMade() override;
  void OnPanelEvent(int part, int before) override;

  int alignment_ = 3;
  TextStyle Style() const;

 private:
  std::vector<std::string> Entries(int /*part*/) override { return fonts_; }
  const char* Prompt() const override { return "文字入力後、作図する位置を指定してください。(ESC=取消)"_sj; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnAttributes() override;
  void TellAttributes();

  const Kind kind_;
  const std::vector<std::string> fonts_ = BuildFontNameList();
  PX_DB* drawing_ = nullptr;  // whose attributes know the settings

  FixedValue height_{.check = 0, .edit = HEIGHT, .typed = 3};
  FixedValue pitch_{.check = 0, .edit = PITCH, .any = true, .least = 0};
  FixedValue ratio_{.check = 0, .edit = RATIO, .typed = 0.8};
  FixedValue angle_{.check = 0, .edit = ANGLE, .angle = true, .any = true};
  int vertical_ = 0;
  int italic_ = 0;
  double slant_ = 0;
  std::string font_ = "VectorFont";
};
