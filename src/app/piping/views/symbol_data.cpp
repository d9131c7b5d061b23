// Pasymset: the level of a symbol, and the pipes and joints that come with it.
#include "lib/piping/masters.h"
#include "lib/piping/rises.h"
#include "lib/shared/change.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "platform/number_text.h"

namespace {

enum Part { KIND = 3, SIZE = 5, LEVEL = 7, JOINT_KIND = 9, JOINT_SIZE = 11, JOINTS = 13, DONE = 111 };

constexpr PanelPart kParts[] = {
    {PanelPart::TEXT, 2, "管種"_sj, {0, 0, 6, 1}},
    {PanelPart::LIST, KIND, nullptr, {6, 0, 10, 1}},
    {PanelPart::TEXT, 4, "管径"_sj, {0, 1, 6, 1}},
    {PanelPart::LIST, SIZE, nullptr, {6, 1, 10, 1}},
    {PanelPart::TEXT, 6, "レベル"_sj, {0, 2, 6, 1}},
    {PanelPart::COMBO, LEVEL, nullptr, {6, 2, 10, 1}, "配管深さ"_sj, "", 1},
    {PanelPart::TEXT, 8, "継手種"_sj, {0, 3, 6, 1}},
    {PanelPart::LIST, JOINT_KIND, nullptr, {6, 3, 10, 1}},
    {PanelPart::TEXT, 10, "継手径"_sj, {0, 4, 6, 1}},
    {PanelPart::LIST, JOINT_SIZE, nullptr, {6, 4, 10, 1}},
    {PanelPart::TEXT, 12, "継手数"_sj, {0, 5, 6, 1}},
    {PanelPart::LIST, JOINTS, nullptr, {6, 5, 10, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {4, 9, 8, 1}},
};

class CPasymset final : public DrawCommand {
 public:
  CPasymset() : DrawCommand("PSYMSET", kParts, {}, PipingFile()) {}

 private:
  std::vector<Parameter> Parameters() override {
    return {{"継手数一覧"_sj, jointCounts_}, {"レベルリスト一覧"_sj, levelList_}};
  }
  std::vector<std::string> Entries(int part) override;
  void MakePanel() override;
  const char* Prompt() const override {
    return symbol_ != nullptr ? "シンボル情報を変更し,完了ボタンを押してください｡(ESC=戻る)"_sj
                              : "変更したいシンボルを指示してください｡(ESC=終了)"_sj;
  }
  Awaited Awaits() const override {
    return {.events = PEV_GETELEM, .kinds = PX_KIND_GROUP, .isWanted = IsPiping({.kinds = piping::kSymbols})};
  }
  bool FigureBegun() const override { return symbol_ != nullptr; }
  void DropFigure() override { symbol_ = nullptr; }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  const PipeKind* Kind() const;
  std::string TextAt(int part);
  void TakeLevel();
  void Store();

  PX_NODE* symbol_ = nullptr;
  piping::System system_ = piping::kWater;
  piping::SymbolData data_{};  // as the panel shows it; what its lists lack stays until another entry is chosen
  double level_ = 0;           // a valve without one lies as high as its pipes
  PipingMasters masters_;
  std::string jointCounts_ = "0,1,2,3,4,5,6,7,8,9,10", levelList_ = "500,400,300,200,100,0";
};

const PipeKind* CPasymset::Kind() const {
  const auto kinds = masters_.Kinds(system_);
  const auto kind = std::ranges::find(kinds, platform::FieldText(data_.kind), &PipeKind::name);
  return kind != kinds.end() ? &*kind : nullptr;
}

std::vector<std::string> CPasymset::Entries(int part) {
  constexpr std::size_t kMostBytes = 20;
  std::vector<std::string> names;
  const auto add = [&](const auto& rows) {
    std::ranges::transform(rows, std::back_inserter(names), [](const auto& row) { return row.name; });
  };
  switch (part) {
    case KIND: add(masters_.Kinds(system_)); break;
    case SIZE:
      if (Kind() != nullptr) add(Kind()->sizes);
      break;
    case LEVEL: return {levelList_};  // with its commas
    case JOINT_KIND: return masters_.FittingMaterials();
    case JOINT_SIZE: return masters_.List("PConnect/TgtKei.csv", kMostBytes);
    case JOINTS: {
      std::stringstream list(jointCounts_);
      for (std::string count; std::getline(list, count, ',');) names.push_back(count);
      break;
    }
    default: break;
  }
  return names;
}

void CPasymset::MakePanel() {
  ChangePanel(kParts, "P_ASYMSET");
  const auto show = [&](int part, const std::string& text, int otherwise) {
    const std::vector<std::string> entries = Entries(part);
    const auto entry = std::ranges::find(entries, text);
    SetValue(part, entry != entries.end() ? static_cast<int>(entry - entries.begin()) : otherwise);
  };
  show(KIND, std::string(platform::FieldText(data_.kind)), -1);
  show(SIZE, std::string(platform::FieldText(data_.size)), -1);
  show(JOINT_KIND, std::string(platform::FieldText(data_.jointKind)), -1);
  show(JOINT_SIZE, std::string(platform::FieldText(data_.jointSize)), -1);
  show(JOINTS, std::to_string(data_.joints), 0);
  SetText(LEVEL, platform::Format("%.0f", level_).c_str());
}

void CPasymset::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (symbol_ != nullptr) KoDSP_HILIGHT_OFF(symbol_);
  symbol_ = element;
  Hold(element);
  const Network network;
  const Junction& symbol = network.JunctionOf(element);
  data_ = RecordOf<piping::SymbolData>(symbol.data);
  data_.level = std::trunc(data_.level);
  level_ = std::trunc(LevelOf(network, symbol));
  switch (symbol.is.kind) {
    case piping::kDrainSymbol:
    case piping::kManhole: system_ = piping::kWaste; break;
    case piping::kGasSymbol: system_ = piping::kGas; break;
    case piping::kAirSymbol: system_ = piping::kAir; break;
    default: system_ = piping::kWater; break;
  }
  MakePanel();
}

std::string CPasymset::TextAt(int part) {
  const std::vector<std::string> entries = Entries(part);
  const int entry = GetValue(part);
  return entry >= 0 && entry < std::ssize(entries) ? entries[static_cast<std::size_t>(entry)] : "";
}

void CPasymset::TakeLevel() {
  const SettingsFile file = PipingFile();
  const double level = platform::ReadNumber(GetText(LEVEL));
  const char* refusal = nullptr;
  if (level < file.GetReal("PDRAW", "レベル最小値"_sj, -10000)) refusal = "レベルが最小値未満です｡"_sj;
  if (level > file.GetReal("PDRAW", "レベル最大値"_sj, 50000)) refusal = "レベルが最大値を超えています"_sj;
  if (refusal == nullptr) level_ = data_.level = std::round(level);
  SetText(LEVEL, platform::Format("%.0f", level_).c_str());
  if (refusal != nullptr) Say(refusal, "警告"_sj);
}

void CPasymset::Store() {
  const ElementData bytes = DataOf(data_);
  Change change;
  change.Check(KoSET_EXBUF(symbol_, bytes.data()) != 0);
  change.Commit();
  DropFigure();
}

void CPasymset::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case KIND:
      platform::CopyText(data_.kind, TextAt(KIND));
      MakePanel();  // with its sizes
      break;
    case SIZE: {
      platform::CopyText(data_.size, TextAt(SIZE));
      const PipeKind* const kind = Kind();
      data_.nominalSize = 0;
      if (kind != nullptr && GetValue(SIZE) >= 0) {
        data_.nominalSize = static_cast<std::int16_t>(kind->sizes[IndexOf(kind->sizes, TextAt(SIZE))].nominal);
      }
      break;
    }
    case LEVEL: TakeLevel(); break;
    case JOINT_KIND: platform::CopyText(data_.jointKind, TextAt(JOINT_KIND)); break;
    case JOINT_SIZE: platform::CopyText(data_.jointSize, TextAt(JOINT_SIZE)); break;
    case JOINTS: data_.joints = std::atoi(TextAt(JOINTS).c_str()); break;
    case DONE:
      if (symbol_ != nullptr) Store();
      break;
    default: break;
  }
}

const Command<CPasymset> kCommand("Pasymset");

}  // namespace
