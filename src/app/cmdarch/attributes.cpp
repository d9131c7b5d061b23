// 建築属性表示: shows what the record of an architectural element holds.
#include <cstring>

#include "lib/records/architecture.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/element_tree.h"
#include "lib/widgets/widgets.h"
#include "platform/number_text.h"

namespace {

struct Field {
  const char* label;
  int at;
  enum { kWhole, kReal, kSymbol } kind = kWhole;
};

struct Kind {
  int first, last;  // of its tags
  const char* name;
  std::vector<Field> fields;
};

const Kind kKinds[] = {
    {101,
     101,
     "通り芯"_sj,
     {{"Ｘ軸本数"_sj, 16},
      {"Ｙ軸本数"_sj, 20},
      {"寸法方向Ｘ"_sj, 24},
      {"寸法方向Ｙ"_sj, 28},
      {"寸法位置上"_sj, 32},
      {"寸法位置下"_sj, 36},
      {"寸法位置左"_sj, 40},
      {"寸法位置右"_sj, 44},
      {"記号方向Ｘ"_sj, 48},
      {"記号方向Ｙ"_sj, 52},
      {"記号位置上"_sj, 56},
      {"記号位置下"_sj, 60},
      {"記号位置左"_sj, 64},
      {"記号位置右"_sj, 68}}},
    {201, 205, "柱"_sj, {{"柱縦サイズ"_sj, 20}, {"柱横サイズ"_sj, 16}, {"仕上げ幅"_sj, 24, Field::kReal}}},
    {401,
     401,
     "壁"_sj,
     {{"壁厚"_sj, 16, Field::kReal},
      {"仕上げ幅右"_sj, 24, Field::kReal},
      {"仕上げ幅左"_sj, 32, Field::kReal},
      {"記号種別"_sj, 40, Field::kSymbol},
      {"壁レベル"_sj, 52}}},
    {501,
     501,
     "円弧壁"_sj,
     {{"壁厚"_sj, 16, Field::kReal},
      {"仕上げ幅右"_sj, 24, Field::kReal},
      {"仕上げ幅左"_sj, 32, Field::kReal},
      {"記号種別"_sj, 40, Field::kSymbol}}},
    {801,
     900,
     "窓"_sj,
     {{"サイズ１"_sj, 16},
      {"サイズ２"_sj, 20},
      {"壁厚"_sj, 24, Field::kReal},
      {"壁線消去"_sj, 32},
      {"中心線突出"_sj, 36, Field::kReal},
      {"額縁"_sj, 44}}},
    {901,
     1000,
     "出窓"_sj,
     {{"？重"_sj, 16},
      {"サイズ"_sj, 20},
      {"壁厚"_sj, 24, Field::kReal},
      {"出窓壁厚"_sj, 32},
      {"出窓垂直部長"_sj, 36, Field::kReal},
      {"１～８９度"_sj, 52},
      {"壁線消去"_sj, 56}}},
    {1201,
     1202,
     "階段"_sj,
     {{"段数"_sj, 16}, {"踏みしろ"_sj, 20, Field::kReal}, {"記号"_sj, 28}, {"隠線"_sj, 32}, {"矢印"_sj, 36}}},
    {1203,
     1203,
     "螺旋階段"_sj,
     {{"外円寸法"_sj, 16},
      {"内円寸法"_sj, 20},
      {"作画範囲開始"_sj, 24},
      {"作画範囲終了"_sj, 28},
      {"1:段数 2:角度"_sj, 32},
      {"段数"_sj, 36},
      {"角度"_sj, 40}}},
    {1401,
     1401,
     "梁"_sj,
     {{"梁幅 平均"_sj, 58},
      {"始点側梁幅"_sj, 18},
      {"終点側梁幅"_sj, 38},
      {"始点側右ハ幅"_sj, 22},
      {"始点側右ハ長"_sj, 26},
      {"始点側左ハ幅"_sj, 30},
      {"始点側左ハ長"_sj, 34},
      {"終点側右ハ幅"_sj, 42},
      {"終点側右ハ長"_sj, 46},
      {"終点側左ハ幅"_sj, 50},
      {"終点側左ハ長"_sj, 54},
      {"梁上レベル"_sj, 62},
      {"梁せい"_sj, 66},
      {"始点側梁せい"_sj, 70},
      {"始点側ハ長"_sj, 74},
      {"終点側梁せい"_sj, 78},
      {"終点側ハ長"_sj, 82},
      {"始点側レ差"_sj, 86},
      {"終点側レ差"_sj, 90}}},
    {9001, 9001, "補助線"_sj, {}},
};

std::string TextOf(const Field& field, const ElementData& data) {
  const auto read = [&](auto value) {
    std::memcpy(&value, data.data() + field.at, sizeof value);
    return value;
  };
  if (field.kind == Field::kReal) return platform::FormatMeasured(read(0.0), 1, false);
  const std::int32_t number = read(std::int32_t{});
  if (field.kind == Field::kWhole) return std::to_string(number);
  constexpr const char* kSymbols[] = {"一般壁"_sj, "ＲＣ壁"_sj, "ＡＬＣ壁"_sj, "ＣＢ壁"_sj, "ＬＧＳ壁"_sj};
  const bool isKnown = number >= 0 && number < static_cast<int>(std::size(kSymbols));
  return platform::Format("%d:%s", number, isKnown ? kSymbols[number] : "???");
}

struct Shown {
  std::string label, text;
};

std::vector<Shown> AttributesOf(const ElementTree& element) {
  const int tag = element.tag;
  const auto isIt = [&](const Kind& kind) {
    if (kind.first == architecture::kColumn) return tag == kind.first || tag == kind.last;
    return tag >= kind.first && tag <= kind.last;
  };
  const bool isGroup = HasMembers(element.element.type);
  architecture::Head head{};
  if (element.data) std::memcpy(&head, element.data->data(), sizeof head);
  const auto* const kind = isGroup && element.data ? std::ranges::find_if(kKinds, isIt) : std::end(kKinds);
  const bool isKnown = kind != std::end(kKinds);
  const bool isOther = isGroup && element.data && !isKnown && head.marker == architecture::Head{}.marker;
  std::vector<Shown> shown{{"要素種別"_sj, isKnown   ? kind->name
                                           : isOther ? "建築その他"_sj
                                                     : "汎用要素"_sj},
                           {"タグ"_sj, std::to_string(tag)}};
  if (!isKnown && !isOther) return shown;
  shown.push_back({"属性長"_sj, std::to_string(head.marker)});
  shown.push_back({"部材コード"_sj, std::string(head.code, strnlen(head.code, sizeof head.code))});
  shown.push_back({"バージョン"_sj, std::string(head.version, strnlen(head.version, sizeof head.version))});
  if (isKnown) {
    for (const Field& field : kind->fields) shown.push_back({field.label, TextOf(field, *element.data)});
  }
  return shown;
}

class CArchAttr final : public DrawCommand {
 public:
  CArchAttr() : DrawCommand("", {}, {}) {}
  ~CArchAttr() override { KoDSP_HILIGHT_CLEAR(); }

 private:
  const char* Prompt() const override { return "対象となる要素を指定してください。(ESC=取消)"_sj; }
  Awaited Awaits() const override { return {PEV_GETELEM, kAllKinds}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnUndo() override {  // what it shows may have gone
    window_.reset();
    KoDSP_HILIGHT_CLEAR();
  }
  void OnPick(PX_NODE* element, DPOINT at) override;

  std::vector<Shown> shown_;
  QPoint place_;
  std::unique_ptr<Dialog> window_;
};

// The window stays while one element after another is pointed at; two pairs stand beside each other.
void CArchAttr::OnPick(PX_NODE* element, DPOINT /*at*/) {
  constexpr std::size_t kMostPairs = 24;
  KoDSP_HILIGHT_CLEAR();
  KoDSP_HILIGHT_ON(element);
  shown_ = AttributesOf(ReadTree(element));
  if (window_ && window_->window()->isVisible()) return window_->Refresh();
  const auto pair = [this](std::size_t i) {
    const auto text = [this, i](std::string Shown::*part) {
      return rows::Caption([this, i, part] { return i < shown_.size() ? shown_[i].*part : std::string(); });
    };
    return rows::Beside({rows::Note(text(&Shown::label)), rows::Note(text(&Shown::text))});
  };
  std::vector<rows::Row> all;
  for (std::size_t i = 0; i < kMostPairs; i += 2) {
    all.push_back(rows::Visible([this, i] { return i < shown_.size(); }, rows::Beside({pair(i), pair(i + 1)})));
  }
  all.push_back(rows::OkCancel("OK", nullptr));
  window_ = std::make_unique<Dialog>("建築属性表示"_sj, all);
  for (const int closing : {1, 2}) window_->On(closing, [] { KoDSP_HILIGHT_CLEAR(); });
  window_->OpenAt(place_);
}

const Command<CArchAttr> kCommand("建築属性表示"_sj);

}  // namespace
