#include "lib/shared/selection_panel.h"

#include "lib/shared/components.h"
#include "lib/shared/element_source.h"
#include "lib/shared/elements.h"
#include "lib/shared/parameter_panel.h"
#include "lib/shared/selection_filters.h"

namespace {

enum Part { ADDS = 1, KINDS = 3, COLOURS, LINE_TYPES, FINISH, CANCEL, ALL, CLEAR, INSIDE, CROSSING, SINGLE };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, ADDS, "追加,削除"_sj, {0, 0, 16, 1}}, {PanelPart::CHECK, CROSSING, "枠上"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, INSIDE, "枠内"_sj, {8, 1, 8, 1}},     {PanelPart::CHECK, SINGLE, "要素"_sj, {8, 2, 8, 1}},
    {PanelPart::PUSH, COLOURS, "色彩"_sj, {0, 4, 8, 1}},     {PanelPart::PUSH, KINDS, "要素"_sj, {8, 4, 8, 1}},
    {PanelPart::PUSH, CLEAR, "解除"_sj, {0, 7, 8, 1}},       {PanelPart::PUSH, ALL, "全選択"_sj, {8, 7, 8, 1}},
    {PanelPart::PUSH, CANCEL, "ｷｬﾝｾﾙ"_sj, {0, 8, 8, 1}},     {PanelPart::PUSH, FINISH, "完了"_sj, {8, 8, 8, 1}},
    {PanelPart::PUSH, LINE_TYPES, "線種"_sj, {8, 5, 8, 1}},  // the last: texts have none
};
constexpr std::span kTextPanel = std::span(kPanel).first(std::size(kPanel) - 1);

constexpr PanelPart kSmallPanel[] = {
    {PanelPart::CHECK, CROSSING, "枠上"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, INSIDE, "枠内"_sj, {8, 1, 8, 1}},
    {PanelPart::CHECK, SINGLE, "要素"_sj, {8, 2, 8, 1}},
    {PanelPart::PUSH, CANCEL, "移動コマンド終了"_sj, {2, 4, 12, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "追加"_sj, ADDS, 0},
    {22, "削除"_sj, ADDS, 1},
    kSeparator,
    {24, "枠上"_sj, CROSSING},
    {23, "枠内"_sj, INSIDE},
    {25, "要素"_sj, SINGLE},
    kSeparator,
    {28, "要素"_sj, KINDS},
    {29, "色彩"_sj, COLOURS},
    {30, "線種"_sj, LINE_TYPES},
    kSeparator,
    {26, "全選択"_sj, ALL},
    {27, "解除"_sj, CLEAR},
    kSeparator,
};
constexpr MenuRow kSmallMenu[] = {
    {24, "枠上"_sj, CROSSING}, {23, "枠内"_sj, INSIDE}, {25, "要素"_sj, SINGLE}, kSeparator};

class SelectionPanel final : ParameterPanel {
 public:
  SelectionPanel(const PX_SEARCH& search, int& options, std::span<const PanelPart> parts, std::span<const MenuRow> menu,
                 const KO_WANTED& isWanted, bool once, bool ofTexts);
  ~SelectionPanel();
  int Run();          // 0, or what KoSEL_PBOX2 tells as its error
  PX_MARK* Chosen();  // null: nothing

 private:
  std::vector<Parameter> Parameters() override {
    return {{nullptr, removes_, ADDS},
            {nullptr, inside_, INSIDE},
            {nullptr, crossing_, CROSSING},
            {nullptr, single_, SINGLE}};
  }
  bool OnPart(int part);  // false: it ends the selection
  void ChooseWay(int part);
  void TakeFound(const std::optional<DRECT>& frame);  // none: everywhere
  void Clear();
  PX_SEARCH Sought() const;
  bool IsWantedText(PX_NODE* element) const;

  PX_SEARCH search_;  // narrowed down
  const std::uint32_t offeredKinds_;
  int& options_;
  bool once_;
  const bool ofTexts_;  // and of those in groups and in dimensions, where these kinds are sought, too
  const GroupSearch members_{ofTexts_ && offeredKinds_ != PX_KIND_TEXT};
  const KO_WANTED isWanted_;

  int removes_ = 0;
  int inside_;
  int crossing_;
  int single_;
  std::optional<DPOINT> corner_;
  Mark chosen_{KoMARK_MAKE()};
};

// The wait takes a plain function. Nobody selects while selecting.
DPOINT frameCorner;
int ShowFrame(DPOINT cursor, int) {
  const DPOINT corners[] = {frameCorner, {cursor.x, frameCorner.y}, cursor, {frameCorner.x, cursor.y}, frameCorner};
  for (int i = 0; i < 4; ++i) KoRUB_LINE(corners[i], corners[i + 1]);
  return KoRUB_DSPALL(0);
}

SelectionPanel::SelectionPanel(const PX_SEARCH& search, int& options, std::span<const PanelPart> parts,
                               std::span<const MenuRow> menu, const KO_WANTED& isWanted, bool once, bool ofTexts)
    : ParameterPanel("", parts, menu),
      search_(search),
      offeredKinds_(search.kinds),
      options_(options),
      once_(once),
      ofTexts_(ofTexts),
      isWanted_(ofTexts ? [this](PX_NODE* element) { return IsWantedText(element); } : isWanted),
      inside_((options & KO_SELECT_INSIDE) != 0),
      crossing_((options & KO_SELECT_CROSSING) != 0),
      single_((options & KO_SELECT_SINGLE) != 0) {
  if (single_) inside_ = crossing_ = 0;
  if (!inside_ && !crossing_ && !single_) inside_ = 1;
}

SelectionPanel::~SelectionPanel() {
  options_ &= ~(KO_SELECT_INSIDE | KO_SELECT_CROSSING | KO_SELECT_SINGLE);
  options_ |= inside_ * KO_SELECT_INSIDE | crossing_ * KO_SELECT_CROSSING | single_ * KO_SELECT_SINGLE;
}

int SelectionPanel::Run() {
  constexpr int kCancelled = -1;
  constexpr int kCommandEnds = -2;
  ShowPanel("SELECT ELEM");
  KO_EVENT_BLOCK event{};
  event.reserved[0] = 0x0F;
  event.snapMask = 0xFF;
  event.rubberBand = ShowFrame;
  event.isWanted = &isWanted_;
  for (;;) {
    KoDSP_MSG(ChoosingPrompt(single_ != 0, corner_.has_value()));
    event.mask = PEV_ESC | PEV_PBOX | PEV_LOCKLAYER | (single_ ? PEV_GETELEM : PEV_GETPOS_FREE);
    const PX_SEARCH sought = Sought();
    if (search_.kinds != sought.kinds) event.mask |= PEV_GRPFIND;
    if (corner_) event.mask |= PEV_CALLBACK;
    KoSET_SERCHMASK(&sought);
    switch (KoGET_EVENT(&event)) {
      case 0: return kCommandEnds;
      case PEV_ESC:
        if (!corner_) return kCancelled;
        corner_.reset();
        break;
      case PEV_UNDO:
      case PEV_REDO: corner_.reset(); break;  // what they took out of the drawing has left the mark
      case PEV_GETELEM: TakeInto(chosen_.get(), reinterpret_cast<PX_NODE*>(event.data), removes_ != 0); break;
      case PEV_GETPOS_FREE:
        if (!corner_) {
          corner_ = frameCorner = event.point;
          break;
        }
        TakeFound(DRECT{corner_->x, corner_->y, event.point.x, event.point.y});
        corner_.reset();
        KoRUB_DSPALL(0);  // the frame goes
        break;
      case PEV_PBOX:
        if (const int part = TakeEvent(event.partId, event.partValue).part; !OnPart(part)) {
          return part == FINISH ? 0 : kCancelled;
        }
        break;
      default: break;
    }
    if (once_ && chosen_.Count() > 0) return 0;
  }
}

bool SelectionPanel::OnPart(int part) {
  switch (part) {
    case INSIDE:
    case CROSSING:
    case SINGLE: ChooseWay(part); break;
    case KINDS: AskForKinds(search_, offeredKinds_, ofTexts_); break;
    case COLOURS: AskForColours(search_); break;
    case LINE_TYPES: AskForLineTypes(search_); break;
    case ALL: TakeFound({}); break;
    case CLEAR: Clear(); break;
    case FINISH:
    case CANCEL: return false;
    default: break;
  }
  return true;
}

// Frames exclude single elements; one way is always chosen.
void SelectionPanel::ChooseWay(int part) {
  corner_.reset();
  if (part == SINGLE || (!inside_ && !crossing_)) {
    inside_ = crossing_ = 0;
    single_ = 1;
  } else {
    single_ = 0;
  }
  SetValue(INSIDE, inside_);
  SetValue(CROSSING, crossing_);
  SetValue(SINGLE, single_);
}

PX_SEARCH SelectionPanel::Sought() const {
  PX_SEARCH search = search_;
  if (ofTexts_) search.kinds &= PX_KIND_TEXT;
  return search;
}

bool SelectionPanel::IsWantedText(PX_NODE* element) const {
  std::uint32_t within = 0;
  for (PX_NODE* each = element; each != nullptr; each = KoGET_OWNER(each)) {
    const std::uint16_t type = Read(each).type;
    if (HasMembers(type)) within |= type == PX_TYPE_GROUP2 ? PX_KIND_GROUP2 : PX_KIND_GROUP;
  }
  return (search_.kinds & within) == within;
}

void SelectionPanel::TakeFound(const std::optional<DRECT>& frame) {
  PX_SEARCH search = Sought();
  search.relations = (inside_ ? PX_INSIDE : 0u) | (crossing_ || !frame ? PX_CROSSING : 0u);
  for (PX_NODE* const element : FindWanted(frame ? &*frame : nullptr, search, isWanted_)) {
    TakeInto(chosen_.get(), element, removes_ != 0);
  }
}

void SelectionPanel::Clear() {
  KoDSP_HILIGHT_MOFF(chosen_.get());
  chosen_.reset(KoMARK_MAKE());
}

PX_MARK* SelectionPanel::Chosen() {
  if (chosen_.Count() == 0) chosen_.reset();
  return chosen_.release();
}

PX_MARK* Select(const PX_SEARCH& search, int* options, int* error, std::span<const PanelPart> parts,
                std::span<const MenuRow> menu, const KO_WANTED& isWanted, bool once, bool ofTexts = false) {
  SelectionPanel panel(search, *options, parts, menu, isWanted, once, ofTexts);
  *error = panel.Run();
  KoRMENU_INIT();
  return panel.Chosen();
}

}  // namespace

PX_MARK* KoSEL_PBOX2(const PX_SEARCH& search, int* options, int* error) {
  return KoSEL_PBOX2_Ex(search, options, error, 0);
}

PX_MARK* KoSEL_PBOX_TextAttr(const PX_SEARCH& search, int* options, int* error) {
  return Select(search, options, error, kTextPanel, kMenu, {}, false, true);
}

PX_MARK* KoSEL_PBOX2_Ex(const PX_SEARCH& search, int* options, int* error, int bits, const KO_WANTED& isWanted) {
  return bits & 1 ? Select(search, options, error, kSmallPanel, kSmallMenu, isWanted, true)
                  : Select(search, options, error, kPanel, kMenu, isWanted, false);
}

PX_MARK* KoSEL_PBOX(const PX_SEARCH& search) {
  int options = KO_SELECT_INSIDE;
  int error = 0;
  return KoSEL_PBOX2(search, &options, &error);
}

// ---- for other panels ----

const char* ChoosingPrompt(bool oneByOne, bool hasCorner) {
  if (oneByOne) return "対象となる要素を指定してください。(ESC=取消)"_sj;
  return hasCorner ? "範囲の終点の位置を指定してください。(ESC=始点指示)"_sj
                   : "範囲の始点の位置を指定してください。(ESC=取消)"_sj;
}

std::vector<PX_NODE*> FindWanted(const DRECT* area, const PX_SEARCH& search, const KO_WANTED& isWanted) {
  std::vector<PX_NODE*> wanted;
  std::optional<ComponentSearch> inPlainGroups;
  if (isWanted) inPlainGroups.emplace();
  const Mark found = FindUnlocked(area, search);
  for (PX_NODE* const element : found) {
    if (!isWanted || isWanted(element)) wanted.push_back(element);
  }
  return wanted;
}

void TakeInto(PX_MARK* chosen, PX_NODE* element, bool removes) {
  (removes ? KoDEL_MARKINDEX : KoSET_MARKINDEX)(chosen, element);
  (removes ? KoDSP_HILIGHT_OFF : KoDSP_HILIGHT_ON)(element);
}
