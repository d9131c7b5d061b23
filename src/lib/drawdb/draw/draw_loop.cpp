// Which elements a pass draws, in which order and colour.
#include <numbers>

#include "lib/drawdb/db/element_fields.h"
#include "lib/drawdb/db/store.h"
#include "lib/drawdb/draw/element_drawing.h"
#include "lib/drawdb/draw/styles.h"

namespace {

constexpr int kOwnColour = -1;
constexpr int kMembersOwn = 0xFFFF;  // a symbol's colour
constexpr int kMembersOwnStyle = 255;
constexpr double kPointSize = 2.5;  // millimetres
constexpr int kUnmarkedTag = 8;     // a point of colour 0 that carries it is not shown

int highlightColour = 2;

struct Entry {
  const PX_NODE* node;
  double level;
  int colour;  // kOwnColour, or the highlight's
};

// Elements with a higher first point lie over the others.
double LevelOf(const PX_ELEMENT& element) {
  const double level = element.type == PX_TYPE_TEXT     ? element.text.position.z
                       : element.type == PX_TYPE_SYMBOL ? element.symbol.position.z
                                                        : element.line.start.z;
  return std::isnan(level) ? 0 : level;
}

int HighlightOf(const PX_NODE& node) {
  if ((node.displayFlags & 1) == 0) return kOwnColour;
  return node.displayColour != 0 ? std::abs(node.displayColour % kColours) : highlightColour;
}

class DrawLoop {
 public:
  DrawLoop(const PX_DB& db, const PX_DRAWPARAM& param, platform::Canvas& canvas) : pass_(db, param, canvas) {
    const double margin = (8 + 5 * pass_.perMillimetre) / param.zoom;  // wider than any pen
    visible_ = {param.visible.left - margin, param.visible.top + margin, param.visible.right + margin,
                param.visible.bottom - margin};
    culls_ = param.visible.left < param.visible.right && param.visible.bottom < param.visible.top;
    drawsHidden_ = param.drawHidden != 0 || param.what == PX_DRAW_ELEMENT || param.what == PX_DRAW_RECORDS;
  }

  void DrawFrames();
  void DrawRecords(std::span<const PX_ELEMENT> records);
  void Collect(const PX_NODE& node, int colour = kOwnColour);
  void DrawCollected();

 private:
  bool IsShown(const PX_ELEMENT& element) const;
  bool IsOutside(const PX_ELEMENT& element) const;
  int ColourOf(const PX_ELEMENT& element, int colour) const;
  void Draw(const PX_ELEMENT& element, const PX_NODE* node, int colour);
  void Draw(const PX_ELEMENT& element, const Look& look);
  void DrawSymbol(const PX_ELEMENT& symbol, const PX_NODE& node, const Look& look);
  void DrawFrame(const PX_DRAW_FRAME& frame, int lineType);

  Pass pass_;
  DRECT visible_;
  bool culls_;
  bool drawsHidden_;
  std::vector<Entry> entries_;
};

// ---- what is drawn ----

bool DrawLoop::IsShown(const PX_ELEMENT& element) const {
  const PX_DRAWPARAM& param = pass_.param;
  if (param.page.on != 0 && element.page != param.page.number) return false;
  if (param.layer.on != 0 && element.layer != param.layer.number) return false;
  return drawsHidden_ ||
         PXioChkDspElement(element.page, element.layer, element.paperSpace, param.space, &pass_.db) != 0;
}

// Whether an element surely lies outside the view: a quick test with the record as it is.
bool DrawLoop::IsOutside(const PX_ELEMENT& element) const {
  if (!culls_ || element.page != 0 || pass_.db.transformOn != 0) return false;
  const auto outside = [&](double left, double bottom, double right, double top) {
    return right < visible_.left || left > visible_.right || top < visible_.bottom || bottom > visible_.top;
  };
  const auto around = [&](const DPOINT& centre, double reach) {
    return outside(centre.x - reach, centre.y - reach, centre.x + reach, centre.y + reach);
  };
  const bool marked = element.type != PX_TYPE_TEXT && (element.startMark != 0 || element.endMark != 0);
  switch (element.type) {
    case PX_TYPE_LINE: {
      const PX_LINE& line = element.line;
      return !marked && outside(std::fmin(line.start.x, line.end.x), std::fmin(line.start.y, line.end.y),
                                std::fmax(line.start.x, line.end.x), std::fmax(line.start.y, line.end.y));
    }
    case PX_TYPE_CIRCLE: return around(element.circle.centre, std::abs(element.circle.radius));
    case PX_TYPE_ARC: return !marked && around(element.arc.centre, std::abs(element.arc.radius));
    case PX_TYPE_TEXT: {
      const PX_TEXT& text = element.text;
      const double cell = std::abs(text.height) * (1 + std::abs(text.widthRatio)) + std::abs(text.pitch);
      const double length = element.characters != nullptr ? static_cast<double>(std::strlen(element.characters)) : 0;
      return around(text.position, (length + 1) * cell + std::abs(text.offsetX) + std::abs(text.offsetY));
    }
    default: return false;
  }
}

// A group stands for its members, each at its own level.
void DrawLoop::Collect(const PX_NODE& node, int colour) {
  if (colour == kOwnColour && pass_.param.colourMode == 0) colour = HighlightOf(node);
  if (IsOutside(node.record) || !IsShown(node.record)) return;
  if (HasMembers(node.record.type)) {
    for (const PX_NODE& member : node.members) Collect(member, colour);
  } else {
    entries_.push_back({&node, LevelOf(node.record), colour});
  }
}

void DrawLoop::DrawCollected() {
  const auto lower = [](const Entry& a, const Entry& b) { return a.level < b.level; };
  if (!std::is_sorted(entries_.begin(), entries_.end(), lower)) {
    std::stable_sort(entries_.begin(), entries_.end(), lower);
  }
  const PX_DRAWPARAM& param = pass_.param;
  const bool mapped = pass_.db.transformOn != 0;
  std::size_t shownPercent = 0;
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    const auto& [node, level, colour] = entries_[i];
    if (mapped || node->record.page != 0) {
      Draw(drawdb::FromStored(node, &pass_.db), node, colour);
    } else {
      Draw(node->record, node, colour);
    }
    const std::size_t percent = (i + 1) * 100 / entries_.size();
    if (param.abort == nullptr || percent == shownPercent) continue;
    shownPercent = percent;
    if (param.abort(param.abortContext, static_cast<int>(percent)) != 0) break;
  }
  entries_.clear();
}

void DrawLoop::DrawRecords(std::span<const PX_ELEMENT> records) {
  for (const PX_ELEMENT& record : records) {
    if (!IsOutside(record) && IsShown(record)) Draw(record, nullptr, kOwnColour);
  }
}

// ---- one element ----

int DrawLoop::ColourOf(const PX_ELEMENT& element, int colour) const {
  const PX_DRAWPARAM& param = pass_.param;
  if (param.colourMode == 1) return param.overrideColour;
  if (colour != kOwnColour) return colour;
  const int own = element.type == PX_TYPE_TEXT ? element.text.colour : element.colour;
  if (own == 0 || element.layer >= kLayers) return own;
  const PX_DBHEAD* info = element.page == 0 ? pass_.db.info : PXioGetDbInfoPtr(element.page, &pass_.db);
  return info != nullptr && info->layers.lock.Has(element.layer) ? CurrentDrawSettings().lockedLayerColour : own;
}

void DrawLoop::Draw(const PX_ELEMENT& element, const PX_NODE* node, int colour) {
  Look look{.page = element.page, .colour = ColourOf(element, colour)};
  if (element.type != PX_TYPE_TEXT) {
    look.lineWidth = element.lineWidth;
    look.lineType = element.lineType;
  }
  if (element.type == PX_TYPE_SYMBOL) {
    if (node != nullptr) DrawSymbol(element, *node, look);
  } else if (element.type == PX_TYPE_POINT && element.colour == 0) {
    const DrawSettings& settings = CurrentDrawSettings();
    if (!settings.showColourlessPoints || (node != nullptr && PXioGetTag(node, kUnmarkedTag) != 0)) return;
    if (look.colour == 0) look.colour = settings.colourlessPointColour;
    pass_.SelectPen(look);
    DrawPointMarker(pass_, element, settings.colourlessPointSize * pass_.param.zoom / pass_.perMillimetre);
  } else {
    Draw(element, look);
  }
}

void DrawLoop::Draw(const PX_ELEMENT& element, const Look& look) {
  pass_.SelectPen(look);
  switch (element.type) {
    case PX_TYPE_LINE: DrawLine(pass_, element); break;
    case PX_TYPE_POINT: DrawPointMarker(pass_, element, kPointSize); break;
    case PX_TYPE_CIRCLE:
    case PX_TYPE_ARC:
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC: DrawCurve(pass_, element); break;
    case PX_TYPE_TEXT: DrawText(pass_, element); break;
    default: break;  // images, rasters and viewports
  }
}

// The members of the figure group, turned and scaled about its base and moved to the symbol's place.
void DrawLoop::DrawSymbol(const PX_ELEMENT& symbol, const PX_NODE& node, const Look& look) {
  const PX_NODE* head = drawdb::FigureGroupOf(&node);
  if (head == nullptr) return;
  const drawdb::Placement placement{.scale = symbol.symbol.scale,
                                    .angle = symbol.symbol.angle,
                                    .cosine = std::cos(symbol.symbol.angle),
                                    .sine = std::sin(symbol.symbol.angle),
                                    .from = {head->record.figureGroup.baseX, head->record.figureGroup.baseY, 0},
                                    .to = symbol.symbol.position};
  for (const PX_NODE* member = drawdb::NextInside(head, head); member != nullptr;
       member = drawdb::NextInside(member, head)) {
    if (HasMembers(member->record.type) || !IsShown(member->record)) continue;
    PX_ELEMENT element = member->record;
    drawdb::Place(element, placement);
    if (element.type == PX_TYPE_POINT)
      element.point.size = (element.point.size != 0 ? element.point.size : 1) * placement.scale;
    const bool text = element.type == PX_TYPE_TEXT;
    const Look own{.page = element.page,
                   .colour = look.colour != kMembersOwn ? look.colour
                             : text                     ? element.text.colour
                                                        : element.colour,
                   .lineWidth = text || look.lineWidth != kMembersOwnStyle ? look.lineWidth : element.lineWidth,
                   .lineType = text || look.lineType != kMembersOwnStyle ? look.lineType : element.lineType};
    if (element.type == PX_TYPE_SYMBOL) {
      DrawSymbol(element, *member, own);
    } else {
      Draw(element, own);
    }
  }
}

// ---- frames and markers ----

void DrawLoop::DrawFrame(const PX_DRAW_FRAME& frame, int lineType) {
  if (frame.on == 0) return;
  const DRECT& r = frame.rectangle;
  pass_.SelectPen({.colour = frame.colour, .lineType = lineType});
  pass_.canvas.Polyline(std::array{pass_.At(r.left, r.top), pass_.At(r.right, r.top), pass_.At(r.right, r.bottom),
                                   pass_.At(r.left, r.bottom), pass_.At(r.left, r.top)});
}

void DrawLoop::DrawFrames() {
  DrawFrame(pass_.param.margin, CurrentDrawSettings().marginLineType);
  DrawFrame(pass_.param.paper, 0);
  for (const PX_DRAW_MARKER& marker : pass_.param.markers) {
    if (marker.on == 0) continue;
    pass_.SelectPen({.colour = marker.colour});
    const QPointF centre = pass_.At(marker.position);
    for (const QPointF arm : {QPointF(3, 3), QPointF(3, -3)}) pass_.canvas.Line(centre - arm, centre + arm);
  }
}

}  // namespace

int NxSetHighlightColor(int colour) { return std::exchange(highlightColour, colour); }

int PXioDraw(PX_DB* db, const PX_DRAWPARAM* param, platform::Canvas* canvas) {
  if (db == nullptr || db->info == nullptr || param == nullptr || canvas == nullptr) return 0;
  if (!(param->zoom > 0) || !std::isfinite(param->zoom)) return 0;
  DrawLoop loop(*db, *param, *canvas);
  loop.DrawFrames();
  const auto count = static_cast<std::size_t>(std::max(param->count, 0));
  switch (param->what) {
    case PX_DRAW_ALL:
      if (db->store == nullptr) break;
      for (const PX_NODE& node : db->store->elements) loop.Collect(node);
      break;
    case PX_DRAW_ELEMENT:
      if (param->element != nullptr) loop.Collect(*param->element);
      break;
    case PX_DRAW_MARK:
      if (param->mark == nullptr) break;
      for (PX_NODE* node = nullptr; (node = PXioGetNextMark(node, param->mark)) != nullptr;) loop.Collect(*node);
      break;
    case PX_DRAW_HANDLES:
      if (param->handles == nullptr) break;
      for (PX_NODE* node : std::span(param->handles, count)) {
        if (node != nullptr) loop.Collect(*node);
      }
      break;
    case PX_DRAW_RECORDS:
      if (param->records != nullptr) loop.DrawRecords({param->records, count});
      break;
  }
  loop.DrawCollected();
  canvas->Flush();
  return 1;
}
