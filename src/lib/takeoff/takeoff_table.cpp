#include "lib/takeoff/takeoff_table.h"

#include <cmath>

#include "lib/curves/placement.h"
#include "lib/records/sheet.h"

namespace {

enum Layer { kHeading, kRow };  // of the template; a text on another one is the page number

constexpr double kSame = 0.001;

// Of its lines: a text may be longer than its cell.
DRECT ExtentOf(std::vector<ElementTree> elements) {
  std::erase_if(elements, [](const ElementTree& tree) { return tree.element.type == PX_TYPE_TEXT; });
  return PartDrawing::Of(elements).Extent();
}

ElementTree Moved(ElementTree tree, DPOINT from, DPOINT to) {
  geometry::Place(tree, geometry::Moving(from, to));
  return tree;
}

void MoveAll(std::vector<ElementTree>& elements, DPOINT from) {
  for (ElementTree& tree : elements) geometry::Place(tree, geometry::Moving(from, {}));
}

// A text may begin with "<" or ">", or with any character and ">": a mark, which nobody reads.
std::string WithoutMark(const std::string& text) {
  if (text.size() > 1 && text[1] == '>') return text.substr(2);
  return text.starts_with('<') || text.starts_with('>') ? text.substr(1) : text;
}

double WidthOf(const PX_TEXT& look, std::string_view text) {
  double cells = 0;
  for (std::size_t length = 0; (length = platform::CharacterLength(text)) != 0; text.remove_prefix(length)) {
    cells += length == 1 && (look.style & PX_TEXT_HALF_WIDTH) != 0 ? 0.5 : 1;
  }
  return cells * look.height * look.widthRatio;
}

// How much of the cell the text may fill, which stands at its place with its alignment.
double RoomFor(const PX_TEXT& text, double left, double right) {
  constexpr double kMargin = 0.5;
  const double before = text.position.x - left - kMargin;
  const double behind = right - text.position.x - kMargin;
  switch ((text.alignment - 1) / 3) {
    case 0: return behind;
    case 1: return 2 * std::min(before, behind);
    default: return before;
  }
}

void FitIn(ElementTree& tree, double left, double right) {
  PX_TEXT& text = tree.element.text;
  const double room = RoomFor(text, left, right);
  const double width = WidthOf(text, tree.text);
  if (width > room && room > 0) text.widthRatio *= room / width;
}

// The lines to the left and to the right of a place.
std::pair<double, double> SidesAt(DPOINT place, std::span<const ElementTree> lines, const DRECT& extent) {
  std::pair sides(extent.left, extent.right);
  for (const ElementTree& line : lines) {
    const auto [start, end] = line.element.line;
    if (line.element.type != PX_TYPE_LINE || (start.y - place.y) * (end.y - place.y) > 0) continue;
    if (start.x < place.x) {
      sides.first = std::max(sides.first, start.x);
    } else {
      sides.second = std::min(sides.second, start.x);
    }
  }
  return sides;
}

// Behind "$Page" a template may say it in its own way: "$Page- %ld -".
std::string PageText(std::string_view text, std::size_t page) {
  constexpr std::string_view kName = "$Page";
  std::string format = "%ldページ"_sj;
  if (text.size() > kName.size()) format = text.substr(kName.size());
  const std::size_t place = format.find("%ld");
  if (place != format.npos) format.replace(place, 3, std::to_string(page));
  return format;
}

}  // namespace

// ---- the template ----

TakeoffTable::TakeoffTable(const PartDrawing& look) : look_(look) {
  if (!look_) return;
  Elements row;
  for (ElementTree& tree : look_.Placed({}, {.layer = -1})) {
    const int layer = std::exchange(tree.element.layer, 0);
    if (layer == kHeading || layer == kRow) {
      (layer == kHeading ? heading_ : row).push_back(std::move(tree));
    } else if (tree.element.type == PX_TYPE_TEXT) {
      pageNumber_ = std::move(tree);
    }
  }
  const DRECT heading = ExtentOf(heading_.empty() ? row : heading_);
  const DRECT table = ExtentOf(row);
  const DRECT sheet = SheetOf(*(*look_).info);
  corner_ = {heading.left - sheet.left, heading.top - sheet.top, 0};
  headingHeight_ = heading_.empty() ? 0 : heading.top - heading.bottom;
  gap_ = heading_.empty() ? 0 : std::fabs(heading.bottom - table.top);
  MoveAll(heading_, {heading.left, heading.top, 0});
  if (pageNumber_) pageNumber_ = Moved(*pageNumber_, {heading.left, heading.top, 0}, {});
  MoveAll(row, {table.left, table.top, 0});
  TakeRow(row);
}

// Its first line across, below the top, parts the captions from the row.
void TakeoffTable::TakeRow(const Elements& elements) {
  const DRECT extent = ExtentOf(elements);
  const auto isAcross = [](const ElementTree& tree) {
    return tree.element.type == PX_TYPE_LINE && std::fabs(tree.element.line.start.y - tree.element.line.end.y) < kSame;
  };
  const double bottom = extent.bottom;
  double split = bottom;
  for (const ElementTree& tree : elements) {
    const double y = tree.element.line.start.y;
    if (!isAcross(tree) || y > -kSame || y < bottom + kSame) continue;
    split = y;
    break;
  }
  captionsHeight_ = -split;
  rowHeight_ = split - bottom;
  for (const ElementTree& tree : elements) {
    if (tree.element.type == PX_TYPE_LINE) TakeLine(tree, split, bottom);
  }
  for (const ElementTree& tree : elements) {
    if (tree.element.type != PX_TYPE_TEXT) continue;
    const DPOINT place = tree.element.text.position;
    const std::string name = WithoutMark(tree.text);
    if (place.y > split) {
      captions_.push_back(tree);
    } else if (!name.starts_with('$')) {
      row_.push_back(Moved(tree, {0, split, 0}, {}));
    } else {
      const ElementTree text = Moved(tree, {0, split, 0}, {});
      const auto [left, right] = SidesAt(text.element.text.position, row_, extent);
      cells_[name] = {text, left, right};
    }
  }
}

// A line that runs through both parts is cut in two.
void TakeoffTable::TakeLine(const ElementTree& line, double split, double bottom) {
  const auto [start, end] = line.element.line;
  const auto isAt = [&](double y) { return std::fabs(start.y - y) < kSame && std::fabs(end.y - y) < kSame; };
  const auto between = [&](double top, double low) {
    ElementTree part = line;
    part.element.line.start.y = std::clamp(start.y, low, top);
    part.element.line.end.y = std::clamp(end.y, low, top);
    return part;
  };
  if (isAt(split) && !isAt(bottom)) {
    captions_.push_back(line);
    split_ = Moved(line, {0, split, 0}, {});
  } else if (isAt(bottom)) {
    end_ = Moved(line, {0, bottom, 0}, {});
  } else {
    if (std::max(start.y, end.y) > split + kSame) captions_.push_back(between(0, split));
    if (std::min(start.y, end.y) < split - kSame) row_.push_back(Moved(between(split, bottom), {0, split, 0}, {}));
  }
}

// ---- tables ----

void TakeoffTable::AddHeading(const TakeoffHeading& heading, Elements& table) const {
  const std::map<std::string, const std::string*> values{{"$ZumenName", &heading.drawing},
                                                         {"$Designer", &heading.author},
                                                         {"$Scale", &heading.scale},
                                                         {"$Paper", &heading.paper},
                                                         {"$Const", &heading.project}};
  const DRECT extent = ExtentOf(heading_);
  for (ElementTree tree : heading_) {
    if (tree.element.type == PX_TYPE_TEXT) {
      tree.text = WithoutMark(tree.text);
      const auto value = values.find(tree.text);
      if (value != values.end()) {
        tree.text = *value->second;
        const auto [left, right] = SidesAt(tree.element.text.position, heading_, extent);
        FitIn(tree, left, right);
      }
      if (tree.text.empty()) continue;
    }
    table.push_back(std::move(tree));
  }
}

void TakeoffTable::AddRow(const TakeoffRow& row, std::size_t number, double top, bool showsLine,
                          Elements& table) const {
  const std::map<std::string, std::string> values{{"$No", std::to_string(number)}, {"$Name", row.name},
                                                  {"$Kikaku", row.size},           {"$Num", AmountText(row)},
                                                  {"$Unit", UnitText(row.unit)},   {"$Layer", row.layer}};
  for (const ElementTree& line : row_) table.push_back(Moved(line, {}, {0, top, 0}));
  for (const auto& [name, cell] : cells_) {
    ElementTree tree = Moved(cell.text, {}, {0, top, 0});
    PX_TEXT& text = tree.element.text;
    if (name == "$Line") {
      if (!showsLine) continue;
      constexpr double kMargin = 2;
      const double y = text.position.y;
      PX_ELEMENT line{};
      line.type = PX_TYPE_LINE;
      line.colour = static_cast<std::uint16_t>(row.colour);
      line.lineType = static_cast<std::uint8_t>(row.lineType);
      line.lineWidth = static_cast<std::uint8_t>(row.lineWidth);
      line.line = {.start = {cell.left + kMargin, y, 0}, .end = {cell.right - kMargin, y, 0}};
      table.push_back({.element = line});
      continue;
    }
    const auto value = values.find(name);
    if (value == values.end() || value->second.empty()) continue;
    tree.text = value->second;
    FitIn(tree, cell.left, cell.right);
    table.push_back(std::move(tree));
  }
}

std::vector<ElementTree> TakeoffTable::Draw(std::span<const TakeoffRow> rows, const TakeoffHeading& heading,
                                            std::size_t firstNumber) const {
  Elements table;
  const bool isUpwards = heading.upwards != 0;
  double y = 0;  // where the next block begins
  const auto add = [&](const Elements& block, double height) {
    const double top = isUpwards ? y + height : y;
    for (const ElementTree& tree : block) table.push_back(Moved(tree, {}, {0, top, 0}));
    y += isUpwards ? height : -height;
  };
  if (heading.isShown != 0) {
    Elements filled;
    AddHeading(heading, filled);
    add(filled, headingHeight_);
    y += isUpwards ? gap_ : -gap_;
  }
  add(captions_, captionsHeight_);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const double top = isUpwards ? y + rowHeight_ : y;
    AddRow(rows[i], firstNumber + i, top, heading.showsLines && rows[i].IsRun(), table);
    y += isUpwards ? rowHeight_ : -rowHeight_;
    const std::optional<ElementTree>& line = i + 1 == rows.size() ? end_ : split_;
    if (line) table.push_back(Moved(*line, {}, {0, y, 0}));
  }
  return table;
}

// ---- the printed form ----

std::vector<PartDrawing> TakeoffTable::Pages(std::span<const TakeoffRow> rows, TakeoffHeading heading) const {
  const PX_DBHEAD& info = *(*look_).info;
  const DRECT sheet = SheetOf(info);
  const DPOINT corner{sheet.left + corner_.x, sheet.top + corner_.y, 0};
  heading.upwards = 0;
  std::vector<PartDrawing> pages;
  for (std::size_t done = 0; pages.empty() || done < rows.size();) {
    heading.isShown = pages.empty() ? heading.isShown : 0;
    const double room =
        sheet.top - sheet.bottom + 2 * corner_.y - captionsHeight_ - (heading.isShown != 0 ? headingHeight_ + gap_ : 0);
    const auto most = static_cast<std::size_t>(std::max(1.0, rowHeight_ > 0 ? room / rowHeight_ : 1.0));
    const std::size_t count = std::min(most, rows.size() - done);
    Elements page = Draw(rows.subspan(done, count), heading, done + 1);
    done += count;
    if (pageNumber_) {
      page.push_back(*pageNumber_);
      page.back().text = PageText(pageNumber_->text, pages.size() + 1);
    }
    for (ElementTree& tree : page) geometry::Place(tree, geometry::Moving({}, corner));
    pages.push_back(PartDrawing::Of(page));
    PX_DBHEAD& own = *(*pages.back()).info;
    own.originAtCorner = info.originAtCorner;
    own.drawingWidth = own.paperWidth = info.drawingWidth;
    own.drawingHeight = own.paperHeight = info.drawingHeight;
  }
  return pages;
}
