// The panel of PDraw: kind and size of what is drawn, its levels, length and slope, and how a run finds its way.
#pragma once

#include "app/piping/pipes/start_window.h"
#include "lib/shared/draw_command.h"

class PipePanel : public DrawCommand {
 protected:
  PipePanel();

  // ---- what is drawn ----

  enum Style { STRAIGHT, BENT, THROUGH, ROUNDED, TURNED_PART, PART };
  Style Draws() const;
  bool IsRun() const { return Draws() <= ROUNDED; }
  bool IsBare() const { return choice_.code.starts_with("19"); }  // a part that tells nothing of a pipe
  int System() const { return choice_.system; }

  RouteRules Rules() const;  // without the line that an offset counts from
  bool HasOffset() const { return Draws() == STRAIGHT && hasOffset_ != 0; }
  double Radius() const;  // of rounded corners
  Pipe NewPipe() const;   // or part
  void TakeLevel(const Network& network, const Anchor& from);

  void MakePanel() override;
  void ShowOtherPanel(std::span<const PanelPart> parts);  // until MakePanel()
  void OnPanelEvent(int part, int before) override;

  PipeStyleChoice choice_{.code = std::string(kStraightRun)};
  PipingMasters masters_;
  PipingSettings settings_;
  LabelSettings labelSettings_;
  AngleSteps steps_;

 private:
  std::vector<Parameter> Parameters() final;
  std::vector<std::string> Entries(int part) final;
  bool Choose() final;

  std::span<const PipeKind> Kinds(bool isInsulation) const;
  const PipeKind& Kind(bool isInsulation) const;
  const PipeSize& Size(bool isInsulation) const;
  void ShowNumbers();
  bool Take(int part, double& value, const int (&limits)[2]);
  void FollowSlope(int changed);
  double Rise() const { return std::fabs(levels_[1] - levels_[0]); }

  struct Remembered {
    std::string keys[5];
    std::string kind, size, insulation, insulationSize;
    int hasInsulation = 0;
  };
  const Remembered& Chosen() const { return remembered_[static_cast<std::size_t>(choice_.system)]; }
  std::array<Remembered, piping::kSystems> remembered_;

  int hasLength_ = 0, takesLevel_ = 0, isSloped_ = 0, hasOffset_ = 0;
  double length_ = 1000, offset_ = 0, radius_ = 99;  // the radius on paper
  double levels_[2] = {};
  double riserLevels_[2] = {3000, 1000};
  int levelLimits_[2] = {-10000, 50000}, lengthLimits_[2] = {1, 99999}, radiusLimits_[2] = {1, 999};
  std::string levelList_ = "600,500,400,300,200,100,0,-100,-200,-300,-400,-500,-600";  // to choose from
  std::string riserLevelList_ = "0,100,200,300,400,500";
  double slope_ = 0;  // degrees; less than 0: as the levels have it
  std::string stepText_ = "標準"_sj;
  std::vector<PanelPart> shown_;
};
