// Figures where they stand: groups, parts, symbols and scanned sheets.
#include "lib/exchange/element_maker.h"

namespace {

constexpr std::size_t kDeepest = 100;           // figures within figures,
constexpr std::size_t kMostInOthers = 100'000;  // what these may come to,
constexpr std::size_t kMostShown = 1'000'000;   // and all figures

std::size_t CountElements(const ElementTree& tree) {
  std::size_t count = 1;
  for (const ElementTree& member : tree.members) count += CountElements(member);
  return count;
}

}  // namespace

ElementTree ElementMaker::Make(const feature::Placement& placement) {
  if (placement.figure < 0) {
    Complain(platform::Format("%s 複合図形定義体なし"_sj, placement.name.c_str()));
    return {};
  }
  const Figure& figure = model_.figures[static_cast<std::size_t>(placement.figure)];
  if (figure.IsView()) {
    Complain("作図グループに部分図がある"_sj);
    return {};
  }
  if (std::ranges::find(open_, placement.figure) != open_.end() || open_.size() >= kDeepest) {
    Complain(platform::Format("%s 自分自身を含む図形は配置できません。"_sj, placement.name.c_str()));
    return {};
  }
  std::size_t& shown = open_.empty() ? shown_ : shownInOthers_;
  if (shown > (open_.empty() ? kMostShown : kMostInOthers)) {
    Complain("図形の配置が多すぎるため読み込めませんでした。"_sj);
    return {};
  }
  ElementTree tree = figure.kind == Figure::kPart ? PlacePart(placement, figure) : PlaceGroup(placement, figure);
  shown += CountElements(tree);
  return tree;
}

// In most files a group stands where its members lie: what its placement says besides the layer counts for nothing.
ElementTree ElementMaker::PlaceGroup(const feature::Placement& placement, const Figure& figure) {
  ElementTree group = Group(placement.layer);
  open_.push_back(placement.figure);
  MakeEach(figure.items, "作図グループ要素作画失敗"_sj,
           [&](const Item&, ElementTree&& tree) { group.members.push_back(std::move(tree)); });
  open_.pop_back();
  if (profile_.placesGroups) {
    const Frame frame = FrameOf(placement.at, placement.angle, placement.ratioX, placement.ratioY);
    if (!frame.IsUsable()) return {};
    geometry::Place(group, frame);
  }
  if (placement.layer != 0) Override(group, {.layer = group.element.layer});
  CarryName(group, figure.name);
  if (const std::string image = ImageOf(figure.name); !image.empty()) return Image(std::move(group), image);
  const std::string picture = PictureOf(figure.name);
  return picture.empty() ? group : Raster(std::move(group), picture);
}

const ElementTree& ElementMaker::PartOf(int place) {
  const auto known = parts_.find(place);
  if (known != parts_.end()) return known->second;
  const Figure& figure = model_.figures[static_cast<std::size_t>(place)];
  ElementTree group = Group(0);
  open_.push_back(place);
  MakeEach(figure.items, "作図部品要素(表示用)作画失敗"_sj,
           [&](const Item&, ElementTree&& tree) { group.members.push_back(std::move(tree)); });
  open_.pop_back();
  return parts_.emplace(place, std::move(group)).first->second;
}

ElementTree ElementMaker::PlacePart(const feature::Placement& placement, const Figure& figure) {
  const Frame frame = FrameOf(placement.at, placement.angle, placement.ratioX, placement.ratioY);
  if (!frame.IsUsable()) return {};
  ElementTree shown = PartOf(placement.figure);
  if (shown.members.empty()) return {};
  geometry::Place(shown, frame);
  shown.element.subType = PX_ROLE_PART;
  ElementTree part = Group(placement.layer, 0, PX_TYPE_DRAW_GROUP);
  part.element.colour = 0xFFFF;  // the members' own
  part.element.lineType = part.element.lineWidth = 255;
  part.element.symbol = {.scale = placement.ratioX,
                         .scale2 = placement.ratioY,
                         .angle = placement.angle * std::numbers::pi / 180,
                         .position = placement.at};
  if (placement.layer != 0) Override(shown, {.layer = part.element.layer});
  CarryName(shown, figure.name);
  CarryName(part, figure.name);
  part.members.push_back(std::move(shown));
  return part;
}

ElementTree ElementMaker::Make(const feature::Symbol& symbol) {
  const auto figure = std::ranges::find(model_.figures, symbol.name, &Figure::name);
  if (figure == model_.figures.end()) {
    Complain(platform::Format("%s 既定義シンボル定義体なし"_sj, symbol.name.c_str()));
    return {};
  }
  const int place = static_cast<int>(figure - model_.figures.begin());
  if (std::ranges::find(open_, place) != open_.end() || open_.size() >= kDeepest || shown_ > kMostShown) return {};
  ElementTree group = Group(symbol.layer);
  group.members = PartOf(place).members;
  shown_ += CountElements(group);
  geometry::Place(group, FrameOf(symbol.at, symbol.angle, symbol.scale, symbol.scale));
  if (symbol.layer != 0) Override(group, {.layer = group.element.layer});
  if (symbol.hasColour == 0) return group;
  const int colour = std::max(profile_.Colour(symbol.colour), 0);
  ForEachElement(group, [&](ElementTree& each) {  // for good: it is saved as a group, which has none to give
    if (each.element.colour != 0) each.element.colour = static_cast<std::uint16_t>(colour);
  });
  return group;
}

// ---- scanned sheets ----

// "$$RASTER$$sheet.tif" or "$$ATRU$$1$$name$$画像$$sheet.tif": a frame in which a picture lies.
std::string PictureOf(std::string_view figure) {
  constexpr std::string_view kRaster = "$$RASTER$$";
  const std::string_view kPicture = "$$画像$$"_sj;
  if (figure.starts_with(kRaster)) return std::string(figure.substr(kRaster.size()));
  const std::size_t name = figure.starts_with("$$ATRU$$") ? figure.find(kPicture) : std::string_view::npos;
  return name != std::string_view::npos ? std::string(figure.substr(name + kPicture.size())) : "";
}

ElementTree ElementMaker::Raster(ElementTree&& frame, const std::string& name) {
  std::vector<DPOINT> corners;  // lower left, upper left, upper right
  ForEachElement(std::as_const(frame), [&](const ElementTree& side) {
    if (side.element.type == PX_TYPE_LINE) corners.push_back(side.element.line.start);
  });
  const auto file = model_.pictures.find(name);
  report_.Advance("ラスタ登録中"_sj);
  ElementTree tree;
  PX_ELEMENT& element = tree.element;
  element.type = PX_TYPE_RASTER;
  HeldPicture picture;
  if (file != model_.pictures.end()) picture.reset(PXioCreatePicture(file->second.data(), file->second.size()));
  element.picture = picture.get();
  if (corners.size() < 4 || picture == nullptr || PXioIsBlackAndWhite(picture.get()) == 0 ||
      PXioExpandRstrData(nullptr, &element, 1) == 0) {
    report_.lacksRaster = true;
    return std::move(frame);
  }
  const geometry::Vector across = geometry::From(corners[1], corners[2]);
  const geometry::Vector up = geometry::From(corners[0], corners[1]);
  const double width = geometry::Length(across), height = geometry::Length(up);
  PX_RASTER& raster = element.raster;
  raster.angle = std::atan2(across.y, across.x);
  raster.sine = std::sin(raster.angle);
  raster.cosine = std::cos(raster.angle);
  raster.centre = geometry::Moved(corners[0], (across + up) * 0.5);
  raster.scaleX = width * model_.sheet.scale / raster.width;
  raster.scaleY = height * model_.sheet.scale / raster.height;
  element.layer = frame.members.front().element.layer;
  element.colour = 7;
  OwnStyle style;
  style.hasValues = 1;
  const double size[] = {width, height, 0};
  std::memcpy(&style.values, size, sizeof size);
  Carry(tree, kCarriedStyle, style);
  ElementData path{};
  platform::CopyText(path.data(), path.size(), name);
  tree.further[kCarriedPath] = path;
  pictures_.push_back(std::move(picture));
  return tree;
}
