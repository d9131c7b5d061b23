#include "app/cmdelec/wiring/windows.h"

#include "app/cmdelec/masters.h"
#include "app/cmdelec/wiring/kinds.h"
#include "app/cmdelec/wiring/risers.h"
#include "app/cmdelec/wiring/route.h"
#include "lib/cadapi/cadapi.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/fonts.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"

namespace {

void Put(PX_DB& picture, const ElementTree& tree) {
  for (const ElementTree& member : tree.members) {
    if (member.element.type != PX_TYPE_POINT) rows::Draw(picture, member.Record());
  }
}

WireStyle PlainStyle() {
  WireStyle style;
  style.usesLayer = 0;
  style.colour = 7;
  style.endMark = 0;
  style.meetsEdges = 0;
  style.radius = 0;
  return style;
}

RunPlan Between(int mode, DPOINT start, DPOINT end) {
  RunPlan plan;
  plan.mode = mode;
  plan.ends[0].point = start;
  plan.ends[1].point = end;
  return plan;
}

Run Straight(DPOINT from, DPOINT to) { return *MakeRun(Between(STRAIGHT, from, to), PlainStyle()); }

void ShowCut(PX_DB& picture, int shape) {
  const Run crossing = Straight({0, -60, 0}, {0, 60, 0});
  Run run = Straight({-100, 0, 0}, {100, 0, 0});
  run.Open(GapsBy(crossing, run, {.shape = shape, .flange = 40, .width = 50}));
  Put(picture, Drawn(crossing));
  Put(picture, Drawn(run));
}

constexpr const char* kModes[] = {"直線"_sj,
                                  "自由線"_sj,
                                  "角度補正自由線"_sj,
                                  "角度線1"_sj,
                                  "角度線2"_sj,
                                  "角度線3"_sj,
                                  "角度線4"_sj,
                                  "円弧線"_sj,
                                  "U円弧線"_sj,
                                  "立ち上がり"_sj,
                                  "引き下げ"_sj,
                                  "素通し"_sj,
                                  "防火区間貫通立上"_sj,
                                  "防火区間貫通引き下げ"_sj,
                                  "防火区間貫通素通"_sj,
                                  "立ち上がり2"_sj,
                                  "引き下げ2"_sj,
                                  "立ち上がり3"_sj,
                                  "引き下げ3"_sj,
                                  "立上・引下２点指示"_sj};
constexpr int kLastRow = 19;  // TO_POINT

void ShowMode(PX_DB& picture, int mode) {
  WireStyle style = PlainStyle();
  if (mode >= FIRST_RISER) {
    const double scale = DrawingScale();
    style.endMark = 1;
    style.endLength = style.riserEndLength = 20 * scale;
    style.endWidth = style.riserEndWidth = 10 * scale;
    style.riserLength = 60 * scale;
    style.riserRadius = 15 * scale;
    const DPOINT towards = mode == TO_POINT ? DPOINT{80, 80, 0} : DPOINT{};
    return Put(picture, MakeRiser(mode, {}, towards, style));
  }
  RunPlan plan =
      mode == ARCH ? Between(mode, {-50, -60, 0}, {50, -60, 0}) : Between(mode, {-100, -50, 0}, {100, 50, 0});
  constexpr std::pair<int, DPOINT> kThrough[] = {{ONE_CORNER, {0, 50, 0}},   {ALONG_CHORD, {-20, 30, 0}},
                                                 {LEVEL_MIDDLE, {0, 20, 0}}, {UPRIGHT_MIDDLE, {0, 20, 0}},
                                                 {ARC, {-30, 40, 0}},        {ARCH, {0, 60, 0}}};
  for (const auto& [way, point] : kThrough) {
    if (way == mode) plan.through = point;
  }
  if (mode == FREE) plan.corners = {{-40, 40, 0}, {30, -30, 0}};
  if (mode == STEPPED) plan.corners = {{-100, 50, 0}, {0, 50, 0}, {50, 0, 0}};
  if (const std::optional<Run> run = MakeRun(plan, style)) Put(picture, Drawn(*run));
}

void StoreCut(WireStyle& style) {
  const SettingsFile file = ElectricalSettings();
  for (const Parameter& parameter : style.CutParameters()) {
    file.Set("CUT", parameter.key,
             parameter.integer != nullptr ? platform::Format("%d", *parameter.integer)
                                          : platform::Format("%f", *parameter.real));
  }
}

}  // namespace

bool ChooseCutShape(int& shape) {
  constexpr const char* kShapes[] = {"ストレート切断"_sj, "ツバ付切断"_sj, "円弧溝"_sj};
  std::vector<rows::Thumbnail> thumbnails;
  for (int i = 0; i < 3; ++i) thumbnails.push_back({kShapes[i], [i](PX_DB& picture) { ShowCut(picture, i); }});
  int chosen = shape;
  Dialog window("切断種別の選択"_sj,
                {rows::OnDoubleClick(1, rows::Gallery(1005, chosen, thumbnails)), rows::OkCancel()});
  if (window.Run() != 1 || chosen < 0) return false;
  shape = chosen;
  return true;
}

using namespace rows;

bool EditWireStyle(WireStyle& style) {
  WireStyle edited = style;
  std::vector<Thumbnail> ways;
  for (int row = 0; row <= kLastRow; ++row) {
    const int mode = row == kLastRow ? TO_POINT : row;
    ways.push_back({kModes[row], [mode](PX_DB& picture) { ShowMode(picture, mode); }});
  }
  int row = std::min(edited.mode, kLastRow);
  int page = 0;
  const auto layerOf = [&](int way) -> int& { return way >= FIRST_RISER ? edited.riserLayer : edited.layer; };
  int shown = row;  // the way whose layer is shown
  int layer = layerOf(shown) - 1;
  const Limits positive{.least = 1e-8, .refusal = "0より大きい値を入力してください。"_sj, .title = "文字スタイル"_sj};
  constexpr double kAngles[] = {30, 45, 60, 90};
  int angle = static_cast<int>(std::ranges::find_if(kAngles, [&](double each) { return edited.angle <= each + 0.1; }) -
                               std::begin(kAngles));
  angle = std::min(angle, 3);
  Dialog window(
      "配線スタイル"_sj,
      {Beside(
           {Box(nullptr, {OnDoubleClick(1, Gallery(1005, row, ways))}),
            Box(nullptr,
                {Colour(1025, "配線色"_sj, edited.colour), Picker(1224, "施工配線"_sj, Pick::LineType, edited.lineType),
                 Picker(1011, "配線幅"_sj, Pick::LineWidth, edited.lineWidth),
                 Beside({Check(1010, "レイヤ"_sj, edited.usesLayer), Layer(1225, "", page, layer)}),
                 List(1008, "配線・先端"_sj, edited.endMark,
                      {"なし"_sj, "標準矢印"_sj, "片矢印"_sj, "矢印"_sj, "閉矢印"_sj}),
                 List(1204, "配線角度"_sj, angle, {"30", "45", "60", "90"}),
                 Number(1004, "線丸め半径"_sj, edited.radius, {.least = edited.leastRadius, .most = edited.mostRadius}),
                 Picker(1208, "条数線幅"_sj, Pick::LineWidth, edited.ticks.width),
                 Picker(1207, "アース線幅"_sj, Pick::LineWidth, edited.earthTicks.width),
                 Beside(
                     {Check(1212, "終点補正"_sj, edited.stopsEarly), Check(1216, "接続点補正"_sj, edited.meetsEdges)}),
                 Beside({Check(1213, "条数作画"_sj, edited.hasTicks), Check(1214, "特記文字"_sj, edited.hasKindNote),
                         Check(1215, "注記文字"_sj, edited.hasNote)})}),
            Box(nullptr, {Box("線管ｼﾝﾎﾞﾙ切断"_sj, {Check(1209, "配線・配管(自動切断)"_sj, edited.cutsRuns),
                                                   Check(1217, "シンボル(自動切断)"_sj, edited.cutsAtSymbols),
                                                   List(1006, "切断形式"_sj, edited.cut.shape,
                                                        {"ストレート切断"_sj, "ツバ付切断"_sj, "円弧溝"_sj}),
                                                   Number(1205, "切断間隔"_sj, edited.cut.width,
                                                          {.least = edited.leastCut, .most = edited.mostCut})}),
                          Box("文字色ﾌｫﾝﾄ(注記・特記事項)"_sj,
                              {Colour(1223, "色"_sj, edited.noteText.colour),
                               Choose(1206, "フォント"_sj, edited.noteText.font, BuildFontNameList()),
                               Number(1220, "高さ"_sj, edited.noteText.height, positive),
                               Number(1226, "間隔"_sj, edited.noteText.pitch),
                               Number(1227, "縦横比"_sj, edited.noteText.ratio, positive)})})}),
       OkCancel()});
  const auto keepLayer = [&] { layerOf(shown) = layer + 1; };
  window.On(1005, [&] {
    keepLayer();
    layer = layerOf(shown = row) - 1;
  });
  if (window.Run() != 1) return false;
  keepLayer();
  edited.mode = row == kLastRow ? TO_POINT : std::max(row, 0);
  edited.angle = kAngles[angle];
  style = edited;
  StoreCut(style);
  return true;
}

bool EditWireSets(WireStyle& style, const WireLists& lists) {
  constexpr std::size_t kSets = 10;
  std::array<WireSet, kSets> sets = style.sets;
  Complete(sets, lists);
  const std::vector<std::string> wires = NamesOf(lists.wires);
  const std::vector<std::string> conduits = NamesOf(lists.conduits);
  std::vector<Row> all;
  for (std::size_t i = 0; i < kSets; ++i) {
    WireSet& set = sets[i];
    const int id = 1226 + 11 * static_cast<int>(i);
    const auto has = [](int& flag) { return [&flag] { return flag != 0; }; };
    all.push_back(Beside(
        {Check(id + 10, platform::Format("作画%d"_sj, static_cast<int>(i + 1)), set.on),
         Check(id, "配線"_sj, set.hasWire), Enabled(has(set.hasWire), Choose(id + 1, "", set.wire, wires)),
         Enabled(has(set.hasWire),
                 Choose(id + 2, "規格"_sj, set.wireSize, [&lists, &set] { return SizesOf(lists.wires, set.wire); })),
         Enabled(has(set.hasWire),
                 List(id + 3, "条数"_sj, set.wires, {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10"})),
         List(id + 4, "ｱｰｽ"_sj, set.earths, {"0", "1", "2"}), Check(id + 5, "ｱｰｽ種"_sj, set.hasEarth),
         Choose(id + 6, "", set.earth, lists.earths), Check(id + 7, "配管"_sj, set.hasConduit),
         Choose(id + 8, "", set.conduit, conduits),
         Choose(id + 9, "規格"_sj, set.conduitSize, [&lists, &set] { return SizesOf(lists.conduits, set.conduit); })}));
  }
  all.push_back(OkCancel());
  Dialog window("一括作画情報設定（各種自由設定して [OK] ｸﾘｯｸしてください。）"_sj, std::move(all));
  for (std::size_t i = 0; i < kSets; ++i) {
    const int id = 1226 + 11 * static_cast<int>(i);
    for (const int part : {id + 1, id + 2}) window.On(part, [&, i] { TakeCountFromSize(sets[i], style); });
  }
  window.Accepts([&] {
    if (std::ranges::any_of(sets, [](const WireSet& set) { return set.on != 0; })) return true;
    Warn("最低１本は設定してください。"_sj, "一括設定"_sj);
    return false;
  });
  if (window.Run() != 1) return false;
  Complete(sets, lists);
  style.sets = sets;
  return true;
}
