// For commands that fill, hatch or measure areas: the user gives one after another, each in one of several ways. They
// hover as records until the command makes something of them.
#pragma once

#include "lib/shared/draw_command.h"
#include "lib/shared/region/joined_outline.h"
#include "lib/shared/region/outline_trace.h"

enum class RegionWay {
  kAround,
  kTrace,
  kChain,  // what hangs together with one element; a straight line closes it
  kElements,
  kRectangle,
  kPoints,
};

// A way that the command offers.
struct RegionMode {
  // By how much of the area is given: what to ask for, and what once there are other areas. Where a text is missing,
  // the one before it holds.
  using Prompts = const char* [4][2];

  int part;    // its check box; 0 where all modes share a part, to which mode_ is bound
  int number;  // as it is remembered
  RegionWay way;
  const Prompts& prompts;
};

inline constexpr RegionMode::Prompts kPointInside = {
    {"点を指定してください。(ESC=終了)"_sj, "点を指定してください。(ESC=戻る)"_sj}};
inline constexpr RegionMode::Prompts kTraced = {
    {"開始する要素を指定してください。(ESC=終了)"_sj, "開始する要素を指定してください。(ESC=戻る)"_sj},
    {"トレースする方向の要素を指定してください。(ESC=戻る)"_sj}};
inline constexpr RegionMode::Prompts kPickedElements = {
    {"要素を選択してください｡(ESC=終了)"_sj, "要素を選択してください｡(ESC=戻る)"_sj},
    {"要素を選択してください｡(ESC=戻る)"_sj}};
inline constexpr RegionMode::Prompts kTwoCorners = {
    {"始点の位置を指定してください｡(ESC=終了)"_sj, "始点の位置を指定してください。(ESC=戻る)"_sj},
    {"終点の位置を指定してください｡(ESC=始点)"_sj}};
inline constexpr RegionMode::Prompts kPolygon = {
    {"始点の位置を指定してください。(ESC=終了)"_sj, "始点の位置を指定してください。(ESC=戻る)"_sj},
    {"通過点の位置を指定してください。(ESC=始点)"_sj},
    {"通過点の位置を指定してください。(ESC=戻る)"_sj},
    {"通過点もしくは始点の位置を指定してください。(ESC=戻る)"_sj}};

class RegionInput : public DrawCommand {
 public:
  using Outline = std::vector<PX_ELEMENT>;

  int RubberBandProc(DPOINT cursor) override;

 protected:
  RegionInput(const char* section, std::span<const PanelPart> parts, std::span<const MenuRow> menu,
              std::span<const RegionMode> modes, bool mayOverlap, SettingsFile file = {})
      : DrawCommand(section, parts, menu, std::move(file)), modes_(modes), mayOverlap_(mayOverlap) {}

  static constexpr std::size_t kMostAreas = 1000;

  const std::vector<Outline>& Areas() const { return areas_; }
  Outline Outlines() const;  // of all areas in one, each with its ends marked as filled figures have them
  void DropAreas();
  void DropOutline();         // that is begun
  std::size_t Given() const;  // points, choices or elements of the outline that is begun
  bool IsOutlineBegun() const { return Given() > 0; }
  RegionWay Way() const { return Mode().way; }
  void ClosePolygon();             // with a line back to its first point
  void Show();                     // all that hovers, anew
  virtual void ShowAreas() const;  // adds their outlines, or what else they will be
  virtual void OnAreasChanged() {}

  void OnPanelMade() override { ShowMode(); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return IsOutlineBegun() || !areas_.empty(); }
  void StepBack() override;  // a step of the outline, or the last area
  void DropFigure() override;
  void OnPointEvent(DPOINT point) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  static PX_NODE* Hover(PX_ELEMENT element, int colour);

  // Of commands with five modes.
  std::vector<Parameter> Parameters() override {
    return {{"AREAMODE", mode_, InWords{"1:中指定 2:トレース 3:要素指定 4:矩形 5:点指示"_sj, 1, 5}},
            {"SELECT_COLOR", chosenColour_, InWords{"指定した領域の色"_sj, 1, 256}},
            {"DIRECTION_COLOR", wayColour_, InWords{"方向の候補の色"_sj, 1, 256}}};
  }

  int mode_ = 0;  // the number of one of the modes
  int chosenColour_ = 6;
  int wayColour_ = 14;  // of what is offered

 private:
  const RegionMode& Mode() const;
  void ShowMode();
  void Take(const Outline& outline);

  void FindAround(DPOINT point);
  void TakeTrace(OutlineTrace::State state);
  void TakeChain(PX_NODE* element, DPOINT at);
  int AskFor(std::span<const PX_ELEMENT> pieces) const;
  void TakeJoined(JoinedOutline::State state);
  void AddCorner(DPOINT point);
  void AddPoint(DPOINT point);
  Outline Rectangle(DPOINT opposite) const;  // empty when a side is too short
  Outline Lines() const;                     // through the points

  std::span<const RegionMode> modes_;
  bool mayOverlap_;
  std::vector<Outline> areas_;

  std::vector<DPOINT> points_;
  JoinedOutline joined_;
  std::optional<RegionMap> map_;
  std::optional<OutlineTrace> trace_;
};
