// Pchg: changes what piping is made of: kinds, sizes, insulation and levels of the chosen pipes, risers, symbols,
// fittings or manholes. In mechanical piping "/CHK" shows one of any kind after the other.
#include <bit>
#include <set>

#include "app/piping/fittings/refusals.h"
#include "lib/piping/change_pipes.h"
#include "lib/piping/fittings.h"
#include "lib/piping/labels.h"
#include "lib/piping/pipe_parts.h"
#include "lib/piping/rises.h"
#include "lib/piping/symbols.h"
#include "lib/shared/choosing_command.h"
#include "lib/shared/long_work.h"
#include "platform/number_text.h"

namespace {

// Numbers of the panel parts, for both the choosing panel and the editing panel. OnOtherPart()
// gets the category by subtracting TAKES_PIPES: TAKES_SYMBOLS is 7, less 5 gives 2, which is
// SYMBOLS. So the five TAKES_ parts must stay consecutive and in step with Category.
enum Part {
  REMOVES = 1,
  INSIDE,
  CROSSING,
  SINGLE,
  TAKES_PIPES,  // and so on, in the order of Category
  TAKES_RISERS,
  TAKES_SYMBOLS,
  TAKES_FITTINGS,
  TAKES_MANHOLES,
  DONE = 19,
  HEADING,
  KIND_CAPTION,
  KIND,
  SIZE_CAPTION,
  SIZE,
  HAS_INSULATION,
  INSULATION,
  INSULATION_SIZE_CAPTION,
  INSULATION_SIZE,
  LEVEL_CAPTION = 30,
  LEVEL,
  LOWER_LEVEL_CAPTION,
  LOWER_LEVEL,
  STANDARD = 35,
  HAS_SECOND_LEVEL,
  SECOND_LEVEL,
  RENEWS_FITTINGS,
  APPLY = 40,
  SYSTEM = 100
};

// The order matters in several places: these values index kHeadings and the kinds in Wants(), and
// the category parameter uses the same numbers, 0 to 4.
enum Category { PIPES, RISERS, SYMBOLS, FITTINGS, MANHOLES, CATEGORIES };

// The place of an entry in the SYSTEM list is the value of system_, which Wants() uses as an index
// and as a bit position, so the order of its six names must not change.
constexpr PanelPart kChoosing[] = {
    {PanelPart::RADIO, REMOVES, "追加,削除"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, INSIDE, "枠内"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, CROSSING, "枠上"_sj, {8, 1, 8, 1}},
    {PanelPart::CHECK, SINGLE, "要素"_sj, {0, 2, 8, 1}},
    {PanelPart::LIST, SYSTEM, "上水,排水,汚水,雨水,ガス,空調"_sj, {0, 4, 16, 1}},
    {PanelPart::CHECK, TAKES_PIPES, "管"_sj, {0, 5, 8, 1}},
    {PanelPart::CHECK, TAKES_RISERS, "立管"_sj, {0, 6, 8, 1}},
    {PanelPart::CHECK, TAKES_SYMBOLS, "ｼﾝﾎﾞﾙ"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, TAKES_FITTINGS, "継手"_sj, {8, 6, 8, 1}},
    {PanelPart::CHECK, TAKES_MANHOLES, "桝"_sj, {0, 7, 8, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {0, 9, 8, 1}},
};

// The lists have no entries of their own here, because these depend on the category, the system
// and the chosen kind; Entries() supplies them.
constexpr PanelPart kKindParts[] = {
    {PanelPart::TEXT, KIND_CAPTION, "管種"_sj, {0, 1, 6, 1}},
    {PanelPart::LIST, KIND, nullptr, {6, 1, 10, 1}},
    {PanelPart::TEXT, SIZE_CAPTION, "管径"_sj, {0, 2, 6, 1}},
    {PanelPart::LIST, SIZE, nullptr, {6, 2, 10, 1}},
};
constexpr PanelPart kInsulationParts[] = {
    {PanelPart::CHECK, HAS_INSULATION, "保温材"_sj, {0, 3, 6, 1}},
    {PanelPart::LIST, INSULATION, nullptr, {6, 3, 10, 1}},
    {PanelPart::TEXT, INSULATION_SIZE_CAPTION, "管径"_sj, {0, 4, 6, 1}},
    {PanelPart::LIST, INSULATION_SIZE, nullptr, {6, 4, 10, 1}},
};
// The level boxes differ in number and row alone, so a change made here reaches pipes, risers and
// symbols alike.
constexpr PanelPart LevelPart(int id, int row) {
  return {PanelPart::COMBO, id, nullptr, {6, row, 10, 1}, "配管深さ"_sj, "レベル"_sj, 1};
}
constexpr PanelPart kPipeParts[] = {
    {PanelPart::TEXT, LEVEL_CAPTION, "レベル"_sj, {0, 6, 6, 1}},           LevelPart(LEVEL, 6),
    {PanelPart::CHECK, HAS_SECOND_LEVEL, "レベル2"_sj, {0, 7, 6, 1}},      LevelPart(SECOND_LEVEL, 7),
    {PanelPart::CHECK, RENEWS_FITTINGS, "継手自動変換"_sj, {0, 8, 10, 1}},
};
// LEVEL works on levels_[0], the upper end, and LOWER_LEVEL on levels_[1].
constexpr PanelPart kRiserParts[] = {
    {PanelPart::TEXT, LEVEL_CAPTION, "レベル上"_sj, {0, 6, 6, 1}},
    LevelPart(LEVEL, 6),
    {PanelPart::TEXT, LOWER_LEVEL_CAPTION, "レベル下"_sj, {0, 7, 6, 1}},
    LevelPart(LOWER_LEVEL, 7),
};
constexpr PanelPart kOneLevelParts[] = {
    {PanelPart::TEXT, LEVEL_CAPTION, "レベル"_sj, {0, 6, 6, 1}},
    LevelPart(LEVEL, 6),
};
// The standard takes the place of the kind and shares its variable kind_, so code that reads kind_
// must look at the category first.
constexpr PanelPart kManholeParts[] = {
    {PanelPart::TEXT, KIND_CAPTION, "規格"_sj, {0, 1, 6, 1}},
    {PanelPart::LIST, STANDARD, nullptr, {0, 2, 16, 1}},
};

constexpr const char* kHeadings[CATEGORIES] = {"配管　　"_sj, "立管　　"_sj, "シンボル"_sj, "継手　　"_sj,
                                               "桝　　　"_sj};

// Runs in two stages. While choosing, the base class gathers elements that pass Wants(). OnDone()
// then loads the values of the first one and shows the editing panel, where OnOtherPart() notes in
// touched_ what the user works. Apply() writes those values to the chosen elements and starts
// again. In check mode the first stage has no panel: a picked element sets category and system
// itself and goes straight on to editing.
class CPchg final : public ChoosingCommand {
 public:
  CPchg();

 private:
  Awaited Wants() const override;
  bool Choose() override;
  void OnChosen() override;
  std::vector<Parameter> OtherParameters() override;
  std::vector<std::string> Entries(int part) override;
  void MakePanel() override;
  const char* Prompt() const override;
  void OnDone() override;
  void OnOtherPart(int part, int before) override;

  std::span<const PipeKind> Kinds() const { return masters_.Kinds(static_cast<piping::System>(system_)); }
  std::span<const PipeKind> Insulations() const { return masters_.Insulations(static_cast<piping::System>(system_)); }
  std::span<const PipeSize> SizesOf(std::string_view kind) const;
  const PipeSize* SizeFor(std::string_view kind, int nominal) const;
  const FittingAngle* AngleOf(const piping::JointData& data) const;
  // True if at least one of the given parts was worked; the fold joins the lookups with "or".
  bool IsTouched(auto... parts) const { return (touched_.contains(parts) || ...); }

  void ShowCategory();
  void Load(PX_NODE* first);
  void ShowValues();
  void TakeLevel(int part, double& level);

  void Apply();
  bool ChangeAll(std::set<std::string>& unfit) const;  // false: the user stopped it
  void ChangeKind(auto& data) const;
  Pipe Changed(Pipe pipe) const;
  std::set<std::string> ChangePipes(PipingEdit& edit, const std::vector<PX_NODE*>& pipes, LongWork& work) const;
  void ChangeSymbol(PipingEdit& edit, PX_NODE* symbol) const;
  void ChangeFitting(PipingEdit& edit, PX_NODE* joint) const;

  const bool checks_;
  PipingMasters masters_;
  int category_ = PIPES;
  int system_ = piping::kWater;
  // In mechanical piping this starts at 0 and has no check box, so joints are not renewed there
  // unless something else sets it.
  int renewsFittings_ = kPiping.isMechanical ? 0 : 1;
  int levelLimits_[2] = {-10000, 50000};
  std::string levelList_, riserLevelList_;

  // As the panel shows them: at first those of the first element.
  std::string kind_, size_, insulation_, insulationSize_;
  // The size as a number, which can be compared between kinds whose size names differ. SizeFor()
  // searches by it.
  int nominalSize_ = 0;
  int hasInsulation_ = 0;
  double levels_[2]{};  // of a drain its bottom
  int hasSecondLevel_ = 0;
  // Points into the fitting tables, to the angle of the first chosen joint. Null where they have
  // no match, and then the size list stays empty.
  const FittingAngle* fitting_ = nullptr;
  std::set<int> touched_;  // parts that the user worked: only these are written
  std::vector<PanelPart> editing_;
};

// Asked twice by the constructor, as the base class needs the answer before checks_ exists.
bool IsCheck() { return kPiping.isMechanical && CmdArgText() == "/CHK"; }

CPchg::CPchg()
    : ChoosingCommand("PCHG", IsCheck() ? std::span<const PanelPart>{} : kChoosing,
                      {REMOVES, INSIDE, CROSSING, SINGLE, DONE}, {}, PipingFile()),
      checks_(IsCheck()) {
  // Without one of these options system_ keeps water, its initial value.
  constexpr std::pair<std::string_view, piping::System> kOptions[] = {
      {"/JOU", piping::kWater}, {"/GES", piping::kWaste}, {"/GAS", piping::kGas}, {"/KUU", piping::kAir}};
  for (const auto& [option, system] : kOptions) {
    if (CmdArgText() == option) system_ = system;
  }
  const SettingsFile file = PipingFile();
  levelLimits_[0] = file.GetInt("PDRAW", "レベル最小値"_sj, levelLimits_[0]);
  levelLimits_[1] = file.GetInt("PDRAW", "レベル最大値"_sj, levelLimits_[1]);
  levelList_ = file.Get("PDRAW", "横管レベルリスト一覧"_sj, "600,500,400,300,200,100,0,-100,-200,-300,-400,-500,-600");
  riserLevelList_ = file.Get("PDRAW", "立管レベルリスト一覧"_sj, "0,100,200,300,400,500");
}

// ---- choosing ----

Awaited CPchg::Wants() const {
  constexpr std::uint32_t kSymbolKinds[piping::kSystems] = {piping::kWaterSymbol, piping::kDrainSymbol,
                                                            piping::kDrainSymbol, piping::kDrainSymbol,
                                                            piping::kGasSymbol,   piping::kAirSymbol};
  const std::uint32_t kinds[CATEGORIES] = {piping::kPipe, piping::kRiser, kSymbolKinds[system_], piping::kJoint,
                                           piping::kManhole};
  // Category and system do not count here, as OnChosen() takes both from the element that was
  // picked.
  if (checks_) {
    constexpr std::uint32_t kAny = piping::kPipe | piping::kRiser | piping::kSymbols | piping::kJoint;
    return {.kinds = PX_KIND_GROUP, .isWanted = IsPiping({.kinds = kAny})};
  }
  // A set of systems has one bit for each, so system 3 becomes 8. Manholes are accepted whatever
  // their system.
  const int systems = category_ == MANHOLES ? piping::kAllSystems : 1 << system_;
  return {.kinds = PX_KIND_GROUP, .isWanted = IsPiping({.kinds = kinds[category_], .systems = systems})};
}

bool CPchg::Choose() {
  ChoosingCommand::Choose();
  if (checks_) TakeOneByOne();
  return true;
}

// Outside check mode the user ends the choosing with the button, so there is nothing to do yet. In
// check mode category_ and system_ must be set before OnDone(), because loading the values and
// filling the lists depend on them.
void CPchg::OnChosen() {
  if (!checks_) return;
  const piping::Identity is = Identify(*chosen_.begin());
  category_ = is.kind == piping::kPipe      ? PIPES
              : is.kind == piping::kRiser   ? RISERS
              : is.kind == piping::kJoint   ? FITTINGS
              : is.kind == piping::kManhole ? MANHOLES
                                            : SYMBOLS;
  // Turns the system bit back into its number, the reverse of the shift in Wants(): 8 gives 3.
  // With several bits set the lowest one counts. std::countr_zero accepts unsigned types alone,
  // hence the cast.
  system_ = std::countr_zero(static_cast<unsigned>(is.systems));
  OnDone();
}

// The category has a name outside check mode alone, where it is the user's choice and not read
// from an element. kind_ goes with STANDARD or KIND, whichever list the current category shows.
std::vector<Parameter> CPchg::OtherParameters() {
  return {{checks_ ? nullptr : "部材種別"_sj,
           category_,
           {"部材種別 (0:管 1:立管 2:ｼﾝﾎﾞﾙ 3:継手 4:桝)"_sj, PIPES, MANHOLES}},
          {kPiping.isMechanical ? nullptr : "継手自動変換"_sj, renewsFittings_, RENEWS_FITTINGS},
          {nullptr, system_, SYSTEM},
          {nullptr, kind_, category_ == MANHOLES ? STANDARD : KIND},
          {nullptr, size_, SIZE},
          {nullptr, hasInsulation_, HAS_INSULATION},
          {nullptr, insulation_, INSULATION},
          {nullptr, insulationSize_, INSULATION_SIZE},
          {nullptr, hasSecondLevel_, HAS_SECOND_LEVEL}};
}

void CPchg::MakePanel() {
  ChoosingCommand::MakePanel();
  ShowCategory();
}

// Makes the five check boxes act as one choice: the one of category_ is ticked and the others are
// cleared, also when the user clicks the box that was already on.
void CPchg::ShowCategory() {
  for (int i = 0; i < CATEGORIES; ++i) SetValue(TAKES_PIPES + i, i == category_);
}

const char* CPchg::Prompt() const {
  if (!IsChoosing()) return "種別を変更し完了ボタンを押してください｡(ESC=戻る)"_sj;
  if (!TakesFrames()) {
    return Removes() ? "選択を解除したい要素を指示してください｡(ESC=終了)"_sj
                     : "種別変更したい要素を指示してください｡(ESC=終了)"_sj;
  }
  if (FigureBegun()) return "要素獲得枠終点を指示してください｡(ESC=戻る)"_sj;
  return Removes() ? "選択を解除したい要素の獲得枠始点を指示してください｡(ESC=終了)"_sj
                   : "種別変更したい要素の獲得枠始点を指示してください｡(ESC=終了)"_sj;
}

// ---- what the chosen ones are ----

std::span<const PipeSize> CPchg::SizesOf(std::string_view kind) const {
  const std::span<const PipeKind> kinds = Kinds();
  return kinds.empty() ? std::span<const PipeSize>() : kinds[IndexOf(kinds, kind)].sizes;
}

// As large, else the next larger one, or the largest.
const PipeSize* CPchg::SizeFor(std::string_view kind, int nominal) const {
  // The pair puts sizes that are too small last, then the nearest first. For 50 among 40, 65 and
  // 80 the choice is 65, although 40 is nearer; for 100 all three are too small and 80 is the
  // nearest. Null if the kind has no sizes.
  const std::span<const PipeSize> sizes = SizesOf(kind);
  const auto size = std::ranges::min_element(sizes, {}, [&](const PipeSize& each) {
    return std::pair(each.nominal < nominal, std::abs(each.nominal - nominal));
  });
  return size != sizes.end() ? &*size : nullptr;
}

// Finds the table entry for the angle of a joint. The degrees are read from the three characters
// at index 5 of its code, after the code itself was found in the tables. Null if either the code
// or the angle is not there.
const FittingAngle* CPchg::AngleOf(const piping::JointData& data) const {
  const std::string_view code = data.head.Code();
  const FittingRow* const row = masters_.FindFitting(code);
  if (row == nullptr) return nullptr;
  const auto angle = std::ranges::find(row->angles, NumberIn(code.substr(5, 3)), &FittingAngle::degrees);
  return angle != row->angles.end() ? &*angle : nullptr;
}

// Fills the panel values from one element, though the changes later go to all chosen ones. That is
// harmless to the others because values the user leaves alone are not written.
void CPchg::Load(PX_NODE* first) {
  using platform::FieldText;
  const Network network;
  if (category_ == PIPES || category_ == RISERS) {
    const Pipe& pipe = network.PipeOf(first);
    kind_ = FieldText(pipe.data.kind);
    size_ = FieldText(pipe.data.size);
    nominalSize_ = pipe.data.nominalSize;
    insulation_ = FieldText(pipe.data.insulation);
    insulationSize_ = FieldText(pipe.data.insulationSize);
    hasInsulation_ = !insulation_.empty();
    // The record holds the level of the axis, the panel that of the bottom where the two differ:
    // axis 200 with 50 above the bottom shows as 150. Changed() adds the distance back.
    for (const int end : {0, 1}) levels_[end] = pipe.data.levels[end] - AxisAboveBottom(pipe);
    hasSecondLevel_ = !kPiping.isMechanical && std::fabs(levels_[1] - levels_[0]) > kSameLevel;
  } else if (category_ == FITTINGS) {
    const auto data = RecordOf<piping::JointData>(network.JunctionOf(first).data);
    kind_ = FieldText(data.kind);
    size_ = FieldText(data.size);
    fitting_ = AngleOf(data);
  } else {
    const auto data = RecordOf<piping::SymbolData>(network.JunctionOf(first).data);
    kind_ = category_ == MANHOLES ? FieldText(data.standard) : FieldText(data.kind);
    size_ = FieldText(data.size);
    nominalSize_ = data.nominalSize;
    levels_[0] = LevelOf(network, network.JunctionOf(first));
  }
}

// Gives a list its entries from the current values: sizes follow the kind, and insulation sizes
// the insulation. When one of those changes the panel has to be shown anew, or the old sizes would
// stay on offer.
std::vector<std::string> CPchg::Entries(int part) {
  std::vector<std::string> names;
  const auto add = [&](const auto& rows) {
    std::ranges::transform(rows, std::back_inserter(names), [](const auto& row) { return row.name; });
  };
  const auto addSizes = [&](std::span<const PipeKind> kinds, const std::string& kind) {
    if (!kinds.empty()) add(kinds[IndexOf(kinds, kind)].sizes);
  };
  switch (part) {
    case KIND:
      if (category_ == FITTINGS) return masters_.FittingMaterials();
      if (category_ == SYMBOLS) names.emplace_back();  // it may have none
      add(Kinds());
      break;
    case SIZE:
      if (category_ == FITTINGS) {
        if (fitting_ != nullptr) add(fitting_->sizes);
      } else if (category_ != SYMBOLS || !kind_.empty()) {
        addSizes(Kinds(), kind_);
      }
      break;
    case INSULATION: add(Insulations()); break;
    case INSULATION_SIZE: addSizes(Insulations(), insulation_); break;
    case STANDARD: return masters_.List("MASUSYU.CSV", 30);
    // The level lists go out as one string with their commas, not as separate entries.
    case LOWER_LEVEL: return {riserLevelList_};
    default: return {levelList_};
  }
  return names;
}

// Rebuilds the editing panel from the members, so it also serves to put back a text that was
// refused. The rows are added by category and must not share a line. Levels are shown rounded to
// whole numbers, but levels_ keeps the exact value.
void CPchg::ShowValues() {
  editing_ = {{PanelPart::TEXT, HEADING, kHeadings[category_], {0, 0, 8, 1}}};
  const auto add = [this](const auto& parts) { editing_.insert(editing_.end(), std::begin(parts), std::end(parts)); };
  if (category_ != MANHOLES) add(kKindParts);
  if (category_ == PIPES || category_ == RISERS) add(kInsulationParts);
  if (category_ == PIPES && !kPiping.isMechanical) add(kPipeParts);
  if (category_ == RISERS) add(kRiserParts);
  if (category_ == SYMBOLS || (category_ == PIPES && kPiping.isMechanical)) add(kOneLevelParts);
  if (category_ == MANHOLES) add(kManholeParts);
  const char* const apply = checks_ && category_ != MANHOLES ? "変更"_sj : "完了"_sj;
  editing_.push_back({PanelPart::PUSH, APPLY, apply, {0, 9, 8, 1}});
  ChangePanel(editing_);
  const auto show = [this](int part, double level) { SetText(part, platform::Format("%.0lf", level).c_str()); };
  show(LEVEL, levels_[0]);
  show(LOWER_LEVEL, levels_[1]);
  show(SECOND_LEVEL, levels_[1]);
  Enable(SECOND_LEVEL, hasSecondLevel_ != 0);
}

// Clearing touched_ keeps the edits of an earlier round from being written to these elements. The
// values must be loaded before the panel is shown, as its lists and texts come from them.
void CPchg::OnDone() {
  Load(*chosen_.begin());
  touched_.clear();
  EndChoosing();
  ShowValues();
}

// ---- what the user makes of them ----

void CPchg::TakeLevel(int part, double& level) {
  // Cuts off decimals first, so 120.7 counts as 120. A level outside the limits is neither stored
  // nor marked as touched, and ShowValues() below brings back the former one.
  const double typed = std::trunc(platform::ReadNumber(GetText(part)));
  if (typed >= levelLimits_[0] && typed <= levelLimits_[1]) {
    level = typed;
    touched_.insert(part);
  }
  // A pipe without a second level has both ends at the same height.
  if (category_ == PIPES && hasSecondLevel_ == 0) levels_[1] = levels_[0];
  ShowValues();
}

// Handles both panels. By now the variable of the part already has its new value, which is why the
// system is compared with the one before.
void CPchg::OnOtherPart(int part, int before) {
  if (IsChoosing()) {
    // Elements chosen so far belong to the old system or category, and Wants() would no longer
    // accept them.
    if (part == SYSTEM && system_ != before) DropChosen();
    if (part >= TAKES_PIPES && part <= TAKES_MANHOLES) {
      category_ = part - TAKES_PIPES;
      DropChosen();
      ShowCategory();
    }
    return;
  }
  switch (part) {
    case APPLY: return Apply();
    case LEVEL: return TakeLevel(part, levels_[0]);
    case LOWER_LEVEL:
    case SECOND_LEVEL: return TakeLevel(part, levels_[1]);
    case HAS_SECOND_LEVEL:
      // With the second level switched off, the far end joins the first. The part is marked as
      // touched below, and this makes Changed() level the pipes even if no level was typed.
      if (hasSecondLevel_ == 0) levels_[1] = levels_[0];
      break;
    default: break;
  }
  touched_.insert(part);
  if (part == SIZE) {
    const std::span<const PipeSize> sizes = SizesOf(kind_);
    const auto size = std::ranges::find(sizes, size_, &PipeSize::name);
    if (size != sizes.end()) nominalSize_ = size->nominal;
  }
  if (part == KIND) {
    // Picks the name that the new kind has for this size. nominalSize_ stays as it is, so trying
    // kinds does not shift the size: with 50, a kind that lacks it may show 65, but the next kind
    // that has 50 shows 50 again.
    const PipeSize* const size = SizeFor(kind_, nominalSize_);
    if (size != nullptr && category_ != FITTINGS) size_ = size->name;
  }
  if (part == KIND || part == INSULATION || part == HAS_SECOND_LEVEL) ShowValues();
}

// Each kind has its own names for sizes. A size that the user left alone stays, where the new kind has it.
void CPchg::ChangeKind(auto& data) const {
  if (!IsTouched(KIND, SIZE)) return;
  const bool lacksKind = category_ != SYMBOLS && platform::FieldText(data.kind).empty();  // only symbols may
  if (IsTouched(KIND) || lacksKind) platform::CopyText(data.kind, kind_);
  const std::string_view kind = platform::FieldText(data.kind);
  const int nominal = IsTouched(SIZE) ? nominalSize_ : int{data.nominalSize};
  const PipeSize* const size = kind.empty() ? nullptr : SizeFor(kind, nominal);
  // Without a kind, or with one that has no sizes, the size is cleared and its number becomes 0.
  platform::CopyText(data.size, size != nullptr ? size->name : "");
  data.nominalSize = static_cast<std::int16_t>(size != nullptr ? size->nominal : 0);
}

// Works on a copy and returns it, so nothing in the drawing changes here. The distance from bottom
// to axis is taken before and after the new kind and size, because these can change it.
Pipe CPchg::Changed(Pipe pipe) const {
  const double before = AxisAboveBottom(pipe);
  piping::PipeData& data = pipe.data;
  ChangeKind(data);
  if (IsTouched(HAS_INSULATION, INSULATION, INSULATION_SIZE)) {
    platform::CopyText(data.insulation, hasInsulation_ != 0 ? insulation_ : "");
    platform::CopyText(data.insulationSize, hasInsulation_ != 0 ? insulationSize_ : "");
  }
  const double now = AxisAboveBottom(pipe);
  const bool isLevel = category_ == PIPES && hasSecondLevel_ == 0;
  const bool isTouched[] = {IsTouched(LEVEL), IsTouched(LOWER_LEVEL, SECOND_LEVEL) || (isLevel && IsTouched(LEVEL))};
  for (const int end : {0, 1}) {
    // An untouched level keeps the bottom where it was: axis 200 with 50 before and 75 now moves
    // to 225, and the bottom stays at 150. A typed level counts from the bottom, so 150 gives 225
    // as well.
    data.levels[end] = isTouched[end] ? levels_[end] + now : data.levels[end] + now - before;
    // End 0 has its new level by now, so the loop must go from 0 to 1.
    if (end == 1 && isLevel && IsTouched(HAS_SECOND_LEVEL)) data.levels[1] = data.levels[0];
    std::optional<piping::EndData>& drain = pipe.ends[end].drain;
    if (!drain || drain->head.word == 0) continue;
    drain->size = data.nominalSize;
    // Here the depth is measured from the ground to the bottom: ground 1000, axis 225 and 75
    // between axis and bottom give 850.
    if (TellsDepth(*drain)) drain->bottom = drain->ground - data.levels[end] + now;
  }
  return pipe;
}

std::set<std::string> CPchg::ChangePipes(PipingEdit& edit, const std::vector<PX_NODE*>& pipes, LongWork& work) const {
  std::vector<Pipe> changed;
  // The pipes are worked out from their present state before the edit changes any of them, and are
  // then handed over together.
  for (PX_NODE* const pipe : pipes) changed.push_back(Changed(edit.PipeOf(pipe)));
  // Insulation is not among these parts, so changing it alone leaves the joints as they are.
  const bool renewsJoints = renewsFittings_ != 0 && IsTouched(KIND, SIZE, LEVEL, HAS_SECOND_LEVEL, SECOND_LEVEL);
  // The leading colons reach the function from the library; without them the name would mean this
  // method.
  return ::ChangePipes(edit, masters_, changed, renewsJoints, &work);
}

// Used for symbols and manholes. A manhole must not go through ChangeKind(), as kind_ then holds
// its standard. The label is renewed on the node that RenewSymbol() returns, and not at all if it
// returns none.
void CPchg::ChangeSymbol(PipingEdit& edit, PX_NODE* symbol) const {
  auto data = RecordOf<piping::SymbolData>(edit.JunctionOf(symbol).data);
  if (category_ == SYMBOLS) ChangeKind(data);
  if (IsTouched(STANDARD)) platform::CopyText(data.standard, kind_);
  if (IsTouched(LEVEL)) data.level = levels_[0];
  if (PX_NODE* const renewed = RenewSymbol(edit, symbol, data)) RenewLabel(edit, renewed);
}

void CPchg::ChangeFitting(PipingEdit& edit, PX_NODE* joint) const {
  auto data = RecordOf<piping::JointData>(edit.JunctionOf(joint).data);
  if (IsTouched(KIND)) platform::CopyText(data.kind, kind_);
  // Looks up the angle of this joint instead of using fitting_, which belongs to the first one. A
  // joint whose own table lacks the size name keeps its size.
  const FittingAngle* const angle = IsTouched(SIZE) ? AngleOf(data) : nullptr;
  if (angle != nullptr) {
    const auto size = std::ranges::find(angle->sizes, size_, &FittingSize::name);
    if (size != angle->sizes.end()) {
      platform::CopyText(data.size, size->name);
      for (const int side : {0, 1}) data.sizes[side] = static_cast<std::int16_t>(size->sizes[side]);
    }
  }
  Renew(edit, masters_, joint, data);
}

// Pipes are changed in one go, and the loop then ends at once; the other categories go element by
// element until the edit no longer goes on. So unfit can be filled by pipes alone.
bool CPchg::ChangeAll(std::set<std::string>& unfit) const {
  const std::vector<PX_NODE*> elements = chosen_.Elements();
  LongWork work("種別変更処理中"_sj);
  PipingEdit edit(&work);
  if (category_ == PIPES) unfit = ChangePipes(edit, elements, work);
  double done = 0;
  for (PX_NODE* const element : elements) {
    if (category_ == PIPES || !edit.GoesOn()) break;
    if (category_ == RISERS) {
      // Copied before the part is renewed, because the label is renewed with the riser's former
      // state.
      const Pipe old = edit.PipeOf(element);
      RenewPart(edit, masters_, element, Changed(old).data);
      RenewLabel(edit, element, old);
    }
    if (category_ == SYMBOLS || category_ == MANHOLES) ChangeSymbol(edit, element);
    if (category_ == FITTINGS) ChangeFitting(edit, element);
    work.Reached(++done / static_cast<double>(elements.size()));
  }
  return edit.Commit() || !work.IsStopped();
}

// If nothing was touched, no edit is begun and the command just starts again. After a stop it
// returns early, which leaves the panel values and touched_ in place for another try.
void CPchg::Apply() {
  std::set<std::string> unfit;
  if (!touched_.empty() && !ChangeAll(unfit)) return;
  StartAgain();
  SayWhatStays(unfit);
}

const Command<CPchg> kCommand("Pchg");

}  // namespace
