// "基本操作": the sheet and the cursor's place, how the next line will look, where clicks snap, and small tools.
#include <QGridLayout>
#include <QLabel>
#include <QPointer>
#include <QTimer>

#include "lib/widgets/panel_look.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/panels/tool_button.h"
#include "main/server/server.h"
#include "main/system/papers.h"
#include "main/system/system.h"
#include "main/view/grid.h"
#include "main/window/window_table.h"
#include "platform/number_text.h"

using namespace rows;

namespace {

// Bits: a setting of 5 shows the sheet and the snap buttons.
enum Section { kSheet = 1, kLines = 2, kSnaps = 4, kTools = 8 };  // of ToolPanelDispMode

class ToolPanel final : public Form, public platform::MessageTarget {
 public:
  using Form::Form;

  std::intptr_t OnMessage(const platform::Message& message) override {
    constexpr int kShowSheet = 3518;
    if (message.id == WM_COMMAND && message.wParam == kShowSheet) RefreshToolPanel();
    return 0;
  }
};

QPointer<ToolPanel> panel;
std::vector<std::unique_ptr<QWidget>> ownWidgets;  // in its rows
QPointer<QLabel> cursorX, cursorY, cursorDistance;

template <class Widget, class... Arguments>
Widget& Make(Arguments... arguments) {
  auto* const widget = new Widget(arguments...);
  ownWidgets.emplace_back(widget);
  return *widget;
}

// ---- the attributes of new elements ----

// Rows need variables that stay; those of the drawing in front are copied here and back. Without a drawing they remain.
struct Attributes {
  int colour = 1, lineType = 0, lineWidth = 0, startMark = 0, endMark = 0, page = 0, layer = 0;
} shown;

void ReadAttributes() {
  const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr || info->Db() == nullptr) return;
  const KO_SYS_ATR& now = info->attributes;
  // Filled by position, so the order has to match the fields of Attributes. The page comes from
  // the database, not from the attributes.
  shown = {now.colour, now.lineType, now.lineWidth, now.startMark, now.endMark, info->Db()->pages.current, now.layer};
}

// Writes back all the fields, whichever row was changed, so shown must already hold the drawing's
// own; RefreshToolPanel reads them first.
void WriteAttributes() {
  PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr || info->Db() == nullptr) return;
  KO_SYS_ATR& now = info->attributes;
  now.colour = shown.colour;
  now.lineType = shown.lineType;
  now.lineWidth = shown.lineWidth;
  now.startMark = shown.startMark;
  now.endMark = shown.endMark;
  SetCurrentLayer(*info, shown.page, shown.layer);
  PostEvent(PEV_INFO);
  GiveFocusToView();
}

// ---- the sheet ----

std::string CurrentSheetText() {
  const PX_DB* const drawing = GetCurrentCadDb();
  return drawing != nullptr ? SheetText(*drawing->info) : std::string();
}

// Leaves the label in the given pointer, by which ShowCursorPlace writes to it without going
// through the rows.
Row CursorRow(int id, const char* caption, QPointer<QLabel>& label) {
  label = &Make<QLabel>();
  label->setAlignment(Qt::AlignRight);
  return Beside({Note(caption), Own(id, *label)});
}

void ForgetCursorPlace() {
  for (QLabel* const label : {cursorX.data(), cursorY.data(), cursorDistance.data()}) {
    if (label != nullptr) label->clear();
  }
}

// ---- buttons ----

struct SnapTool {
  int id;
  const char* caption;
  int mode;
};

constexpr SnapTool kSnapTools[] = {
    {3404, "中点検出"_sj, 4},  {3405, "任意点検出"_sj, 8},   {3410, "端点検出"_sj, 32},
    {3411, "交点検出"_sj, 64}, {3412, "線上点検出"_sj, 128}, {3418, "円中心検出"_sj, 16},
};

// A checkable button flips itself when clicked, yet SnapModes() decides what it shows: the click
// toggles the mode and asks for a refresh, and the function given to Own sets the check from the
// mode.
Row ButtonFor(const SnapTool& tool) {
  ToolButton& button = Make<ToolButton>(tool.caption);
  button.setCheckable(true);
  QObject::connect(&button, &ToolButton::clicked, [tool] {
    ToggleSnapMode(tool.mode);
    RefreshToolPanel();
  });
  return Own(tool.id, button, [&button, tool] { button.setChecked((SnapModes() & tool.mode) != 0); });
}

// The id names the button and command is what it runs, and they can differ: 3314 posts 1230.
struct CommandTool {
  int id;
  const char* caption;
  int command;
  const char* (*captionOn)() = nullptr;  // while it is on; null: the same
};

constexpr CommandTool kLayerTools[] = {
    {3315, "ﾚｲﾔ追加"_sj, 3315}, {3310, "ﾚｲﾔ設定"_sj, 3310}, {3314, "ﾚｲﾔ分割"_sj, 1230}};

constexpr CommandTool kInputTools[] = {
    {3409, "仮点入力"_sj, 3409},
    {3408, "属性取込"_sj, 1304},
    {3406, "マウス"_sj, 3406, [] { return "キー"_sj; }},
    {3989, "座標入力"_sj, 3989},
    {3999, "2点間中点"_sj, 1332},
    {3516, "グリッド"_sj, 1351, [] { return GridCatchesPoints() ? "ｸﾞﾘ/検"_sj : "ｸﾞﾘ/表"_sj; }},
};

// Needs a command that FindOwnCommand knows, since the result is used without a test; ButtonRows
// asks IsThere first. The function given to Own keeps references to the tool and the command, so
// tools have to come from a table that outlives the panel, not from a temporary.
Row ButtonFor(const CommandTool& tool) {
  const OwnCommand& command = *FindOwnCommand(tool.command);
  ToolButton& button = Make<ToolButton>(tool.caption);
  button.setCheckable(command.checked != nullptr);
  QObject::connect(&button, &ToolButton::clicked, [&command] { PostCommand(command.id); });
  return Own(tool.id, button, [&] {
    button.setEnabled(command.enabled == nullptr || command.enabled());
    if (command.checked == nullptr) return;
    button.setChecked(command.checked());
    // The caption is chosen anew here, so a grid button that is on can change between its two
    // texts.
    button.SetCaption(button.isChecked() && tool.captionOn != nullptr ? tool.captionOn() : tool.caption);
  });
}

bool IsThere(const SnapTool&) { return true; }
bool IsThere(const CommandTool& tool) { return FindOwnCommand(tool.command) != nullptr; }

// Tools without a command are left out and the rest move up. With one of the three layer commands
// absent, two buttons and an empty widget make the row; six snap tools in two columns fill three
// rows with nothing left over.
template <class Tools>
std::vector<Row> ButtonRows(const Tools& tools, std::size_t columns) {
  std::vector<Row> rows;
  std::vector<Row> line;
  for (const auto& tool : tools) {
    if (IsThere(tool)) line.push_back(ButtonFor(tool));
    if (line.size() == columns) rows.push_back(Beside(std::exchange(line, {})));
  }
  if (line.empty()) return rows;
  while (line.size() < columns) line.push_back(Own(0, Make<QWidget>()));  // the others keep their places
  rows.push_back(Beside(std::move(line)));
  return rows;
}

bool IsWanted(Section section) { return (GetCadSystem().window.ToolPanelDispMode & section) != 0; }

std::vector<Row> PanelRows() {
  std::vector<Row> rows;
  const auto add = [&](Section section, std::vector<Row> part) {
    // The section is copied into the condition, which is asked after this function has returned.
    for (const Row& row : part) rows.push_back(Visible([=] { return IsWanted(section); }, row));
  };
  add(kSheet,
      {Beside({Note("用紙"_sj), Note(CurrentSheetText)}), CursorRow(8000, "X", cursorX), CursorRow(8001, "Y", cursorY),
       Visible([] { return GetCadSystem().setup.bDispLastPosFg != 0; }, CursorRow(8002, "距離"_sj, cursorDistance))});
  add(kLines, {Colour(5001, "色"_sj, shown.colour), Picker(5002, "線種"_sj, Pick::LineType, shown.lineType),
               Picker(5004, "線幅"_sj, Pick::LineWidth, shown.lineWidth),
               Beside({Note("端点"_sj), Picker(5000, "", Pick::StartMark, shown.startMark),
                       Picker(5003, "", Pick::EndMark, shown.endMark)}),
               Enabled(MayChooseLayer, Layer(3312, "ﾚｲﾔ"_sj, shown.page, shown.layer))});
  add(kLines, ButtonRows(kLayerTools, 3));
  add(kSnaps, ButtonRows(kSnapTools, 2));
  add(kTools, ButtonRows(kInputTools, 2));
  return rows;
}

}  // namespace

QWidget* CreateToolPanel(QWidget* parent) {
  panel = new ToolPanel(PanelRows());
  panel->setParent(parent);
  FillWithPanelColour(panel);
  constexpr int kBetweenRows = 2;  // pixels: the panel of the running command needs the room above
  static_cast<QGridLayout*>(panel->layout())->setVerticalSpacing(kBetweenRows);
  // The rows of the line section write to shown by themselves; this carries the change on to the
  // drawing.
  for (const int id : {5000, 5001, 5002, 5003, 5004, 3312}) panel->On(id, WriteAttributes);
  // Has to follow the building of the rows, or later parts could still take the keys.
  for (QWidget* const part : panel->findChildren<QWidget*>())
    part->setFocusPolicy(Qt::NoFocus);  // keys are the drawing's
  QObject::connect(panel, &QObject::destroyed, [] { ownWidgets.clear(); });
  return panel;
}

void RefreshToolPanel() {
  // Holds the panel that a refresh is waiting for. A panel deleted before its timer fires takes
  // the timer along and turns this null, so the next panel is not kept waiting, as a plain flag
  // would do.
  static QPointer<QWidget> due;
  if (panel == nullptr || due == panel) return;
  due = panel;
  QTimer::singleShot(0, panel, [] {  // once, however much a command changes
    // Cleared first, so a change made during the refresh can ask for another.
    due = nullptr;
    if (GetCurrentCadWnd() == nullptr) ForgetCursorPlace();
    ReadAttributes();
    panel->Refresh();
    SyncCurrentLayers();
  });
}

// With bDispLastPosFg set, the place is counted from the last input point, or from 0, 0 without
// one: last 10, 20 and cursor 13, 24 show 3, 4 and a distance of 5. Otherwise the distance row is
// hidden, though its label is still filled.
void ShowCursorPlace(DPOINT point) {
  if (GetCadSystem().setup.bDispLastPosFg != 0) {
    const DPOINT last = LastInputPoint().value_or(DPOINT());
    point = {point.x - last.x, point.y - last.y, 0};
  }
  const auto show = [](QLabel* label, double value) {
    const int decimals = GetCadSystem().setup.iDigit;
    if (label != nullptr) label->setText(platform::ToQt(platform::FormatMeasured(value, decimals, false)));
  };
  show(cursorX, point.x);
  show(cursorY, point.y);
  show(cursorDistance, std::hypot(point.x, point.y));
}

bool WorkTool(int id, std::string_view value) { return panel != nullptr && panel->Work(id, value); }
