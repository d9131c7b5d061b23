// BuzaiZokusei: shows what an electrical element carries. Nothing is changed.
#include "app/cmdelec/drawings/straight_racks.h"
#include "app/cmdelec/electrical_groups.h"
#include "app/cmdelec/wiring/rerouting.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/selection_panel.h"
#include "platform/number_text.h"

namespace {

struct Line {
  const char* caption;
  std::string value;
};
using Lines = std::vector<Line>;

constexpr int kClose = 50;

std::string Whole(int value) { return std::to_string(value); }
std::string Tenths(double value) { return platform::FormatMeasured(value, 1, false); }
template <std::size_t N>
std::string Text(const char (&field)[N]) {
  return std::string(platform::FieldText(field));
}

const char* KindName(electrical::Class kind) {
  switch (kind) {
    case electrical::kOther: return "電気その他"_sj;
    case electrical::kRun: return "配線"_sj;
    case electrical::kRiser: return "立上下菅"_sj;
    case electrical::kRack: return "ケーブルラック"_sj;
    case electrical::kCircuit: return "回路番号"_sj;
    case electrical::kSymbol: return "シンボル"_sj;
    default: return "汎用要素"_sj;
  }
}

void AddRun(PX_NODE* element, const ElementData& data, Lines& lines) {
  const auto run = RecordOf<electrical::RunData>(data);
  const double length = LengthOf(element);
  lines.insert(lines.end(), {{"部材名称"_sj, Text(run.name)},
                             {"線長"_sj, Tenths(length)},
                             {"線長2(予備)"_sj, Tenths(run.spare)},
                             {"配線種類"_sj, Text(run.wire)},
                             {"配線規格"_sj, Text(run.wireSize)},
                             {"条数"_sj, Whole(run.wires)},
                             {"アース"_sj, Whole(run.earths)},
                             {"配管種類"_sj, Text(run.conduit)},
                             {"配管規格"_sj, Text(run.conduitSize)},
                             {"注記"_sj, Text(run.note)},
                             {"長さ"_sj, platform::Format("%f", length)}});
}

std::string WordsIn(PX_NODE* mark) {
  std::string words;
  for (PX_NODE* const member : MembersOf(mark)) {
    const PX_ELEMENT text = Read(member);
    if (text.type != PX_TYPE_TEXT || text.characters == nullptr) continue;
    if (!words.empty()) words += ' ';
    words += text.characters;
  }
  return words;
}

Lines LinesOf(PX_NODE* element) {
  const AsBuilt units;
  const electrical::Class kind = ClassOf(element);
  Lines lines{{"要素種別"_sj, KindName(kind)}, {"タグ"_sj, Whole(KoGET_TAGVALUE(element))}};
  const std::optional<ElementData> data = ElectricalDataOf(element);
  if (!data) return lines;
  const auto group = RecordOf<electrical::Data>(*data);
  lines.insert(lines.end(), {{"属性長"_sj, Whole(group.head.word)},
                             {"識別キー"_sj, Text(group.head.mark)},
                             {"部材コード"_sj, std::string(group.head.Code())},
                             {"バージョン"_sj, std::string(group.head.version, sizeof group.head.version)}});
  switch (kind) {
    case electrical::kRun:
    case electrical::kRiser: AddRun(element, *data, lines); break;
    case electrical::kRack:
      lines.push_back({"部材名称"_sj, Text(group.name)});
      lines.push_back({"線長"_sj, Tenths(straight_racks::LengthOf(element, Text(group.name))
                                             .value_or(RecordOf<electrical::RunData>(*data).length))});
      break;
    case electrical::kCircuit: lines.push_back({"回路番号"_sj, WordsIn(element)}); break;
    case electrical::kSymbol: {
      const auto symbol = RecordOf<electrical::SymbolData>(*data);
      lines.insert(lines.end(), {{"シンボル"_sj, Text(symbol.name)},
                                 {"余長タイプ"_sj, Whole(symbol.hasLength)},
                                 {"余長"_sj, platform::Format("%f", symbol.length)}});
      break;
    }
    default: break;
  }
  return lines;
}

class CBuzaiZokusei final : public DrawCommand {
 public:
  CBuzaiZokusei() : DrawCommand(nullptr, {}, {}) {}

 private:
  void MakePanel() override {}  // with the first element
  const char* Prompt() const override { return "対象となる要素を指定してください。(ESC=取消)"_sj; }
  Awaited Awaits() const override {  // whatever it is, but a symbol rather than the plain group that it lies in
    return {.events = PEV_GETELEM | PEV_LOCKLAYER, .isWanted = [](PX_NODE*) { return true; }};
  }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  bool WorksOnChosen() const override { return false; }
  void OnPick(PX_NODE* element, DPOINT /*at*/) override;
  void OnPanelEvent(int part, int before) override;

  std::vector<PanelPart> parts_;  // odd ids are captions, even ones fields
};

void CBuzaiZokusei::OnPick(PX_NODE* element, DPOINT /*at*/) {
  ForgetChosen();
  chosen_.reset(KoMARK_MAKE());
  TakeInto(chosen_.get(), element, false);
  const Lines lines = LinesOf(element);
  parts_.clear();
  int row = 0;
  for (const Line& line : lines) {
    parts_.push_back({PanelPart::TEXT, 2 * row + 1, line.caption, {0, row, 6, 1}});
    parts_.push_back({PanelPart::EDIT, 2 * row + 2, "", {6, row, 10, 1}});
    ++row;
  }
  parts_.push_back({PanelPart::PUSH, kClose, "OK", {0, row, 16, 1}});
  ChangePanel(parts_);
  for (int i = 0; i < row; ++i) {
    SetText(2 * i + 2, lines[static_cast<std::size_t>(i)].value.c_str());
    Enable(2 * i + 2, false);
  }
}

void CBuzaiZokusei::OnPanelEvent(int part, int /*before*/) {
  if (part != kClose) return;
  ForgetChosen();
  ClosePanel();
}

const Command<CBuzaiZokusei> kCommand("BuzaiZokusei");

}  // namespace
