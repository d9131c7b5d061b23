// 割付: fills areas with ceiling tiles, which run through their middle or through a point.
#include "app/cmdarch/shapes.h"
#include "lib/curves/boxes.h"
#include "lib/shared/area_filling.h"
#include "lib/shared/change.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/region/hatching.h"

using namespace geometry;

namespace {

enum Part {
  WAY = 1,
  KIND_CAPTION,
  KIND,
  HELD,
  PLACE,
  HEIGHT_CAPTION,
  HEIGHT,
  WIDTH_CAPTION,
  WIDTH,
  HAS_JOINTS,
  JOINT,
  FINISHED,
};

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, WAY, "矩形,ﾄﾚｰｽ,点指示"_sj, {0, 0, 16, 1}},
    {PanelPart::PUSH, FINISHED, "領域指定完了"_sj, {4, 1, 12, 1}},
    {PanelPart::LIST, KIND, nullptr, {0, 3, 8, 1}},
    {PanelPart::TEXT, KIND_CAPTION, "割付種別"_sj, {8, 3, 8, 1}},
    {PanelPart::RADIO, HELD, "目地割,ｾﾝﾀｰ割"_sj, {0, 4, 16, 1}},
    {PanelPart::RADIO, PLACE, "中心配置,任意配置"_sj, {0, 5, 16, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 6, 8, 1}, "WARI_TT", "割付  縦の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, HEIGHT_CAPTION, "割付  縦"_sj, {8, 6, 8, 1}},
    {PanelPart::EDIT, WIDTH, "", {0, 7, 8, 1}, "WARI_TY", "割付  横の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, WIDTH_CAPTION, "割付  横"_sj, {8, 7, 8, 1}},
    {PanelPart::EDIT, JOINT, "", {0, 8, 8, 1}, "WARI_ME", "目地サイズの入力"_sj, kWholeNumber},
    {PanelPart::CHECK, HAS_JOINTS, "目地"_sj, {8, 8, 8, 1}},
};

constexpr MenuRow kMenu[] = {
    {101, "矩形"_sj, WAY, 0},
    {102, "トレース"_sj, WAY, 1},
    {103, "点指示"_sj, WAY, 2},
    kSeparator,
    {104, "センター割り"_sj, HELD, 1},
    {105, "目地割"_sj, HELD, 0},
    kSeparator,
    {106, "中心配置"_sj, PLACE, 0},
    {107, "任意配置"_sj, PLACE, 1},
    kSeparator,
    {108, "目地"_sj, HAS_JOINTS},
    kSeparator,
    {109, "領域指定完了"_sj, FINISHED},
    kSeparator,
};

constexpr RegionMode::Prompts kCorners = {{"始点の位置を指定してください。(ESC=取消)"_sj,
                                           "始点の位置を指定してください。(ESC=取消：領域指定完了=割付位置指示)"_sj},
                                          {"終点の位置を指定してください。(ESC=始点)"_sj,
                                           "終点の位置を指定してください。(ESC=始点：領域指定完了=割付位置指示)"_sj}};
constexpr RegionMode::Prompts kAlong = {{"対象となる要素を指定してください。(ESC=取消)"_sj,
                                         "対象となる要素を指定してください。(ESC=取消：領域指定完了=割付位置指示)"_sj}};
constexpr RegionMode::Prompts kThrough = {{"始点の位置を指定してください。(ESC=取消)"_sj,
                                           "始点の位置を指定してください。(ESC=取消：領域指定完了=割付位置指示)"_sj},
                                          {"通過する位置を指定してください。(ESC=始点)"_sj,
                                           "通過する位置を指定してください。(ESC=始点：領域指定完了=割付位置指示)"_sj}};

constexpr RegionMode kModes[] = {
    {0, 0, RegionWay::kRectangle, kCorners}, {0, 1, RegionWay::kChain, kAlong}, {0, 2, RegionWay::kPoints, kThrough}};

struct Tile {
  std::vector<ElementTree> members;
  DRECT cell{};  // from one tile to the next
};

class CWaritsuke final : public AreaFilling {
 public:
  CWaritsuke() : AreaFilling("WARI", kPanel, kMenu, kModes, true, ArchitectureSettings()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override;
  std::vector<std::string> Entries(int part) override;
  bool Choose() override;
  void MakePanel() override;
  bool Takes(int part, double typed) const override;
  void OnPanelEvent(int part, int before) override;
  const char* Prompt() const override;
  bool Fill(const Region& areas, DPOINT at, LongWork& work) override;

  const ShapeMaster* Shape() const;  // null: there is none of this kind
  Tile TileNow() const;
  DPOINT PlaceOf(const Region& areas, DPOINT cursor) const;

  std::vector<ShapeFile> shapes_;  // by kinds, which count from 0
  std::string layerName_ = "器具"_sj;
  Look look_{4, 4, 0, 0};
  int isHeldInMiddle_ = 0;  // a tile, not its corner, lies on the point
  int isPlaced_ = 0;        // by the user
  int kind_ = 0;
  int hasJoints_ = 0;
  int joint_ = 20, leastJoint_ = 1, mostJoint_ = 9999;
  double height_ = 300, width_ = 600, least_ = 0.1, most_ = 9999.9;
  double scale_ = 1;
};

std::vector<Parameter> CWaritsuke::Parameters() {
  return {{"天井レイヤ名称"_sj, layerName_},    {"天井レイヤ番号"_sj, look_.layer},
          {"天井色"_sj, look_.colour},          {"割付種別"_sj, isHeldInMiddle_, HELD},
          {"配置種別"_sj, isPlaced_, PLACE},    {"作画種別"_sj, kind_, KIND},
          {"目地"_sj, hasJoints_, HAS_JOINTS},  {"目地サイズ"_sj, joint_, JOINT},
          {"目地サイズ最小値"_sj, leastJoint_}, {"目地サイズ最大値"_sj, mostJoint_},
          {"割付サイズ縦"_sj, height_, HEIGHT}, {"割付サイズ横"_sj, width_, WIDTH},
          {"割付サイズ最小値"_sj, least_},      {"割付サイズ最大値"_sj, most_},
          {"処理種別"_sj, mode_, WAY}};
}

// ---- the tile ----

bool CWaritsuke::Choose() {
  shapes_ = FindShapes(ArchitectureShapes(), ".mst", "天井割付"_sj);
  std::ranges::stable_sort(shapes_, {}, [](const ShapeFile& file) { return file.shape.Number("KEY2"); });
  if (Shape() == nullptr) kind_ = hasJoints_ = 0;
  if (Shape() != nullptr) return true;
  Warn("形状マスタの読み込みに失敗しました。"_sj, "失敗"_sj);
  return false;
}

std::vector<std::string> CWaritsuke::Entries(int /*part*/) {
  std::vector<std::string> names;
  for (const ShapeFile& file : shapes_) {
    if (file.shape.Number("KEY2") == static_cast<int>(names.size())) names.push_back(file.shape.Text("NAME"));
  }
  return names;
}

void CWaritsuke::MakePanel() {
  scale_ = DrawingScale();
  NameArchitectureLayer(look_.layer, layerName_);
  ShowPanel("K_WARITUKE");
}

const ShapeMaster* CWaritsuke::Shape() const {
  const auto found = std::ranges::find_if(shapes_, [this](const ShapeFile& file) {
    return file.shape.Number("KEY2") == kind_ && file.shape.Number("KEY3") == hasJoints_;
  });
  return found != shapes_.end() ? &found->shape : nullptr;
}

Tile CWaritsuke::TileNow() const {
  const ShapeMaster& shape = *Shape();
  const ShapeParameters parameters{{'A', height_}, {'B', width_}, {'C', static_cast<double>(joint_)}, {'S', scale_}};
  const DPOINT held = shape.Position(parameters, isHeldInMiddle_ ? 2 : 1);
  Tile tile{.members = MembersOf(shape, parameters, look_)};
  for (ElementTree& member : tile.members) KoElemOffset(&member.element, -held.x, -held.y);
  DRECT& cell = tile.cell;
  for (const ShapeMaster::Item& item : shape.Items(parameters)) {
    if (item.flag != ShapeMaster::kFrame || item.element.type != PX_TYPE_LINE) continue;
    for (const DPOINT& end : {item.element.line.start, item.element.line.end}) cell = Around(cell, end);
  }
  cell = {cell.left - held.x, cell.top - held.y, cell.right - held.x, cell.bottom - held.y};
  return tile;
}

// ---- the panel ----

bool CWaritsuke::Takes(int part, double typed) const {
  if (part == JOINT) return typed >= leastJoint_ && typed <= mostJoint_;
  return typed >= least_ && typed <= most_;
}

void CWaritsuke::OnPanelEvent(int part, int before) {
  switch (part) {
    case FINISHED: return FinishAreas();
    case WAY:
      TakeMoreAreas();
      DropOutline();
      return Show();
    case KIND:
      if (Shape() == nullptr) SetValue(KIND, kind_ = before);
      return;
    case HAS_JOINTS:
      if (Shape() == nullptr) SetValue(HAS_JOINTS, hasJoints_ = before);
      return;
    default: return;
  }
}

// ---- its place ----

const char* CWaritsuke::Prompt() const {
  if (!Places()) return AreaFilling::Prompt();
  switch (Way()) {
    case RegionWay::kRectangle: return "作図する位置を指定してください。(ESC=終点)"_sj;
    case RegionWay::kChain: return "作図する位置を指定してください。(ESC=要素指示)"_sj;
    default: return "作図する位置を指定してください。(ESC=通過点)"_sj;
  }
}

DPOINT CWaritsuke::PlaceOf(const Region& areas, DPOINT cursor) const {
  const DRECT& extent = areas.Extent();
  return isPlaced_ ? cursor : DPOINT{(extent.left + extent.right) / 2, (extent.top + extent.bottom) / 2, 0};
}

bool CWaritsuke::Fill(const Region& areas, DPOINT at, LongWork& work) {
  const Tile tile = TileNow();
  if (std::fmin(tile.cell.right - tile.cell.left, tile.cell.top - tile.cell.bottom) <= Tolerance()) {
    Warn("形状マスタが異常です。"_sj);
    return false;
  }
  std::map<int, HatchPattern> patterns;  // by the tags of their elements
  for (const ElementTree& member : tile.members) {
    patterns.try_emplace(member.tag, HatchPattern{{}, tile.cell, false})
        .first->second.elements.push_back(member.Record());
  }
  Change change;
  for (const auto& [tag, pattern] : patterns) {
    const auto add = [&](const PX_ELEMENT& piece) { change.Add({.element = piece, .tag = tag}); };
    if (!HatchWithPattern(areas, pattern, PlaceOf(areas, at), 0, {add, [&] { return work.IsStopped(); }})) break;
  }
  return change.Commit();
}

int CWaritsuke::RubberBandProc(DPOINT cursor) {
  if (!Places()) return AreaFilling::RubberBandProc(cursor);
  const DPOINT place = PlaceOf(AllAreas(), cursor);
  for (ElementTree& member : TileNow().members) {
    KoElemOffset(&member.element, place.x, place.y);
    ShowTree(member);
  }
  KoRUB_DSPALL(0);
  return 1;
}

const Command<CWaritsuke> kCommand("割付"_sj);

}  // namespace
