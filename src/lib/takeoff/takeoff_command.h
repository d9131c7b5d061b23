// 拾い出し集計, whatever it counts: its range, what it takes off, table, printed form and files. A plug-in adds what
// only it can tell: which rows an element gives.
#pragma once

#include "lib/shared/draw_command.h"
#include "lib/takeoff/takeoff_table.h"

struct TakeoffTarget {  // of 集計対象の設定
  std::string name;
  std::vector<std::string> codes;
  int state = 1;  // 0: it is not counted
};

// Rows of runs are kept apart by these.
struct TakeoffApart {
  int lineType = 1, colour = 1, lineWidth = 0, layer = 1;
};

struct TakeoffSetup {
  const char* section;          // of its settings
  SettingsFile settings;        // and of what can be counted
  platform::DataFolder folder;  // of the table's look and the work file
  const char* workFile;         // and the key that may name another
  const char* workFileKey = "WORKCSV";
  const char* look = "d_syuukei.okcf";
  const char* targetsKey = "SELECT";  // names the section with what can be counted
  const char* targets = "";
  std::string_view offAtFirst;  // what has such a code, unless the user switches it on; empty: nothing
  const char* keepsLinesApart = "線種ごとに配線を集計する"_sj;
  TakeoffLimits limits;
  TakeoffApart apart;         // unless the settings tell
  int whole = 1;              // likewise: the whole drawing instead of frames
  bool countsHidden = false;  // in the whole drawing: also what lies on hidden layers
  bool showsCounted = false;  // likewise: it stays highlighted until ESC
  bool drawsEmpty = false;    // tables and forms without rows, too
};

using PageLayers = std::map<int, PX_LAYERINFO>;  // by page, each asked for once

extern const std::span<const PanelPart> kTakeoffPanel;  // ids up to 9

class TakeoffCommand : public DrawCommand {
 public:
  int RubberBandProc(DPOINT cursor) override;

 protected:
  explicit TakeoffCommand(TakeoffSetup setup, std::span<const PanelPart> parts = kTakeoffPanel);

  // Lights up in a frame.
  virtual bool IsCounted(PX_NODE* /*element*/, std::span<const TakeoffTarget> /*targets*/) const { return true; }
  virtual void Renew(std::span<PX_NODE* const> /*elements*/) {}  // brings them up to date before they are counted
  virtual void Count(PX_NODE* element, std::span<const TakeoffTarget> targets, Takeoff& takeoff) = 0;
  virtual bool Complete(std::vector<TakeoffRow>& /*rows*/) { return true; }  // false: the user has seen the result
  virtual void OnTargets(std::vector<TakeoffTarget>& /*targets*/) {}         // he chose: each state is 0 or 1
  virtual void OnOtherPart(int /*part*/) {}

  // What a run looks like goes into the row; gives the part of its key that keeps it apart.
  std::string TakeLook(PX_NODE* group, TakeoffRow& row, int otherTag = 0) const;  // of members that don't count for it
  bool HasRows() const;                                                           // says that there are none
  bool ChooseTargets();                              // 集計対象の設定; false: cancelled
  bool TakeOff(std::span<PX_NODE* const> elements);  // false: the user stopped it
  void Clear();                                      // the work file becomes empty

  bool Choose() override;
  std::vector<Parameter> Parameters() override;

  const TakeoffSetup setup_;
  std::vector<TakeoffRow> rows_;  // what table, form and files show

 private:
  void MakePanel() override { ShowPanel(); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return corner_ || placesTable_ || showsCounted_; }
  void DropFigure() override;
  void OnUndo() override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void TakeOffRange();
  void TakeOffAll();
  std::string WorkFile() const;
  void ReadRows();
  bool Write() const;
  void ReadHeading();  // from the drawing
  TakeoffHeading Heading() const;
  void MakeTable();
  std::vector<ElementTree> TableAt(DPOINT point) const;
  void PrintForm();
  void Export() const;
  void Import();

  TakeoffTable table_;
  std::vector<TakeoffTarget> targets_;
  TakeoffHeading heading_;
  std::string printerName_;
  TakeoffApart apart_;
  int whole_;
  std::optional<DPOINT> corner_;
  bool placesTable_ = false;
  bool showsCounted_ = false;
  std::vector<ElementTree> drawn_;  // the table that hovers
  mutable PageLayers layers_;       // while it counts
};

// The whole drawing: on visible layers, or on all of them.
std::vector<PX_NODE*> ElementsToCount(bool onHiddenLayers = false);
