// 要素属性変更: the chosen elements take the current colour, line type, width and end marks, as far as they are ticked,
// and a level. Another button tells the level of what is clicked.
#include "lib/records/element_fields.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/long_work.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"

namespace {

enum Part { COLOUR = 1, TYPE, WIDTH, ENDS, FINISH, CANCEL, LEVEL_GIVEN = 10, LEVEL, ASK_LEVEL };

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, COLOUR, "色彩"_sj, {10, 0, 6, 1}},
    {PanelPart::CHECK, TYPE, "線種"_sj, {10, 1, 6, 1}},
    {PanelPart::CHECK, WIDTH, "線幅"_sj, {10, 2, 6, 1}},
    {PanelPart::CHECK, ENDS, "先端"_sj, {10, 3, 6, 1}},
    {PanelPart::LIST, LEVEL, "10,9,8,7,6,5,4,3,2,1,0,-1,-2,-3,-4,-5,-6,-7,-8,-9,-10", {0, 4, 10, 1}},
    {PanelPart::CHECK, LEVEL_GIVEN, "レベル"_sj, {10, 4, 6, 1}},
    {PanelPart::PUSH, ASK_LEVEL, "レベル確認"_sj, {8, 6, 8, 1}},
    {PanelPart::PUSH, CANCEL, "取消"_sj, {0, 8, 8, 1}},
    {PanelPart::PUSH, FINISH, "完了"_sj, {8, 8, 8, 1}},
};
constexpr int kHighest = 10;  // the first entry of the list

constexpr MenuRow kMenu[] = {
    {21, "色彩"_sj, COLOUR}, {22, "線種"_sj, TYPE},          {23, "線幅"_sj, WIDTH},
    {24, "先端"_sj, ENDS},   {25, "レベル"_sj, LEVEL_GIVEN}, kSeparator,
};

class CEditModAttrElm final : public DrawCommand {
 public:
  CEditModAttrElm() : DrawCommand("CHG_ELM", kPanel, kMenu) {}

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"枠検出モード"_sj, options_},
        {"色彩ボタン"_sj, colour_, COLOUR},
        {"線種ボタン"_sj, type_, TYPE},
        {"線幅ボタン"_sj, width_, WIDTH},
        {"線端ボタン"_sj, ends_, ENDS},
        {"レベルボタン"_sj, levels_, LEVEL_GIVEN},
        {"レベル値"_sj, level_, InWords{"レベルの値"_sj, -kHighest, kHighest}},
    };
  }

  bool Choose() override { return ChooseElements(kAllKinds, options_) && chosen_; }
  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override { return {asksLevel_ ? PEV_GETELEM : 0U}; }
  bool FigureBegun() const override { return asksLevel_; }
  void DropFigure() override { AskLevel(false); }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  void AskLevel(bool on);
  bool Apply();  // false: the user stopped it
  PX_ELEMENT Changed(PX_ELEMENT element, const KO_SYS_ATR& now) const;

  int options_ = KO_SELECT_INSIDE;
  int colour_ = 0;
  int type_ = 0;
  int width_ = 0;
  int ends_ = 0;
  int levels_ = 0;
  double level_ = 0;
  bool asksLevel_ = false;
};

bool IsSingle(const PX_ELEMENT& element) { return element.type <= PX_TYPE_ELLIPTIC_ARC; }

const char* CEditModAttrElm::Prompt() const {
  return asksLevel_ ? "レベル確認をしたい図形を指定してください(ESC=戻る)"_sj
                    : "変更する項目を指定してください。(ESC=要素選択)"_sj;
}

void CEditModAttrElm::OnPanelMade() {
  const bool isListed = std::abs(level_) <= kHighest;
  SetValue(LEVEL, isListed ? kHighest - static_cast<int>(level_) : 0);
}

void CEditModAttrElm::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case LEVEL: level_ = kHighest - GetValue(LEVEL); break;
    case ASK_LEVEL: AskLevel(true); break;
    case FINISH:
      if (Apply()) StartAgain();
      break;
    case CANCEL: StartAgain(); break;
    default: break;
  }
}

// ---- changing ----

PX_ELEMENT CEditModAttrElm::Changed(PX_ELEMENT element, const KO_SYS_ATR& now) const {
  if (levels_) {
    const bool isLine = element.type == PX_TYPE_LINE;  // only the first point of others has a level
    ChangeFields<DPOINT>(element, std::span(FieldsOf(element.type)->points).first(isLine ? 2 : 1), [&](DPOINT point) {
      return DPOINT{point.x, point.y, level_};
    });
  }
  if (colour_ && element.colour != 0) element.colour = static_cast<std::uint16_t>(now.colour);
  if (element.type == PX_TYPE_TEXT) return element;
  if (type_) element.lineType = static_cast<std::uint8_t>(now.lineType);
  if (width_) element.lineWidth = static_cast<std::uint8_t>(now.lineWidth);
  if (ends_) {
    element.startMark = static_cast<std::uint8_t>(now.startMark);
    element.endMark = static_cast<std::uint8_t>(now.endMark);
  }
  return element;
}

bool CEditModAttrElm::Apply() {
  KO_SYS_ATR now{};
  KoGET_SYS_ATR(&now);
  Replacement change(true);
  const auto put = [&](PX_NODE* element) {
    if (const PX_ELEMENT record = Read(element); IsSingle(record)) change.Put(element, Changed(record, now));
  };
  for (PX_NODE* const element : chosen_) {
    put(element);
    for (PX_NODE* const member : MembersOf(element)) put(member);
  }
  LongWork work("属性変更処理中"_sj);
  change.Commit(nullptr, &work);
  return !work.IsStopped();
}

// ---- telling the level ----

void CEditModAttrElm::AskLevel(bool on) {
  asksLevel_ = on;
  for (const PanelPart& part : kPanel) Enable(part.id, !on);
}

// Of a group, its first member tells.
std::optional<double> LevelOf(PX_NODE* element) {
  if (const PX_ELEMENT record = Read(element); IsSingle(record)) return ::LevelOf(record);
  for (PX_NODE* const member : MembersOf(element)) {
    if (const PX_ELEMENT record = Read(member); IsSingle(record)) return ::LevelOf(record);
  }
  return {};
}

const char* NameOf(PX_NODE* element) {
  constexpr const char* kNames[] = {"", "線分"_sj, "点"_sj, "円"_sj, "円弧"_sj, "文字"_sj, "楕円"_sj, "楕円弧"_sj};
  const PX_ELEMENT record = Read(element);
  if (IsSingle(record)) return kNames[record.type];
  bool isFilled = IsFilledArea(record);
  for (PX_NODE* const member : MembersOf(element)) isFilled |= IsFilledArea(Read(member));
  return isFilled ? "塗り潰し図形"_sj : "グループ図形"_sj;
}

void CEditModAttrElm::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const auto level = LevelOf(element);
  Say(level ? platform::Format("%sのレベル：%.0f"_sj, NameOf(element), std::round(*level))
            : std::string("この図形は、レベルを確認できません"_sj),
      "確認"_sj);
}

const Command<CEditModAttrElm> kCommand("要素属性変更"_sj);

}  // namespace
