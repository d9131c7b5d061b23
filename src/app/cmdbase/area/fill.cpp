// 塗り潰し: areas that the user gives become one filled figure. Its level, its colour and whether one sees through it
// can be changed later.
#include <QColorDialog>

#include "app/cmdbase/measure/element_names.h"
#include "lib/records/element_fields.h"
#include "lib/records/roles.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/region_input.h"

namespace {

enum Part { FINISHED = 8, CHOOSE_COLOUR, DRAWING_COLOUR, LEVEL_CAPTION = 20, LEVEL = 81, CLEAR = 92 };
enum Edit { NONE = 0, SHOW_LEVEL = 93, CHANGE_COLOUR = 98, CHANGE_LEVEL = 99 };  // the buttons that begin it

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, 1, "中指定"_sj, {0, 0, 8, 1}},
    {PanelPart::CHECK, 2, "トレース"_sj, {8, 0, 8, 1}},
    {PanelPart::CHECK, 5, "点指示"_sj, {0, 2, 8, 1}},
    {PanelPart::CHECK, 3, "要素指定"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, 4, "矩形"_sj, {8, 1, 8, 1}},
    {PanelPart::PUSH, FINISHED, "領域完了"_sj, {4, 3, 8, 1}},
    {PanelPart::RADIO, CLEAR, "不透明,半透明"_sj, {0, 5, 16, 1}},
    {PanelPart::CHECK, DRAWING_COLOUR, "作画色を使用"_sj, {0, 6, 10, 1}},
    {PanelPart::PUSH, CHOOSE_COLOUR, "色選択"_sj, {10, 6, 6, 1}},
    {PanelPart::LIST, LEVEL, "10,9,8,7,6,5,4,3,2,1,0,-1,-2,-3,-4,-5,-6,-7,-8,-9,-10", {0, 8, 10, 1}},
    {PanelPart::TEXT, LEVEL_CAPTION, "レベル"_sj, {10, 8, 6, 1}},
    {PanelPart::PUSH, CHANGE_LEVEL, "レベル変更"_sj, {0, 9, 10, 1}},
    {PanelPart::PUSH, CHANGE_COLOUR, "色変更"_sj, {0, 12, 10, 1}},
    {PanelPart::PUSH, SHOW_LEVEL, "レベル確認"_sj, {0, 10, 10, 1}},
};

constexpr MenuRow kMenu[] = {kSeparator};

constexpr RegionMode::Prompts kInside = {{"点を指示して下さい。(ESC=終了)"_sj, "点を指示して下さい。(ESC=戻る)"_sj}};

constexpr RegionMode kModes[] = {
    {1, 1, RegionWay::kAround, kInside},           {2, 2, RegionWay::kTrace, kTraced},
    {3, 3, RegionWay::kElements, kPickedElements}, {4, 4, RegionWay::kRectangle, kTwoCorners},
    {5, 5, RegionWay::kPoints, kPolygon},
};

// What an element carries, and how a filled figure is marked.
constexpr int kFillTag = 212;  // its own colour, 0xBBGGRR; -1 is black, 0 that of its elements
constexpr int kOutlineTag = 213;
constexpr int kFilled = 10100;

constexpr const char* kCustomColours[] = {"COL0",  "COL1",  "COL2",  "COL3",  "COL4",  "COL5",
                                          "COL6",  "COL7",  "COL8",  "COL9",  "COL10", "COL11",
                                          "COL12", "COL13", "COL14", "COL15", "COL16", "COL17"};

class CDrawArea final : public RegionInput {
 public:
  CDrawArea() : RegionInput("PAINT", kPanel, kMenu, kModes, false, SettingsFile("SETTEI/areagai.ini")) { mode_ = 1; }

 private:
  std::vector<Parameter> Parameters() override;
  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return edit_ != NONE || RegionInput::FigureBegun(); }
  void StepBack() override;
  void OnAreasChanged() override;
  void OnPanelEvent(int part, int before) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnAttributes() override { Show(); }
  void ShowAreas() const override;

  void Finish();
  Outline Members() const;
  PX_ELEMENT Head() const;
  int FillColour() const { return useDrawingColour_ != 0 ? 0 : colour_ == 0 ? -1 : colour_; }
  void ChooseColour();

  void Begin(Edit edit);
  void Change(PX_NODE* group) const;

  int clear_ = 0;
  int colour_ = 0;  // 0xBBGGRR
  int useDrawingColour_ = 1;
  int level_ = 10;
  int customColours_[std::size(kCustomColours)]{};
  Edit edit_ = NONE;
};

std::vector<Parameter> CDrawArea::Parameters() {
  std::vector<Parameter> parameters = RegionInput::Parameters();
  parameters.insert(parameters.end(), {
                                          {"iPaintFg", clear_, CLEAR},
                                          {"irgbcolor", colour_},
                                          {"iUseSysCol", useDrawingColour_, DRAWING_COLOUR},
                                          {"iLv", level_, InWords{"レベル"_sj, -10, 10}},
                                      });
  for (std::size_t i = 0; i < std::size(kCustomColours); ++i) {
    parameters.emplace_back(kCustomColours[i], customColours_[i]);
  }
  return parameters;
}

void CDrawArea::OnPanelMade() {
  RegionInput::OnPanelMade();
  SetValue(LEVEL, 10 - level_);
}

// ---- the figure ----

RegionInput::Outline CDrawArea::Members() const {
  Outline members;
  for (const PX_ELEMENT& piece : Outlines()) {
    PX_ELEMENT& member = members.emplace_back(WithCurrentAttributes(piece));
    SetLevel(member, level_);
    member.startMark = member.endMark = 0;
  }
  return members;
}

PX_ELEMENT CDrawArea::Head() const {
  PX_ELEMENT head = WithCurrentAttributes({});
  head.subType = clear_ != 0 ? PX_ROLE_CLEAR_FILL : PX_ROLE_FILL;
  return head;
}

void CDrawArea::ShowAreas() const {
  const Mark members(VtTempMakeMark());
  for (const PX_ELEMENT& member : Members()) KoSET_MARKINDEX(members.get(), VtTempAddElement(&member));
  PX_NODE* const group = KoMAKE_GRP(members.get());
  if (group == nullptr) return;
  PX_ELEMENT head{};
  VtTempReadElement(group, 0, &head);
  head.subType = Head().subType;
  VtTempChgElement(group, 0, &head);
  KoSET_EXTTAGVALUE(group, kFillTag, FillColour());
}

void CDrawArea::OnAreasChanged() {
  KoUNDOKEY(Areas().empty());
  if (Areas().size() == kMostAreas) Finish();
}

void CDrawArea::Finish() {
  if (Areas().empty()) return;
  Replacement figure;
  for (const PX_ELEMENT& member : Members()) figure.Add(member);
  const ElementTree group{.element = Head(), .tag = kFilled, .tags = {{kFillTag, FillColour()}}};
  if (figure.Commit(&group)) DropAreas();
}

// ---- figures that stand already ----

const char* CDrawArea::Prompt() const {
  switch (edit_) {
    case CHANGE_LEVEL: return "作図レベルを変更したい塗りつぶしグループを指定してください(ESC=戻る)"_sj;
    case CHANGE_COLOUR: return "作図色を変更したい塗りつぶしグループを指定してください(ESC=戻る)"_sj;
    case SHOW_LEVEL: return "レベル確認をしたい塗りつぶしグループを指定してください(ESC=戻る)"_sj;
    default: return RegionInput::Prompt();
  }
}

Awaited CDrawArea::Awaits() const { return edit_ != NONE ? Awaited{PEV_GETELEM, kAllKinds} : RegionInput::Awaits(); }

void CDrawArea::StepBack() { edit_ != NONE ? Begin(NONE) : RegionInput::StepBack(); }

// While figures are changed, only what concerns the change can be worked.
void CDrawArea::Begin(Edit edit) {
  Finish();
  edit_ = edit;
  for (const PanelPart& part : kPanel) {
    const bool isItsValue = (edit == CHANGE_LEVEL && part.id == LEVEL) ||
                            (edit == CHANGE_COLOUR && (part.id == CHOOSE_COLOUR || part.id == DRAWING_COLOUR));
    Enable(part.id, edit == NONE || isItsValue);
  }
}

std::string KindInBrackets(std::uint16_t type) {
  if (type == PX_TYPE_GROUP) return "[グループ図形]"_sj;
  return type == PX_TYPE_POINT || geometry::HasFigure(type) ? platform::Format("[%s]", KindName(type)) : "";
}

void CDrawArea::OnPick(PX_NODE* element, DPOINT at) {
  if (edit_ == NONE) return RegionInput::OnPick(element, at);
  const auto say = [](std::string_view text) { Say(text, "確認"_sj); };
  bool isFilled = IsFilledArea(Read(element));
  std::optional<double> level;
  for (PX_NODE* const member : MembersOf(element)) {
    const PX_ELEMENT record = Read(member);
    isFilled |= IsFilledArea(record);
    if (!level && geometry::HasFigure(record.type)) level = LevelOf(record);
  }
  if (!isFilled) {
    say("この形状は塗り潰しが含まれていません。"_sj + (edit_ == SHOW_LEVEL ? KindInBrackets(Read(element).type) : ""));
  } else if (edit_ != SHOW_LEVEL) {
    Change(element);
  } else if (level) {
    say(platform::Format("塗り潰し図形のレベル：%.0f"_sj, std::round(*level)));
  }
}

void CDrawArea::Change(PX_NODE* group) const {
  ::Change whole;
  Replacement change(true);
  const std::uint16_t colour = WithCurrentAttributes({}).colour;
  std::vector<PX_NODE*> groups = {group};
  for (PX_NODE* const member : MembersOf(group)) {
    PX_ELEMENT record = Read(member);
    if (HasMembers(record.type)) groups.push_back(member);
    if (record.type > PX_TYPE_ELLIPTIC_ARC || record.type == PX_TYPE_TEXT) continue;
    if (edit_ == CHANGE_COLOUR) record.colour = colour;
    if (edit_ == CHANGE_LEVEL) SetLevel(record, level_);
    change.Put(member, record);
  }
  whole.Check(change.Commit());
  for (PX_NODE* const each : groups) {
    if (edit_ != CHANGE_COLOUR) break;
    KoSET_EXTTAGVALUE(each, kFillTag, FillColour());
    KoSET_EXTTAGVALUE(each, kOutlineTag, 0);
  }
  whole.Commit();
}

// ---- the panel ----

void CDrawArea::ChooseColour() {
  const auto toQt = [](int colour) { return QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF); };
  const auto fromQt = [](const QColor& colour) { return colour.red() | colour.green() << 8 | colour.blue() << 16; };
  for (int i = 0; i < QColorDialog::customCount(); ++i) QColorDialog::setCustomColor(i, toQt(customColours_[i]));
  const QColor chosen = QColorDialog::getColor(toQt(colour_));
  for (int i = 0; i < QColorDialog::customCount(); ++i) customColours_[i] = fromQt(QColorDialog::customColor(i));
  if (!chosen.isValid()) return;
  colour_ = fromQt(chosen);
  useDrawingColour_ = 0;
  SetValue(DRAWING_COLOUR, 0);
}

void CDrawArea::OnPanelEvent(int part, int before) {
  switch (part) {
    case FINISHED: return Finish();
    case CHOOSE_COLOUR: ChooseColour(); break;
    case LEVEL: level_ = 10 - GetValue(LEVEL); break;
    case SHOW_LEVEL:
    case CHANGE_COLOUR:
    case CHANGE_LEVEL: return Begin(static_cast<Edit>(part));
    default: RegionInput::OnPanelEvent(part, before);
  }
  Show();
}

const Command<CDrawArea> kCommand("塗り潰し"_sj);

}  // namespace
