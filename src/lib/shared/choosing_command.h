// Commands whose own panel holds the choosing: elements are taken by frames or one by one, until 完了, while the rest
// of the panel says what is to become of them.
#pragma once

#include "lib/shared/draw_command.h"

class ChoosingCommand : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) override { return corner_ ? ShowRubberFrame(*corner_, cursor) : 0; }

 protected:
  struct Ids {  // of the parts for it; 0: the panel has none
    int removes, inside, crossing, single, done;
  };
  ChoosingCommand(const char* section, std::span<const PanelPart> parts, Ids ids, std::span<const MenuRow> menu = {},
                  SettingsFile file = {})
      : DrawCommand(section, parts, menu, std::move(file)), parts_(parts), ids_(ids) {}

  virtual Awaited Wants() const = 0;  // kinds, and what else they must be
  virtual void OnDone() = 0;          // with chosen_, which is not empty
  virtual void OnChosen() {}          // after each choice
  virtual void OnOtherPart(int /*part*/, int /*before*/) {}
  virtual std::vector<Parameter> OtherParameters() { return {}; }

  // From OnDone(), where another panel (ChangePanel) asks what is to become of them: nothing else is chosen until ESC
  // or StartAgain().
  void EndChoosing() { isChosen_ = true; }
  bool IsChoosing() const { return !isChosen_; }
  bool Removes() const { return removes_ != 0; }  // what is taken leaves the chosen ones
  bool TakesFrames() const { return single_ == 0; }
  void DropChosen();    // what comes next is another choice
  void TakeOneByOne();  // whatever the user chose the last time, which stays as it is. From Choose()

  bool Choose() override;
  void MakePanel() override { ChangePanel(parts_); }
  const char* Prompt() const override;
  bool FigureBegun() const override { return corner_.has_value(); }
  void DropFigure() override { corner_.reset(); }
  bool WorksOnChosen() const override { return isChosen_; }

 private:
  std::vector<Parameter> Parameters() final;
  Awaited Awaits() const final;
  void OnPointEvent(DPOINT point) final;
  void OnPick(PX_NODE* element, DPOINT /*at*/) final { Take({&element, 1}); }
  void OnPanelEvent(int part, int before) final;
  void ChooseWay(int part);
  void Take(std::span<PX_NODE* const> elements);

  const std::span<const PanelPart> parts_;
  const Ids ids_;
  int removes_ = 0;
  int inside_ = 1;
  int crossing_ = 1;
  int single_ = 0;
  std::optional<DPOINT> corner_;
  bool isChosen_ = false;
  bool isOneByOne_ = false;
};
