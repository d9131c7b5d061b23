#include "main/view/tiles.h"

#include <QPainter>

#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "platform/canvas.h"
#include "platform/fonts.h"

namespace {

constexpr int kAcross = 3;  // tiles, and as many below each other
constexpr int kOnScreen = kAcross * kAcross;

}  // namespace

DrawingTiles::DrawingTiles(CCadwinView& window) : window_(window), screens_(Qt::Vertical, &window) {
  Open(-1);
  Resize();
  screens_.show();
  QObject::connect(&screens_, &QScrollBar::valueChanged, &window, [this] {
    Outdate();
    window_.update();
  });
}

// ---- what there is to show ----

void DrawingTiles::ListPages() {
  const PX_DB& drawing = *window_.document.Db();
  pages_.clear();
  PX_PAGE record;
  for (int page = 0; page <= kLastPage; ++page) {
    const PX_DBHEAD* const info =
        page == 0 || PXioChkPage(page, &drawing) != 0 ? PXioGetDbInfoPtr(page, &drawing) : nullptr;
    if (info == nullptr) continue;
    Page& row = pages_.emplace_back(Page{page, std::string(platform::FieldText(info->texts[kTextDrawingName])), {}});
    for (const auto& [layer, name] : info->layerNames) row.layers.set(static_cast<std::size_t>(layer));
  }
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &drawing); node != nullptr;
       node = PXioReadElement(node, 1, &element, &drawing)) {
    Note(node, element);
  }
  screens_.setRange(1, (std::max(Count(), 1) - 1) / kOnScreen + 1);
}

void DrawingTiles::Note(PX_NODE* node, const PX_ELEMENT& element) {
  const auto page = std::ranges::find(pages_, static_cast<int>(element.page), &Page::number);
  if (page != pages_.end() && element.layer < kLayers) page->layers.set(element.layer);
  const PX_DB* const drawing = window_.document.Db();
  PX_ELEMENT member;
  if (PX_NODE* const figure = PXioGetFgroupHeaderIdx(node, drawing); figure != nullptr && page != pages_.end()) {
    for (PX_NODE* part = nullptr; (part = PXioReadNextMember2(figure, part, &member, drawing)) != nullptr;) {
      if (member.layer < kLayers) page->layers.set(member.layer != 0 ? member.layer : element.layer);
    }
  }
  if (!HasMembers(element.type)) return;
  for (PX_NODE* each = PXioReadNextMember2(node, nullptr, &member, drawing); each != nullptr;
       each = PXioReadNextMember2(node, each, &member, drawing)) {
    Note(each, member);
  }
}

const DrawingTiles::Page* DrawingTiles::Opened() const {
  const auto page = std::ranges::find(pages_, opened_, &Page::number);
  return page != pages_.end() ? &*page : nullptr;
}

int DrawingTiles::First() const { return (screens_.value() - 1) * kOnScreen; }

int DrawingTiles::Count() const {
  return static_cast<int>(Opened() == nullptr ? pages_.size() : Opened()->layers.count());
}

int DrawingTiles::LayerOf(int tile) const {
  const Page* const page = Opened();
  for (std::size_t layer = 0; page != nullptr && layer < kLayers; ++layer) {
    if (page->layers[layer] && tile-- == 0) return static_cast<int>(layer);
  }
  return -1;
}

std::string DrawingTiles::CaptionOf(int tile) const {
  if (Opened() == nullptr) return " " + pages_[static_cast<std::size_t>(tile)].name + " ";
  const int layer = LayerOf(tile);
  char name[256] = "";
  PXioGetLayerName(opened_, layer, 0, name, window_.document.Db());
  if (*name != '\0') return name;
  return platform::Format(GetCadSystem().config.LANGUAGE != 0 ? "Layer %d" : "ﾚｲﾔ %d"_sj, layer + 1);
}

void DrawingTiles::Open(int page) {
  opened_ = page;
  ListPages();
  screens_.setValue(1);
  Outdate();
  window_.update();
}

// ---- where ----

void DrawingTiles::Resize() {
  const int width = screens_.sizeHint().width();
  screens_.setGeometry(window_.width() - width, 0, width, window_.height());
}

QRect DrawingTiles::PlaceOf(int index) const {
  const int width = window_.width() - screens_.width();
  const auto edge = [](int whole, int part) { return whole * part / kAcross; };
  const int column = index % kAcross;
  const int row = index / kAcross;
  return {QPoint(edge(width, column), edge(window_.height(), row)),
          QPoint(edge(width, column + 1) - 1, edge(window_.height(), row + 1) - 1)};
}

int DrawingTiles::IndexAt(QPointF place) const {
  for (int index = 0; index < kOnScreen; ++index) {
    if (PlaceOf(index).contains(place.toPoint())) return index;
  }
  return 0;
}

QPointF DrawingTiles::InView(QPointF place) const {
  const QPointF centre = QRectF(PlaceOf(IndexAt(place))).center();
  return window_.Centre() + kAcross * (place - QPointF(std::floor(centre.x()), std::floor(centre.y())));
}

// ---- painting and pressing ----

void DrawingTiles::Paint(QPainter& painter) {
  const VIEWSTATE& view = window_.document.View();
  if (picture_.size() != window_.size() || view_ != view) {
    ListPages();
    picture_ = QPixmap(window_.size());
    view_ = view;
    Draw();
  }
  painter.drawPixmap(0, 0, picture_);
}

void DrawingTiles::Draw() {
  QPainter painter(&picture_);
  const QColor back = QColor::fromRgb(GetDrawBkColor());
  painter.setFont(platform::FontOf("ＭＳ ゴシック"_sj, 12));
  for (int index = 0; index < kOnScreen; ++index) {
    const int tile = First() + index;
    const QRect place = PlaceOf(index);
    if (tile >= Count()) {
      painter.fillRect(place, QColor(128, 128, 128));
    } else {
      painter.fillRect(place, back);
      const PDBINFO& document = window_.document;
      VIEWSTATE view = document.View();
      view.scale /= kAcross;
      PX_DRAWPARAM pass = DrawParamOf(*document.Db(), document.spaceMode, view, place);
      pass.page = {1, Opened() != nullptr ? opened_ : pages_[static_cast<std::size_t>(tile)].number};
      if (Opened() != nullptr) pass.layer = {1, LayerOf(tile)};
      platform::Canvas canvas(painter);
      canvas.SetClip(place);
      PXioDraw(document.Db(), &pass, &canvas);
      canvas.ClearClip();
    }
    if (tile < Count()) {
      const QString caption = platform::ToQt(CaptionOf(tile));
      const QRect line(place.left() + 5, place.bottom() - 20, painter.fontMetrics().horizontalAdvance(caption), 14);
      painter.fillRect(line, QColor(96, 96, 96));
      painter.setPen(Qt::white);
      painter.drawText(line, Qt::AlignVCenter | Qt::TextDontClip, caption);
    }
    painter.setPen(QColor(96, 96, 96));
    painter.drawPolyline(QPolygon{place.bottomLeft(), place.topLeft(), place.topRight()});
    painter.setPen(Qt::white);
    painter.drawPolyline(QPolygon{place.bottomLeft(), place.bottomRight(), place.topRight()});
  }
}

void DrawingTiles::Press(Qt::MouseButton button, QPointF place) {
  const int tile = First() + IndexAt(place);
  if (Opened() == nullptr && tile < Count()) {
    Open(pages_[static_cast<std::size_t>(tile)].number);  // by either button: nothing else can be meant
  } else if (button == Qt::LeftButton && tile < Count()) {
    PostLayerTile(LayerOf(tile), opened_);
  } else if (button == Qt::RightButton && Opened() != nullptr) {
    Open(-1);
  } else if (button == Qt::RightButton) {
    constexpr int kTiles = 1230;
    PostCommand(kTiles);  // which ends them
  }
}
