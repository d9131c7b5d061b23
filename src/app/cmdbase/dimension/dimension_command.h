// What the dimension commands have in common: the measured value in their panel, which the user may replace by a text
// of his own, the window of their settings, and the figure that hovers until it is drawn.
#pragma once

#include <span>

#include "app/cmdbase/dimension/figure.h"
#include "app/cmdbase/dimension/settings_window.h"
#include "lib/records/roles.h"
#include "lib/shared/draw_command.h"

class DimensionCommand : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) override;  // shows the figure

 protected:
  struct Parts {
    int value;
    int group;  // a radio: as a group, or single elements
    int settings;
    int prefix = 0;
  };
  // `prefixes` names the texts to put before the number, in the file of the settings.
  DimensionCommand(const char* section, std::span<const PanelPart> panel, std::span<const MenuRow> menu, Parts parts,
                   const DimensionWindow& window, const DimensionPrefixes* prefixes = nullptr,
                   const SettingsFile& file = SettingsFile::Configured("DIM"));

  virtual std::optional<DimensionFigure> MakeFigure(DPOINT cursor) const = 0;  // that a click would draw
  virtual std::optional<double> Value() const = 0;  // what the next figure measures, as soon as that is known
  virtual std::string NumberText(double value) const { return settings_.NumberText(value); }
  virtual void OnPart(int /*part*/, int /*before*/) {}

  void ForgetTyped() { typed_.clear(); }  // the panel shows the value again
  DimensionFigure NewFigure(double value) const;
  bool Append(const DimensionFigure& figure, PX_ROLE role, PX_DIMENSION kind);

  std::vector<Parameter> WithCommon(std::vector<Parameter> parameters);
  void OnPanelMade() override;

  DimensionSettings settings_;

 private:
  void ShowState() final;
  void OnPanelEvent(int part, int before) final;
  std::vector<std::string> Entries(int part) final;
  std::string Prefix() const;

  const char* section_;
  const Parts parts_;
  const DimensionWindow& window_;
  const SettingsFile file_;
  std::vector<std::string> prefixes_;
  int prefix_ = 0;
  int grouped_ = 1;
  double markSize_ = 1;

  std::optional<double> value_;
  std::string shown_;  // in the panel
  std::string typed_;  // by the user, instead of the value
};
