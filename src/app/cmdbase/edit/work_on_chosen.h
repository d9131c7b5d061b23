// Commands without a panel: what they do, they do with each choice of elements, and then ask for others.
#pragma once

#include "lib/shared/draw_command.h"

class WorkOnChosen : public DrawCommand {
 protected:
  WorkOnChosen(const char* section, std::uint32_t kinds, int options = 1)
      : DrawCommand(section, {}, {}), kinds_(kinds), options_(options) {}

  // On chosen_, which is no longer highlighted. It may hold other kinds, too, when the user chose before the command.
  virtual void Work() = 0;

  const std::uint32_t kinds_;

 private:
  std::vector<Parameter> Parameters() final { return {{"枠検出モード"_sj, options_}}; }

  bool Choose() final {
    while (ChooseElements(kinds_, options_) && chosen_) {
      KoDSP_HILIGHT_MOFF(chosen_.get());
      Work();
      chosen_.reset();
    }
    return false;
  }

  const char* Prompt() const final { return ""; }
  bool FigureBegun() const final { return false; }
  void DropFigure() final {}

  int options_;
};
